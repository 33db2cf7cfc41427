/*
 * Tests how a change sent to the server ends the freshness of a kept list, with a fake clock and a
 * stubbed `fetch` that answers each request with 200.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { apiRequest } from '@/api/client'
import { post } from '@/api/post'
import { type PagedList, newPagedList, pagedLists } from './pagedLists'

const answer = (status: number) => Promise.resolve(new Response('{}', { status }))

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('holds a list to be fresh until this device changes something, from whichever screen', async () => {
  vi.stubGlobal(
    'fetch',
    vi.fn().mockImplementation(() => answer(200)),
  )
  const kept = pagedLists<PagedList<string>>({ max: 2, freshMs: 30_000, idOf: String, load: () => {} })
  const list = kept.use('all', () => newPagedList('all'))
  const load = () => kept.loadFirst(list, async () => ({ items: ['a'] }))

  await load()
  vi.advanceTimersByTime(1000)
  await apiRequest('GET', '/api/documents/a')
  await post('/api/documents/a/summary', undefined, 'same')
  expect(kept.isFresh(list)).toBe(true)
  // Only 1 of the 30 seconds has passed, so age can't be the reason that the list stops being
  // fresh.
  await post('/api/bank/matches/confirm', undefined, 'same')
  expect(kept.isFresh(list)).toBe(false)

  await load()
  expect(kept.isFresh(list)).toBe(true)
  // What was asked for before the change may tell of the time before it.
  await kept.loadFirst(list, async () => {
    // Moves the clock past the start of this load, so the DELETE falls later than `askedAt` and
    // `loadedAt` becomes 0.
    vi.advanceTimersByTime(1000)
    await apiRequest('DELETE', '/api/folders/f')
    return { items: ['a'] }
  })
  expect(kept.isFresh(list)).toBe(false)
})
