import { isConfidential } from '@vandrel/shared'
import type { DocumentDetail, DocumentSummary } from '@vandrel/shared/wire/documents'
import type { OfflineIndexItem } from './searchIndex'

type IndexedDocument = Pick<DocumentSummary, 'id' | 'title' | 'docType' | 'documentDate'> &
  Partial<Pick<DocumentDetail, 'dataClass'>>

/**
 * A document as the search without network knows it. Of documents about health or employment only the title stays
 * on the device.
 */
export const documentIndexItem = (
  { id, title, docType, documentDate, dataClass }: IndexedDocument,
  texts: readonly (string | null | undefined)[],
): OfflineIndexItem => ({
  kind: 'document',
  id,
  title,
  text: isConfidential({ docType, dataClass }) ? '' : texts.filter(Boolean).join(' · '),
  date: documentDate,
  to: `/dokument/${encodeURIComponent(id)}`,
})
