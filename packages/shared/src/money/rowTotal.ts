import { timesInCents, toCents, toEuros } from './cents'

interface RowFigures {
  quantity: number | null
  unitPrice: number | null
  /** Counts before quantity and price. */
  total?: number | null
}

/** What a row of an offer or invoice comes to, in euros; null while it can't be told. */
export function rowTotal({ quantity, unitPrice, total = null }: RowFigures): number | null {
  if (total !== null) return toEuros(toCents(total))
  return quantity === null || unitPrice === null ? null : toEuros(timesInCents(quantity, unitPrice))
}

/**
 * The total that a row must name when it is stored: other programs multiply by a price in whole cents, and would get
 * another sum. Undefined where they get the same.
 */
export function totalToStore(row: RowFigures): number | undefined {
  const { quantity, unitPrice, total } = row
  if (total != null) return total
  if (quantity === null || unitPrice === null) return undefined
  const exact = rowTotal(row)!
  return exact === toEuros(Math.round(quantity * toCents(unitPrice))) ? undefined : exact
}
