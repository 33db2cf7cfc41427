/*
 * Turns rows into the bytes of a CSV file, with a decimal comma: 1234.5 becomes 1234,50, while
 * null and undefined count as empty text.
 */
import { csvTextField, joinCsvFields } from '@vandrel/shared'

export type Cell = string | number | null | undefined

/** Numbers are amounts: they get two decimals. */
export function csv(rows: Cell[][]): Buffer {
  const field = (value: Cell) =>
    typeof value === 'number' ? value.toFixed(2).replace('.', ',') : csvTextField(value ?? '')
  return Buffer.from(joinCsvFields(rows.map((row) => row.map(field))))
}
