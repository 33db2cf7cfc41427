import { normalizeSearchText } from '@vandrel/shared'
import { payments } from '../billing/payments'
import type { Firm, Session } from '../core/session'
import { documents } from '../documents/documents'
import { bookings, type Booking } from './bookings'

const SAYS_NOTHING = ['gmbh', 'herr', 'frau', 'familie', 'eheleute']

/** Banks shorten names and drop legal forms: one word of the name in common is enough, if it is a long one. */
export function isSameParty(name: string | null, party: string): boolean {
  const wordsOf = (text: string) =>
    normalizeSearchText(text)
      .split(/[^\p{L}\p{N}]+/u)
      .filter((word) => word.length > 3 && !SAYS_NOTHING.includes(word))
  const known = new Set(wordsOf(party))
  return name !== null && wordsOf(name).some((word) => known.has(word))
}

/** The most that banks take from a firm along with a direct debit that bounced. */
const RETURN_FEE_CENTS = 1000

/** When the same sum went back, as after a direct debit that bounced. Each return undoes the latest booking before it. */
export function returnedOn(session: Firm, { id }: Booking): string | undefined {
  const { name, cents } = bookings(session).require(id)
  const isWithFee = (one: Booking) =>
    cents > 0 && -one.cents > cents && -one.cents <= cents + RETURN_FEE_CENTS
  const both = [cents, -cents]
    .flatMap((sum) => bookings(session).where('cents', sum))
    .concat(bookings(session).where('name', name).filter(isWithFee))
    .filter((one) => one.id === id || (name !== null && isSameParty(one.name, name)))
    .toSorted((a, b) => a.day.localeCompare(b.day))
  let kept = 0
  for (const one of both.slice(both.findIndex((one) => one.id === id))) {
    kept += one.cents === cents ? 1 : -1
    if (kept === 0) return one.day
  }
}

/** Invoices that count as paid by money that went back later: a debit can for eight weeks. */
export const paidInVain = (session: Session) =>
  payments(session)
    .list(({ isPart }) => !isPart)
    .flatMap(({ documentId, bookingId }) => {
      const [invoice, booking] = [documents(session).get(documentId), bookings(session).get(bookingId)]
      const returned = invoice && booking && returnedOn(session, booking)
      return returned ? { invoice, booking, returned } : []
    })
