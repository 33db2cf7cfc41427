/*
 * Groups documents under month headings by sorting them by effective day and cutting the list
 * where the month changes.
 */
import { effectiveDate } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'

type Dated = Pick<DocumentSummary, 'documentDate' | 'createdAt'>

const MONTH_AND_YEAR = new Intl.DateTimeFormat('de-DE', { month: 'long', year: 'numeric', timeZone: 'UTC' })

function labelOf(month: string) {
  // Mid-month in UTC, matching the formatter's zone. A key that gives no valid date becomes its
  // own label.
  const middle = new Date(`${month}-15T00:00:00Z`)
  return Number.isNaN(middle.getTime()) ? month : MONTH_AND_YEAR.format(middle)
}

/** Months and their documents, the newest first; documents of one day keep their order. */
export function groupByMonth<Doc extends Dated>(docs: readonly Doc[]) {
  const months: { key: string; label: string; items: Doc[] }[] = []
  const dated = docs.map((doc) => ({ doc, day: effectiveDate(doc) }))
  // Days compare as text; equal ones give 0, and the stable sort keeps their order.
  dated.sort((one, other) => Number(other.day > one.day) - Number(other.day < one.day))
  for (const { doc, day } of dated) {
    const key = day.slice(0, 7)
    const month = months.at(-1)
    if (month?.key === key) month.items.push(doc)
    else months.push({ key, label: labelOf(key), items: [doc] })
  }
  return months
}
