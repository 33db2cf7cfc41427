import { addDays } from '@vandrel/shared'
import { wholeFirm, type Firm } from '../core/session'
import { accessOf, folders } from '../folders/folders'
import { isClientsBill } from '../tax/clients'
import { counts, documents, ibanOf, numberOf, type StoredDocument } from './documents'

/** For whom alone a paper is kept; null where those who pay the bills see it. */
function keptFor(scope: Firm, { folderId, createdBy }: StoredDocument): string | null {
  const firm = wholeFirm(scope)
  const folder = folders(firm).get(folderId)
  if (!folder) return createdBy
  const { mode, userIds } = accessOf(firm, folder).rule
  if (mode === 'private') return userIds.join()
  return mode === 'admins' ? mode : null
}

/** Some senders begin with the same numbers each year. */
const DAYS_TO_CORRECT = 90

/** A cancellation may bear the number of its bill, too. */
const isBilled = (document: StoredDocument): document is StoredDocument & { documentDate: string } =>
  !!document.documentDate && (document.amountGross ?? 0) > 0

/** Not each sender's name is read. Sole proprietors may number alike, and ask for the same fee on the same day. */
function isSameSender(one: StoredDocument, other: StoredDocument) {
  if (one.senderId && other.senderId) return one.senderId === other.senderId
  const ibans = [one, other].flatMap((bill) => ibanOf(bill) ?? [])
  return new Set(ibans).size < 2
}

/** Whether one is the other's bill: sent once more, or corrected. */
function isSameBill(firm: Firm, one: StoredDocument, other: StoredDocument) {
  return (
    other.id !== one.id &&
    other.docType === 'rechnung' &&
    isSameSender(one, other) &&
    counts(other) &&
    numberOf(other) === numberOf(one) &&
    keptFor(firm, other) === keptFor(firm, one) &&
    isClientsBill(firm, other) === isClientsBill(firm, one)
  )
}

/**
 * The same invoice once more, as suppliers send it: for machines and as a PDF, or by mail and by post. A copy that somebody
 * keeps for themselves is none, nor is one that a client has to pay: it would hide the debt.
 * What is owed depends on all of them, sums on those that the person may see.
 */
export function copiesOf(firm: Firm, invoice: StoredDocument): StoredDocument[] {
  const { docType, amountGross, documentDate } = invoice
  if (docType !== 'rechnung' || !amountGross || !documentDate || !numberOf(invoice)) return []
  return documents(firm)
    .where('amountGross', amountGross)
    .filter((other) => other.documentDate === documentDate && isSameBill(firm, invoice, other))
}

/** Other bills with its number, as a corrected one bears it. Which of them is owed is for a person to say. */
export function correctionsOf(firm: Firm, invoice: StoredDocument): StoredDocument[] {
  const { docType, senderId } = invoice
  if (docType !== 'rechnung' || !senderId || !isBilled(invoice) || !numberOf(invoice)) return []
  const { amountGross, documentDate } = invoice
  const [from, to] = [-DAYS_TO_CORRECT, DAYS_TO_CORRECT].map((days) => addDays(documentDate, days))
  return documents(firm)
    .where('senderId', senderId)
    .filter(
      (other) =>
        isBilled(other) &&
        other.documentDate >= from! &&
        other.documentDate <= to! &&
        !(other.documentDate === documentDate && other.amountGross === amountGross) &&
        isSameBill(firm, invoice, other),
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
