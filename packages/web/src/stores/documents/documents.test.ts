/*
 * Drives the documents store against stubbed API calls, through its lists, its polling of
 * documents being read and its writes. Each test starts with a fresh Pinia, so lists and details
 * are empty, and spies, globals and timers are put back afterwards. Many cases are about order:
 * `lateAnswer` holds a request open until the test settles it, which decides whether an old answer
 * may still change the newer state. The first import installs an IndexedDB in memory, which the
 * copies on the device need.
 */
import 'fake-indexeddb/auto'
import type { DocumentDetail, DocumentListPage, Fact } from '@vandrel/shared/wire/documents'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { keepOffline, readOfflineDetail } from '@/offline/documents'
import { KEPT_AT } from '@/platform/workerLists'
import { documentDetail, documentSummary } from '@/testing/documents'
import { lateAnswer } from '@/testing/lateAnswer'
import { useFoldersStore } from '../folders'
import { emptyFilters } from './archiveFilters'
import { useDocumentsStore } from '.'

const refusal = (status: number) => new ApiError(status, `http_${status}`, 'Das geht nicht.')
/**
 * The total is 9 however many ids are given, so a test can tell a count from the server from one
 * made of the rows.
 */
const page = (ids: string[], nextCursor: string | null = null): DocumentListPage => ({
  items: ids.map((id) => documentSummary(id)),
  nextCursor,
  total: 9,
})
const idsOf = ({ items }: { items: { id: string }[] }) => items.map(({ id }) => id)

