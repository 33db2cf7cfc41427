/*
 * Answers questions about money owed and money spent from the stored papers. Each rule first
 * checks the words and returns null when the question is not its own. The two that can be
 * narrowed, to a supplier or a period for instance, refuse words that nobody understood and then
 * hand the same filter, isMeant, to the reckoning and to the choice of papers, so that card, text
 * and sources agree. Totals in the text are added in cents and kept apart by currency.
 */
import { effectiveDate, formatAmount, formatEur, formatIsoDate, toCents, toEuros } from '@vandrel/shared'
import type { ChartCardData, TableCardData } from '@vandrel/shared/wire/figureCards'
import type { CustomCardRow } from '@vandrel/shared/wire/customCards'
import { OPEN_INVOICES_CARD, reckonCustomCard } from '../cards/customCards'
import {
  incomingBills,
  incomingInvoices,
  openAmountOf,
  reckonDataSet,
  sourcesOfDataSet,
} from '../cards/dataSets'
import { documents, summedAmount, type StoredDocument } from '../documents/documents'
import { currencyOf } from '../documents/facts'
import { counted, inScope, newCard, plain, QUESTIONS, type Rule } from './answer'
import { narrowPapers, notAllUnderstood, unknownWords } from './narrowing'

/**
 * Further senders are added up in one more bar: eleven senders give eight bars and "Übrige" with
 * the sum of the other three.
 */
const SENDERS_IN_CHART = 8

const amountOf = ({ amount }: CustomCardRow) => Number(amount ?? 0)
/**
 * Adding in cents and converting back once keeps binary fractions out of the sum: in euros, 0.1 +
 * 0.2 would not give exactly 0.3.
 */
const sumOf = (rows: readonly CustomCardRow[]) =>
  toEuros(rows.reduce((sum, row) => sum + toCents(amountOf(row)), 0))

/** "**1.200,00 €** und **300,00 CHF** (1 ohne Betrag)": amounts of several currencies have no common sum. */
function totalOf(bills: readonly StoredDocument[], amountIn: (bill: StoredDocument) => number | null) {
  // Bills of 1.000 €, 300 CHF and 200 € and one without an amount give the text above. The map
  // keeps the currencies in the order in which they first turn up.
  const totals = new Map<string, number>()
  let unread = 0
  for (const bill of bills) {
    const [currency, amount] = [currencyOf(bill.facts), amountIn(bill)]
    if (amount === null) unread += 1
    else totals.set(currency, (totals.get(currency) ?? 0) + toCents(amount))
  }
  const sums = [...totals].map(([currency, cents]) => `**${formatAmount(toEuros(cents), currency)}**`)
  return `${sums.join(' und ') || '**0,00 €**'}${unread > 0 ? ` (${unread} ohne Betrag)` : ''}`
}

/** How an answer is to look, as it always does. */
const SHAPE = /liste|tabelle|uebersicht|summen?|bilde|lieferant(en)?|betrag|betraege|faelligkeit(en)?/.source
/**
 * unknownWords holds each whole, normalised word against this, hence "faelligkeit" without its
 * umlaut and no anchors here. A word that is missing is taken for part of a supplier's name, and
 * refused if no invoice has such a sender.
 */
const OPEN_WORDS = new RegExp(
  `${SHAPE}|offene?[nrs]?|unbezahlte?[nrs]?|(eingangs)?rechnung(en)?|eingang|zahlen|bezahlen|muessen|stehen`,
)
const SPENDING_WORDS =
  /ausgaben?|ausgegeben|je|pro|nach|monat|monate|monatlich|lieferant(en)?|absender|geld|waren?|hoch|meisten?|sich|entwickelt|(eingangs)?rechnung(en)?/

export const openInvoices: Rule = (request) => {
  const { session, words, scope } = request
  // Inside a scope "noch offen" is enough; elsewhere the question must also say "rechnungen".
  // surveyScope relies on the short form.
  const isAsked =
    /\b(offen|offenen?|unbezahlte?n?)\b/.test(words) &&
    (words.includes('rechnungen') || (scope && words.includes('noch')))
  if (!isAsked) return null
  const { phrase, isMeant, unknownAmong, sources: named } = narrowPapers(request, OPEN_WORDS)
  // Has to come before the reckoning: a word that names no sender would let no paper through
  // isMeant, and the answer would wrongly read as "nothing open".
  const unknown = unknownAmong(incomingInvoices(session))
  if (unknown.length > 0) return notAllUnderstood(unknown)

  const { label, rows, documentIds = [], truncated } = reckonDataSet(session, 'openInvoices', isMeant)
  const sources = [...named, ...sourcesOfDataSet(session, 'openInvoices', isMeant)]
  const step = { tool: 'evaluate', label: 'Rechnungen geprüft', summary: `${rows.length} offen` } as const
  if (rows.length === 0)
    return {
      step,
      sources,
      text: `Ich sehe${inScope(request)} keine offene Eingangsrechnung${phrase}.`,
    }

  // The total needs the papers themselves, since their facts tell the currency. Bills without a
  // readable amount still count as open and are mentioned behind the sum.
  const bills = documentIds.flatMap((id) => documents(session).get(id) ?? [])
  const count = counted(rows.length, 'offene Eingangsrechnung', 'offene Eingangsrechnungen')
  const table = newCard<TableCardData>('table', {
    title: label,
    columns: ['Rechnung', 'Fällig', 'Betrag'],
    rows: rows.map((row) => [
      row.title,
      row.dueDate ? formatIsoDate(String(row.dueDate)) : null,
      typeof row.amount === 'number' ? formatEur(row.amount) : row.amount,
    ]),
    documentIds,
  })
  return {
    step,
    sources,
    text: `Ich sehe${inScope(request)} ${truncated ? 'mindestens ' : ''}${count}${phrase} über zusammen ${totalOf(bills, (one) => openAmountOf(session, one))}. Offen heißt: nicht als bezahlt markiert.`,
    cards: [table],
    suggestions: [QUESTIONS.invoiceCard, QUESTIONS.bySender],
  }
}

