/*
 * Turns one month of a firm's papers into a preview of bookings with a total, and keeps the
 * numbers and the chart of accounts that the preview is built with. Each paper is first tested for
 * type and month, then for a reason to leave it out, and what remains becomes a booking. Papers
 * left out for such a reason appear among the notes, while those of another type or month drop out
 * silently. Hints about likely duplicates or open payments go into the same notes but leave the
 * booking in.
 */
import { GERMAN_MONTHS, isPaid, toCents, toEuros } from '@vandrel/shared'
import type {
  ChartOfAccounts,
  DatevBooking,
  DatevNote,
  DatevNumbers,
  DatevPreview,
  DatevSettings,
} from '@vandrel/shared/wire/datev'
import { openCentsOf } from '../billing/payments'
import { bookingPeriodOf } from '../checks/bookingPeriod'
import { everybody, firmTable, type Firm, type Session } from '../core/session'
import {
  countedAmount,
  counts,
  directionOf,
  documentsOf,
  senderOf,
  type StoredDocument,
} from '../documents/documents'
import { activeFact, currencyOf } from '../documents/facts'
import { personalFolderOf } from '../folders/outOfSight'
import { bankCheckOf } from '../protection/bankCheck'
import { isClientsBill } from './clients'

const numbers = firmTable<DatevNumbers & { id: 'datev' }>('datevNumbers', { visibleTo: everybody })

const UNSET: DatevNumbers = {
  advisorNumber: null,
  clientNumber: null,
  chart: 'SKR03',
  fiscalYearStart: 1,
  advisorEmail: null,
}

export function datevSettings(firm: Firm): DatevSettings {
  // The stored row is spread over the defaults, so a firm that has saved nothing still gets a
  // complete set. The row's id is taken out because it is no setting.
  const { id: _id, ...kept } = { ...UNSET, ...numbers(firm).get('datev') } as DatevNumbers & { id?: string }
  // The chart and the start of the fiscal year have defaults, so only the two numbers decide.
  return { ...kept, ready: kept.advisorNumber !== null && kept.clientNumber !== null }
}

/**
 * The fixed id is the one datevSettings reads back.
 */
export const saveDatevNumbers = (firm: Firm, given: DatevNumbers) =>
  numbers(firm).put({ id: 'datev', ...given })

const BOOKED_TYPES = ['rechnung', 'gutschrift', 'quittung']

/** General accounts, to be corrected by whoever keeps the books. */
const ACCOUNTS: Record<ChartOfAccounts, Record<'revenue' | 'costs', string>> = {
  SKR03: { revenue: '8400', costs: '4980' },
  SKR04: { revenue: '4400', costs: '6850' },
}
/**
 * Unlike the revenue and cost accounts, these two don't change with the chart.
 */
const DEBTORS = '10000'
const CREDITORS = '70000'

/** What a month's batch would hold, and what it would leave out. */
export function previewMonth(session: Session, month: string): DatevPreview {
  const { chart } = datevSettings(session)
  const bookings: DatevBooking[] = []
  const notes: DatevNote[] = []
  for (const document of documentsOf(session)) {
    // Unrecognised papers are let in only to be noted: reasonToExclude has a reason for each of
    // them, so none reaches bookingOf.
    const isBooked = BOOKED_TYPES.includes(document.docType) || isUnrecognised(document)
    if (!isBooked || !counts(document) || bookingPeriodOf(session, document).period !== month) continue
    // Skipped before a reason is sought, so a client's bill leaves no note either.
    if (isClientsBill(session, document)) continue
    const { id: documentId, title } = document
    const reason = reasonToExclude(session, document)
    if (reason) {
      notes.push({ documentId, title, reason, excluded: true })
      continue
    }
    const booking = bookingOf(session, document, ACCOUNTS[chart])
    // Compared before the push, or each booking would match itself. Of two equal papers only the
    // later one gets the hint, and both stay in the total.
    const hints = [
      bookings.some(isSameInvoice(booking)) && 'Steht zweimal da: dieselbe Rechnungsnummer.',
      bookings.some(isSameReceipt(booking)) && 'Steht zweimal da: gleicher Tag und Betrag, ohne Nummer.',
      document.docType === 'rechnung' && isUnpaid(session, document) && 'Noch nicht als bezahlt markiert.',
    ].filter(Boolean)
    bookings.push(booking)
    if (hints.length > 0) notes.push({ documentId, title, reason: hints.join(' '), excluded: false })
  }
  // Added up in whole cents, since euros as floating-point numbers drift: 0.1 + 0.2 gives
  // 0.30000000000000004.
  const cents = bookings.reduce((sum, { amount }) => sum + toCents(amount), 0)
  // The month has the form 2024-03: slice(5) gives 03, hence index 2 in the list of names, and
  // slice(0, 4) gives the year.
  return {
    periodLabel: `${GERMAN_MONTHS[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`,
    total: toEuros(cents),
    lastExportAt: null,
    bookings: bookings.sort((a, b) => a.date.localeCompare(b.date)),
    notes,
  }
}

