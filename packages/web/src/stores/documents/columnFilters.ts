/*
 * Carries the filters on a folder table's columns between their forms: the choices offered for a
 * column type, the text of a chip, the JSON in an address and the archive's own filters.
 * `columnFilterLabel` takes its words from the same choices that `columnFilterOps` offers, so menu
 * and chip agree. `parseColumnFilters` reads what `serializeColumnFilters` writes and passes each
 * entry through `asColumnFilter`, which drops malformed ones singly instead of rejecting the whole
 * list.
 */
import { formatEur, formatIsoDate, isRecord, type FolderFieldType } from '@vandrel/shared'
import type { ColumnFilter, ColumnFilterOp } from '@vandrel/shared/wire/folders'
import type { ArchiveFilters } from './archiveFilters'
import { isNumericType, type FolderColumn } from '../folders/folderColumns'

export const COLUMN_FILTER_OPS: readonly ColumnFilterOp[] = [
  'eq',
  'neq',
  'contains',
  'gt',
  'gte',
  'lt',
  'lte',
  'empty',
  'notEmpty',
]

/**
 * The cut comes before the check, so malformed entries use up places too: of 25 entries the last
 * five are never looked at.
 */
const FILTERS_MAX = 20
const KEY_MAX = 80

export interface ColumnFilterChoice {
  op: ColumnFilterOp
  label: string
  needsValue: boolean
}

/**
 * The order of the keys is the order of the choices, which is why `PRESENCE` is spread last.
 */
function choices(labels: Partial<Record<ColumnFilterOp, string>>): ColumnFilterChoice[] {
  return Object.entries(labels).map(([op, label]) => ({
    op: op as ColumnFilterOp,
    label,
    needsValue: op !== 'empty' && op !== 'notEmpty',
  }))
}

const PRESENCE = { notEmpty: 'ist ausgefüllt', empty: 'ist leer' }
const NUMBER_CHOICES = choices({ gte: 'mindestens', lte: 'höchstens', eq: 'genau', ...PRESENCE })
const DATE_CHOICES = choices({ gte: 'ab', lte: 'bis', eq: 'am', ...PRESENCE })
const CHECKBOX_CHOICES = choices({ notEmpty: 'ja', empty: 'nein' })
const TEXT_CHOICES = choices({ contains: 'enthält', eq: 'ist', neq: 'ist nicht', ...PRESENCE })

export function columnFilterOps(type: FolderFieldType): readonly ColumnFilterChoice[] {
  if (isNumericType(type)) return NUMBER_CHOICES
  if (type === 'date') return DATE_CHOICES
  return type === 'checkbox' ? CHECKBOX_CHOICES : TEXT_CHOICES
}

/** The text of a filter's chip. */
export function columnFilterLabel({ key, op, value }: ColumnFilter, column?: FolderColumn | null): string {
  const { label = key, type = 'text' } = column ?? {}
  // An operator that the column type does not offer is shown as it stands: `gt` has no word in any
  // of the lists, yet an address may contain it.
  const word = columnFilterOps(type).find((choice) => choice.op === op)?.label ?? op
  if (type === 'checkbox') return `${label}: ${word}`
  // A value of 0 or false is not missing and is still written out.
  if (value === undefined || value === '') return `${label} ${word}`
  if (type === 'money' && typeof value === 'number') return `${label} ${word} ${formatEur(value)}`
  return `${label} ${word} ${type === 'date' ? formatIsoDate(String(value)) : value}`
}

function asColumnFilter(entry: unknown): ColumnFilter | undefined {
  if (!isRecord(entry)) return
  const { key, value } = entry
  const op = COLUMN_FILTER_OPS.find((known) => known === entry.op)
  if (!op || typeof key !== 'string' || !key || key.length > KEY_MAX) return
  if (value === undefined) return { key, op }
  // Any other value, such as null or a list, falls through and drops the entry, while a missing
  // value keeps it.
  if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean')
    return { key, op, value }
}

/** Reads the filters from an address, which anybody may have written. */
export function parseColumnFilters(routeValue: unknown): ColumnFilter[] {
  const text: unknown = Array.isArray(routeValue) ? routeValue[0] : routeValue
  if (typeof text !== 'string') return []
  try {
    const entries: unknown = JSON.parse(text)
    return Array.isArray(entries)
      ? entries.slice(0, FILTERS_MAX).flatMap((entry) => asColumnFilter(entry) ?? [])
      : []
  } catch (error) {
    if (error instanceof SyntaxError) return []
    throw error
  }
}

export const serializeColumnFilters = (filters: readonly ColumnFilter[]) =>
  filters.length > 0 ? JSON.stringify(filters) : undefined

/** The archive's filters as a folder table understands them: it knows project and sender only by name. */
export function filtersToColumnFilters(filters: ArchiveFilters, caseName?: string | null): ColumnFilter[] {
  const wanted: [string, ColumnFilterOp, string | number | null | undefined][] = [
    ['@docType', 'eq', filters.type],
    ['@status', 'eq', filters.status],
    ['@case', 'eq', filters.caseId && caseName],
    ['@sender', 'contains', filters.partyId && filters.partyName],
    ['@date', 'gte', filters.from],
    ['@date', 'lte', filters.to],
    ['@amount', 'gte', filters.min],
    ['@amount', 'lte', filters.max],
  ]
  return wanted.flatMap(([key, op, value]) => (value == null || value === '' ? [] : { key, op, value }))
}
