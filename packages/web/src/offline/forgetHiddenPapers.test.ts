/*
 * Runs `forgetHiddenPapers` on a fake IndexedDB with mocked server answers, and checks what the
 * device still holds afterwards. The tests share the module's time of the last look, which holds
 * back another for an hour, so their order and their clocks matter.
 */
import 'fake-indexeddb/auto'
import type { DocumentProtection } from '@vandrel/shared/wire/documentRecord'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { KEPT_AT } from '@/platform/workerLists'
import { documentDetail } from '@/testing/documents'
import { keepOffline, offlineCopyIds } from './documents'
import { forgetHiddenPapers } from './forgetHiddenPapers'
import { loadCache, saveCache } from './listCache'
import { rememberedIds, rememberOffline } from './searchIndex'

it('takes a hidden paper from the kept list also where the device remembers no other', async () => {
  // Dates this look two hours back, so that the next test, on the real clock, isn't held back by
  // the hour.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 2 * 3_600_000)
  setSessionOwner({ userId: 'sabine', tenantId: 'firm' })
  await saveCache('ablage', 'sabine', [documentDetail('hidden')])
  vi.spyOn(api.documents, 'list').mockResolvedValue({ items: [], nextCursor: null, total: 0 })
  await forgetHiddenPapers()
  vi.restoreAllMocks()
  expect((await loadCache('ablage', 'sabine'))?.data).toEqual([])
})

it('forgets the copies and titles of papers that were hidden since, and notes no look at the others', async () => {
  const hidden = ['hidden', 'purged']
  const held = ['listed', 'open', 'unsure', ...hidden]
  for (const id of held) await keepOffline(documentDetail(id), new Blob(['Grundriss']))
  rememberOffline([...held, 'hiddenHit'].map((id) => ({ kind: 'document', id, title: 'Plan', text: '' })))
  rememberOffline([{ kind: 'note', id: 'hidden', title: 'Notiz', text: '' }])

  setSessionOwner({ userId: 'sabine', tenantId: 'firm' })
  await saveCache(
    'ablage',
    'sabine',
    held.map((id) => documentDetail(id)),
  )

  // On a dead line, the service worker answers with what it keeps: that is no look.
  const [items, former] = [[documentDetail('listed')], { items: held.map((id) => documentDetail(id)) }]
  // The header marks the answer as a kept one. The look ends before its time is noted, so the next
  // call may ask at once.
  const headers = { 'Content-Type': 'application/json', [KEPT_AT]: String(Date.now() - 3_600_000) }
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response(JSON.stringify(former), { headers }))
  await forgetHiddenPapers()

  const page = { items, nextCursor: null, total: 1 }
  const list = vi.spyOn(api.documents, 'list').mockResolvedValue(page)
  const get = vi.spyOn(api.documents, 'get')
  const protection = vi.spyOn(docRecordApi, 'loadProtection').mockImplementation(async (id) => {
    // Covers "hidden" and "hiddenHit", which has a title in the index but no copy. A 404 counts as
    // gone by its code: the proxy's `http_404` below must not delete anything.
    if (id.startsWith('hidden')) throw new ApiError(404, 'not_found', 'Weg.')
    if (id === 'unsure') throw new ApiError(404, 'http_404', 'Vom Proxy.')
    return { purged: id === 'purged' } as DocumentProtection
  })
  await forgetHiddenPapers()
  await forgetHiddenPapers() // back in the app a minute later

  expect(await offlineCopyIds()).toEqual(['listed', 'open', 'unsure'])
  expect(rememberedIds('document')).toEqual(['listed', 'open', 'unsure'])
  expect((await loadCache('ablage', 'sabine'))?.data).toEqual(items)
  // The note shares its id with a hidden paper and stays, since entries are forgotten by kind and
  // id.
  expect(rememberedIds('note')).toEqual(['hidden'])
  // One list, since the second call falls within the hour. Six remembered papers less the listed
  // one make 5 questions, each id once although most are both copy and title. The document itself
  // is never loaded, as that would count as seen.
  expect([list, protection, get].map(({ mock }) => mock.calls.length)).toEqual([1, 5, 0])
})

it('asks for every older paper in turn, also after the page was loaded anew', async () => {
  const older = Array.from({ length: 150 }, (_, index) => `paper-${index}`)
  rememberOffline(older.map((id) => ({ kind: 'document', id, title: 'Plan', text: '' })))
  vi.spyOn(api.documents, 'list').mockResolvedValue({ items: [], nextCursor: null, total: 0 })
  const protection = vi.spyOn(docRecordApi, 'loadProtection')
  // Drops the calls and answers that an earlier test may have left on this spy.
  protection.mockReset().mockResolvedValue({ purged: false } as DocumentProtection)
  const now = Date.now()
  // Steps of two hours get past the hourly limit. Three looks at up to 60 titles make 180, enough
  // to get round all 150.
  for (const hours of [2, 4, 6]) {
    vi.spyOn(Date, 'now').mockReturnValue(now + hours * 3_600_000)
    await forgetHiddenPapers()
  }
  expect(protection.mock.calls.map(([id]) => id)).toEqual(expect.arrayContaining(older))
})
