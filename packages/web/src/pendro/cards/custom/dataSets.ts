/*
 * Looks up data sets and columns, works out key figures from the rows, and formats values for
 * display. A figure goes from `formatKpiValue` through `aggregateDataSet`, where null means that
 * there is nothing to show, and comes back as text. The functions at the end gather notes and
 * sources across the data sets of a card.
 */
import { formatEur, formatIsoDate, formatNumber, toCents, toEuros } from '@vandrel/shared'
import type {
  CustomCardBlock,
  CustomCardColumn,
  CustomCardData,
  CustomCardDataSet,
} from '@vandrel/shared/wire/customCards'
import type { TableCell } from '@vandrel/shared/wire/figureCards'
import { EMPTY_CELL, isFilled } from '../table/tableCells'

type KpiBlock = CustomCardBlock<'kpi'>

const dataSetsOf = (card: CustomCardData) => Object.values(card.data ?? {})

/**
 * Checks for own keys, so a name such as `constructor` finds no set instead of something
 * inherited.
 */
export const dataSetOf = ({ data }: CustomCardData, name: string | undefined) =>
  data && name !== undefined && Object.hasOwn(data, name) ? data[name] : undefined

export const columnOf = (set: CustomCardDataSet | undefined, key: string | undefined) =>
  set?.columns.find((column) => column.key === key)

/** Texts never count as numbers here: the server says what is one. */
export function aggregateDataSet(
  set: CustomCardDataSet | undefined,
  column: string | undefined,
  agg: KpiBlock['agg'],
): number | null {
  if (!set || set.error) return null
  const cells = column ? set.rows.map((row) => row[column]) : []
  // Without a column it counts rows; with one, the filled cells, texts included.
  if (agg === 'count') return column ? cells.filter(isFilled).length : set.rows.length

  // `Number.isFinite` converts nothing, so the text '99' is left out, as are NaN and missing
  // cells.
  const numbers = cells.filter((cell): cell is number => Number.isFinite(cell))
  // Null and not 0, so that "no numbers" shows as an empty cell. It also keeps the average from
  // dividing by zero.
  if (numbers.length === 0) return null
  const sum = numbers.reduce((total, value) => total + value, 0)
  // Rounds once, after adding: 10 + 0.015 gives 10.02. Minimum and maximum are returned as they
  // stand.
  if (agg === 'sum') return toEuros(toCents(sum))
  if (agg === 'avg') return toEuros(toCents(sum / numbers.length))
  return agg === 'min' ? Math.min(...numbers) : Math.max(...numbers)
}

export function formatKpiValue(card: CustomCardData, { from, column, agg, unit }: KpiBlock): string {
  const set = dataSetOf(card, from)
  const value = aggregateDataSet(set, column, agg)
  if (value === null) return EMPTY_CELL
  // A count is a plain number even over a money column.
  const isMoney = agg !== 'count' && (unit === '€' || columnOf(set, column)?.type === 'money')
  const isLowerBound = set?.truncated && (agg === 'sum' || agg === 'count')
  return `${isLowerBound ? 'mind. ' : ''}${isMoney ? formatEur(value) : formatNumber(value)}`
}

/**
 * Formats by the column's type, but a text in a money or number column is shown unchanged.
 */
export function formatColumnValue(column: CustomCardColumn | undefined, value: TableCell): string {
  if (!isFilled(value)) return EMPTY_CELL
  if (typeof value === 'number' && column?.type === 'money') return formatEur(value)
  if (typeof value === 'number' && column?.type === 'number') return formatNumber(value)
  return column?.type === 'date' ? formatIsoDate(String(value)) : String(value)
}

export const errorNotes = (card: CustomCardData) => [
  ...new Set(dataSetsOf(card).flatMap(({ error }) => error || [])),
]

/**
 * A failed set is skipped here, because `errorNotes` already speaks for it.
 */
export const truncationNotes = (card: CustomCardData) =>
  dataSetsOf(card)
    .filter(({ truncated, error }) => truncated && !error)
    .map(({ label, rows }) => `${label}: nur die ersten ${rows.length} Zeilen – Summen sind unvollständig.`)

export const dataSetSources = (card: CustomCardData) => [
  ...new Set(dataSetsOf(card).map(({ label }) => label)),
]