let documents: ReturnType<typeof useDocumentsStore>
beforeEach(() => {
  setActivePinia(createPinia())
  documents = useDocumentsStore()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

describe('lists', () => {
  it('asks again only when the list is stale, and keeps its items over a failure', async () => {
    const list = vi
      .spyOn(api.documents, 'list')
      .mockResolvedValueOnce(page(['a']))
      .mockRejectedValue(refusal(500))
    const state = await documents.loadList(emptyFilters)
    // A copy of the filters must find the same list: lists are told apart by the values of their
    // filters, not by the object.
    await documents.loadList({ ...emptyFilters })
    expect(list).toHaveBeenCalledOnce()

    documents.invalidateLists()
    // The failure does not reject `loadList`. It lands in `state.error` of the same state object,
    // beside the items that were there before.
    expect(await documents.loadList(emptyFilters)).toBe(state)
    expect([idsOf(state), state.error, state.loading]).toEqual([['a'], 'Das geht nicht.', false])
  })

  it('tells since when it is so where the service worker answers in place of the server', async () => {
    const lastWeek = Date.now() - 6 * 86_400_000
    const headers = { 'Content-Type': 'application/json', [KEPT_AT]: `${lastWeek}` }
    vi.stubGlobal('fetch', async () => new Response(JSON.stringify(page(['a'])), { headers }))
    const saved = vi.spyOn(Storage.prototype, 'setItem')
    const state = await documents.loadList(emptyFilters)
    expect([idsOf(state), state.fromCache, state.stateAt]).toEqual([['a'], true, lastWeek])
    // An answer that was itself kept on the device must not be saved again as if it were new.
    expect(saved).not.toHaveBeenCalledWith('zandro.cache.ablage', expect.anything())

    vi.stubGlobal('fetch', async () => Response.json(page(['b'])))
    // Asks again without `force`, unlike a list that the server itself has just answered: one from
    // the service worker does not count as fresh.
    await documents.loadList(emptyFilters)
    expect([idsOf(state), state.fromCache]).toEqual([['b'], false])
  })

  it('drops a further page that arrives after the list was loaded anew', async () => {
    const late = lateAnswer<DocumentListPage>()
    vi.spyOn(api.documents, 'list')
      .mockResolvedValueOnce(page(['a', 'b'], 'after-b'))
      .mockReturnValueOnce(late.promise)
      .mockResolvedValueOnce(page(['new', 'a'], 'after-a'))
    const state = await documents.loadList(emptyFilters)
    const more = documents.loadMore(emptyFilters)
    await documents.loadList(emptyFilters, { force: true })
    // This page continues the old list after b. Appended to the new one it would put c behind a
    // and replace the cursor `after-a`. Although the page is dropped, `loadingMore` has to end.
    late.give(page(['c'], 'after-c'))
    await more

    expect([idsOf(state), state.nextCursor, state.loadingMore]).toEqual([['new', 'a'], 'after-a', false])
  })

  it('leaves the rows in their places while somebody fills in cells, also when own files have arrived', async () => {
    vi.spyOn(api.documents, 'list')
      .mockResolvedValueOnce(page(['a', 'b']))
      .mockResolvedValue(page(['new', 'a']))
    const state = await documents.loadList(emptyFilters)
    const { keepRows } = useFoldersStore()
    keepRows(true)
    await documents.loadList(emptyFilters, { force: true })
    expect(idsOf(state)).toEqual(['a', 'b'])

    // The rows that arrived meanwhile take their places once the hold is released, and not before
    // the pending promises have run.
    keepRows(false)
    await flushPromises()
    expect(idsOf(state)).toEqual(['new', 'a'])
  })

  it('keeps its length when it is loaded anew, however long it has grown', async () => {
    const list = vi.spyOn(api.documents, 'list')
    const answerPages = () =>
      list
        .mockResolvedValueOnce(page(['a', 'b'], 'after-b'))
        .mockResolvedValueOnce(page(['c', 'd'], 'after-d'))
    answerPages()
    const state = await documents.loadList(emptyFilters)
    await documents.loadMore(emptyFilters)
    // The reload has to use up both queued pages. With the first alone, a list grown to four rows
    // would shrink to two and its cursor would fall back to `after-b`.
    answerPages()
    await documents.loadList(emptyFilters, { force: true })
    expect([idsOf(state), state.nextCursor]).toEqual([['a', 'b', 'c', 'd'], 'after-d'])
  })

  it('filters a search itself when the server refuses the filters, on every further page too', async () => {
    const filters = { ...emptyFilters, q: 'holz', type: 'angebot' }
    // Each page holds one hit of the wanted type and one to be dropped, and the server's total of
    // 40 counts both kinds.
    const hits = (id: string, nextCursor: string | null) => ({
      items: [documentSummary(id, { docType: 'angebot' }), documentSummary(`not-${id}`)].map((document) => ({
        document,
        page: 1,
        snippet: 'Holz',
      })),
      nextCursor,
      total: 40,
      tookMs: 3,
    })
    const query = vi
      .spyOn(api.search, 'query')
      .mockRejectedValueOnce(new ApiError(422, 'validation_error', '', [{ path: 'docType' }]))
      .mockResolvedValueOnce(hits('a', 'next'))
      .mockResolvedValueOnce(hits('b', null))

    const state = await documents.loadList(filters)
    // Once the device filters, the server's total is of no use: the rows found so far are counted,
    // 1 and then 2, and the count is approximate while a further page remains.
    expect(state).toMatchObject({ total: 1, approx: true })
    await documents.loadMore(filters)

    expect([idsOf(state), state.total, state.approx]).toEqual([['a', 'b'], 2, false])
    // The refused request is repeated without filters, and the next page leaves them out at once
    // instead of being refused again.
    expect(query.mock.calls.map(([, options]) => options?.filters)).toEqual([{ docType: 'angebot' }, {}, {}])
  })

  it('takes a voided document out of all lists but that of the voided', async () => {
    // A function builds a new page for each call, so the two lists share no items and a change to
    // one cannot show in the other.
    vi.spyOn(api.documents, 'list').mockImplementation(() => Promise.resolve(page(['a', 'b'])))
    const all = await documents.loadList(emptyFilters)
    const voided = await documents.loadList({ ...emptyFilters, status: 'voided' })
    documents.applyDetail(documentDetail('a', { status: 'voided' }))

    expect([idsOf(all), all.total, idsOf(voided)]).toEqual([['b'], 8, ['a', 'b']])
  })

  it('leaves nothing to the next user, not even a late answer', async () => {
    const late = lateAnswer<DocumentListPage>()
    vi.spyOn(api.documents, 'list').mockReturnValue(late.promise)
    documents.applyDetail(documentDetail('a'))
    const loading = documents.loadList(emptyFilters)
    // The session changes while the request is still open, so both what is already held and what
    // arrives later must be gone.
    beginNextSession()
    late.give(page(['a']))
    await loading

    expect([documents.lists, documents.details]).toEqual([{}, {}])
  })
})

it('completes a copy on the device that was kept while its document was being read', async () => {
  await keepOffline(documentDetail('a', { status: 'processing' }), new Blob(['Plan']))
  vi.spyOn(api.documents, 'get').mockResolvedValue(documentDetail('a', { status: 'filed' }))
  await documents.waitUntilProcessed('a')
  // The copy is rewritten in the background and may not be finished when `waitUntilProcessed`
  // resolves, so the check is repeated until it holds.
  await vi.waitFor(async () => expect(await readOfflineDetail('a')).toMatchObject({ status: 'filed' }))
})

describe('while the server reads a document', () => {
  const reading = documentDetail('a', { status: 'processing' })
  beforeEach(() => void vi.useFakeTimers())

  it('polls once for all who watch, until the last lets go', async () => {
    const get = vi.spyOn(api.documents, 'get').mockResolvedValue(reading)
    const [one, other] = [documents.watchProcessing('a'), documents.watchProcessing('a')]
    await vi.advanceTimersByTimeAsync(1500)
    one()
    // Letting go twice counts once. If it counted twice, the other watcher's hold would be gone
    // and the second poll would not happen.
    one()
    await vi.advanceTimersByTimeAsync(1500)
    other()
    await vi.advanceTimersByTimeAsync(9000)

    expect(get).toHaveBeenCalledTimes(2)
  })

  it('gives up after eight failures in a row, not after eight in all', async () => {
    // Seven failures, one success that starts the count again, then eight failures in a row: 7 + 1
    // + 8 = 16 calls.
    let calls = 0
    vi.spyOn(api.documents, 'get').mockImplementation(() =>
      ++calls === 8 ? Promise.resolve(reading) : Promise.reject(refusal(500)),
    )
    // The catch is attached before the clock moves, since the promise rejects while the timers
    // advance and would otherwise count as unhandled.
    const failure = documents.waitUntilProcessed('a').catch((error: unknown) => error)
    await vi.advanceTimersByTimeAsync(60_000)

    expect([calls, await failure]).toEqual([16, refusal(500)])
  })
})

describe('writes', () => {
  const fact = (id: string) =>
    ({ id, valueType: 'money', valueText: '1', valueNum: 1, status: 'proposed', source: 'ai' }) as Fact

  it('lets no slow answer undo a newer one', async () => {
    const slow = lateAnswer<DocumentDetail>()
    vi.spyOn(api.documents, 'get').mockReturnValueOnce(slow.promise)
    vi.spyOn(api.documents, 'patch').mockResolvedValue(documentDetail('a', { title: 'Neu' }))
    const loaded = documents.loadDetail('a', { force: true })
    await documents.patchDocument('a', { title: 'Neu' })
    // The read began before the patch but answers after it. It must neither overwrite the store
    // nor hand its caller the old title.
    slow.give(documentDetail('a', { title: 'Alt' }))
    expect([(await loaded).title, documents.details.a?.title]).toEqual(['Neu', 'Neu'])
  })

  it('takes back a refused confirmation, but not the correction made meanwhile', async () => {
    const held = documents.applyDetail(
      documentDetail('a', { status: 'needs_review', facts: [fact('net'), fact('gross')] }),
    )
    const confirmation = lateAnswer<DocumentDetail>()
    vi.spyOn(api.documents, 'confirm').mockReturnValue(confirmation.promise)
    // Reading the document again fails as well, so the state before the confirmation has to come
    // from the store itself.
    vi.spyOn(api.documents, 'get').mockRejectedValue(refusal(500))
    vi.spyOn(api.facts, 'patch').mockResolvedValue({ ...fact('gross'), valueText: '2', status: 'confirmed' })

    const confirming = documents.confirm('a')
    // The new status shows at once, before the server has answered.
    expect(held.status).toBe('filed')
    await documents.editFact('a', 'gross', '2')
    confirmation.refuse(refusal(500))
    await expect(confirming).rejects.toThrow()
    await flushPromises()

    // Taking back works fact by fact: `net` returns to proposed, while `gross` keeps the value and
    // status of the correction. Restoring the whole earlier document would lose it.
    expect(held).toMatchObject({
      status: 'needs_review',
      facts: [{ status: 'proposed' }, { valueText: '2', status: 'confirmed' }],
    })
  })

  it.each([
    ['refuses the name', () => Promise.reject(refusal(422))],
    ['takes the name for another project', () => Promise.resolve({ values: {} })],
  ])('sets the project by its id when the server %s', async (_case, byName) => {
    const inCase = (id: string) =>
      documentDetail('a', { case: { id, name: 'Hofer', number: null, kind: 'project' } })
    vi.spyOn(ablageApi.documents, 'fields').mockImplementation(byName)
    vi.spyOn(api.documents, 'get').mockResolvedValue(inCase('namesake'))
    const patch = vi.spyOn(api.documents, 'patch').mockResolvedValue(inCase('meant'))
    // The name is tried first. A refusal, or a document that then turns out to be in `namesake`,
    // leads to a single patch with the id alone.
    await documents.patchDocument('a', { caseId: 'meant' }, { caseName: 'Hofer' })

    expect(patch.mock.calls).toEqual([['a', { caseId: 'meant' }]])
    expect(documents.details.a?.case?.id).toBe('meant')
  })
})
