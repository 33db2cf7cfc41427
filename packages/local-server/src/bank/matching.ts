import {
  addDays,
  daysBetween,
  formatEur,
  formatIsoDate,
  isPaid,
  percentOfCents,
  toCents,
  toEuros,
} from '@vandrel/shared'
import type { MatchSuggestion, OpenItem, PaymentKind } from '@vandrel/shared/wire/bank'
import { isBooked, openCentsOf, paidCents, payments, sourceOf, unspent } from '../billing/payments'
import { reminders } from '../billing/reminders'
import { everybody, firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import {
  counts,
  directionOf,
  documents,
  documentsOf,
  ibanOf,
  senderOf,
  type StoredDocument,
} from '../documents/documents'
import { owedCentsOf } from '../deadlines/deadlines'
import { remindersOf } from '../deadlines/sameDebt'
import { billTitle } from '../deadlines/whyNotToPay'
import { activeFact, billedAmount, currencyOf, wordPattern } from '../documents/facts'
import { isClientsBill } from '../tax/clients'
import { bankSettings, bookings, type Booking } from './bookings'
import { isSameParty, returnedOn } from './returnedMoney'

/** Below it, a booking and an invoice have too little in common to be shown together. */
const LEAST_CONFIDENCE = 0.6
const SAFE = 0.8
/** Transfers take a few days; a discount taken a little late is the supplier's to forgive. */
const SKONTO_GRACE_DAYS = 3
/** Without a due date. What a supplier debits much later is for the next bill, unless it names this one. */
const TERM_DAYS = 30
const LATE_DAYS = 5

export interface Invoice {
  document: StoredDocument
  direction: 'outgoing' | 'incoming'
  openCents: number
  party: string | null
  number: string | null
  /** Finds the number in a purpose. */
  numberPattern: RegExp | null
  skonto: { percent: number; until: string | null } | null
}

interface Payment {
  kind: PaymentKind
  reason: string
  warning?: string
}

/** A booking with the invoice that it most likely pays. */
interface Pair {
  id: string
  booking: Booking
  invoice: Invoice
  kind: PaymentKind
  confidence: number
  reasons: string[]
  warnings: string[]
}

export interface Match extends Pair {
  needsSecondPerson: boolean
}

/** Pairs that somebody said no to, each under the id of its match. */
export const rejectedMatches = firmTable<{ id: string }>('bankRejections', { visibleTo: everybody })

export function openInvoices(firm: Firm): Invoice[] {
  const unpaid = documentsOf(firm).filter((document) => !isPaid(document))
  return toInvoices(firm, unpaid)
}

/** Whether the sum of one of the bookings is that of the bill, or of what parts have left of it. */
export function mayBePaidByBooking(firm: Firm, bill: StoredDocument, among = unspentBookings(firm)) {
  const openCents = toCents(billedAmount(bill) ?? 0) - paidCents(firm, bill)
  const owed = { openCents, skonto: skontoOf(bill) }
  return among.some(({ cents, day }) => {
    const payment = paymentOf(Math.abs(cents), day, owed)
    return payment && payment.kind !== 'partial'
  })
}

function toInvoices(firm: Firm, papers: readonly StoredDocument[]): Invoice[] {
  return papers.flatMap((document) => {
    const isOwed = document.docType === 'rechnung' && counts(document) && !isClientsBill(firm, document)
    const openCents = isOwed && currencyOf(document.facts) === 'EUR' ? openCentsOf(firm, document) : null
    if (!openCents || openCents <= 0) return []
    const fact = (key: string) => activeFact(document.facts, [key])
    const isOurs = directionOf(firm, document) === 'out'
    const number = fact('invoice_number')?.valueText ?? null
    return {
      number,
      numberPattern: number === null ? null : purposePattern(number),
      document,
      openCents,
      direction: isOurs ? 'outgoing' : 'incoming',
      party: isOurs ? (fact('recipient')?.valueText ?? null) : senderOf(firm, document),
      skonto: skontoOf(document),
    }
  })
}

const BILL_WORD = String.raw`(?<!\p{L})(?:\p{L}*rechnung\p{L}*|rech|re|rg|(?:re|rg|r)?nr|nummer)[^\p{L}\p{N}]*`

/**
 * "12" is also a month, as of a wage: a short number has to stand behind a word for it, or alone. So has a longer one
 * whose first letters are left out: "Rechnung 2026-0815" for "RE-2026-0815". "Rechnung 12.11." is not "RE-12".
 */
function purposePattern(number: string): RegExp | null {
  const isShort = number.length <= 3
  const whole = wordPattern(number)
  const marked = isShort ? whole : wordPattern(number.replace(/^\p{L}+(?=.*\d.{3})/u, ''))
  if (!whole || !marked) return null
  const pattern = String.raw`${BILL_WORD}${marked.source}|^\s*${marked.source}\s*$`
  return new RegExp(isShort ? pattern : `${whole.source}|${pattern}`, 'iu')
}

function skontoOf({ facts }: StoredDocument): Invoice['skonto'] {
  const percent = activeFact(facts, ['skonto_percent'])?.valueNum
  return percent ? { percent, until: activeFact(facts, ['skonto_date'])?.valueDate ?? null } : null
}

export const describeOpenItem = (
  session: Session,
  { document, direction, party, number, openCents }: Invoice,
): OpenItem => ({
  documentId: document.id,
  direction,
  partyName: party,
  title: billTitle(session, document),
  invoiceNumber: number,
  openAmount: toEuros(openCents),
})

/** Bookings with money that has paid nothing yet, the latest first. */
export const unspentBookings = (session: Firm) =>
  bookings(session)
    .list()
    .map((booking) => unspent(session, booking))
    .filter(({ cents }) => cents !== 0)
    .toSorted((a, b) => b.day.localeCompare(a.day))

/** Those that nobody took off the list. */
export const openBookings = (session: Session) => unspentBookings(session).filter(({ hidden }) => !hidden)

/** What open invoices may be paid by. */
export const findMatches = (session: Session, invoices = openInvoices(session)): Match[] =>
  pairUp(session, invoices)
    .filter(({ invoice }) => !isPaid(invoice.document))
    .map((match) => ({ ...match, needsSecondPerson: needsSecondPerson(session, match.booking) }))

/**
 * Own invoices whose numbers stand in a transfer that covers them all: somebody has to assign it by hand, but their
 * customers have paid.
 */
export function findCovered(session: Session): Pair[] {
  const invoices = openInvoices(session).filter(({ direction }) => direction === 'outgoing')
  return openBookings(session).flatMap((booking) => {
    const alike = invoices.filter(({ numberPattern }) => numberPattern?.test(booking.purpose))
    const whole = alike.filter(({ number }) => wordPattern(number ?? '')?.test(booking.purpose))
    // Without its letters, RE-2026-0002 may be another customer's AR-2026-0002.
    const own = alike.filter(({ party }) => party && isSameParty(booking.name, party))
    const named = whole.length > 0 ? whole : own
    const leastCents = named.reduce(
      (sum, { openCents, skonto }) => sum + openCents - percentOfCents(openCents, skonto?.percent ?? 0),
      0,
    )
    if (booking.cents < leastCents) return []
    return named.flatMap((invoice) => {
      const pair = compare(session, { ...booking, cents: invoice.openCents }, invoice)
      return pair && !rejectedMatches(session).get(pair.id) ? { ...pair, booking } : []
    })
  })
}

/** Of invoices that were marked as paid by hand, one of them just now. */
export const findBookingsOfPaid = (firm: Firm, justPaidId?: string) =>
  pairUp(firm, openInvoices(firm), justPaidId).filter(({ invoice }) => isPaid(invoice.document))

/** A paid invoice without a booking competes for it, too: it isn't the next one's. */
function pairUp(session: Firm, open: readonly Invoice[], justPaidId?: string): Pair[] {
  const unspentOnes = unspentBookings(session)
  // An archive holds thousands of paid ones: only those that a booking may pay are looked at closely.
  const paid = documentsOf(session).filter(
    (one) => isPaid(one) && !isBooked(session, one) && mayBePaidByBooking(session, one, unspentOnes),
  )
  const invoices = [...open, ...toInvoices(session, paid)]
  const rejected = new Set(
    rejectedMatches(session)
      .list()
      .map(({ id }) => id),
  )
  const bills = numberedBills(session)
  // Also of the hidden ones: the bill of such a booking may have come since.
  const pairs = unspentOnes.flatMap((booking) => {
    const likely = invoices
      .flatMap((invoice) => compare(session, booking, invoice) ?? [])
      .filter(({ id, confidence }) => confidence >= LEAST_CONFIDENCE && !rejected.has(id))
    const named = likely.length > 0 ? bills.filter(({ pattern }) => pattern.test(booking.purpose)) : []
    return likely.flatMap((match) => {
      const { id, senderId } = match.invoice.document
      const isNamed = named.some((bill) => bill.id === id)
      const ofSender = likeliestNamed(
        named.filter((bill) => bill.senderId === senderId),
        booking,
      ).filter((bill) => isNamed || !isCancelled(session, bill.id))
      if (ofSender.length === 0 || ofSender.some((bill) => bill.id === id)) return match
      // "14" is also a day or an hour: with a short number, somebody has to look.
      if (ofSender.some(({ number }) => number.length > 3)) return []
      const warning = `„${ofSender[0]!.number}“ im Zweck kann eine andere Rechnung sein.`
      return { ...match, warnings: [...match.warnings, warning] }
    })
  })
  return likeliestPairs(pairs, justPaidId)
}

/** Also the paid ones, and those that the caller may not see: who names one of them pays no other bill. */
const numberedBills = (session: Firm) =>
  documentsOf(wholeFirm(session)).flatMap((document) => {
    const { id, senderId, docType, facts } = document
    const number =
      docType === 'rechnung' && counts(document) && activeFact(facts, ['invoice_number'])?.valueText
    const pattern = number ? (number.length > 3 ? purposePattern : wordPattern)(number) : null
    const recipient = activeFact(facts, ['recipient'])?.valueText
    return number && pattern ? [{ id, senderId, recipient, number, pattern }] : []
  })

/** Whoever names it pays the one that was written instead. */
function isCancelled(session: Firm, id: string) {
  const firm = wholeFirm(session)
  return sourceOf(firm, documents(firm).require(id))?.issue?.isCancelled
}

/**
 * "Rechnung 2026-0002" may be RE-2026-0002 or AR-2026-0002, as each kind of invoice has numbers of its own. Those that
 * stand there with their letters are meant, else those of the customer who pays.
 */
function likeliestNamed(bills: ReturnType<typeof numberedBills>, { name, purpose }: Booking) {
  const whole = bills.filter(({ number }) => wordPattern(number)?.test(purpose))
  const own = bills.filter(({ recipient }) => recipient && isSameParty(name, recipient))
  return [whole, own].find(({ length }) => length > 0) ?? bills
}

const dateOf = ({ invoice }: Pair) => invoice.document.documentDate ?? ''

/**
 * The likeliest come first, and no booking or invoice is in two of them. Of equal ones the oldest invoice is paid first,
 * by the oldest booking without a warning: next month's debit is for next month's bill. Where another invoice is left
 * over that fits as well, somebody has to look: at the open one, as what was marked by hand may have been paid in cash.
 */
export function likeliestPairs(pairs: readonly Pair[], justPaidId?: string): Pair[] {
  const sorted = pairs.toSorted(
    (a, b) =>
      b.confidence - a.confidence ||
      dateOf(a).localeCompare(dateOf(b)) ||
      a.warnings.length - b.warnings.length ||
      a.booking.day.localeCompare(b.booking.day),
  )
  const taken = new Set<string>()
  const chosen = sorted.filter(({ booking, invoice }) => {
    const ids = [booking.id, invoice.document.id]
    if (ids.some((id) => taken.has(id))) return false
    ids.forEach((id) => taken.add(id))
    return true
  })
  return chosen.map((match) => {
    const rivals = sorted.filter(
      ({ booking, invoice, confidence }) =>
        booking.id === match.booking.id && confidence === match.confidence && !taken.has(invoice.document.id),
    )
    if (!rivals[0]) return match
    const { document } = match.invoice
    const mayBeCash = isPaid(document) && document.id !== justPaidId
    const open =
      mayBeCash && rivals.find(({ invoice, warnings }) => !isPaid(invoice.document) && warnings.length === 0)
    if (open) taken.add(open.invoice.document.id)
    const [shown, other] = open ? [open, match] : [match, rivals[0]]
    const warning = `Passt genauso gut zu ${other.invoice.number ?? other.invoice.document.title}.`
    return { ...shown, warnings: [...shown.warnings, warning] }
  })
}

function compare(session: Firm, booking: Booking, invoice: Invoice): Pair | null {
  const { direction, party, numberPattern, document } = invoice
  if (booking.currency || direction !== (booking.cents < 0 ? 'incoming' : 'outgoing')) return null
  const hasNumber = !!numberPattern?.test(booking.purpose)
  const hasName = party !== null && isSameParty(booking.name, party)
  const payment =
    paymentBy(session, booking, invoice) ??
    (hasNumber || hasName ? paymentOfReminder(session, booking, invoice) : null)
  if (!payment || (payment.kind === 'partial' && !hasNumber)) return null

  const iban = ibanOf(document)
  const hasIban = !!iban && iban === booking.iban
  const isForeign = !!iban && !!booking.iban && !hasIban && direction === 'incoming'
  const returned = returnedOn(session, booking)
  const isDoubtful = isForeign || returned || !isTimely(booking, document)
  if (isPaid(document) && !hasNumber && isDoubtful) return null
  const signs = [
    hasNumber && ([0.6, 'Rechnungsnummer im Zweck'] as const),
    hasIban && ([0.35, 'IBAN stimmt'] as const),
    hasName && ([0.25, 'Name stimmt'] as const),
    payment.kind !== 'partial' && ([0.35, payment.reason] as const),
  ].filter((sign) => sign !== false)
  const confidence = Math.min(
    0.98,
    signs.reduce((sum, [weight]) => sum + weight, 0),
  )
  return {
    id: `${booking.id}~${document.id}`,
    booking,
    invoice,
    kind: payment.kind,
    confidence: isForeign || returned ? Math.min(confidence, 0.7) : confidence,
    reasons: signs.map(([, label]) => label),
    warnings: [
      isForeign && 'Die IBAN weicht von der auf der Rechnung ab.',
      returned && `Am ${formatIsoDate(returned)} zurückgebucht.`,
      payment.warning,
      document.documentDate &&
        daysBetween(booking.day, document.documentDate) > 0 &&
        `Gebucht vor dem Rechnungsdatum ${formatIsoDate(document.documentDate)}.`,
    ].filter((warning) => !!warning) as string[],
  }
}

/** Whoever pays what a reminder asks for, ours or a supplier's, pays interest and fees besides. */
function paymentOfReminder(
  session: Firm,
  { cents }: Booking,
  { document, openCents }: Invoice,
): Payment | null {
  const firm = wholeFirm(session)
  const asked = [
    ...reminders(firm)
      .where('documentId', document.id)
      .map(({ extraCents = 0 }) => openCents + extraCents),
    ...remindersOf(firm, document).map((reminder) => owedCentsOf(firm, reminder)),
  ]
  return asked.includes(Math.abs(cents)) ? { kind: 'full', reason: 'Betrag wie in der Mahnung' } : null
}

function isTimely({ day }: Booking, { documentDate, facts }: StoredDocument) {
  if (!documentDate) return false
  const dueDate = activeFact(facts, ['due_date', 'payment_due'])?.valueDate
  return day >= documentDate && day <= addDays(dueDate ?? addDays(documentDate, TERM_DAYS), LATE_DAYS)
}

/**
 * How a booking, or what is left of it, pays an invoice. Those that it paid before count there with their whole sum: the
 * discount on them is missing from the rest.
 */
export function paymentBy(session: Firm, { id, cents, day }: Booking, invoice: Invoice) {
  const left = Math.abs(cents)
  const payment = paymentOf(left, day, invoice)
  if (payment?.kind !== 'partial') return payment
  const firm = wholeFirm(session)
  const discounts = payments(firm)
    .where('bookingId', id)
    .reduce((sum, { documentId, cents }) => {
      const paid = documents(firm).get(documentId)
      return sum + (paid && counts(paid) ? percentOfCents(cents, skontoOf(paid)?.percent ?? 0) : 0)
    }, 0)
  const whole = paymentOf(left + discounts, day, invoice)
  return whole && whole.kind !== 'partial' ? { ...whole, reason: 'Rest nach Skonto' } : payment
}

/** How an amount pays an invoice: whole, less the discount, or in part. More than is owed pays another one. */
function paymentOf(
  cents: number,
  day: string,
  { openCents, skonto }: Pick<Invoice, 'openCents' | 'skonto'>,
): Payment | null {
  if (cents === openCents) return { kind: 'full', reason: 'Betrag stimmt' }
  if (skonto && Math.abs(cents - (openCents - percentOfCents(openCents, skonto.percent))) <= 1) {
    const isLate = skonto.until !== null && daysBetween(skonto.until, day) > SKONTO_GRACE_DAYS
    const warning = isLate ? `Skonto galt nur bis ${formatIsoDate(skonto.until)}.` : undefined
    return { kind: 'skonto', reason: `${String(skonto.percent).replace('.', ',')} % Skonto`, warning }
  }
  // Nobody is reminded of a cent.
  if (openCents > 1 && cents === openCents - 1) return { kind: 'full', reason: 'Bis auf einen Cent' }
  return cents > 0 && cents < openCents
    ? { kind: 'partial', reason: `${formatEur(toEuros(cents))} davon` }
    : null
}

/** From the firm's limit on, whoever read in the statement can't decide alone. */
export function needsSecondPerson(session: Session, { cents, importedBy }: Booking): boolean {
  const { fourEyesAbove } = bankSettings(session)
  return (
    fourEyesAbove !== null && toEuros(Math.abs(cents)) >= fourEyesAbove && importedBy === session.account.id
  )
}

export const isSafe = ({ confidence, kind, warnings }: Pair) =>
  confidence >= SAFE && kind !== 'partial' && warnings.length === 0

export function describeMatch(match: Match): MatchSuggestion {
  const { id, booking, invoice, kind, confidence, reasons, warnings, needsSecondPerson } = match
  return {
    id,
    kind,
    confidence,
    warnings,
    needsSecondPerson,
    bulk: isSafe(match) && !needsSecondPerson,
    direction: invoice.direction,
    reasons: reasons.map((label) => ({ label })),
    paidAmount: toEuros(Math.abs(booking.cents)),
    partyName: invoice.party,
    documentTitle: invoice.document.title,
    invoiceNumber: invoice.number,
    booking: {
      source: booking.account ? `Konto …${booking.account.slice(-4)}` : 'Kontoauszug',
      date: booking.day,
      name: booking.name,
      purpose: booking.purpose,
    },
  }
}
