import type { DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { onSessionEnd } from '@/api/session'

/** Where the user left the search for a document. In memory only: snippets may be confidential. */
interface SearchPlace {
  query: string
  result: DocumentSearchResponse
  /** The hit that was opened. */
  index: number
}

let kept: SearchPlace | null = null
onSessionEnd(() => (kept = null))

export function keepSearchPlace(place: SearchPlace) {
  kept = place
}

/** Given once, and only for the same text. With it the list is as long as before, and can be scrolled to its place. */
export function takeSearchPlace(query: string): SearchPlace | null {
  const place = kept
  kept = null
  return place?.query === query ? place : null
}
