/*
 * Tests the search composable together with the text that it shares with the address. Each query
 * stays open in `requests` until the test answers or fails it, so replies can arrive late or in
 * the wrong order. Timers are faked to control the typing pause. The cases cover paging, resuming,
 * searching offline and the end of a session.
 */
import type { DocumentSearchHit, DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { api } from '@/api/tables/api'
import { clearOfflineIndex } from '@/offline/searchIndex'
import { useOfflineStore } from '@/stores/offline'
import { mountAt } from '@/testing/mountAt'
import { useDocumentSearch } from './useDocumentSearch'
import { useSearchText } from './useSearchText'

interface Request {
  q: string
  cursor?: string | null
  answer: (items: DocumentSearchHit[], more?: Partial<DocumentSearchResponse>) => Promise<unknown>
  fail: () => Promise<unknown>
}

/**
 * In the order asked; the tests pick a request by its index.
 */
let requests: Request[]
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/**
 * The title doubles as the id, so two hits with the same title are the same document.
 */
const hit = (title: string, snippet = '', docType = 'rechnung') =>
  ({ document: { id: title, title, docType }, page: null, snippet }) as DocumentSearchHit

beforeEach(() => {
  vi.useFakeTimers()
  // The index outlives a single test, so hits seen in one could turn up in the next.
  clearOfflineIndex()
  requests = []
  vi.spyOn(api.search, 'query').mockImplementation(
    (q, { cursor } = {}) =>
      new Promise((resolve, reject) => {
        requests.push({
          q,
          cursor,
          answer(items, more) {
            resolve({ items, total: items.length, nextCursor: null, tookMs: 1, ...more })
            // Returned so that awaiting `answer` also waits until the composable has taken in the
            // reply.
            return pass()
          },
          fail() {
            reject(new ApiError(500, 'broken', 'Das ging schief.'))
            return pass()
          },
        })
      }),
  )
})
afterEach(() => vi.useRealTimers())

async function openSearch(address = '') {
  const { state, router, query } = await mountAt('suche', address, () => {
    const { text, writeToRoute } = useSearchText()
    return { text, ...useDocumentSearch(text, { beforeRun: writeToRoute }) }
  })
  // Gives the latest request, which is an older one, or undefined, if the pause was too short for
  // a new one.
  async function type(text: string, pauseMs = 120) {
    state.text.value = text
    await pass()
    await pass(pauseMs)
    return requests.at(-1)!
  }
  const titles = () => state.result.value?.items.map(({ document }) => document.title)
  return { ...state, router, query, type, titles }
}

it('asks once for each pause, and shows only the latest answer', async () => {
  const { type, titles, query, loading } = await openSearch()
  // 50 ms is too short a pause, so 're' is not asked for.
  await type('re', 50)
  const overtaken = await type('rech')
  const last = await type('rechnung ')
  expect(requests.map(({ q }) => q)).toEqual(['rech', 'rechnung'])

  await overtaken.answer([hit('old')])
  expect([titles(), loading.value]).toEqual([undefined, true])
  await last.answer([hit('new')])
  // The request was trimmed, but the address keeps the space, or it would vanish while the user
  // types on.
  expect([titles(), loading.value, query()]).toEqual([['new'], false, { q: 'rechnung ' }])

  // Clearing the field takes effect without a pause.
  await type('', 0)
  expect([titles(), query()]).toEqual([undefined, {}])
})

it('follows the address, also back to a text that it once wrote itself', async () => {
  const { type, text, router } = await openSearch(`q=${'x'.repeat(600)}`)
  expect(text.value).toHaveLength(500)
  await type('eiche')
  // A doubled parameter reads as no text. After it comes 'eiche', which typing had put into the
  // address before.
  for (const [address, shown] of [
    ['q=a&q=b', ''],
    ['q=eiche', 'eiche'],
  ]) {
    await router.push(`/suche?${address}`)
    await pass()
    expect(text.value).toBe(shown)
  }
})

it('adds further hits once each, keeps the list when that fails, and drops a page of a former search', async () => {
  const { type, titles, loadMore, moreError } = await openSearch()
  await (await type('holz')).answer([hit('a')], { nextCursor: '1' })

  // Not awaited, since it can't finish before its request is answered below.
  void loadMore()
  await requests[1]!.fail()
  expect([titles(), moreError.value]).toEqual([['a'], 'Das ging schief.'])

  void loadMore()
  // 'a' comes again on the second page and must not be listed twice.
  await requests[2]!.answer([hit('a'), hit('b')], { nextCursor: '2' })
  expect([titles(), moreError.value]).toEqual([['a', 'b'], null])

  // This page is `requests[3]`; typing 'glas' makes the fifth request, so the page answered last
  // belongs to a former search.
  void loadMore()
  await (await type('glas')).answer([hit('c')])
  await requests[3]!.answer([hit('late')])
  expect(titles()).toEqual(['c'])
})

it('keeps an earlier result until as many pages have come anew', async () => {
  const { resume, titles } = await openSearch('q=holz')
  const items = Array.from({ length: 31 }, (_, index) => hit(`${index}`))
  void resume({ items, total: 99, nextCursor: 'old', tookMs: 1 })

  // 30 fresh hits are fewer than the 31 kept, so the old list stays. The next page makes 32, which
  // replace it, and hit '0' is gone.
  await requests[0]!.answer(items.slice(1), { nextCursor: '1' })
  expect(titles()).toHaveLength(31)
  await requests[1]!.answer([hit('x'), hit('y')], { nextCursor: '2' })
  expect(titles()).toHaveLength(32)
  // The fresh pages follow their own cursor, not the 'old' one of the kept result.
  expect(requests.map(({ cursor }) => cursor)).toEqual([undefined, '1'])
})

it('finds seen hits without network, but not by the words of a sick note, and asks again with network', async () => {
  const { type, offlineHits, error } = await openSearch()
  // Both snippets hold the word, but only the first may be found by it; the title 'Attest' does
  // not contain it.
  const seen = [hit('Apotheke', '<mark>Grippe</mark>mittel'), hit('Attest', 'Grippe', 'krankmeldung')]
  await (await type('grip')).answer(seen)

  const cut = await type('grippe')
  // The connection goes while the request is open, so its failure leads to the offline hits and
  // not to an error.
  useOfflineStore().online = false
  await cut.fail()
  expect(error.value).toBeNull()
  expect(offlineHits.value?.map(({ entry }) => entry.title)).toEqual(['Apotheke'])

  useOfflineStore().online = true
  await pass()
  // The third request was sent by coming online alone, without typing.
  await requests[2]!.fail()
  expect([offlineHits.value, error.value]).toEqual([null, 'Das ging schief.'])
})

it('forgets the hits with the session', async () => {
  const { type, titles } = await openSearch()
  await (await type('holz')).answer([hit('a')])
  beginNextSession()
  // Nothing is awaited in between: the hits must be gone at once.
  expect(titles()).toBeUndefined()
})
