import { GERMAN_MONTHS, listSearch, searchableText } from '@vandrel/shared'
import type { TableCell } from '@vandrel/shared/wire/figureCards'
import { EMPTY_CELL, formatTableCell, isFilled, parseNumericCell, type ColumnFormat } from './tableCells'

export const TABLE_COLLAPSED_ROWS = 12
/** Up to so many rows are taken in at a glance and need no filter. */
export const TABLE_UNFILTERED_ROWS = 5

export interface TableRow {
  /** Its place as delivered. */
  index: number
  cells: readonly TableCell[]
}

export interface TableSort {
  column: number
  direction: 'asc' | 'desc'
}

/** What a cell is compared by; null for an empty one. */
export function tableSortKey(cell: TableCell): number | string | null {
  if (!isFilled(cell) || cell === EMPTY_CELL) return null
  if (typeof cell === 'number') return cell
  const text = String(cell)
  const [, day, month, year] = /^(\d{1,2})\.(\d{1,2})\.(\d{4})$/.exec(text.trim()) ?? []
  if (year) return Number(year) * 10_000 + Number(month) * 100 + Number(day)
  const [, name = '', yearOfMonth] = /^(\p{L}+) (\d{4})$/u.exec(text.trim()) ?? []
  const place = GERMAN_MONTHS.findIndex((month) => month === name) + 1
  if (place) return Number(yearOfMonth) * 10_000 + place * 100
  return parseNumericCell(text) ?? text.toLocaleLowerCase('de')
}

const german = new Intl.Collator('de')

function compareKeys(a: number | string, b: number | string) {
  if (typeof a === 'number') return typeof b === 'number' ? a - b : -1
  return typeof b === 'number' ? 1 : german.compare(a, b)
}

/** Empty cells stay last in both directions. */
export function sortTableRows(rows: readonly TableRow[], { column, direction }: TableSort): TableRow[] {
  const sign = direction === 'asc' ? 1 : -1
  return rows
    .map((row) => ({ row, key: tableSortKey(row.cells[column]) }))
    .sort(({ key: a }, { key: b }) =>
      a === null || b === null ? Number(a === null) - Number(b === null) : sign * compareKeys(a, b),
    )
    .map(({ row }) => row)
}

/** After a press on a column's head: its own direction first, then the other, then the delivered order. */
export function nextTableSort(sort: TableSort | null, column: number, isNumeric: boolean): TableSort | null {
  const [first, second] = isNumeric ? (['desc', 'asc'] as const) : (['asc', 'desc'] as const)
  if (sort?.column !== column) return { column, direction: first }
  return sort.direction === first ? { column, direction: second } : null
}

/** By what is shown: the number 1234.5 stands there as "1.234,50 €". */
export function filterTableRows(
  rows: readonly TableRow[],
  filter: string,
  formats: readonly ColumnFormat[],
): readonly TableRow[] {
  if (!filter.trim()) return rows
  const isMeant = listSearch(filter)
  return rows.filter(({ cells }) =>
    isMeant(searchableText(formats.map((format, at) => formatTableCell(cells[at], format)).join('\n'))),
  )
}
