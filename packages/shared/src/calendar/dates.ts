import {
  daysFromTo,
  isCalendarDay,
  parseIsoDay,
  periodDayIso,
  shiftPeriodDay,
  shiftPeriodMonths,
  type PeriodDay,
} from './calendarDay'

/** Sunday first, as the platform counts weekdays. */
export const GERMAN_WEEKDAYS = [
  'Sonntag',
  'Montag',
  'Dienstag',
  'Mittwoch',
  'Donnerstag',
  'Freitag',
  'Samstag',
] as const

export const GERMAN_MONTHS = [
  'Januar',
  'Februar',
  'März',
  'April',
  'Mai',
  'Juni',
  'Juli',
  'August',
  'September',
  'Oktober',
  'November',
  'Dezember',
] as const

/**
 * The source of a pattern for what follows the number of a day, as in "12. März", "12. Mär." and "12. 3.". Such a line
 * is no point of a list, whose next day would be counted on from it.
 */
export const WRITTEN_MONTH = String.raw`(?:\d+\.|${GERMAN_MONTHS.map((name) => String.raw`${name}|${name.slice(0, 3)}\.`).join('|')})(?![\da-zäöü])`

/** The date on the device's own calendar. */
export function todayIso(moment: Date = new Date()): string {
  // Not toISOString(): in UTC a German day begins one or two hours late.
  return periodDayIso({ y: moment.getFullYear(), m: moment.getMonth() + 1, d: moment.getDate() })
}

/** The day on which a moment falls here. A plain day stays itself in every time zone. */
export function localDayOf(value: string): string {
  if (parseIsoDay(value)) return value
  const moment = new Date(value)
  return Number.isNaN(moment.getTime()) ? value.slice(0, 10) : todayIso(moment)
}

/** The ISO date so many days later, or earlier below zero. Callers pass ISO dates only; others raise. */
export const addDays = (isoDate: string, days: number) =>
  shifted(isoDate, (day) => shiftPeriodDay(day, days), `${days} days`)

/** The same for months; one that lacks the day gives its last. */
export const addMonths = (isoDate: string, months: number) =>
  shifted(isoDate, (day) => shiftPeriodMonths(day, months), `${months} months`)

function shifted(isoDate: string, shift: (day: PeriodDay) => PeriodDay, distance: string): string {
  const from = parseIsoDay(isoDate)
  const to = from && shift(from)
  if (!to || !isCalendarDay(to)) throw new RangeError(`Invalid date: ${isoDate} and ${distance}`)
  return periodDayIso(to)
}

/** Whole days from one ISO date to another; NaN when either is none. */
export function daysBetween(fromIso: string, toIso: string): number {
  const from = parseIsoDay(fromIso)
  const to = parseIsoDay(toIso)
  return from && to ? daysFromTo(from, to) : NaN
}

/** The weekday of an ISO date: 0 for Sunday to 6 for Saturday. */
export const weekdayOf = (isoDate: string) => new Date(`${isoDate}T00:00:00Z`).getUTCDay()

/** "Donnerstag, 5. März" */
export function formatWeekdayDate(moment: Date): string {
  return `${GERMAN_WEEKDAYS[moment.getDay()]}, ${moment.getDate()}. ${GERMAN_MONTHS[moment.getMonth()]}`
}

/**
 * Finds a date in a text. The first way of writing that occurs decides: if it names no real day there is
 * no second try, for a document that says 2026-02-30 doesn't mean another date further on.
 */
export function parseDateText(text: string): string | null {
  const day = readIsoForm(text) ?? readDottedForm(text) ?? readMonthNameForm(text)
  return day && isCalendarDay(day) ? periodDayIso(day) : null
}

/** 2026-03-05 */
function readIsoForm(text: string): PeriodDay | null {
  const found = /(\d{4})-(\d{2})-(\d{2})/.exec(text)
  return found && { y: Number(found[1]), m: Number(found[2]), d: Number(found[3]) }
}

/** 5.3.2026, 05. 03. 26 */
function readDottedForm(text: string): PeriodDay | null {
  const found = /(\d{1,2})\.\s?(\d{1,2})\.\s?(\d{4}|\d{2}(?!\d))/.exec(text)
  return found && { y: fullYear(found[3] ?? ''), m: Number(found[2]), d: Number(found[1]) }
}

/** 5. März 2026, 5.Mar 2026 */
function readMonthNameForm(text: string): PeriodDay | null {
  // Texts out of PDFs often write ä as two characters.
  const found = /(\d{1,2})\.\s*([A-Za-zÄÖÜäöü]+)\s+(\d{4})/.exec(text.normalize('NFC'))
  return found && { y: Number(found[3]), m: monthByName(found[2] ?? ''), d: Number(found[1]) }
}

/** The month from 1 to 12 whose name begins like the word; 0 for none. */
function monthByName(word: string): number {
  const fold = (name: string) => name.toLowerCase().replace('ä', 'a')
  const start = fold(word).slice(0, 3)
  return GERMAN_MONTHS.findIndex((month) => fold(month).startsWith(start)) + 1
}

/** Two digits mean a year up to 20 years ahead, else one of the last century. */
export function fullYear(digits: string, thisYear = new Date().getFullYear()): number {
  const year = Number(digits)
  if (digits.length === 4) return year
  return 2000 + year > thisYear + 20 ? 1900 + year : 2000 + year
}
