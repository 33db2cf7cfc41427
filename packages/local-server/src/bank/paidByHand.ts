import { isPaid } from '@vandrel/shared'
import { isBooked, openCentsOf, payments, unspent } from '../billing/payments'
import { wholeFirm, type Firm } from '../core/session'
import type { StoredDocument } from '../documents/documents'
import { bookings, type Booking } from './bookings'
import { findBookingsOfPaid, mayBePaidByBooking, rejectedMatches } from './matching'

function spendOn(firm: Firm, { id }: StoredDocument, booking: Booking, openCents: number) {
  const cents = Math.min(Math.abs(booking.cents), openCents)
  payments(firm).add({ documentId: id, bookingId: booking.id, cents })
}

/** Gives the bills that were marked as paid by hand their bookings: nobody has to confirm them. */
export function bookPaidBills(scope: Firm, justPaidId?: string) {
  const firm = wholeFirm(scope)
  for (const { booking, invoice } of findBookingsOfPaid(firm, justPaidId))
    spendOn(firm, invoice.document, booking, invoice.openCents)
}

/** For a bill that has just been marked: the booking that it had before, as after an undo, or the one that fits. */
export function bookPaidBill(scope: Firm, bill: StoredDocument) {
  const firm = wholeFirm(scope)
  if (!isPaid(bill) || isBooked(firm, bill)) return
  for (const id of bill.formerBookings ?? []) {
    const [former, openCents] = [bookings(firm).get(id), openCentsOf(firm, bill) ?? 0]
    const booking = former && unspent(firm, former)
    const isRejected = rejectedMatches(firm).get(`${id}~${bill.id}`)
    if (booking && booking.cents !== 0 && openCents > 0 && !isRejected)
      spendOn(firm, bill, booking, openCents)
  }
  if (!isBooked(firm, bill) && mayBePaidByBooking(firm, bill)) bookPaidBills(firm, bill.id)
}
