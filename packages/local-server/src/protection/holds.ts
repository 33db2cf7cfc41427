import type { LegalHold } from '@vandrel/shared/wire/documentRecord'
import { firmTable, type Firm } from '../core/session'
import { visibleWithPaper } from '../documents/documents'

export interface StoredHold extends Pick<LegalHold, 'id' | 'reason' | 'setAt' | 'setBy'> {
  documentId: string
}

/** The holds that apply now; those that were released stand in the document's history. */
export const holds = firmTable<StoredHold>('legalHolds', {
  missing: 'Diese Sperre gibt es nicht mehr.',
  visibleTo: visibleWithPaper,
})

export const holdsOf = (firm: Firm, documentId: string) => holds(firm).where('documentId', documentId)
