/*
 * Fetches one page of a document list, by plain listing or by text search, and returns the changes
 * to the list's state without applying them. Both ways add a later page to the rows held and let a
 * first page replace them. A search whose filters the server refuses is repeated without them, and
 * the device then filters the hits itself.
 */
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { keptSince } from '@/api/client'
import { api } from '@/api/tables/api'
import {
  DOCUMENT_PAGE,
  filterDocuments,
  SEARCH_TEXT_MAX,
  toDocumentQuery,
  toListPageQuery,
} from './archiveFilters'
import { pageLimit, withPage } from '../pagedLists'
import { isFilterValidationError, type DocumentListState } from './listState'

type Changes = Partial<DocumentListState>

const MOST_AT_ONCE = 100

const idOf = ({ id }: DocumentSummary) => id

/** Fetches the page at `cursor`, or the first one, and gives what it makes of the list. */
export const fetchPage = (list: DocumentListState, cursor: string | null, signal?: AbortSignal) =>
  list.mode === 'search' ? searchPage(list, cursor, signal) : listPage(list, cursor, signal)

async function listPage(
  list: DocumentListState,
  cursor: string | null,
  signal?: AbortSignal,
): Promise<Changes> {
  const limit = pageLimit(list, cursor, { page: DOCUMENT_PAGE, most: MOST_AT_ONCE })
  // A first page that reloads a list must bring back as many rows as it showed, or it would shrink
  // under the reader. With 250 rows shown and 100 in each answer, the loop below ends after 300.
  const shown = cursor ? 0 : list.items.length
  let page = await api.documents.list(toListPageQuery(list.filters, cursor, limit), signal)
  // Read from the first answer, before the loop puts a newly built object into `page`.
  const keptAt = keptSince(page)
  while (page.nextCursor && page.items.length < shown) {
    const next = await api.documents.list(toListPageQuery(list.filters, page.nextCursor, limit), signal)
    page = { ...next, items: withPage(page.items, next.items, idOf) }
  }
  // A later page that doesn't say whether its total is capped keeps what the list knew. The cache
  // fields are set only for a kept answer, so otherwise the caller's own values stand.
  return {
    items: withPage(cursor ? list.items : [], page.items, idOf),
    nextCursor: page.nextCursor ?? null,
    total: page.total,
    capped: page.totalCapped ?? (cursor ? list.capped : false),
    ...(keptAt && { fromCache: true, stateAt: keptAt }),
  }
}

async function searchPage(
  list: DocumentListState,
  cursor: string | null,
  signal?: AbortSignal,
): Promise<Changes> {
  const q = list.filters.q.trim().slice(0, SEARCH_TEXT_MAX)
  const filters = toDocumentQuery(list.filters)
  // A first page always asks the server to filter.
  let deviceFiltered = cursor !== null && list.deviceFiltered
  // Reads `deviceFiltered` at each call, so the same function serves for the repeated search
  // without filters.
  const search = () =>
    api.search.query(q, { filters: deviceFiltered ? {} : filters, limit: DOCUMENT_PAGE, cursor, signal })

  let answer: DocumentSearchResponse
  try {
    answer = await search()
  } catch (failure) {
    // A later page keeps to the way the list began, so its refusal is passed on. With no filters
    // set, the second request would equal the first.
    if (cursor || Object.keys(filters).length === 0 || !isFilterValidationError(failure)) throw failure
    deviceFiltered = true
    answer = await search()
  }

  const found = filterDocuments(
    answer.items.map((hit) => hit.document),
    list.filters,
    deviceFiltered,
  )
  const items = withPage(cursor ? list.items : [], found, idOf)
  const snippets = Object.fromEntries(
    answer.items.map(({ document, snippet }) => [document.id, snippet ?? '']),
  )
  // When the device filters, the total counts only the matches found so far: 20 hits of which 7
  // fit give 7, an estimate while more pages remain.
  return {
    items,
    snippets: { ...(cursor ? list.snippets : {}), ...snippets },
    nextCursor: answer.nextCursor ?? null,
    tookMs: answer.tookMs ?? null,
    capped: false,
    deviceFiltered,
    total: deviceFiltered ? items.length : answer.total,
    // The device knows only a document's sender, the server all its parties.
    approx: deviceFiltered && !!(answer.nextCursor || list.filters.partyId),
  }
}
