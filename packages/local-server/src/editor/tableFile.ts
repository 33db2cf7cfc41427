/*
 * Checks a table sent with a request and returns it as a base64-encoded Excel file, with a default
 * title if none is given.
 */
import { XLSX_MIME } from '@vandrel/shared'
import type { TableFile } from '@vandrel/shared/wire/figureCards'
import { safeName } from '../exports/zipFile'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { writeXlsx } from '../office/writeXlsx'

const COLUMNS_MAX = 200
const ROWS_MAX = 20_000

/**
 * Numbers and null are refused, not converted. The length is tested first, so an overlong line
 * isn't walked cell by cell.
 */
const isLine = (cells: unknown): cells is string[] =>
  Array.isArray(cells) && cells.length <= COLUMNS_MAX && cells.every((cell) => typeof cell === 'string')

/** The table of a request as an Excel file. */
export async function tableFileOf(input: Input): Promise<TableFile> {
  const name = input.optionalText('title', { label: 'Der Titel' }) ?? 'Tabelle'
  const { columns, rows } = input.values
  if (!isLine(columns)) throw invalid('columns', 'Die Spalten der Tabelle sind ungültig.')
  // An empty list passes, and a row may have more or fewer cells than there are columns.
  if (!Array.isArray(rows) || rows.length > ROWS_MAX || !rows.every(isLine)) {
    throw invalid('rows', 'Die Zeilen der Tabelle sind ungültig.')
  }
  const bytes = await writeXlsx({ name, columns, rows })
  return {
    base64: Buffer.from(bytes).toString('base64'),
    mime: XLSX_MIME,
    fileName: `${safeName(name)}.xlsx`,
  }
}
