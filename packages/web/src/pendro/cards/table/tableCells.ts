import { formatEur, formatNumber, parseAmount } from '@vandrel/shared'
import type { TableCell, TableData } from '@vandrel/shared/wire/figureCards'

export interface ColumnFormat {
  numeric: boolean
  money: boolean
}

export const EMPTY_CELL = '–'

const NUMERIC_TEXT = /^([+-]?) ?(\d[\d.,\s]*)(?:€|EUR|Euro)?$/i
const MONEY_HEADER = /€|betrag|summe|netto|brutto|umsatz|kosten|ausgabe|preis|honorar|volumen/i
/** Bare digits below it name something: invoice 4410 is not 4.410, and cost centre 1200 no sum of money. */
const NAMING_HEADER =
  /(?:nummer|nr\.?|\bid|kostenstelle|kostenträger|^plz|postleitzahl|^(?!skonto|vorjahr)\p{L}*(?:konto|jahr))$/iu
/** A number holds no more digits; a longer run of them is an identifier that would come back changed. */
const DIGITS_MAX = 15
/** Beyond these, the decimals of a number are what a division or a sum has left over. */
const DECIMALS_MAX = 6

export const isFilled = (cell: TableCell): cell is string | number => cell != null && cell !== ''

/** A cell's number, and how many decimals it has where these are more than two. */
function readNumber(cell: TableCell): { value: number; decimals?: number } | null {
  if (typeof cell === 'number') {
    if (!Number.isFinite(cell)) return null
    const decimals = cell.toFixed(DECIMALS_MAX).replace(/0+$/, '').split('.')[1]?.length ?? 0
    return decimals > 2 ? { value: cell, decimals } : { value: cell }
  }

  const text = String(cell ?? '')
    .trim()
    .replace(/^[\u2212–]/, '-') // as print has a minus
  const [, sign = '', spaced = ''] = NUMERIC_TEXT.exec(text) ?? []
  const written = spaced.replace(/\s/g, '')
  // Postcodes and telephone numbers begin with a zero; amounts don't.
  if (/^0\d/.test(written) || written.replace(/\D/g, '').length > DIGITS_MAX) return null

  // `parseAmount` would round these to cents.
  const [, whole = '', mark, fraction = ''] = /^(.*)([.,])(\d{3,})$/.exec(written) ?? []
  const isThousandsPoint = mark === '.' && fraction.length === 3 && /^[1-9]\d*$/.test(whole)
  if (mark && !whole.includes(mark) && !isThousandsPoint) {
    return { value: Number(`${sign}${whole.replace(/\D/g, '')}.${fraction}`), decimals: fraction.length }
  }

  const value = parseAmount(sign + written)
  return value === null ? null : { value }
}

export const parseNumericCell = (cell: TableCell) => readNumber(cell)?.value ?? null

export const isMoneyColumn = (header: string, cells: readonly TableCell[]) =>
  MONEY_HEADER.test(header) || cells.some((cell) => typeof cell === 'string' && /€|EUR/i.test(cell))

export const isNumericColumn = (header: string, cells: readonly TableCell[]) =>
  cells.every((cell) => parseNumericCell(cell) !== null) &&
  !(NAMING_HEADER.test(header.trim()) && cells.every((cell) => /^\d+$/.test(String(cell))))

/** The first column names its row, so it is never numeric. */
export function detectColumnFormats({ columns, rows }: TableData): ColumnFormat[] {
  return columns.map((header, column) => {
    const filled = rows.map((row) => row[column]).filter(isFilled)
    const numeric = column > 0 && filled.length > 0 && isNumericColumn(header, filled)
    return { numeric, money: numeric && isMoneyColumn(header, filled) }
  })
}

export function formatTableCell(cell: TableCell, format?: ColumnFormat): string {
  if (!isFilled(cell)) return EMPTY_CELL
  const number = format?.numeric ? readNumber(cell) : null
  if (!number) return String(cell)
  if (!number.decimals) return format?.money ? formatEur(number.value) : formatNumber(number.value)
  return number.value.toLocaleString('de-DE', {
    ...(format?.money && { style: 'currency', currency: 'EUR' }),
    minimumFractionDigits: number.decimals,
    maximumFractionDigits: number.decimals,
  })
}
