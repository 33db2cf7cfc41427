import type { DocTypeId } from '@vandrel/shared'
import type { DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { onSessionEnd } from '@/api/session'
import type { MaskTexts } from './searchMask'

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

/** The mask of which a hit was opened. */
interface MaskPlace {
  docType: DocTypeId
  texts: MaskTexts
}

const entryOf = () => Number(window.history.state?.position ?? 0)
let leftMask: (MaskPlace & { entry: number }) | null = null
onSessionEnd(() => (leftMask = null))

export const keepMaskPlace = (place: MaskPlace) => void (leftMask = { ...place, entry: entryOf() })

/** Only the way back leads to the mask's other hits: whoever comes to the search anew begins anew. */
export const isMaskLeft = () => leftMask?.entry === entryOf()

/** Once: the next way back may be that from another hit. */
export function takeMaskPlace(): MaskPlace | null {
  if (!isMaskLeft()) return null
  const place = leftMask
  leftMask = null
  return place
}
