import { addDays, parseWrittenDay } from '@vandrel/shared'

/** The patterns are slow on long texts, and an e-invoice from outside can carry any. */
const MAX_LENGTH = 2000
const DAY = /\d{1,2}\.\s?\d{1,2}\.(?:\s?\d{2,4})?|\d{1,2}\.\s?\p{L}+\s\d{4}|\d{4}-\d\d-\d\d/gu
const DAYS = /(?<!\d)(\d{1,3})\s*(?:kalender)?(?:tagen?|days)\b/gi
const AT_ONCE = /\bsofort\b/i
/** A percentage, too, but not that of a tax or of interest. */
const DISCOUNT =
  /(?<!\b(?:ohne|kein|keine)\s(?:abzug von\s)?)skonto(?!\p{L}*(?:\s\p{L}+)?\snicht)|%(?!.*(?:zins|ust|mwst|steuer))/iu
/** „5 % Sicherheitseinbehalt bis 12.01.2032“ is neither a discount nor a day to pay by. */
const KEPT_BACK =
  /(?:\d+\s?%\s)?\p{L}*einbehalt(?:[^\d,;.]*[\d.,]+\s?(?:%|€|eur))?(?:[^\d,;.]*\bbis\s(?:zum\s)?[\d.]+)?/giu
/** The form that XRechnung prescribes for a discount; it says nothing of the whole sum. */
const CODED_DISCOUNT = /#SKONTO#.*#/g

export interface TermDays {
  /** By when the whole sum is to be paid. */
  due: string | null
  /** By when less will do. */
  discount: string | null
}

/** What terms such as „10 Tage 3 % Skonto, 30 Tage netto“ mean for an invoice of this date. */
export function readPaymentTerms(terms: string, invoiceDate: string): TermDays {
  const text = terms.slice(0, MAX_LENGTH).replace(CODED_DISCOUNT, '').replace(KEPT_BACK, '')
  // „Zahlbar bis 04.01.“ means the next one after the invoice.
  const named = (text.match(DAY) ?? []).flatMap(
    (day) => parseWrittenDay(day, 'coming', { today: invoiceDate }) ?? [],
  )
  const reckoned = [...text.matchAll(DAYS)].map(([, days]) => addDays(invoiceDate, Number(days)))
  const days = inOrder(named.filter((day) => day > invoiceDate))

  if (!DISCOUNT.test(text)) {
    // Several days are those of instalments.
    const due = days[0] ?? reckoned[0] ?? (AT_ONCE.test(text) ? invoiceDate : null)
    return { due, discount: null }
  }
  // „30 Tage netto bis 4.7.“ names one day twice, so what is reckoned only fills a gap.
  const all = days.length > 1 ? days : inOrder([...days, ...reckoned])
  return { due: all.length > 1 ? all.at(-1)! : null, discount: all[0] ?? null }
}

const inOrder = (days: string[]) => [...new Set(days)].sort()
