/*
 * Builds the HTML of a document's positions: one table with a row per line, then a second one with
 * the sums and their notes. A single list of columns yields both the head and the cells, so the
 * two cannot drift apart. The result is a plain string, which `letterHtml` puts where the editor's
 * text holds its placeholder.
 */
import {
  formatEur,
  formatQuantity,
  formatUnitPrice,
  positionSums,
  type PositionLine,
  type PositionSums,
  type PositionTotals,
} from '@vandrel/shared'
import { textElement } from '@/platform/escapeHtml'

interface Column {
  head: string
  text: (line: PositionLine) => string
  className?: 'r'
}

/**
 * Only null leaves the cell blank; a 0 is formatted and printed.
 */
const shown = (figure: number | null, format: (figure: number) => string) =>
  figure === null ? '' : format(figure)

/**
 * Has a name of its own because the filter below finds this column by identity.
 */
const UNIT: Column = { head: 'Einheit', text: ({ unit }) => unit }
const COLUMNS: Column[] = [
  { head: 'Pos.', text: ({ pos }) => pos },
  { head: 'Bezeichnung', text: ({ description }) => description },
  { head: 'Menge', text: ({ quantity }) => shown(quantity, formatQuantity), className: 'r' },
  UNIT,
  { head: 'Einzelpreis', text: ({ unitPrice }) => shown(unitPrice, formatUnitPrice), className: 'r' },
  { head: 'Gesamt', text: ({ total }) => shown(total, formatEur), className: 'r' },
]

/** The positions and what stands below them. Without `sums`, all lines are taxed at the one rate. */
export function positionsTableHtml({ lines, vatRate }: PositionTotals, sums?: PositionSums | null): string {
  if (lines.length === 0) return ''
  // One line with a unit keeps the column for all of them.
  const columns = COLUMNS.filter((column) => column !== UNIT || lines.some(({ unit }) => unit))
  const head = columns.map(({ head, className }) => textElement('th', head, className)).join('')
  const rows = lines.map(
    (line) =>
      `<tr>${columns.map(({ text, className }) => textElement('td', text(line), className)).join('')}</tr>`,
  )
  const table = `<table class="pos"><thead><tr>${head}</tr></thead><tbody>${rows.join('')}</tbody></table>`
  // A `sums` of null also falls back to the one rate.
  return table + sumsHtml(sums ?? positionSums({ positions: lines, vatRate }))
}

function sumsHtml(sums: PositionSums | null): string {
  if (!sums) return ''
  const rows = sums.lines.map(
    ({ label, amount, isTotal }) =>
      `<tr${isTotal ? ' class="total"' : ''}>${textElement('td', label)}${textElement('td', formatEur(amount), 'r')}</tr>`,
  )
  return `<table class="sums">${rows.join('')}</table>${sums.notes.map((note) => textElement('p', note, 'note')).join('')}`
}
