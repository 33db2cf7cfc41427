import type { FolderTableRow } from '@vandrel/shared/wire/folders'
import { computed, watch } from 'vue'
import type { FolderTableQuery } from '@/stores/folders'
import { useCasesStore } from '@/stores/cases'
import { filtersToColumnFilters } from '@/stores/documents/columnFilters'
import { hasMore as listHasMore, useDocumentsStore } from '@/stores/documents'
import { useReadingWatch } from '@/stores/documents/useReadingWatch'
import { useFoldersStore } from '@/stores/folders'
import { useOfflineStore } from '@/stores/offline'
import { countText } from './archiveTexts'
import type { ArchiveRoute } from './useArchiveRoute'

const NO_VALUES: FolderTableRow['values'] = Object.freeze({})
const COUNTS = ['total', 'count', 'needsYou'] as const

/**
 * The documents of the archive's place: inside a folder its table, elsewhere the list of all documents. Both live in
 * their stores; this loads the right one and reads them alike.
 */
export function useArchiveContent({
  folderId,
  filters,
  listKey,
  colFilters,
  sortState,
  setFilters,
}: ArchiveRoute) {
  const cases = useCasesStore()
  const documents = useDocumentsStore()
  const folders = useFoldersStore()
  const offline = useOfflineStore()

  /** Null in the list of all documents, which is all that a server without folders has. */
  const tableFolderId = computed(() => (folders.unavailable ? null : folderId.value))
  const isFolderMode = computed(() => tableFolderId.value !== null)

  // A table is narrowed to a project by its name. Until that is known it must not show, or it would show everything.
  const caseName = computed(() => cases.list.find(({ id }) => id === filters.value.caseId)?.name)
  const awaitsCase = computed(() => isFolderMode.value && !!filters.value.caseId && !caseName.value)
  const isCaseUnknown = computed(() => awaitsCase.value && cases.loaded && !cases.loading && !cases.error)

  const tableQuery = computed((): FolderTableQuery => ({
    sort: sortState.value.key,
    dir: sortState.value.dir,
    q: filters.value.q,
    filters: [...colFilters.value, ...filtersToColumnFilters(filters.value, caseName.value)],
  }))
  const contentKey = computed(() => {
    if (awaitsCase.value) return `c:${filters.value.caseId}`
    return tableFolderId.value
      ? `f:${JSON.stringify([tableFolderId.value, tableQuery.value])}`
      : `a:${listKey.value}`
  })

  const table = computed(() =>
    tableFolderId.value && !awaitsCase.value ? folders.tableFor(tableFolderId.value, tableQuery.value) : null,
  )
  const list = computed(() => (isFolderMode.value ? null : (documents.lists[listKey.value] ?? null)))
  const state = computed(() => table.value ?? list.value)

  /** Never fails: the stores keep a failure with the list or table. */
  async function loadContent(force = false) {
    if (awaitsCase.value) await cases.fetchList({ force: true })
    else if (tableFolderId.value) await folders.loadTable(tableFolderId.value, tableQuery.value, { force })
    else await documents.loadList(filters.value, { force })
  }
  watch(contentKey, () => void loadContent(), { immediate: true })
  watch(isCaseUnknown, (isUnknown) => isUnknown && void setFilters({ ...filters.value, caseId: null }), {
    flush: 'post',
  })
  watch(() => offline.uploadedTick, reloadAll)
  watch(
    () => folders.uploadedTick,
    () => void loadContent(true),
  )

  /** After a change that went past the stores: every list and the tree's counts may be out of date. */
  function reloadAll() {
    return Promise.all([folders.reloadAll(), loadContent(true)])
  }

  const loadMore = () =>
    tableFolderId.value
      ? folders.loadMoreTable(tableFolderId.value, tableQuery.value)
      : documents.loadMore(filters.value)
  const retryMore = () =>
    tableFolderId.value
      ? folders.retryMoreTable(tableFolderId.value, tableQuery.value)
      : documents.retryMore(filters.value)

  const items = computed(() => table.value?.items.map((row) => row.document) ?? list.value?.items ?? [])
  const beingRead = useReadingWatch(items)
  watch(
    () => beingRead.value.length > 0,
    (isReading) => isReading || void folders.reloadAll(), // they have been put into their folders
  )
  // Others file papers, too, and some are read after the tree has come: a folder must not count what it doesn't show.
  watch(
    () => table.value?.folder,
    (folder) => {
      const node = folders.node(folder?.id)
      const isOutdated = node && folder && COUNTS.some((count) => node[count] !== folder[count])
      if (isOutdated && !folders.treeLoading) void folders.loadTree({ force: true })
    },
  )
  const rows = computed(
    () =>
      table.value?.items ?? items.value.map((document) => ({ document, folderId: null, values: NO_VALUES })),
  )
  const error = computed(() => (awaitsCase.value ? cases.error : state.value?.error) ?? null)

  const isFirstLoad = computed(() => {
    if (items.value.length > 0 || error.value) return false
    return !state.value?.stateAt || !!list.value?.loading
  })
  /** Deleted, or hidden from the user, perhaps while it was open. */
  const isFolderMissing = computed(
    () => isFolderMode.value && !!folders.tree && !folders.treeLoading && !folders.node(tableFolderId.value),
  )
  const count = computed(() => (state.value?.stateAt && !isFolderMissing.value ? countText(state.value) : ''))
  const hasMore = computed(() => {
    if (!list.value) return !!table.value?.nextCursor
    return listHasMore(list.value) || (list.value.fromCache && list.value.capped)
  })

  return {
    isFolderMode,
    contentKey,
    table,
    list,
    state,
    items,
    rows,
    error,
    isFirstLoad,
    isFolderMissing,
    count,
    hasMore,
    loadContent,
    reloadAll,
    loadMore,
    retryMore,
  }
}
