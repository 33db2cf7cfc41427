import type { DocumentSummary } from './documents'

export interface DocumentSearchHit {
  document: DocumentSummary
  page: number | null
  /** With `<mark>` around the matches, and HTML entities. */
  snippet: string | null
}

export type YearMode = 'calendar' | 'fiscal'

/** What the server understood of a search sentence. */
export interface ParsedSearchQuery {
  docType?: string
  party?: string
  minAmount?: number
  maxAmount?: number
  from?: string
  to?: string
  caseName?: string
  /** `phrase`: the words that the user took for the field. */
  fields?: { label: string; phrase: string; value: string }[]
  /** The words left over. */
  text?: string
  /** A bare year could mean the calendar year or the fiscal year. */
  yearChoice?: { year: number; active: YearMode } & Record<YearMode, { label: string }>
}

export interface DocumentSearchResponse {
  items: DocumentSearchHit[]
  nextCursor: string | null
  total: number
  corpusSize?: number
  tookMs: number
  parsed?: ParsedSearchQuery
  spelledAs?: { query: string } | null
}
