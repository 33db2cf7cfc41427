/**
 * Turns a timestamp into short German date and time; the formatter is built once and shared.
 */
const format = new Intl.DateTimeFormat('de-DE', { dateStyle: 'short', timeStyle: 'short' })

/** "05.03.26, 14:05"; a dash without a time. */
export function formatMoment(value: string | null | undefined): string {
  const moment = new Date(value ?? NaN)
  return Number.isNaN(moment.getTime()) ? '–' : format.format(moment)
}
