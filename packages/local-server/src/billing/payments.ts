import { toCents } from '@vandrel/shared'
import { bookings, type Booking } from '../bank/bookings'
import { firmTable, wholeFirm, type Firm } from '../core/session'
import { copiesOf, isFurtherCopy } from '../documents/copies'
import { counts, documents, visibleWithPaper, type StoredDocument } from '../documents/documents'
import { billedAmount } from '../documents/facts'
import { editorDocs } from '../editor/editorDocs'
import { Refusal } from '../http/refusal'
import { creditedCents } from './followUps'

export interface Payment {
  id: string
  /** The invoice that it pays; null for a rent. */
  documentId: string | null
  /** The bank booking that it came with; null for money that went no such way. */
  bookingId: string | null
  cents: number
  /** It left something open: the invoice doesn't count as paid by it. */
  isPart?: boolean
  /** Somebody picked the invoice for the booking, which may have been the wrong one. */
  isChosen?: boolean
  /** The tenancy whose rent it pays, and that rent's month. */
  contractId?: string
  month?: string
}

/** What has been paid on invoices and rents, also in part. An invoice counts as paid by its tag alone. */
export const payments = firmTable<Payment>('payments', { visibleTo: visibleWithPaper })

/** Whether money from the bank settled it, or another copy of it, and not only a part. */
export const isBooked = (firm: Firm, invoice: StoredDocument) =>
  [invoice, ...copiesOf(wholeFirm(firm), invoice)].some(({ id }) =>
    payments(wholeFirm(firm))
      .where('documentId', id)
      .some(({ isPart }) => !isPart),
  )

/** For an invoice that is marked as open again, or cancelled: its bookings are free to be matched anew. */
export function forgetPayments(
  firm: Firm,
  invoice: StoredDocument,
  isMeant: (payment: Payment) => boolean = () => true,
) {
  const forgotten = payments(firm).where('documentId', invoice.id).filter(isMeant)
  // A part never comes back by itself: it may have been another bill's.
  const formerBookings = forgotten.flatMap(({ bookingId, isPart }) => (isPart ? [] : (bookingId ?? [])))
  if (formerBookings.length > 0) documents(firm).patch(invoice.id, { formerBookings })
  for (const { id, bookingId } of forgotten) {
    payments(firm).remove(id)
    if (bookingId) bookings(firm).patch(bookingId, { hidden: false }) // only what was left of it had been hidden
  }
}

/**
 * A booking with what it can still pay: one transfer may be for several invoices. What went to an invoice that was
 * trashed or voided is free: that may have been the second copy of one that is still open.
 */
export function unspent(session: Firm, booking: Booking): Booking {
  const firm = wholeFirm(session)
  const left = payments(firm)
    .where('bookingId', booking.id)
    .filter(({ documentId }) => {
      const invoice = documents(firm).get(documentId)
      return !invoice || counts(invoice)
    })
    .reduce((rest, { cents }) => rest - cents, Math.abs(booking.cents))
  return { ...booking, cents: Math.sign(booking.cents) * Math.max(0, left) }
}

/** Whether a booking that paid a trashed invoice has paid something else meanwhile, and hasn't enough left for it. */
export function hasLostBooking(session: Firm, invoice: StoredDocument) {
  const firm = wholeFirm(session)
  if (copiesOf(firm, invoice).some((copy) => isBooked(firm, copy))) return false // the same bill has it
  return payments(firm)
    .where('documentId', invoice.id)
    .some(({ bookingId, cents }) => {
      const booking = bookings(firm).get(bookingId)
      return !!booking && Math.abs(unspent(firm, booking).cents) < cents
    })
}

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

export const paidCents = (firm: Firm, invoice: StoredDocument) =>
  payments(firm)
    .where('documentId', invoice.id)
    .reduce((sum, { cents }) => sum + cents, 0)

/** What came in on an invoice so far, each with its day. */
export const partsPaid = (session: Firm, invoice: StoredDocument) => {
  const firm = wholeFirm(session)
  return payments(firm)
    .where('documentId', invoice.id)
    .flatMap(({ bookingId, cents }) => {
      const booking = bookings(firm).get(bookingId)
      return booking ? { cents, lastDay: booking.day } : []
    })
}

/** What is still owed: the bill without what was credited and paid in part; null when it names no amount. A copy asks for nothing. */
export function openCentsOf(session: Firm, invoice: StoredDocument): number | null {
  const firm = wholeFirm(session) // what is owed doesn't depend on who asks
  const billed = billedAmount(invoice)
  if (billed === null) return null
  if (isFurtherCopy(firm, invoice)) return 0
  const source = sourceOf(firm, invoice)
  if (source?.issue?.isCancelled) return 0
  return toCents(billed) - (source ? creditedCents(firm, source) : 0) - paidCents(firm, invoice)
}
