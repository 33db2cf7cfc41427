import { csvTextField, joinCsvFields } from '@vandrel/shared'
import { formatTableCell, isFilled, parseNumericCell, type ColumnFormat } from './tableCells'
import type { TableRow } from './tableRows'

const SPELLED_OUT: Readonly<Record<string, string>> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }

export function csvFileName(title?: string): string {
  const name = (title ?? '')
    .toLowerCase()
    .replace(/[äöüß]/g, (letter) => SPELLED_OUT[letter] ?? letter)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 60)
  return `${name || 'tabelle'}.csv`
}

/** The cells as they are shown, but an empty one without its dash. */
export const exportCells = (rows: readonly TableRow[], formats: readonly ColumnFormat[]) =>
  rows.map(({ cells }) =>
    formats.map((format, at) => (isFilled(cells[at]) ? formatTableCell(cells[at], format) : '')),
  )

/**
 * A negative number keeps its bare minus sign. A plus sign is that of a telephone number, which is text. With the hard
 * blank before its euro sign, a spreadsheet takes an amount for text, too, and adds up nothing.
 */
const csvField = (text: string) =>
  /^-?\d/.test(text) && !/[\r\n]/.test(text) && parseNumericCell(text) !== null
    ? text.replace('\u00a0', ' ')
    : csvTextField(text)

export const tableAsCsv = (columns: readonly string[], cells: readonly string[][]) =>
  joinCsvFields([columns, ...cells].map((line) => line.map(csvField)))
