import type { InventoryRow } from '@vandrel/shared/wire/inventory'
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { mountAt } from '@/testing/mountAt'
import { PAGE_SIZE } from './inventoryViews'
import { useInventoryList } from './useInventoryList'

it('lists every item, though a colleague has retired some between two pages', async () => {
  let stored = Array.from({ length: PAGE_SIZE + 20 }, (_, at) => ({ id: `${at}` }) as InventoryRow)
  vi.spyOn(inventoryApi, 'list').mockImplementation(async ({ limit = PAGE_SIZE, offset = 0 } = {}) => {
    const end = offset + limit
    const nextOffset = end < stored.length ? end : null
    return { items: stored.slice(offset, end), canEdit: true, nextOffset, total: stored.length }
  })
  const { state } = await mountAt('inventar', '', () => useInventoryList(ref('all'), true))
  await flushPromises()
  stored = stored.slice(5)
  await state.loadMore()
  expect(state.rows.value).toEqual(stored)
  expect(state.hasMore.value).toBe(false)
})
