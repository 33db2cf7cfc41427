import { factNeedsCheck } from '@vandrel/shared'
import type { StoredDocument } from '../documents/documents'
import { missingFields } from '../documents/facts'

/** No guess from the text reaches this. */
export const SURE = 0.85

/** What a person must settle before the document counts as filed; null when nothing. */
export function questionFor(
  { docType, typeConfidence, facts }: Pick<StoredDocument, 'docType' | 'typeConfidence' | 'facts'>,
  hasText: boolean,
): string | null {
  const missing = missingFields(docType, facts)
  const isSure = typeConfidence >= SURE && missing.length === 0 && !facts.some(factNeedsCheck)
  if (isSure) return null
  if (!hasText) return 'Ich kann hier keinen Text lesen. Bitte sieh kurz nach.'
  if (missing.length > 0) return `Es fehlt: ${missing.join(', ')}`
  return docType === 'sonstiges'
    ? 'Was für ein Dokument ist das?'
    : 'Ich habe die Angaben im Text gefunden. Stimmen sie?'
}
