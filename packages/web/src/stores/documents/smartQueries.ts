/*
 * Turns archive filters into a smart query and a smart query into one line of German text.
 * Everything rests on one idea of what restricts a search: conditions that don't are left out when
 * a query is built, and a query with none left counts as empty.
 */
import {
  DOC_TYPE_IDS,
  docTypeLabel,
  documentStatusLabel,
  formatEur,
  formatIsoDate,
  isDocTypeId,
  type SmartQuery,
} from '@vandrel/shared'
import type { ArchiveFilters } from './archiveFilters'

export const SMART_QUERY_DOC_TYPES = DOC_TYPE_IDS.filter((id) => id !== 'sonstiges')
export const SMART_QUERY_TEXT_MAX = 200

/**
 * Zero counts as a condition, so a minimum amount of 0 stays. An empty list, empty text and false
 * don't count.
 */
const isCondition = (value: unknown) =>
  Array.isArray(value) ? value.length > 0 : value != null && value !== '' && value !== false

/** Leaves out whatever would not restrict anything. */
export const smartQueryOf = (parts: { [Key in keyof SmartQuery]?: SmartQuery[Key] | null }): SmartQuery =>
  Object.fromEntries(Object.entries(parts).filter(([, value]) => isCondition(value)))

export const isEmptySmartQuery = (query?: SmartQuery | null) => !Object.values(query ?? {}).some(isCondition)

/**
 * The archive holds one type and one status, a smart query lists of them. A type that isn't a
 * known document type drops out, and so does text of nothing but spaces, which is empty once
 * trimmed.
 */
export const filtersToSmartQuery = ({
  q,
  type,
  status,
  caseId,
  partyName,
  from,
  to,
  min,
  max,
}: ArchiveFilters) =>
  smartQueryOf({
    docTypes: isDocTypeId(type) ? [type] : null,
    status: status ? [status] : null,
    caseId,
    partyName,
    from,
    to,
    minAmount: min,
    maxAmount: max,
    text: q.trim().slice(0, SMART_QUERY_TEXT_MAX),
  })

/**
 * A missing or empty list gives empty text, which the summary then filters out.
 */
const hashed = (tags: readonly string[] = [], joint: string) => tags.map((tag) => `#${tag}`).join(joint)

export function smartQuerySummary(query?: SmartQuery | null): string {
  if (!query) return ''
  const { minAmount, maxAmount, dueWithinDays: days } = query
  // The order here is the order in the text. Unpaid, with the tags haus and garten and due within
  // 1 day, reads "unbezahlt · #haus + #garten · Frist in 1 Tag". Numbers are compared with null so
  // that 0 is still named.
  const parts = [
    query.docTypes?.map((type) => docTypeLabel(type)).join(' oder '),
    query.direction && (query.direction === 'in' ? 'Eingang' : 'Ausgang'),
    query.unpaid && 'unbezahlt',
    query.status?.map(documentStatusLabel).join(' oder '),
    hashed(query.tags, ' + '),
    hashed(query.anyTags, ' oder '),
    query.notTags?.length && `ohne ${hashed(query.notTags, ', ')}`,
    query.partyName && `von ${query.partyName}`,
    minAmount != null && `ab ${formatEur(minAmount)}`,
    maxAmount != null && `bis ${formatEur(maxAmount)}`,
    days != null && `Frist in ${days} ${days === 1 ? 'Tag' : 'Tagen'}`,
    query.from && `seit ${formatIsoDate(query.from)}`,
    query.to && `bis ${formatIsoDate(query.to)}`,
    query.text && `„${query.text}“`,
  ]
  return parts.filter(Boolean).join(' · ')
}
