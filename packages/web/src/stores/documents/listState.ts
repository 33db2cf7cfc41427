import { isRecord } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { ApiError } from '@/api/errors'
import { type ArchiveFilters, emptyFilters, filtersKey, hasSearchText } from './archiveFilters'
import { newPagedList, type PagedList } from '../pagedLists'

/** A list loaded this recently is shown without asking again. */
export const DOCUMENT_LIST_FRESH_MS = 30_000
/** Lists kept at a time; the one used longest ago goes first. */
export const DOCUMENT_LISTS_MAX = 8

/** The archive without filters, the only list that the device keeps. */
export const DEFAULT_LIST_KEY = filtersKey(emptyFilters)

/** Filters that this device can apply itself when the server's search refuses them. */
export const SEARCH_FILTER_KEYS: readonly string[] = [
  'docType',
  'status',
  'caseId',
  'partyId',
  'from',
  'to',
  'minAmount',
  'maxAmount',
]

/** One list of documents as a screen has asked for it. */
export interface DocumentListState extends PagedList<DocumentSummary> {
  filters: ArchiveFilters
  mode: 'list' | 'search'
  /** `total` is an estimate. */
  approx: boolean
  deviceFiltered: boolean
  /** Search time at the server. */
  tookMs: number | null
  /** The excerpt that matches, by document id. */
  snippets: Record<string, string>
  fromCache: boolean
}

export const newDocumentListState = (filters: ArchiveFilters): DocumentListState => ({
  ...newPagedList(filtersKey(filters)),
  filters: { ...filters },
  mode: hasSearchText(filters) ? 'search' : 'list',
  approx: false,
  deviceFiltered: false,
  tookMs: null,
  snippets: {},
  fromCache: false,
})

export const hasMore = ({ nextCursor }: DocumentListState) => !!nextCursor

/** Whether the server refused a search for its filters alone, so that it can be repeated without them. */
export function isFilterValidationError(error: unknown): boolean {
  if (!(error instanceof ApiError) || error.code !== 'validation_error') return false
  const { status, details } = error
  return (
    (status === 400 || status === 422) &&
    Array.isArray(details) &&
    details.length > 0 &&
    details.every((detail) => SEARCH_FILTER_KEYS.includes(refusedField(detail)))
  )
}

function refusedField(detail: unknown) {
  const path = isRecord(detail) ? detail.path : null
  return String(Array.isArray(path) ? path[0] : path)
}
