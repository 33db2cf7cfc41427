import { monthLength, parseIsoDay, periodDayIso, twoDigits, type PeriodDay } from './calendarDay'
import { GERMAN_MONTHS } from './dates'

/** A span of days that the office speaks of, both ends included. */
export interface PeriodRange {
  from: string
  to: string
  /** Fits behind a verb: "im März 2026". */
  label: string
}

/** Reads a text that is an ISO date of the years 1900 to 2200 and nothing else. */
export function parsePeriodDay(text: string): PeriodDay | null {
  const day = parseIsoDay(text)
  return day && day.y >= 1900 && day.y <= 2200 ? day : null
}

/** "05.03.2026" */
export function periodDayDe(day: PeriodDay): string {
  return `${periodDayShortDe(day)}${String(day.y).padStart(4, '0')}`
}

/** "05.03." */
export function periodDayShortDe({ m, d }: PeriodDay): string {
  return `${twoDigits(d)}.${twoDigits(m)}.`
}

/** "01.03.–07.03.2026"; the year stands once when both days share it. */
export function periodSpanLabel(from: PeriodDay, to: PeriodDay): string {
  return `${from.y === to.y ? periodDayShortDe(from) : periodDayDe(from)}–${periodDayDe(to)}`
}

export function monthPeriod(year: number, month: number): PeriodRange {
  return monthsPeriod(year, month, month, `im ${GERMAN_MONTHS[month - 1]} ${year}`)
}

export function quarterPeriod(year: number, quarter: number): PeriodRange {
  const first = (quarter - 1) * 3 + 1
  const last = first + 2
  const months = `${GERMAN_MONTHS[first - 1]} bis ${GERMAN_MONTHS[last - 1]}`
  return monthsPeriod(year, first, last, `im ${quarter}. Quartal ${year} (${months})`)
}

export function yearPeriod(year: number): PeriodRange {
  return monthsPeriod(year, 1, 12, `im Jahr ${year}`)
}

function monthsPeriod(year: number, first: number, last: number, label: string): PeriodRange {
  return {
    from: periodDayIso({ y: year, m: first, d: 1 }),
    to: periodDayIso({ y: year, m: last, d: monthLength(year, last) }),
    label,
  }
}
