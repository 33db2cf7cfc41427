import { parseIsoDay, periodDayIso, shiftPeriodDay, shiftPeriodMonths, type PeriodDay } from '@vandrel/shared'

/*
 * Calendar days travel as YYYY-MM-DD, months as YYYY-MM, years as YYYY: they sort as text.
 * Text that names no real day is returned unchanged; nothing here throws.
 */

export type DayParts = PeriodDay
export {
  monthLength as daysInMonth,
  periodDayIso as isoFromParts,
  todayIso as todayLocalIso,
} from '@vandrel/shared'

/** The parts of a text that is a real calendar day and nothing else. */
export const parseIsoDate = (text: string | null | undefined): DayParts | null => parseIsoDay(text ?? '')

export const isIsoDate = (text: string | null | undefined): boolean => parseIsoDate(text) !== null

export function addDaysIso(day: string, days: number): string {
  const parts = parseIsoDate(day)
  return parts ? realDayOr(day, shiftPeriodDay(parts, days)) : day
}

/** The same day some months later, or the last day of a month that is shorter. */
export function addMonthsIso(day: string, months: number): string {
  const parts = parseIsoDate(day)
  return parts ? realDayOr(day, shiftPeriodMonths(parts, months)) : day
}

/** Years outside 1 to 9999 can't be written in this form. */
function realDayOr(day: string, parts: DayParts): string {
  const moved = periodDayIso(parts)
  return isIsoDate(moved) ? moved : day
}

/** 0 for Monday to 6 for Sunday. */
export function weekdayIndex(day: string): number {
  return (new Date(`${day}T00:00:00Z`).getUTCDay() + 6) % 7
}

export const weekStartIso = (day: string): string =>
  isIsoDate(day) ? addDaysIso(day, -weekdayIndex(day)) : day

export const weekEndIso = (day: string): string =>
  isIsoDate(day) ? addDaysIso(day, 6 - weekdayIndex(day)) : day

/** The six weeks, Monday first, that show a month whole. */
export function monthGridIso(year: number, month: number): string[] {
  const first = { y: year, m: month, d: 1 }
  const lead = weekdayIndex(periodDayIso(first))
  return Array.from({ length: 42 }, (_, index) => periodDayIso(shiftPeriodDay(first, index - lead)))
}

export const monthOfIso = (day: string): string => day.slice(0, 7)

/** Whether a day, month or year touches the bounds: a month counts as soon as one of its days does. */
export function inDateBounds(value: string, min?: string | null, max?: string | null): boolean {
  if (min && value < min.slice(0, value.length)) return false
  return !max || value <= max.slice(0, value.length)
}

/** The nearest day inside the bounds; a bound that is no day is none. */
export function clampIsoDate(day: string, min?: string | null, max?: string | null): string {
  if (min && isIsoDate(min) && day < min) return min
  if (max && isIsoDate(max) && day > max) return max
  return day
}
