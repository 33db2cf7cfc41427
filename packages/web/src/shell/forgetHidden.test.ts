/*
 * Checks that whatever was closed to a user disappears from everything that holds it: the cached
 * lists, the site entries in local storage, the service worker's cache and the open stores. Each
 * test first fills these places as if access were still given, then lets the mocked server answer
 * with less and calls `forgetHidden`. The service worker is one mock shared by the whole file, so
 * its calls are cleared before a test counts on them.
 */
import type { CaseDetail, CaseRecord } from '@vandrel/shared/wire/cases'
import type { TodayOverview } from '@vandrel/shared/wire/today'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { watch } from 'vue'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { loadCache, saveCache } from '@/offline/listCache'
import { SITE_CACHE_PREFIX } from '@/offline/siteCache'
import { useAuthStore } from '@/stores/auth'
import { useCasesStore } from '@/stores/cases'
import { useDocumentsStore } from '@/stores/documents'
import { emptyFilters } from '@/stores/documents/archiveFilters'
import { useFoldersStore } from '@/stores/folders'
import { useTodayStore } from '@/stores/tasks/today'
import { documentDetail } from '@/testing/documents'
import { sessionOf } from '@/testing/sessions'
import { forgetHidden } from './forgetHidden'

/** Its lists name what was hidden, too, and are shown without network. */
const worker = { postMessage: vi.fn() }
// The controller is added to the existing navigator object, so its other properties stay usable.
vi.stubGlobal('navigator', Object.assign(navigator, { serviceWorker: { controller: worker } }))

it('leaves nothing of a project on the device that was closed to its user', async () => {
  setActivePinia(createPinia())
  await useAuthStore().setSession(sessionOf('jonas'))
  const [open, closed] = ['open', 'closed'].map((id) => ({ id, name: id }) as CaseRecord)
  // The cache is stored under the user's name and still holds both projects, as after a visit
  // before the closing.
  await saveCache('cases', 'jonas', [open, closed])
  for (const { id } of [open!, closed!])
    localStorage.setItem(`${SITE_CACHE_PREFIX}diary:${id}:2026-01-05`, '{}')
  // The first answer fills the details of the project; every later one says that it is gone.
  vi.spyOn(api.cases, 'get')
    .mockResolvedValueOnce(closed as CaseDetail)
    .mockRejectedValue(new ApiError(404, 'not_found', 'Dieses Projekt gibt es nicht.'))
  const cases = useCasesStore()
  await cases.fetchDetail('closed')
  const reasons: unknown[] = []
  // A synchronous watcher runs at the very moment the details change, so it records whether the
  // error was already set by then. With the default timing it would run later and could not show
  // the order.
  watch(
    () => cases.details.closed,
    () => reasons.push(cases.detailError.closed),
    { flush: 'sync' },
  )

  // The server's list is held back until the two cached projects are in the store, so the test
  // covers the harder order: the closed project is shown again from the cache and must still go.
  vi.spyOn(api.cases, 'list').mockImplementation(async () => {
    await vi.waitUntil(() => cases.list.length === 2) // the device is quicker
    return [open!]
  })
  worker.postMessage.mockClear()
  await forgetHidden()
  // The details may be dropped only after `forgetHidden` has resolved, hence the wait.
  await vi.waitFor(() => expect(cases.details).toEqual({}))
  expect(worker.postMessage).toHaveBeenCalledWith({ type: 'CLEAR_API_CACHE' })
  // Exactly one entry means that the details changed once, with the reason already in place.
  expect(reasons).toEqual(['Dieses Projekt gibt es nicht.']) // else an open one went without a word, and what was typed there
  expect((await loadCache('cases', 'jonas'))?.data).toEqual([open])
  const sites = Object.keys(localStorage).filter((key) => key.startsWith(SITE_CACHE_PREFIX))
  // Only the diary entry of the closed project goes; the open one keeps its own.
  expect(sites).toEqual([`${SITE_CACHE_PREFIX}diary:open:2026-01-05`])
})

it('leaves no bill on the stored Heute whose folder was closed to its user', async () => {
  setActivePinia(createPinia())
  await useAuthStore().setSession(sessionOf('sabine'))
  // The count is derived from the ids, so a stored overview with the bill removed but the old
  // number would fail the comparison.
  const overviewOf = (...ids: string[]) =>
    ({ needsYou: ids.map((id) => ({ id })), stats: { needsYou: ids.length } }) as TodayOverview
  await saveCache('today', 'sabine', overviewOf('bill', 'letter'))
  vi.spyOn(api.today, 'get').mockResolvedValue(overviewOf('letter'))

  await forgetHidden()
  // Both copies are checked, the one on the device and the one in the store, since either could
  // still show the bill.
  expect((await loadCache<TodayOverview>('today', 'sabine'))?.data).toEqual(overviewOf('letter'))
  expect(useTodayStore().tasks).toEqual([{ id: 'letter' }])
})

it('holds no paper in the open app whose folder was closed to its user', async () => {
  setActivePinia(createPinia())
  await useAuthStore().setSession(sessionOf('sabine'))
  const documents = useDocumentsStore()
  const folders = useFoldersStore()
  const pageOf = (...ids: string[]) => ({
    items: ids.map((id) => documentDetail(id)),
    nextCursor: null,
    total: ids.length,
  })
  // Both sources name the bill at first: the archive list and the table of its folder.
  const list = vi.spyOn(api.documents, 'list').mockResolvedValue(pageOf('bill', 'letter'))
  const rows = { folder: {}, columns: [], items: [{ document: documentDetail('bill') }], total: 1 }
  vi.spyOn(ablageApi.folders, 'table').mockResolvedValue(rows as never)
  const archive = await documents.loadList(emptyFilters)
  await folders.loadTable('bills')
  // "captured" stands for details that no list has ever named.
  for (const id of ['bill', 'letter', 'captured']) documents.applyDetail(documentDetail(id))

  // The bill is missing from the new list, and the tree has no folders left, so the loaded table
  // has nothing to belong to.
  list.mockResolvedValue(pageOf('letter'))
  vi.spyOn(ablageApi.folders, 'tree').mockResolvedValue({ items: [], inboxId: null } as never)
  vi.spyOn(docRecordApi, 'loadProtection').mockRejectedValue(new ApiError(404, 'not_found', 'Weg.'))
  await new Promise((passed) => setTimeout(passed, 2)) // news count from the next millisecond
  noteNews()
  // Logging in or loading may have posted messages already; only those of `forgetHidden` should
  // count.
  worker.postMessage.mockClear()
  await forgetHidden()
  expect(worker.postMessage).toHaveBeenCalledWith({ type: 'CLEAR_API_CACHE' })
  // Details go when their paper has dropped out of the list. One that was in none is kept, even
  // with the protection request failing.
  expect(Object.keys(documents.details)).toEqual(['letter', 'captured'])
  // `archive` is the object from the first load, so a newly created list without the bill would
  // not be enough.
  expect(archive.items.map(({ id }) => id)).toEqual(['letter'])
  expect(folders.tables).toEqual({})
})
