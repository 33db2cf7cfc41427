import { toCents } from '@vandrel/shared'
import { firmTable, wholeFirm, type Firm } from '../core/session'
import { counts, documents, visibleWithPaper, type StoredDocument } from '../documents/documents'
import { billedAmount } from '../documents/facts'
import { editorDocs } from '../editor/editorDocs'
import { Refusal } from '../http/refusal'
import { creditedCents } from './followUps'

interface Payment {
  id: string
  /** The invoice that it pays; null for a rent. */
  documentId: string | null
  /** The bank booking that it came with; null for money that went no such way. */
  bookingId: string | null
  cents: number
  /** It left something open: the invoice doesn't count as paid by it. */
  isPart?: boolean
  /** The tenancy whose rent it pays, and that rent's month. */
  contractId?: string
  month?: string
}

/** What has been paid on invoices and rents, also in part. An invoice counts as paid by its tag alone. */
export const payments = firmTable<Payment>('payments', { visibleTo: visibleWithPaper })

/** For an invoice that is marked as open again, or cancelled: its bookings are free to be matched anew. */
export function forgetPayments(
  firm: Firm,
  invoice: StoredDocument,
  isMeant: (payment: Payment) => boolean = () => true,
) {
  for (const payment of payments(firm).where('documentId', invoice.id).filter(isMeant))
    payments(firm).remove(payment.id)
}

/** A booking whose invoice was trashed or voided is free: that may have been the second copy of one that is still open. */
export function hasPaid(session: Firm, bookingId: string): boolean {
  const firm = wholeFirm(session)
  return payments(firm)
    .where('bookingId', bookingId)
    .some(({ documentId }) => {
      const invoice = documents(firm).get(documentId)
      return !invoice || counts(invoice)
    })
}

/** Whether a booking that paid a trashed invoice has paid something else meanwhile. */
export const hasLostBooking = (session: Firm, { id }: StoredDocument) =>
  payments(wholeFirm(session))
    .where('documentId', id)
    .some(({ bookingId }) => bookingId !== null && hasPaid(session, bookingId))

/**
 * Whoever says no to a match must hear that a colleague has said yes to it meanwhile. The id of a match names the
 * booking, and the invoice or tenancy that it may pay.
 */
export function refuseIfBooked(session: Firm, matchId: string) {
  const [bookingId = '', paidId] = matchId.split('~')
  const isBooked = payments(wholeFirm(session))
    .where('bookingId', bookingId)
    .some(({ documentId, contractId }) => paidId === (documentId ?? contractId))
  if (isBooked) throw new Refusal(409, 'already_booked', 'Das hat inzwischen jemand als bezahlt übernommen.')
}

/** An invoice that was written in the editor. */
export const sourceOf = (firm: Firm, invoice: StoredDocument) =>
  editorDocs(firm).find(({ issue }) => issue?.pdfDocumentId === invoice.id)

const paidCents = (firm: Firm, invoice: StoredDocument) =>
  payments(firm)
    .where('documentId', invoice.id)
    .reduce((sum, { cents }) => sum + cents, 0)

/** What is still owed: the bill without what was credited and paid in part; null when it names no amount. */
export function openCentsOf(session: Firm, invoice: StoredDocument): number | null {
  const firm = wholeFirm(session) // what is owed doesn't depend on who asks
  const billed = billedAmount(invoice)
  if (billed === null) return null
  const source = sourceOf(firm, invoice)
  if (source?.issue?.isCancelled) return 0
  return toCents(billed) - (source ? creditedCents(firm, source) : 0) - paidCents(firm, invoice)
}
