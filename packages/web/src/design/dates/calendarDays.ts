import { daysBetween } from '@vandrel/shared'
import { MONTH_NAMES, WEEKDAY_LONG, WEEKDAY_SHORT } from './dateLabels'
import { addDaysIso, weekdayIndex, weekStartIso } from './isoDates'

/* How the calendar and the team's timeline name days and stretches of days. */

export const CALENDAR_WEEKDAY_HEADS = WEEKDAY_SHORT

export const calendarWeekStart = weekStartIso

export const dayOfMonth = (day: string) => Number(day.slice(8))
const yearOf = (day: string) => day.slice(0, 4)
const dayAndMonth = (day: string) => `${dayOfMonth(day)}. ${MONTH_NAMES[Number(day.slice(5, 7)) - 1]}`

/** So many days in a row. */
export const daysFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, index) => addDaysIso(first, index))

/** Week 1 is the one that holds the year's first Thursday. */
export function isoWeekNumber(day: string): number {
  const thursday = addDaysIso(weekStartIso(day), 3)
  return Math.floor(daysBetween(`${yearOf(thursday)}-01-01`, thursday) / 7) + 1
}

/** "Heute", "Morgen" or "Gestern"; nothing for a day further away. */
export const nearDayName = (day: string, today: string): string | undefined =>
  ['Gestern', 'Heute', 'Morgen'][daysBetween(today, day) + 1]

/** "Heute", or "Dienstag, 3. März" */
export const calendarDayHeading = (day: string, today: string) =>
  nearDayName(day, today) ?? `${WEEKDAY_LONG[weekdayIndex(day)]}, ${dayAndMonth(day)}`

/** "Di 3." */
export const calendarDayShort = (day: string) => `${WEEKDAY_SHORT[weekdayIndex(day)]} ${dayOfMonth(day)}.`

/** "3. März 2026" */
export const calendarDateText = (day: string) => `${dayAndMonth(day)} ${yearOf(day)}`

/** "2.–8. März 2026", "30. März – 5. April 2026": what both ends share is said once. */
export function calendarRangeText(from: string, to: string): string {
  if (from.slice(0, 7) === to.slice(0, 7)) return `${dayOfMonth(from)}.–${calendarDateText(to)}`
  return `${yearOf(from) === yearOf(to) ? dayAndMonth(from) : calendarDateText(from)} – ${calendarDateText(to)}`
}
