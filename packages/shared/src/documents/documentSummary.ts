import { localDayOf } from '../calendar/dates'
import type { DocumentSummary } from '../wire/documents'

const SUMMARY_FIELDS = [
  'id',
  'title',
  'docType',
  'typeConfidence',
  'status',
  'source',
  'mime',
  'pageCount',
  'documentDate',
  'amountGross',
  'currency',
  'isEinvoice',
  'sender',
  'case',
  'tags',
  'chips',
  'createdAt',
] as const satisfies readonly (keyof DocumentSummary)[]

/** What lists show of a document, and nothing else: they are kept on the device. */
export const toDocumentSummary = (detail: DocumentSummary) =>
  Object.fromEntries(SUMMARY_FIELDS.map((field) => [field, detail[field]])) as Pick<
    DocumentSummary,
    (typeof SUMMARY_FIELDS)[number]
  >

/** The day by which a document is sorted and filtered: its own date, or else the day it came. */
export const effectiveDate = ({
  documentDate,
  createdAt,
}: Pick<DocumentSummary, 'documentDate' | 'createdAt'>) => documentDate || localDayOf(createdAt)