/** The card reckons itself anew each time, and always with all invoices. */
export const invoiceCard: Rule = (request) => {
  const { session, words, sentence } = request
  if (!/\b(karte|kachel)\b/.test(words) || !words.includes('rechnungen')) return null
  // The card cannot be narrowed, so a supplier's name is refused here: "Offene Rechnungen von Vogt
  // als Karte" leaves "Vogt" over.
  const unknown = unknownWords(sentence, new RegExp(`${OPEN_WORDS.source}|als|karte|kachel`))
  if (unknown.length > 0) return notAllUnderstood(unknown)
  return {
    step: { tool: 'evaluate', label: 'Karte gerechnet' },
    sources: sourcesOfDataSet(session, 'openInvoices'),
    text: 'Hier sind alle offenen Rechnungen als Karte. Wenn Du sie anheftest, rechnet sie sich auf „Heute“ jedes Mal neu.',
    cards: [reckonCustomCard(session, OPEN_INVOICES_CARD)],
  }
}

export const spending: Rule = (request) => {
  const { session, words } = request
  if (!/\b(ausgaben|ausgegeben)\b/.test(words)) return null
  const { phrase, hasPeriod, isMeant, unknownAmong, sources: named } = narrowPapers(request, SPENDING_WORDS)
  const unknown = unknownAmong(incomingBills(session))
  if (unknown.length > 0) return notAllUnderstood(unknown)

  const bills = incomingBills(session, isMeant)
  const sources = [...named, ...bills.map(({ id }) => id)]
  const step = { tool: 'evaluate', label: 'Ausgaben zusammengezählt' } as const
  if (bills.length === 0)
    return {
      step,
      sources,
      text: `Ich sehe${inScope(request)} keine Eingangsrechnung${phrase}, aus der ich Ausgaben rechnen könnte.`,
    }

  const isBySender = /lieferant|absender|\bwem\b/.test(words)
  const { label, rows } = reckonDataSet(session, isBySender ? 'spendingBySender' : 'spendingByMonth', isMeant)
  const shown = isBySender ? rows.slice(0, SENDERS_IN_CHART) : rows
  const others = rows.slice(shown.length)
  const bars = others.length > 0 ? [...shown, { sender: 'Übrige', amount: sumOf(others) }] : shown
  const labels = bars.map((row: CustomCardRow) => String(row.sender ?? row.month))
  const values = bars.map(amountOf)
  // Taken from the shown rows without "Übrige", which is no sender that could have the greatest
  // part. The index fits because labels and values both come from the same bars.
  const highest = Math.max(...shown.map(amountOf))
  const top = labels[values.indexOf(highest)] ?? ''
  // ISO dates sort correctly as plain text, so the first one is the earliest. There is at least
  // one bill here, as the empty case has returned above.
  const since = hasPeriod ? '' : ` seit ${formatIsoDate(bills.map(effectiveDate).sort()[0])}`
  const credits = bills.filter(({ docType }) => docType === 'gutschrift').length
  // Credit notes are among the bills but told apart: five bills with one credit note become four
  // invoices and one credit note. A count of zero is left out.
  const count = [
    bills.length > credits && counted(bills.length - credits, 'Eingangsrechnung', 'Eingangsrechnungen'),
    credits > 0 && counted(credits, 'Gutschrift', 'Gutschriften'),
  ]
    .filter(Boolean)
    .join(' und ')
  const total = totalOf(bills, (one) => summedAmount(session, one))
  return {
    step,
    sources,
    text: [
      `Ich sehe${inScope(request)} ${count}${phrase}${since} über zusammen ${total}.`,
      shown.length > 1 && `Der größte Teil entfällt auf ${plain(top)}: ${formatEur(highest)}.`,
    ]
      .filter(Boolean)
      .join(' '),
    cards:
      rows.length > 0
        ? [newCard<ChartCardData>('chart', { title: label, chart: 'bar', unit: '€', labels, values })]
        : [],
    suggestions: [isBySender ? QUESTIONS.byMonth : QUESTIONS.bySender],
  }
}
