/*
 * Runs `useInventoryList` on a stubbed server that cuts its pages from `stored` at the time of
 * each call, so a test can change the stock between two pages.
 */
import type { InventoryRow } from '@vandrel/shared/wire/inventory'
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { noNetwork } from '@/testing/failures'
import { mountAt } from '@/testing/mountAt'
import { PAGE_SIZE } from './inventoryViews'
import { useInventoryList } from './useInventoryList'

/** Pages of what `stored` gives. */
const answerPages = (stored: () => InventoryRow[]) =>
  vi.spyOn(inventoryApi, 'list').mockImplementation(async ({ limit = Infinity, offset = 0 } = {}) => {
    // Without a limit `end` is Infinity: everything from `offset` on is given, and `nextOffset` is
    // null.
    const end = offset + limit
    const nextOffset = end < stored().length ? end : null
    return { items: stored().slice(offset, end), canEdit: true, nextOffset, total: stored().length }
  })
const rowsOf = (count: number) => Array.from({ length: count }, (_, at) => ({ id: `${at}` }) as InventoryRow)

it('gathers what a search or the labels would leave out, and tells when it can’t', async () => {
  const stored = rowsOf(3 * PAGE_SIZE)
  const list = answerPages(() => stored)
  const { state } = await mountAt('inventar', '', () => useInventoryList(ref('all'), true))
  await flushPromises()
  list.mockRejectedValueOnce(noNetwork())
  // The failed attempt tells false and leaves the first page in place, and the next one can still
  // fetch all 300 rows.
  expect(await state.loadRest()).toBe(false)
  expect(state.rows.value).toHaveLength(PAGE_SIZE)
  expect(await state.loadRest()).toBe(true)
  expect(state.rows.value).toEqual(stored)
})

it('lists every item, though a colleague has retired some between two pages', async () => {
  let stored = rowsOf(PAGE_SIZE + 20)
  answerPages(() => stored)
  const { state } = await mountAt('inventar', '', () => useInventoryList(ref('all'), true))
  await flushPromises()
  // Of 120 rows, 115 remain. The page at offset 100 now starts with row 105, so rows 100 to 104
  // would be missing, had the changed total not made the list load anew.
  stored = stored.slice(5)
  await state.loadMore()
  expect(state.rows.value).toEqual(stored)
  expect(state.hasMore.value).toBe(false)
})
