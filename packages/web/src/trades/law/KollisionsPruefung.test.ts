/*
 * Mounts the form for conflict checks with a stubbed `kanzleiApi.kollision` and checks how long a
 * result holds. A result belongs to the names it was asked for: `checked` hands it to the parent,
 * and hands over null once the names differ. The last test follows the focus when rows come and
 * go.
 */
import type { ConflictCheck, PartyEntry } from '@vandrel/shared/wire/law'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { lateAnswer } from '@/testing/lateAnswer'
import KollisionsPruefung from './KollisionsPruefung.vue'

/**
 * A clear, usable check for these names; the tests recognise it by the text 'Keine Kollision
 * gefunden'.
 */
const checkOf = (...names: PartyEntry[]): ConflictCheck => ({
  ...{ id: 'check', names, verdict: 'clear', decision: 'open', decidedBy: null, reason: null },
  ...{ canDecide: false, usable: true, hits: [], createdAt: '2026-03-12T09:00:00+01:00' },
})

beforeEach(() => setActivePinia(createPinia()))
afterEach(() => vi.restoreAllMocks())

/**
 * Plays the parent with a `v-model`: changed names come back as props, without which typing would
 * have no lasting effect. The form is attached to the document because only elements in it can
 * take the focus.
 */
function showEntry(names: PartyEntry[]) {
  const entry = mount(KollisionsPruefung, {
    props: { names, 'onUpdate:names': (changed) => entry.setProps({ names: changed }) },
    attachTo: document.body,
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => entry.unmount())
  const press = (name: string) =>
    entry
      .findAll('button')
      .find((one) => one.text() === name)!
      .trigger('click')
  const type = (text: string) => entry.get('input').setValue(text)
  return { entry, type, press, check: () => press('Prüfen'), told: () => entry.emitted('checked') }
}

const nagel: PartyEntry = { name: 'Nagel', role: 'mandant' }

it('keeps a result while the names stay the same, and drops it with them', async () => {
  vi.spyOn(kanzleiApi, 'kollision').mockResolvedValue(checkOf(nagel))
  const { entry, type, check, told } = showEntry([nagel])
  await check()
  await flushPromises()
  expect(entry.text()).toContain('Keine Kollision gefunden')

  // A blank at the end makes no other name, so the result stays and `checked` isn't emitted a
  // second time.
  await type('Nagel ')
  expect(told()).toHaveLength(1)
  await type('Nagele')
  expect(entry.text()).not.toContain('Keine Kollision gefunden')
  // The parent held the result too, so it has to be told that it is gone.
  expect(told()!.at(-1)).toEqual([null])
})

it('takes no result for names that were changed while it was on its way', async () => {
  const late = lateAnswer<ConflictCheck>()
  vi.spyOn(kanzleiApi, 'kollision').mockReturnValue(late.promise)
  const { entry, type, check, told } = showEntry([nagel])
  await check()
  await type('Baumann')
  late.give(checkOf(nagel))
  await flushPromises()
  // `undefined` means that `checked` was never emitted: the late answer is dropped without a word,
  // and there was no earlier result to take back.
  expect([entry.text().includes('Keine Kollision gefunden'), told()]).toEqual([false, undefined])
})

it('joins no party to the one above that is typed on after adding a row, or taking one out', async () => {
  const { entry, press } = showEntry([nagel])
  await press('Name dazu')
  await flushPromises()
  // The new, second row has the focus, so typing on doesn't lengthen 'Nagel'.
  expect(document.activeElement).toBe(entry.findAll('input')[1]!.element)

  await entry.get('[aria-label="Name entfernen"]').trigger('click')
  await flushPromises()
  // The focused row may be gone now. The focus goes to the buttons and not to a name that is left,
  // or the next letters would join that party.
  expect(document.activeElement).toBe(entry.get('.names__buttons').element)
})
