/*
 * Shows references through `MentionText` on a fresh store, with `mentionsApi.resolve` mocked, and
 * checks when the cache asks the server. Batches wait on fake timers, so nothing is asked until a
 * test runs them. Chips read from the shared store, which is why one chip can change through what
 * another has asked.
 */
import { formatMention, type MentionRef } from '@vandrel/shared'
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { noteNews } from '@/api/changes'
import { setToken } from '@/api/client'
import { beginNextSession } from '@/api/session'
import { holdNextAnswer } from '@/testing/sessions'
import { noNetwork } from '@/testing/failures'
import { primeMention } from './mentionCache'
import type { MentionItem } from '@vandrel/shared/wire/mentions'
import { mentionsApi } from '@/api/tables/mentionsApi'
import MentionText from './MentionText.vue'

const refs = Array.from({ length: 250 }, (_, index): MentionRef => ({
  kind: 'project',
  id: `00000000-0000-4000-8000-${String(index).padStart(12, '0')}`,
}))
/**
 * Answers as the server would, with `refs[1]` as the one thing that the user may not open.
 */
const itemOf = (ref: MentionRef): MentionItem => ({
  ...ref,
  label: `Projekt ${Number(ref.id.slice(-3))}`,
  href: '/',
  initials: 'P',
  access: ref.id !== refs[1]!.id,
})
const show = (shown: MentionRef[]) =>
  mount(MentionText, { props: { text: shown.map(formatMention).join(' ') } })

const resolve = vi.spyOn(mentionsApi, 'resolve')

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  setToken('token')
  resolve.mockReset().mockImplementation(async (asked) => ({ items: asked.map(itemOf) }))
})

it('asks for names in batches, each thing once, and not for those picked a moment ago', async () => {
  // Priming overrides `access: false`, so this name shows before any timer has run. It also drops
  // out of the 250 things asked for; the five repeats add none, which leaves 249.
  primeMention({ ...itemOf(refs[0]!), access: false })
  const text = show([...refs, ...refs.slice(0, 5)])
  expect(text.find('button').text()).toBe('Projekt 0')
  await vi.runAllTimersAsync()
  expect(resolve.mock.calls.map(([asked]) => asked.length)).toEqual([100, 100, 49])

  const locked = text.findAll('button')[1]!
  expect(locked.text()).toBe('kein Zugriff')
  expect(locked.attributes()).toMatchObject({ disabled: '', 'aria-label': 'Projekt: kein Zugriff' })
})

it('asks again after a failure, once somebody shows the thing again', async () => {
  resolve.mockRejectedValueOnce(noNetwork())
  const failed = show([refs[2]!])
  await vi.runAllTimersAsync()
  expect(failed.text()).toBe('…')
  // The failed chip doesn't ask again by itself. This second one does, and the answer fills both.
  show([refs[2]!])
  await vi.runAllTimersAsync()
  expect(failed.text()).toBe('Projekt 2')
})

it('opens what was locked once a colleague has given the user access', async () => {
  const chip = show([refs[1]!])
  await vi.runAllTimersAsync()
  expect(chip.text()).toBe('kein Zugriff')
  resolve.mockImplementation(async (asked) => ({
    items: asked.map((ref) => ({ ...itemOf(ref), access: true })),
  }))
  // The news must be later than the time kept with the first answer, or that answer would still
  // count as fresh.
  vi.advanceTimersByTime(1)
  noteNews()
  await vi.runAllTimersAsync()
  expect(chip.text()).toBe('Projekt 1')
})

it('forgets all names with the user, and takes no late answer for the former one', async () => {
  const late = holdNextAnswer()
  resolve.mockReset()
  const chip = show([refs[3]!])
  await vi.runAllTimersAsync()
  setToken(null)
  beginNextSession()
  // The answer arrives only after the next session has begun, so a name shown now would be the
  // former user's.
  late.answer({ items: [itemOf(refs[3]!)] })
  await vi.runAllTimersAsync()
  await nextTick()
  expect(chip.text()).toBe('…')
})
