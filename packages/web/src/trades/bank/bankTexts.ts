/*
 * Turns the numbers and codes of bank import and invoice matching into the German texts that
 * people read. Label tables translate single codes, while the functions build whole sentences from
 * counts, suggestions or a booking. It keeps no state and calls no server, so the texts depend on
 * the arguments alone. The two result texts share one pattern: parts whose count is zero drop out,
 * and the rest is joined by a middle dot.
 */
import { formatEur, formatTwoDecimals } from '@vandrel/shared'
import type {
  BankImportCounts,
  BankTransaction,
  CsvField,
  CsvMapping,
  MatchDecisionResult,
  MatchSuggestion,
  OpenItem,
  PaymentKind,
} from '@vandrel/shared/wire/bank'
import { counted } from '@/platform/format'

export const PAYMENT_KIND_LABELS: Record<PaymentKind, string> = {
  full: 'voll bezahlt',
  skonto: 'mit Skonto bezahlt',
  partial: 'Teilzahlung',
}

/**
 * Partial, because a status without an entry gives undefined, which the caller has to expect.
 */
export const CONNECTION_STATUS_LABELS: Partial<Record<string, string>> = {
  pending: 'wartet auf Deine Bank',
  linked: 'verbunden',
  expired: 'abgelaufen – neu verbinden',
  error: 'Problem – bitte neu verbinden',
}

/**
 * The empty key is a choice of its own: a column that is left out of the import.
 */
export const CSV_FIELD_LABELS: Record<CsvField | '', string> = {
  '': 'nicht verwenden',
  bookingDate: 'Buchungstag',
  valueDate: 'Wertstellung',
  amount: 'Betrag (+/−)',
  debit: 'Soll (Ausgang)',
  credit: 'Haben (Eingang)',
  side: 'Soll/Haben-Kennzeichen',
  name: 'Name Gegenseite',
  iban: 'IBAN Gegenseite',
  purpose: 'Verwendungszweck',
  currency: 'Währung',
}

/** Whether bookings can be read with it: a day, and an amount in one of its forms. */
export function isMappingComplete(mapping: CsvMapping): boolean {
  const fields = new Set<string>(Object.values(mapping))
  // One column of money is enough, so a booking day with only "debit" passes. A value date doesn't
  // replace the booking day.
  return fields.has('bookingDate') && ['amount', 'debit', 'credit'].some((field) => fields.has(field))
}

/**
 * Each limit belongs to the higher step and they are tested from the top: 0.9 is "sehr sicher",
 * 0.85 "sicher", 0.6 "wahrscheinlich".
 */
export function confidenceText(confidence: number): string {
  if (confidence >= 0.9) return 'sehr sicher'
  if (confidence >= 0.8) return 'sicher'
  return confidence >= 0.6 ? 'wahrscheinlich' : 'unsicher'
}

export function bulkHeading(suggestions: readonly MatchSuggestion[]): string {
  const count = suggestions.length
  // Has to come before every(), which is true for an empty list and would announce 0 payments.
  if (count === 0) return 'Keine sicheren Zuordnungen'
  if (suggestions.every(({ direction }) => direction === 'outgoing'))
    return `${count === 1 ? 'Zahlungseingang' : `${count} Zahlungseingänge`} erkannt – übernehmen?`
  // Also the wording for a mixed list: one suggestion that isn't outgoing is enough to get here.
  return `${count === 1 ? 'Diese Rechnung ist' : `Diese ${count} Rechnungen sind`} bezahlt – übernehmen?`
}

/** What Pendro is asked about a booking that fits no invoice. */
export function clarifyQuestion({ bookingDate, amount, counterpartyName, purpose }: BankTransaction): string {
  const booking = `${bookingDate}, ${formatTwoDecimals(amount)} €, ${counterpartyName || 'ohne Namen'}, Zweck „${purpose || '–'}“`
  return `Hilf mir, diese Kontobuchung zuzuordnen: ${booking}. Such passende offene Rechnungen oder Belege und schlag mir eine Zuordnung mit Quelle vor. Markier nichts ohne mein Ja.`
}

/**
 * The bookings read are named even at 0. With 2 duplicates, 1 suggestion and nothing unread, "2
 * schon bekannt · 1 Vorschlag" follows them.
 */
export function importResultText({ added, duplicates, suggestions, unread = 0 }: BankImportCounts): string {
  return [
    counted(added, 'Buchung eingelesen', 'Buchungen eingelesen'),
    duplicates && `${duplicates} schon bekannt`,
    suggestions && (suggestions === 1 ? '1 Vorschlag' : `${suggestions} Vorschläge`),
    unread && `${counted(unread, 'Zeile', 'Zeilen')} ohne lesbaren Tag oder Betrag ausgelassen`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Empty when no invoice was paid, not even in part. */
export function decisionResultText({ paid, partial }: MatchDecisionResult): string {
  return [
    paid && counted(paid, 'Rechnung als bezahlt markiert', 'Rechnungen als bezahlt markiert'),
    partial && counted(partial, 'Teilzahlung vermerkt', 'Teilzahlungen vermerkt'),
  ]
    .filter(Boolean)
    .join(' · ')
}

/** The invoices that a booking can pay: those received for money out, the firm's own for money in. */
export const fittingItems = (items: readonly OpenItem[], { amount }: BankTransaction) =>
  items.filter(({ direction }) => direction === (amount < 0 ? 'incoming' : 'outgoing'))

/** With a plus for money received. */
export const signedEur = (amount: number) => `${amount > 0 ? '+' : ''}${formatEur(amount)}`
