/*
 * Holds folder records and a bounded set of paged folder tables, one for each combination of
 * folder, sort, search and filters. A load finds or makes the table under its key, returns it at
 * once while it is fresh, and otherwise fetches the first page. Further pages go on from the
 * table's cursor, and a cursor the server rejects leads back to a forced first load. The folder
 * that comes with a first page is stored by id, so the next table made for it starts with its
 * columns.
 */
import type { ColumnFilter, Folder, FolderField, FolderTableRow } from '@vandrel/shared/wire/folders'
import { ref } from 'vue'
import { askAnew } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { newPagedList, pagedLists, pageLimit, withPage, type PagedList } from '../pagedLists'

export const FOLDER_TABLE_FRESH_MS = 30_000
export const FOLDER_TABLES_MAX = 6
export const FOLDER_TABLE_PAGE = 50
const MOST_AT_ONCE = 200

export interface FolderTableQuery {
  sort: string
  dir: 'asc' | 'desc'
  q: string
  filters: readonly ColumnFilter[]
}

/**
 * The freeze is shallow and does not cover the filters array, but loadTable copies the filters
 * before it keeps them.
 */
export const DEFAULT_TABLE_QUERY: Readonly<FolderTableQuery> = Object.freeze({
  sort: '@date',
  dir: 'desc',
  q: '',
  filters: [],
})

export interface FolderTableState extends PagedList<FolderTableRow> {
  folderId: string
  query: FolderTableQuery
  folder: Folder | null
  columns: FolderField[]
}

/**
 * Searches that differ only in case or outer spaces share a table: " Invoice" and "invoice" give
 * the same key. The order of the filters does count.
 */
export const folderTableKey = (folderId: string, { sort, dir, q, filters }: FolderTableQuery) =>
  JSON.stringify([folderId, sort, dir, q.trim().toLowerCase(), filters])

const idOf = ({ document }: FolderTableRow) => document.id

export type TableState = ReturnType<typeof useTableState>

/** Folders in full, and the pages of their tables. */
export function useTableState() {
  const folders = ref<Record<string, Folder>>({})
  const kept = pagedLists<FolderTableState>({
    max: FOLDER_TABLES_MAX,
    freshMs: FOLDER_TABLE_FRESH_MS,
    idOf,
    // The written return type stops type inference from going in a circle, since loadTable itself
    // uses kept.
    load: ({ folderId, query }): unknown => loadTable(folderId, query),
  })
  const tables = kept.lists

  const tableFor = (folderId: string, query: FolderTableQuery = DEFAULT_TABLE_QUERY) =>
    tables.value[folderTableKey(folderId, query)] ?? null
  const tablesOf = (folderId: string) =>
    Object.values(tables.value).filter((table) => table.folderId === folderId)

  // Sends the query the table was made with, not the caller's, so later pages match the rows
  // already held. A null cursor asks for the first page.
  function fetchRows(table: FolderTableState, cursor: string | null, signal?: AbortSignal) {
    const limit = pageLimit(table, cursor, { page: FOLDER_TABLE_PAGE, most: MOST_AT_ONCE })
    return ablageApi.folders.table(table.folderId, { ...table.query, cursor, limit }, signal)
  }

  /** Never fails: the table keeps the error. */
  async function loadTable(
    folderId: string,
    query: FolderTableQuery = DEFAULT_TABLE_QUERY,
    { force = false } = {},
  ) {
    const key = folderTableKey(folderId, query)
    // The query and its filters are copied, so a caller who later edits its own objects cannot
    // make the table differ from its key.
    const table = kept.use(key, () => ({
      ...newPagedList<FolderTableRow>(key),
      folderId,
      query: { ...query, filters: query.filters.map((filter) => ({ ...filter })) },
      folder: folders.value[folderId] ?? null,
      columns: folders.value[folderId]?.fields ?? [],
    }))
    if (!force && kept.isFresh(table)) return table

    await kept.loadFirst(table, async (signal) => {
      // What a cell has saved meanwhile would show its former value again.
      const { answer } = await askAnew(
        () => fetchRows(table, null, signal),
        () => !signal.aborted && table.items.length > 0,
      )
      const { folder, columns, items, total, nextCursor, totalCapped } = answer
      // An aborted load must not replace the folder that a later one has stored.
      if (!signal.aborted) folders.value[folderId] = folder
      return { folder, columns, items, total, nextCursor: nextCursor ?? null, capped: !!totalCapped }
    })
    return table
  }

  const loadMoreTable = (folderId: string, query: FolderTableQuery = DEFAULT_TABLE_QUERY) =>
    kept.loadNext(tableFor(folderId, query), async (table, cursor) => {
      try {
        const { items, total, nextCursor } = await fetchRows(table, cursor)
        return {
          items: withPage(table.items, items, idOf),
          total,
          nextCursor: nextCursor ?? null,
        }
      } catch (failure) {
        // Only a rejected cursor is handled here; other failures are passed on to loadNext. The
        // reload needs no await or catch because loadTable keeps its errors in the table, and the
        // empty result adds no rows.
        if (!isApiError(failure) || failure.code !== 'bad_cursor') throw failure
        void loadTable(folderId, query, { force: true }) // the cursor has run out
        return {}
      }
    })

  function retryMoreTable(folderId: string, query: FolderTableQuery = DEFAULT_TABLE_QUERY) {
    const table = tableFor(folderId, query)
    if (table) table.moreError = null
    return loadMoreTable(folderId, query)
  }

  /** All tables, or those of one folder. */
  const invalidateTables = (folderId?: string) =>
    kept.invalidate((table) => !folderId || table.folderId === folderId)

  function forgetFolder(folderId: string) {
    delete folders.value[folderId]
    // tablesOf returns a new array, so dropping tables does not disturb the loop.
    for (const { key } of tablesOf(folderId)) kept.drop(key)
  }

  function resetTables() {
    kept.dropAll()
    folders.value = {}
  }

  return {
    folders,
    tables,
    tableFor,
    tablesOf,
    loadTable,
    keepRows: kept.keepRows,
    loadMoreTable,
    retryMoreTable,
    invalidateTables,
    forgetFolder,
    resetTables,
  }
}
