/*
 * Checks that `useItem` applies an answer only to the item it belongs to, and which state of an
 * item a change starts from. The composable runs in an `effectScope`, without a component, and
 * `inventoryApi.get` is stubbed.
 */
import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { ApiError } from '@/api/errors'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { lateAnswer } from '@/testing/lateAnswer'
import { useItem } from './useItem'

const itemOf = (id: string, name = id) => ({ id, name }) as InventoryItem

it('keeps a change of the former item away from the one shown now', async () => {
  vi.spyOn(inventoryApi, 'get').mockImplementation((id) => Promise.resolve(itemOf(id)))
  const id = ref('drill')
  const { item, busy, runItemAction } = effectScope().run(() => useItem(() => id.value))!
  await flushPromises()
  expect(await runItemAction(() => Promise.resolve(itemOf('drill', 'Bohrer')), 'Gespeichert.')).toBe(true)
  expect(item.value?.name).toBe('Bohrer')

  const { promise, give } = lateAnswer<InventoryItem>()
  const late = runItemAction(() => promise, 'Gespeichert.')
  id.value = 'saw'
  await flushPromises()
  // The drill's change is still pending, but `busy` belongs to the item shown, so the saw is free.
  expect([item.value?.id, busy.value]).toEqual(['saw', false])

  // A photo's upload ends, and only then the change of the former item begins.
  const later = runItemAction(() => Promise.resolve(itemOf('drill')), 'Foto gespeichert.')
  give(itemOf('drill'))
  // Both answers carry the id `drill` while the saw is shown, so both tell false.
  expect(await Promise.all([late, later])).toEqual([false, false])
  expect(item.value?.id).toBe('saw')
})

it('changes the item as the open sheet has found it, and as it is now once a colleague’s change was told', async () => {
  const get = vi.spyOn(inventoryApi, 'get').mockResolvedValue(itemOf('drill', 'im Lager'))
  const isHanding = ref(false)
  const { reload, runOnFound } = effectScope().run(() => useItem(() => 'drill', [isHanding]))!
  await flushPromises()
  isHanding.value = true
  // The watcher that keeps the found item runs on the next tick, and has to do so before the
  // reload brings 'bei Jonas'.
  await nextTick()
  get.mockResolvedValue(itemOf('drill', 'bei Jonas'))
  await reload()
  const hand = vi.fn().mockRejectedValue(new ApiError(409, 'overtaken', 'Jemand war schneller.'))
  hand.mockRejectedValueOnce(new ApiError(0, 'network_error', 'Keine Verbindung.'))
  for (let press = 0; press < 3; press++) await runOnFound(hand, 'Ausgegeben.')
  // The lost connection leaves the found item as it was, so the second press sends 'im Lager'
  // again. Its 409 drops that, and the third press takes the reloaded 'bei Jonas'.
  expect(hand.mock.calls.map(([{ name }]) => name)).toEqual(['im Lager', 'im Lager', 'bei Jonas'])
})
