/*
 * Turns a booking and an invoice into recorded payments, either for proposed matches that somebody
 * confirms or for a pair chosen by hand. Both ways check first and give a reason for what they
 * skip, then go through pay, which records the payment and either marks the invoice as paid or
 * notes a part payment. What a booking has beyond the invoice may settle a reminder of it.
 */
import { formatEur, toEuros } from '@vandrel/shared'
import type { MatchDecisionResult, PaymentKind } from '@vandrel/shared/wire/bank'
import { payments, unspent } from '../billing/payments'
import { together, type Session } from '../core/session'
import { deriveDeadlines, owedCentsOf, settleDeadlines } from '../deadlines/deadlines'
import { remindersOf } from '../deadlines/sameDebt'
import { changeDocument, type StoredDocument } from '../documents/documents'
import { markReminders, savePaid } from '../filing/paidMark'
import type { Booking } from './bookings'
import { findMatches, needsSecondPerson, openInvoices, paymentBy, type Invoice } from './matching'

const SECOND_PERSON = 'Diesen Betrag bestätigt eine andere Person als die, die den Auszug eingelesen hat.'

/** Carries out the matches that still hold, and says of each other one why not. */
export function confirmMatches(session: Session, ids: string[], accepted: string[]): MatchDecisionResult {
  return together(session, () => {
    // Worked out afresh, so an id whose booking or invoice has been used since finds nothing here.
    // No booking or invoice is in two matches, so paying one in the loop leaves the others'
    // amounts valid.
    const matches = new Map(findMatches(session).map((match) => [match.id, match]))
    const result: MatchDecisionResult = { paid: 0, partial: 0, skipped: [] }
    // An id sent twice would otherwise be paid twice, as the map isn't updated in the loop.
    for (const id of new Set(ids)) {
      const match = matches.get(id)
      const name = match?.invoice.party ?? match?.invoice.document.title
      const reason = !match
        ? 'Diese Zuordnung gibt es nicht mehr.'
        : match.needsSecondPerson
          ? `${name}: ${SECOND_PERSON}`
          : match.warnings.length > 0 && !accepted.includes(id)
            ? `${name}: ${match.warnings[0]}`
            : null
      if (!match || reason) result.skipped.push({ reason: reason! })
      else result[pay(session, match.booking, match.invoice, match.kind)]++
    }
    return result
  })
}

/** Pays an invoice with a booking that somebody chose for it. */
export function assignBooking(session: Session, whole: Booking, documentId: string): MatchDecisionResult {
  const booking = unspent(session, whole)
  const invoice = openInvoices(session).find(({ document }) => document.id === documentId)
  const skip = (reason: string) => ({ paid: 0, partial: 0, skipped: [{ reason }] })
  if (booking.cents === 0) return skip('Diese Buchung ist schon zugeordnet.')
  if (!invoice) return skip('Diese Rechnung ist nicht mehr offen.')
  if (booking.currency) return skip(`Diese Buchung ist in ${booking.currency}, die Rechnung in Euro.`)
  if (invoice.direction !== (booking.cents < 0 ? 'incoming' : 'outgoing'))
    return skip('Diese Buchung passt nicht zu dieser Rechnung.')
  if (needsSecondPerson(session, booking)) return skip(SECOND_PERSON)

  // Whoever assigns more than is owed has paid several invoices at once, or too much.
  const payment = paymentBy(session, booking, invoice)
  // A discount that was taken too late is owed, unless somebody accepts it with the proposal.
  const kind = payment?.warning ? 'partial' : (payment?.kind ?? 'full')
  // With 10,000 cents open and 2 % Skonto, 9,800 booked four days after its last day carries a
  // warning and so counts as partial; 12,000 fits no kind and counts as full.
  const done = together(session, () => pay(session, booking, invoice, kind, true))
  return { paid: 0, partial: 0, skipped: [], [done]: 1 }
}

function pay(
  session: Session,
  booking: Booking,
  { document, openCents }: Invoice,
  kind: PaymentKind,
  isChosen = false,
) {
  // Never more than is open: 10,500 cents for an invoice of 10,000 record 10,000 here and pass 500
  // on to payFee. With a discount the booking is the smaller one, and nothing is passed on.
  const cents = Math.min(Math.abs(booking.cents), openCents)
  const isPart = kind === 'partial'
  payments(session).add({ documentId: document.id, bookingId: booking.id, cents, isPart, isChosen })
  if (!isPart) {
    payFee(session, savePaid(session, document, true), booking, Math.abs(booking.cents) - cents)
    return 'paid'
  }
  const after = changeDocument(session, document.id, {}, [
    'document.partPaid',
    `Teilzahlung von ${formatEur(toEuros(cents))}`,
  ])
  deriveDeadlines(session, after)
  return 'partial'
}

/** Whoever pays what a reminder asks for pays more than its invoice. */
function payFee(session: Session, invoice: StoredDocument, { id }: Booking, cents: number) {
  // The amount has to be exactly what the reminder still owes once the invoice is saved as paid.
  // Without the check for zero, an exact payment would match a reminder that owes nothing.
  const reminder = remindersOf(session, invoice).find(
    (one) => cents > 0 && owedCentsOf(session, one) === cents,
  )
  if (!reminder) return
  payments(session).add({ documentId: reminder.id, bookingId: id, cents })
  markReminders(session, invoice)
  settleDeadlines(session, reminder)
}
