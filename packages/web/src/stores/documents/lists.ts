/*
 * Keeps the archive's lists by filter key, loads them page by page and holds their rows in step
 * with details learned elsewhere. A load takes or creates the list for its filters, returns it at
 * once while it is fresh, and otherwise fetches the first page. The list without filters also
 * shows the device's copy while the server is asked, and is saved there again after a live answer.
 * A reset drops both the lists and that copy.
 */
import { toDocumentSummary } from '@vandrel/shared'
import type { DocumentDetail, DocumentSummary } from '@vandrel/shared/wire/documents'
import { documentIndexItem } from '@/offline/documentIndexItem'
import { dropCache, loadCache, saveCache } from '@/offline/listCache'
import { rememberListed } from '@/offline/searchIndex'
import { DOCUMENT_PAGE, filtersKey, type ArchiveFilters } from './archiveFilters'
import { useAuthStore } from '../auth'
import { findItem, pagedLists } from '../pagedLists'
import { fetchPage } from './listPages'
import {
  DEFAULT_LIST_KEY,
  DOCUMENT_LIST_FRESH_MS,
  DOCUMENT_LISTS_MAX,
  newDocumentListState,
  type DocumentListState,
} from './listState'

const CACHE = 'ablage'

/** The lists of documents, one for each combination of filters. */
export function useDocumentLists() {
  const auth = useAuthStore()
  const kept = pagedLists<DocumentListState>({
    max: DOCUMENT_LISTS_MAX,
    freshMs: DOCUMENT_LIST_FRESH_MS,
    idOf: ({ id }) => id,
    load: ({ filters }): unknown => loadList(filters),
  })
  const { lists } = kept

  const listFor = (filters: ArchiveFilters) => lists.value[filtersKey(filters)] ?? null

  // Fills the list from the device while the request is under way. The check of `stateAt` comes
  // after the wait, because the server's answer may have arrived by then and must not be
  // overwritten by older rows.
  async function showCached(list: DocumentListState) {
    const cached = await loadCache<DocumentSummary[]>(CACHE, auth.user?.id)
    if (!cached || !Array.isArray(cached.data) || list.stateAt !== null) return
    Object.assign(list, {
      items: cached.data,
      total: cached.data.length,
      capped: cached.data.length >= DOCUMENT_PAGE, // the device keeps the first page only
      fromCache: true,
      stateAt: cached.savedAt,
    })
  }

  // Saves the rows for this user and also enters them in the device's search index, with the names
  // of sender and case as further words to find them by.
  function keepOnDevice(documents: DocumentSummary[]) {
    void saveCache(CACHE, auth.user?.id, documents)
    rememberListed(documents.map((doc) => documentIndexItem(doc, [doc.sender?.name, doc.case?.name])))
  }

  async function loadList(filters: ArchiveFilters, { force = false } = {}) {
    const list = kept.use(filtersKey(filters), () => newDocumentListState(filters))
    // Freshness counts only without `force`, which always leads to a request.
    if (!force && kept.isFresh(list)) return list

    const isMain = list.key === DEFAULT_LIST_KEY
    // The cached rows are read beside the request, not before it, so neither waits for the other.
    // `fromCache: false` stands before the page's changes, so that an answer which itself came
    // from a cache can still set it to true.
    const [hasArrived] = await Promise.all([
      kept.loadFirst(list, async (signal) => ({
        fromCache: false,
        ...(await fetchPage(list, null, signal)),
      })),
      isMain && list.stateAt === null ? showCached(list) : undefined,
    ])
    const isStillKept = lists.value[list.key] === list // not after the session has ended
    // Rows that came from a cache aren't saved again, since that would give old data a new date.
    if (isMain && hasArrived && isStillKept && !list.fromCache)
      keepOnDevice(list.items.slice(0, DOCUMENT_PAGE))
    return list
  }

  const loadMore = (filters: ArchiveFilters) => kept.loadNext(listFor(filters), fetchPage)

  function retryMore(filters: ArchiveFilters) {
    const list = listFor(filters)
    if (list) list.moreError = null
    return loadMore(filters)
  }

  /** A voided document leaves every list but that of the voided ones. */
  function showInLists(detail: DocumentDetail) {
    // A document can be in several lists at once, so each is searched. The held row is changed in
    // place and keeps its position, even where the new values no longer fit the list's filters.
    for (const list of Object.values(lists.value)) {
      const held = findItem(list.items, ({ id }) => id === detail.id)
      if (!held) continue
      if (detail.status === 'voided' && list.filters.status !== 'voided') {
        list.items.splice(list.items.indexOf(held), 1)
        // Keeps the count in step with the removed row, but never below zero.
        list.total = Math.max(0, list.total - 1)
      } else {
        Object.assign(held, toDocumentSummary(detail))
      }
    }
  }

  function resetLists() {
    kept.dropAll()
    void dropCache(CACHE)
  }

  return {
    lists,
    listFor,
    loadList,
    loadMore,
    retryMore,
    keepRows: kept.keepRows,
    invalidateLists: () => kept.invalidate(),
    showInLists,
    resetLists,
  }
}
