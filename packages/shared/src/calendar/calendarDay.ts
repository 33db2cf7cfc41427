/** A day on the calendar, without time or time zone; months count from 1. */
export interface PeriodDay {
  y: number
  m: number
  d: number
}

const DAY_MS = 86_400_000

export function monthLength(year: number, month: number): number {
  if (month === 2) return year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0) ? 29 : 28
  return [4, 6, 9, 11].includes(month) ? 30 : 31
}

/** Whether the day exists, in the years 1 to 9999 that an ISO date can name. */
export function isCalendarDay({ y, m, d }: PeriodDay): boolean {
  return y >= 1 && y <= 9999 && m >= 1 && m <= 12 && d >= 1 && d <= monthLength(y, m)
}

/** Reads a text that is an ISO date and nothing else; null for days that don't exist. */
export function parseIsoDay(text: string): PeriodDay | null {
  const [, y, m, d] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? []
  const day = { y: Number(y), m: Number(m), d: Number(d) }
  return isCalendarDay(day) ? day : null
}

export function periodDayIso({ y, m, d }: PeriodDay): string {
  return `${String(y).padStart(4, '0')}-${twoDigits(m)}-${twoDigits(d)}`
}

export function shiftPeriodDay(day: PeriodDay, days: number): PeriodDay {
  const date = new Date(utcMidnight(day) + days * DAY_MS)
  return { y: date.getUTCFullYear(), m: date.getUTCMonth() + 1, d: date.getUTCDate() }
}

/** The same day some months later, or the last day of a month that is shorter. */
export function shiftPeriodMonths({ y, m, d }: PeriodDay, months: number): PeriodDay {
  const count = y * 12 + m - 1 + months
  const year = Math.floor(count / 12)
  const month = count - year * 12 + 1
  return { y: year, m: month, d: Math.min(d, monthLength(year, month)) }
}

/** Whole days from one day to another; below zero when the second is earlier. */
export function daysFromTo(from: PeriodDay, to: PeriodDay): number {
  return Math.round((utcMidnight(to) - utcMidnight(from)) / DAY_MS)
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}

/** Days are counted in UTC, where each has 24 hours. */
function utcMidnight({ y, m, d }: PeriodDay): number {
  // Not Date.UTC(): it takes the years 0 to 99 for 1900 to 1999.
  return new Date(0).setUTCFullYear(y, m - 1, d)
}
