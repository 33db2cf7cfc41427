import { wholeFirm, type Firm } from '../core/session'
import { accessOf, folders } from '../folders/folders'
import { isClientsBill } from '../tax/clients'
import { counts, documents, numberOf, type StoredDocument } from './documents'

/** For whom alone a paper is kept; null where those who pay the bills see it. */
function keptFor(scope: Firm, { folderId, createdBy }: StoredDocument): string | null {
  const firm = wholeFirm(scope)
  const folder = folders(firm).get(folderId)
  if (!folder) return createdBy
  const { mode, userIds } = accessOf(firm, folder).rule
  if (mode === 'private') return userIds.join()
  return mode === 'admins' ? mode : null
}

/**
 * The same invoice once more, as suppliers send it: for machines and as a PDF, or by mail and by post. A copy that somebody
 * keeps for themselves is none, nor is one that a client has to pay: it would hide the debt.
 * What is owed depends on all of them, sums on those that the person may see.
 */
export function copiesOf(firm: Firm, invoice: StoredDocument): StoredDocument[] {
  const { id, docType, senderId, amountGross, documentDate } = invoice
  const number = numberOf(invoice)
  if (docType !== 'rechnung' || !senderId || !amountGross || !documentDate || !number) return []
  return documents(firm)
    .where('amountGross', amountGross)
    .filter(
      (other) =>
        other.id !== id &&
        other.docType === docType &&
        other.senderId === senderId &&
        other.documentDate === documentDate &&
        counts(other) &&
        numberOf(other) === number &&
        keptFor(firm, other) === keptFor(firm, invoice) &&
        isClientsBill(firm, other) === isClientsBill(firm, invoice),
    )
}

/**
 * One asks for the money; the others ask for nothing, as long as it counts. It is the first that all colleagues see: whoever
 * pays the bills may have no part in a closed project.
 */
export function isFurtherCopy(firm: Firm, invoice: StoredDocument, copies = copiesOf(firm, invoice)) {
  const turnOf = (bill: StoredDocument) => {
    const folder = folders(wholeFirm(firm)).get(bill.folderId)
    const isForAll = !!folder && accessOf(firm, folder).rule.mode === 'company'
    return [isForAll ? 0 : 1, bill.createdAt, bill.id].join()
  }
  return copies.some((copy) => turnOf(copy) < turnOf(invoice))
}
