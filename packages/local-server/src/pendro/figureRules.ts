import { formatEur, formatIsoDate, toCents, toEuros } from '@vandrel/shared'
import type { ChartCardData, TableCardData } from '@vandrel/shared/wire/figureCards'
import type { CustomCardRow } from '@vandrel/shared/wire/customCards'
import { OPEN_INVOICES_CARD, reckonCustomCard } from '../cards/customCards'
import { reckonDataSet, sourcesOfDataSet } from '../cards/dataSets'
import { counted, inScope, newCard, plain, QUESTIONS, type Rule } from './answer'

const SENDERS_IN_CHART = 8

const amountOf = ({ amount }: CustomCardRow) => Number(amount ?? 0)
const sumOf = (rows: readonly CustomCardRow[]) =>
  formatEur(toEuros(rows.reduce((sum, row) => sum + toCents(amountOf(row)), 0)))

export const openInvoices: Rule = (request) => {
  const { session, words, scope } = request
  const isAsked =
    /\b(offen|offenen?|unbezahlte?n?)\b/.test(words) &&
    (words.includes('rechnungen') || (scope && words.includes('noch')))
  if (!isAsked) return null
  const { label, rows, documentIds = [], truncated } = reckonDataSet(session, 'openInvoices')
  const open = rows
    .map((row, at) => ({ row, documentId: documentIds[at] ?? null }))
    .filter(({ documentId }) => scope?.holds(documentId) ?? true)
  const sources = sourcesOfDataSet(session, 'openInvoices')
  const step = { tool: 'evaluate', label: 'Rechnungen geprüft', summary: `${open.length} offen` } as const
  if (open.length === 0 && !truncated)
    return { step, sources, text: `Ich sehe${inScope(request)} keine offene Eingangsrechnung in Euro.` }

  const count = counted(open.length, 'offene Eingangsrechnung', 'offene Eingangsrechnungen')
  const table = newCard<TableCardData>('table', {
    title: label,
    columns: ['Rechnung', 'Fällig', 'Betrag'],
    rows: open.map(({ row }) => [
      row.title,
      row.dueDate ? formatIsoDate(String(row.dueDate)) : null,
      row.amount == null ? null : formatEur(amountOf(row)),
    ]),
    documentIds: open.map(({ documentId }) => documentId),
  })
  return {
    step,
    sources,
    text: `Ich sehe${inScope(request)} ${truncated ? 'mindestens ' : ''}${count} über zusammen **${sumOf(open.map(({ row }) => row))}**. Offen heißt: nicht als bezahlt markiert.`,
    cards: [table],
    suggestions: [QUESTIONS.invoiceCard, QUESTIONS.bySender],
  }
}

export const invoiceCard: Rule = ({ session, words }) => {
  if (!/\b(karte|kachel)\b/.test(words) || !words.includes('rechnungen')) return null
  return {
    step: { tool: 'evaluate', label: 'Karte gerechnet' },
    sources: sourcesOfDataSet(session, 'openInvoices'),
    text: 'Hier sind die offenen Rechnungen als Karte. Wenn Du sie anheftest, rechnet sie sich auf „Heute“ jedes Mal neu.',
    cards: [reckonCustomCard(session, OPEN_INVOICES_CARD)],
  }
}

export const spending: Rule = ({ session, words }) => {
  if (!/\b(ausgaben|ausgegeben)\b/.test(words)) return null
  const isBySender = /lieferant|absender|\bwem\b/.test(words)
  const name = isBySender ? 'spendingBySender' : 'spendingByMonth'
  const set = reckonDataSet(session, name)
  const sources = sourcesOfDataSet(session, name)
  const step = { tool: 'evaluate', label: 'Ausgaben zusammengezählt' } as const
  const rows = isBySender ? set.rows.slice(0, SENDERS_IN_CHART) : set.rows
  const labels = rows.map((row) => String(row.sender ?? row.month))
  const values = rows.map(amountOf)
  const highest = Math.max(...values)
  const top = labels[values.indexOf(highest)]
  if (!top)
    return {
      step,
      sources,
      text: 'Ich sehe noch keine Eingangsrechnung, aus der ich Ausgaben rechnen könnte.',
    }
  return {
    step,
    sources,
    text: `Das Diagramm zeigt Eingangsrechnungen über zusammen **${sumOf(rows)}**. Der größte Teil entfällt auf ${plain(top)}: ${formatEur(highest)}.`,
    cards: [newCard<ChartCardData>('chart', { title: set.label, chart: 'bar', unit: '€', labels, values })],
    suggestions: [isBySender ? QUESTIONS.byMonth : QUESTIONS.bySender],
  }
}
