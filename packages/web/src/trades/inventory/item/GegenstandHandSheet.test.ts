/*
 * Mounts the sheet that hands an item over and drives it through the events of its select and its
 * signature pad, with the holders stubbed. `openSheet` gives each test the same handle: `choose`
 * and `sign` emit what a user's input would, `options` and `signed` read the props that come back.
 * The first import puts an in-memory IndexedDB in place before the other modules load.
 */
import 'fake-indexeddb/auto'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { setSessionOwner } from '@/api/session'
import { inventoryApi } from '@/api/tables/inventoryApi'
import ESelect from '@/design/selects/ESelect.vue'
import SignaturePad from '@/design/signature/SignaturePad.vue'
import { noNetwork } from '@/testing/failures'
import GegenstandHandSheet from './GegenstandHandSheet.vue'

/** For an item that has moved so often. */
function openSheet(moves: number) {
  // The moves are mere `undefined` entries: their number is what counts here.
  const item = { id: 'lamp', moves: Array.from({ length: moves }) } as never
  const sheet = mount(GegenstandHandSheet, {
    props: { item, busy: false, submit: () => Promise.resolve(true), modelValue: true },
  })
  const pad = sheet.getComponent(SignaturePad)
  return {
    options: () => sheet.getComponent(ESelect).props('options'),
    choose: (receiver: string) => sheet.getComponent(ESelect).vm.$emit('update:modelValue', receiver),
    sign: () => pad.vm.$emit('update:modelValue', 'Henrik'),
    signed: () => pad.props('modelValue'),
  }
}

it('keeps a signature only for its receiver, and only until the item has been elsewhere', async () => {
  setActivePinia(createPinia())
  setSessionOwner({ userId: 'jonas', tenantId: 'kessler' })
  vi.spyOn(inventoryApi, 'holders').mockResolvedValue({ people: [], groups: [], cases: [] })
  const { choose, sign, signed } = openSheet(1)
  await flushPromises()
  sign()
  choose('user:henrik')
  await flushPromises()
  expect(signed()).toBe('Henrik')
  choose('user:emma')
  await flushPromises()
  expect(signed()).toBe('')

  sign()
  await flushPromises()
  // The signature was given after one move. A sheet that still counts one gets it back; at three,
  // the item has been elsewhere since.
  const [same, moved] = [openSheet(1), openSheet(3)]
  // What was kept comes back with a delay. Once the first sheet has it, an empty pad in the second
  // says something.
  await vi.waitFor(() => expect(same.signed()).toBe('Henrik'))
  expect(moved.signed()).toBe('')
})

it('names who can get the item as soon as the network is back', async () => {
  setActivePinia(createPinia())
  vi.spyOn(inventoryApi, 'holders')
    .mockRejectedValueOnce(noNetwork())
    .mockResolvedValue({ people: [{ id: 'emma', name: 'Emma Roth' }], groups: [], cases: [] })
  const { options } = openSheet(0)
  await flushPromises()
  // After the failure not even the choice of a site is offered; the news then makes the sheet ask
  // again.
  expect(options()).toEqual([])
  noteNews()
  await vi.waitFor(() => expect(options()).toContainEqual({ value: 'user:emma', label: 'Emma Roth' }))
})
