import { effectiveDate, isDocTypeId, isDocumentStatus, isUuid, parseIsoDay } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'

export const MAX_FILTER_AMOUNT = 1_000_000_000_000
export const SEARCH_TEXT_MAX = 500
export const DOCUMENT_PAGE = 30

/** What a list of documents is narrowed by. */
export interface ArchiveFilters {
  /** Search text. */
  q: string
  type: string | null
  status: string | null
  caseId: string | null
  partyId: string | null
  /** The name shown for `partyId`. */
  partyName: string | null
  from: string | null
  to: string | null
  min: number | null
  max: number | null
}

export const emptyFilters: Readonly<ArchiveFilters> = Object.freeze({
  q: '',
  type: null,
  status: null,
  caseId: null,
  partyId: null,
  partyName: null,
  from: null,
  to: null,
  min: null,
  max: null,
})

/** The same for filters that give the same list. */
export const filtersKey = ({ q, type, status, caseId, partyId, from, to, min, max }: ArchiveFilters) =>
  JSON.stringify(
    [q.trim().toLowerCase(), type, status, caseId, partyId, from, to, min, max].map((value) => value ?? null),
  )

export const hasSearchText = ({ q }: ArchiveFilters) => q.trim() !== ''

export const hasActiveFilters = (filters: ArchiveFilters) =>
  hasSearchText(filters) || Object.keys(toDocumentQuery(filters)).length > 0

/** Reads the filters from an address. What is not allowed counts as not set. */
export function parseFilters(query: Record<string, unknown>): ArchiveFilters {
  function text(key: string, isAllowed: (value: string) => boolean = () => true) {
    const [first] = [query[key]].flat()
    const value = typeof first === 'string' ? first.trim() : ''
    return value && isAllowed(value) ? value : null
  }
  const isDay = (value: string) => parseIsoDay(value) !== null
  function amount(key: string) {
    const value = Number(text(key) ?? NaN)
    return value >= 0 && value <= MAX_FILTER_AMOUNT ? value : null
  }

  return {
    q: (text('q') ?? '').slice(0, SEARCH_TEXT_MAX).trim(),
    type: text('type', isDocTypeId),
    status: text('status', isDocumentStatus),
    caseId: text('caseId', isUuid),
    partyId: text('partyId', isUuid),
    partyName: text('partyName'),
    from: text('from', isDay),
    to: text('to', isDay),
    min: amount('min'),
    max: amount('max'),
  }
}

const onlySet = <Value>(values: Record<string, Value | null | undefined>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value != null && value !== '')) as Record<
    string,
    Value
  >

export const filtersToQuery = ({
  q,
  type,
  status,
  caseId,
  partyId,
  partyName,
  from,
  to,
  min,
  max,
}: ArchiveFilters) =>
  onlySet({
    q: q.trim(),
    type,
    status,
    caseId,
    partyId,
    partyName: partyId && partyName,
    from,
    to,
    min: min?.toString(),
    max: max?.toString(),
  })

/** The filters as the search takes them. */
export const toDocumentQuery = ({ type, status, caseId, partyId, from, to, min, max }: ArchiveFilters) =>
  onlySet<string | number>({
    docType: type,
    status,
    caseId,
    partyId,
    from,
    to,
    minAmount: min,
    maxAmount: max,
  })

/** The filters as the list of documents takes them: it calls the type by another name, and knows no search text. */
export function toListPageQuery(filters: ArchiveFilters, cursor?: string | null, limit = DOCUMENT_PAGE) {
  const { docType, ...others } = toDocumentQuery(filters)
  return onlySet<string | number>({ limit, type: docType, ...others, cursor })
}

function passes(doc: DocumentSummary, { type, status, caseId, partyId, from, to, min, max }: ArchiveFilters) {
  const day = effectiveDate(doc)
  const amount = doc.amountGross ?? NaN // fails every bound
  return (
    (min === null || amount >= min) &&
    (max === null || amount <= max) &&
    (!type || doc.docType === type) &&
    (status ? doc.status === status : doc.status !== 'voided') &&
    (!caseId || doc.case?.id === caseId) &&
    (!partyId || doc.sender?.id === partyId) &&
    (!from || day >= from) &&
    (!to || day <= to)
  )
}

/** Does on the device what the server would do with the filters. */
export const filterDocuments = (docs: readonly DocumentSummary[], filters: ArchiveFilters, apply: boolean) =>
  docs.filter((doc) => !apply || passes(doc, filters))
