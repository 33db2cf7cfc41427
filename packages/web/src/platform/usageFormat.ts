/*
 * Turns usage amounts, counts, days and names into German text, and a used share into a colour
 * name.
 */
import { formatTwoDecimals } from '@vandrel/shared'

const wholeEuros = new Intl.NumberFormat('de-DE', { maximumFractionDigits: 0 })

/** Usage in euros: cents only where there are some. */
export function formatEuroCents(amount: number): string {
  // Rounded to cents before the check for whole euros: 2.999 becomes 3 and is written without
  // decimals, 12.5 as 12,50.
  const euros = Math.round(amount * 100) / 100
  return `${Number.isInteger(euros) ? wholeEuros.format(euros) : formatTwoDecimals(euros)} €`
}

export const formatCount = (count: number) => wholeEuros.format(Math.round(count))

/** "5. März", in Berlin's time: budgets begin and end with the German day. */
export function formatLongDate(value: string | number | Date | null | undefined, withYear = false): string {
  // Null has to be caught here, since `new Date(null)` is a valid day in 1970.
  const date = value === null || value === undefined || value === '' ? null : new Date(value)
  if (!date || Number.isNaN(date.getTime())) return ''
  return new Intl.DateTimeFormat('de-DE', {
    day: 'numeric',
    month: 'long',
    year: withYear ? 'numeric' : undefined,
    timeZone: 'Europe/Berlin',
  }).format(date)
}

export function joinOr(names: readonly string[]): string {
  const last = names.at(-1) ?? ''
  return names.length > 1 ? `${names.slice(0, -1).join(', ')} oder ${last}` : last
}

export function usageTone(percent: number | null | undefined): 'gray' | 'yellow' | 'rose' {
  // 79.9 is still gray, 80 is yellow and 100 rose; an unknown share doesn't warn.
  if (percent == null || percent < 80) return 'gray'
  return percent >= 100 ? 'rose' : 'yellow'
}
