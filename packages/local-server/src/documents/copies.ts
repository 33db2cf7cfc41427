import { wholeFirm, type Firm } from '../core/session'
import { counts, documents, numberOf, type StoredDocument } from './documents'

/**
 * The same invoice once more, as suppliers send it: for machines and as a PDF. Only where all who see one of them see the
 * other, too: else a copy that somebody keeps for themselves would hide the debt.
 */
export function copiesOf(firm: Firm, invoice: StoredDocument): StoredDocument[] {
  const { id, docType, senderId, amountGross, documentDate, folderId, createdBy } = invoice
  const number = numberOf(invoice)
  if (docType !== 'rechnung' || !senderId || !amountGross || !documentDate || !number) return []
  return documents(wholeFirm(firm))
    .where('amountGross', amountGross)
    .filter(
      (other) =>
        other.id !== id &&
        other.docType === docType &&
        other.senderId === senderId &&
        other.documentDate === documentDate &&
        other.folderId === folderId &&
        (folderId !== null || other.createdBy === createdBy) &&
        counts(other) &&
        numberOf(other) === number,
    )
}

/** The first one asks for the money; the others ask for nothing, as long as it counts. */
export const isFurtherCopy = (firm: Firm, invoice: StoredDocument, copies = copiesOf(firm, invoice)) =>
  copies.some(
    ({ id, createdAt }) =>
      createdAt < invoice.createdAt || (createdAt === invoice.createdAt && id < invoice.id),
  )
