/*
 * Follows the text for an empty palette through one search that finds nothing and one that fails.
 * Fake timers step over the typing pause, and a held-back answer keeps the first search open as
 * long as the test needs.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { lateAnswer } from '@/testing/lateAnswer'
import { mountAt } from '@/testing/mountAt'
import { usePaletteResults } from './usePaletteResults'

it('says that there is nothing only once the papers have been searched', async () => {
  vi.useFakeTimers()
  const search = vi.spyOn(api.search, 'query')
  const { state } = await mountAt('heute', '', () => usePaletteResults(ref(true)))
  // The tick lets the watcher on the query run; the text is then read while the typing pause still
  // lasts.
  async function type(text: string) {
    state.query.value = text
    await nextTick()
    return state.emptyText.value
  }

  const late = lateAnswer<Awaited<ReturnType<typeof api.search.query>>>()
  search.mockReturnValueOnce(late.promise)
  expect(await type('Brandner')).toBe('Suche …')
  await vi.advanceTimersByTimeAsync(1000)
  // The pause of 180 ms is over and the request is under way: the text must not change between the
  // two.
  expect(state.emptyText.value).toBe('Suche …')
  late.give({ items: [] } as never)
  await flushPromises()
  expect(state.emptyText.value).toContain('Nichts gefunden')

  search.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
  await type('Brandner 40')
  await vi.advanceTimersByTimeAsync(1000)
  expect(state.emptyText.value).toContain('gerade nicht')
  vi.useRealTimers()
})
