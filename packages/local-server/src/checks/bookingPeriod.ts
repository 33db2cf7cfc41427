import { effectiveDate } from '@vandrel/shared'
import type { BookingPeriodInfo } from '@vandrel/shared/wire/documentRecord'
import { firmTable, type Firm } from '../core/session'
import { visibleWithPaper, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'

/** Months set by hand, under the document's id. */
export const bookingPeriods = firmTable<{ id: string; period: string | null }>('bookingPeriods', {
  visibleTo: visibleWithPaper,
})

/** The firm keeps no fiscal year of its own here, so none is named. */
export function bookingPeriodOf(firm: Firm, document: StoredDocument): BookingPeriodInfo {
  const period = bookingPeriods(firm).get(document.id)?.period
  if (period) return { period, source: 'manual' }
  const { documentDate, receivedAt, createdAt } = document
  const printed = activeFact(document.facts, ['invoice_date']) ? 'invoice_date' : 'document_date'
  return {
    // What was captured without network reaches the server later, maybe in the next year.
    period: effectiveDate({ documentDate, createdAt: receivedAt ?? createdAt }).slice(0, 7),
    source: 'auto',
    autoFrom: documentDate ? printed : 'created_at',
  }
}
