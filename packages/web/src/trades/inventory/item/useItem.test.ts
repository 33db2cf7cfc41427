import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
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
  expect([item.value?.id, busy.value]).toEqual(['saw', false])

  // A photo's upload ends, and only then the change of the former item begins.
  const later = runItemAction(() => Promise.resolve(itemOf('drill')), 'Foto gespeichert.')
  give(itemOf('drill'))
  expect(await Promise.all([late, later])).toEqual([false, false])
  expect(item.value?.id).toBe('saw')
})
