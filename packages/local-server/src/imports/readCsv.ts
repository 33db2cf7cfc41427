import { CsvError, parse } from 'csv-parse/sync'

export interface CsvTable {
  columns: string[]
  /** Each with its line in the file. */
  rows: { line: number; cells: string[] }[]
}

const SEPARATORS = [';', '\t', ',']

/** Reads a table as spreadsheets save it; null when the text is none. The first line names the columns. */
export function readCsv(text: string): CsvTable | null {
  // Some programs begin with a line that only tells the separator. It stays as a blank one, for the line numbers.
  const table = text.replace(/\r\n?/g, '\n').replace(/^\uFEFF?sep=.(?=\n)/i, '')
  const headline = /^.*/.exec(table.trimStart())![0].replace(/"[^"]*"/g, '')
  const count = (separator: string) => headline.split(separator).length
  const [delimiter] = SEPARATORS.toSorted((a, b) => count(b) - count(a))
  const options = { bom: true, delimiter, info: true, trim: true } as const
  const tolerance = { relax_column_count: true, relax_quotes: true, skip_empty_lines: true } as const
  try {
    const records = parse(table, { ...options, ...tolerance }) as unknown as ParsedRow[]
    const [first, ...others] = records.filter(({ record }) => record.some(Boolean))
    return first
      ? {
          columns: first.record,
          rows: others.map(({ record, info }) => ({ line: info.lines, cells: record })),
        }
      : null
  } catch (error) {
    if (error instanceof CsvError) return null
    throw error
  }
}

interface ParsedRow {
  record: string[]
  info: { lines: number }
}
