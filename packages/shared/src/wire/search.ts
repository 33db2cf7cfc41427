import type { DocumentSummary } from './documents'

export interface DocumentSearchHit {
  document: DocumentSummary
  page: number | null
  /** With `<mark>` around the matches, and HTML entities. */
  snippet: string | null
}

export interface DocumentSearchResponse {
  items: DocumentSearchHit[]
  nextCursor: string | null
  total: number
  corpusSize?: number
  tookMs: number
  parsed?: unknown
  spelledAs?: { query: string } | null
}
