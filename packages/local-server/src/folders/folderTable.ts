import { documentStatusLabel, effectiveDate, isRecord } from '@vandrel/shared'
import type { DocumentStatus } from '@vandrel/shared/wire/documents'
import { orderFulfils } from '../core/orderFulfils'
import type { Firm } from '../core/session'
import { type CellValue, type StoredDocument } from '../documents/documents'
import { invalid } from '../http/refusal'
import { matchDocument, searchTerms } from '../search/matchDocument'
import { documentValue, findValue, shownValue } from './fieldValues'
import type { StoredFolder } from './folders'

/**
 * Only `key` is checked when filters are read, so `op` and `value` stay unknown until they are
 * compared.
 */
interface ColumnFilter {
  key: string
  op?: unknown
  value?: unknown
}

/**
 * Digits compare as numbers, so "Nr. 9" comes before "Nr. 10".
 */
const collator = new Intl.Collator('de', { numeric: true })

/** The documents of a folder's table, filtered and sorted as the request's `q`, `filters`, `sort` and `dir` ask. */
export function arrangeTable(
  firm: Firm,
  documents: readonly StoredDocument[],
  { fields, smartQuery }: StoredFolder,
  query: Readonly<Record<string, string>>,
) {
  const { sort = '@date', dir, q = '' } = query
  const filters = readFilters(query.filters)
  const terms = searchTerms(q)
  // What a smart folder finds is what it counts, voided or not.
  const showsVoided =
    !!smartQuery || filters.some((filter) => filter.key === '@status' && asksFor(filter, 'voided'))

  // A field of the folder wins over a built-in key of the same name.
  function cell(document: StoredDocument, key: string): CellValue {
    const field = fields.find((one) => one.key === key)
    return field ? findValue(firm, document, field).value : shownValue(firm, document, key)
  }
  const sortValue = (document: StoredDocument) =>
    sort === '@date' ? effectiveDate(document) : cell(document, sort)

  function passes(document: StoredDocument, filter: ColumnFilter): boolean {
    const { key, op, value } = filter
    // Without a `value`, as in `empty`, the shown cell decides instead of the effective date.
    if (key === '@date' && value !== undefined) return holds(filter, effectiveDate(document))
    // The archive's chips name a type or a status by its id, a person by what the cell shows.
    if (op === 'eq' && value === documentValue(firm, document, key)) return true
    return holds(filter, cell(document, key))
  }

  return documents
    .filter(
      (document) =>
        (showsVoided || document.status !== 'voided') &&
        filters.every((filter) => passes(document, filter)) &&
        matchDocument(firm, document, terms) > 0,
    )
    .map((document) => ({ document, value: sortValue(document) }))
    .sort((a, b) => compare(a.value, b.value, dir === 'asc' ? 1 : -1))
    .map(({ document }) => document)
}

/**
 * True for the status id or for words in its label, so both `voided` and "ungültig" bring voided
 * papers in.
 */
const asksFor = (filter: ColumnFilter, status: DocumentStatus) =>
  (filter.op === 'eq' || filter.op === 'contains') &&
  (filter.value === status || holds(filter, documentStatusLabel(status)))

/**
 * No text means no filters. Broken JSON leaves `filters` undefined and is refused by the array
 * check, while entries without a string `key` are dropped silently.
 */
function readFilters(text: string | undefined): ColumnFilter[] {
  let filters: unknown
  try {
    filters = JSON.parse(text || '[]')
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error
  }
  if (!Array.isArray(filters)) throw invalid('filters', 'Die Filter sind ungültig.')
  return filters.filter((one): one is ColumnFilter => isRecord(one) && typeof one.key === 'string')
}

/** Empty cells stay at the end, whatever the direction. */
function compare(a: CellValue, b: CellValue, factor: number): number {
  // `factor` is left out here: a null `a` gives 1 - 0 = 1 and goes last in both directions.
  if (a === null || b === null) return Number(a === null) - Number(b === null)
  return (
    factor * (typeof a === 'number' && typeof b === 'number' ? a - b : collator.compare(String(a), String(b)))
  )
}

function holds({ op, value: wanted = '' }: ColumnFilter, value: CellValue): boolean {
  const isEmpty = value === null || value === '' || value === false // a box without a tick is empty
  if (op === 'empty' || op === 'notEmpty') return isEmpty === (op === 'empty')
  const text = String(value ?? '').toLowerCase()
  const wantedText = String(wanted).toLowerCase()
  if (op === 'contains') return text.includes(wantedText)
  if (value === null) return op === 'neq'
  // Only the sign matters: 1821.65 against 1800 gives 21.65, which fulfils `gte`.
  const order = typeof value === 'number' ? value - Number(wanted) : collator.compare(text, wantedText)
  const isFulfilled = orderFulfils(order, String(op))
  if (isFulfilled === null) throw invalid('filters', 'Die Filter sind ungültig.')
  return isFulfilled
}