/** It may have come by mail and by post, or corrected. Only people can tell which of the two papers goes. */
const isSameInvoice =
  ({ party, invoiceNumber, amount }: DatevBooking) =>
  (other: DatevBooking) =>
    invoiceNumber !== null &&
    other.invoiceNumber === invoiceNumber &&
    other.party === party &&
    Math.sign(other.amount) === Math.sign(amount) // some credit notes bear the number of their bill

/** Two colleagues may have photographed it. */
const isSameReceipt =
  ({ party, date, amount, invoiceNumber }: DatevBooking) =>
  (other: DatevBooking) =>
    (invoiceNumber === null || other.invoiceNumber === null) &&
    other.party === party &&
    other.date === date &&
    other.amount === amount

/** Nobody waits for the money of a cancelled invoice. */
const isUnpaid = (session: Session, invoice: StoredDocument) =>
  !isPaid(invoice) && (openCentsOf(session, invoice) ?? 0) > 0

/** A crumpled receipt: people have typed its sum, and nobody has said what it is. */
const isUnrecognised = ({ docType, amountGross }: StoredDocument) => docType === 'sonstiges' && !!amountGross

/**
 * The first reason that applies is the only one shown; null means the paper is booked.
 */
function reasonToExclude(session: Session, document: StoredDocument): string | null {
  const personal = personalFolderOf(session, document)
  if (personal) return `Liegt im Ordner „${personal.name}“, den nur Du siehst.`
  if (document.status === 'needs_review') return 'Wartet noch auf Deine Prüfung.'
  if (bankCheckOf(session, document)?.hold) return 'Die Bankverbindung wurde nicht bestätigt.'
  if (isUnrecognised(document)) return 'Die Art des Belegs fehlt.'
  // bookingOf relies on this check when it asserts that the date is there.
  if (!document.documentDate) return 'Das Belegdatum fehlt.'
  // An amount of zero counts as missing, too.
  if (!document.amountGross) return 'Der Betrag fehlt.'
  return currencyOf(document.facts) === 'EUR' ? null : 'Nicht in Euro.'
}

/**
 * With SKR03 an outgoing invoice gets konto 10000 and gegenkonto 8400, any other paper 4980 and
 * 70000.
 */
function bookingOf(
  session: Session,
  document: StoredDocument,
  { revenue, costs }: Record<'revenue' | 'costs', string>,
): DatevBooking {
  const isOurs = directionOf(session, document) === 'out'
  // A missing invoice number stays null, which keeps isSameInvoice from matching and leaves the
  // comparison to isSameReceipt.
  const fact = (key: string) => activeFact(document.facts, [key])?.valueText ?? null
  return {
    documentId: document.id,
    party: (isOurs ? fact('recipient') : senderOf(session, document)) ?? '',
    title: document.title,
    date: document.documentDate!,
    invoiceNumber: fact('invoice_number'),
    konto: isOurs ? DEBTORS : costs,
    gegenkonto: isOurs ? revenue : CREDITORS,
    accountReason: isOurs ? 'Erlöse allgemein' : 'Betriebsbedarf allgemein',
    amount: countedAmount(session, document),
  }
}
