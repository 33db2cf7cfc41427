/*
 * Turns a folder's documents into table rows, narrows them by a free-text search and by column
 * filters, and sorts what is left. The filters arrive as JSON text and are parsed before any row
 * is built, so unreadable ones are refused first. The search looks through display texts, while
 * filters and sorting share one lookup of raw values.
 */
import type { FolderField, StoredDocument } from '../documents/document'
import { invalid } from '../http/refusal'
import type { Server } from '../server'
import { documentValue, fieldValue } from './fieldValues'

type Value = string | number | boolean | null

interface ColumnFilter {
  key: string
  /**
   * Not checked on reading; an operator that isn't known matches no row.
   */
  op: string
  value?: string | number | boolean
}

export interface TableQuery {
  sort?: string
  dir?: string
  q?: string
  filters?: string
}

/** Rows of a folder's table, filtered and sorted as its columns ask for. */
export function tableRows(
  server: Server,
  documents: readonly StoredDocument[],
  fields: readonly FolderField[],
  query: TableQuery,
) {
  const filters = readFilters(query.filters)
  const wanted = (query.q ?? '').trim().toLowerCase()
  const rows = documents.map((document) => ({
    id: document.id,
    document,
    values: Object.fromEntries(fields.map((field) => [field.key, fieldValue(server, document, field)])),
  }))
  type Row = (typeof rows)[number]
  // A key that no column has reads as null, so it filters and sorts like an empty cell.
  const cell = ({ document, values }: Row, key: string): Value =>
    key.startsWith('@') ? rawValue(server, document, key) : (values[key]?.value ?? null)
  const allText = ({ document, values }: Row) =>
    [
      document.title,
      document.fileName,
      documentValue(server, document, '@sender'),
      ...Object.values(values).map(({ text }) => text),
    ]
      .join(' ')
      .toLowerCase()

  const sort = query.sort ?? '@date'
  // Anything but "asc" descends, a missing direction included.
  const factor = query.dir === 'asc' ? 1 : -1
  return rows
    .filter((row) => !wanted || allText(row).includes(wanted))
    .filter((row) => filters.every((filter) => holds(filter, cell(row, filter.key))))
    .sort((a, b) => compare(cell(a, sort), cell(b, sort), factor))
}

/** Filters name a type by its id, not by its label. */
const rawValue = (server: Server, document: StoredDocument, key: string): Value =>
  key === '@docType' ? document.docType : documentValue(server, document, key)

function readFilters(text: string | undefined): ColumnFilter[] {
  if (!text) return []
  try {
    const filters: unknown = JSON.parse(text)
    // Entries without a text key are dropped silently; only JSON that is broken or no list is
    // refused.
    if (Array.isArray(filters))
      return filters.filter((one): one is ColumnFilter => typeof one?.key === 'string')
  } catch {
    // falls through to the refusal
  }
  throw invalid('filters', 'Die Filter sind ungültig.')
}

/** Empty cells stay at the end, whatever the direction. */
function compare(a: Value, b: Value, factor: number): number {
  // Returns before the factor is applied, or descending order would move the empty cells to the
  // front.
  if (a === null || b === null) return Number(a === null) - Number(b === null)
  // Numeric collation puts "Haus 9" before "Haus 10".
  const order =
    typeof a === 'number' && typeof b === 'number'
      ? a - b
      : String(a).localeCompare(String(b), 'de', { numeric: true })
  return order * factor
}

function holds({ op, value: wanted = '' }: ColumnFilter, value: Value): boolean {
  if (op === 'empty') return value === null || value === ''
  if (op === 'notEmpty') return value !== null && value !== ''
  // An empty cell compares as empty text, so "neq" holds for it against any other wanted text.
  const text = String(value ?? '').toLowerCase()
  const wantedText = String(wanted).toLowerCase()
  if (op === 'eq') return text === wantedText
  if (op === 'neq') return text !== wantedText
  if (op === 'contains') return text.includes(wantedText)
  if (value === null) return false
  // A cell of 1500 against "1000" gives 500, so "gt" and "gte" hold. A wanted text that is no
  // number gives NaN, which fails every comparison.
  const order = typeof value === 'number' ? value - Number(wanted) : text.localeCompare(wantedText)
  if (op === 'gt') return order > 0
  if (op === 'gte') return order >= 0
  if (op === 'lt') return order < 0
  return op === 'lte' && order <= 0
}
