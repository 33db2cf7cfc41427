import { addDays, localDayOf, todayIso } from '@vandrel/shared'
import type { CalendarItem, CalendarRange } from '@vandrel/shared/wire/calendar'

export interface DayRange {
  from: string
  /** The last day. */
  to: string
}

/** The device keeps the entries of so many days before and after today. */
export const WARM_DAYS = 7

export const warmWindow = (today = todayIso()): DayRange => ({
  from: addDays(today, -WARM_DAYS),
  to: addDays(today, WARM_DAYS),
})

/** Whether a start or end names a day without a time. */
export const isPlainDay = (value: string) => /^\d{4}-\d{2}-\d{2}$/.test(value)

export const itemStartDay = ({ start }: CalendarItem) => localDayOf(start)

export const isTimedItem = ({ allDay, start }: CalendarItem) => !allDay && !isPlainDay(start)

/** Generous at the end: the day after an all-day entry counts too. Each view places entries by its own rules. */
export const overlaps = ({ start, end }: CalendarItem, from: string, to: string) =>
  localDayOf(start) <= to && localDayOf(end || start) >= from

/** A part of a range; null when the range doesn't hold all of those days. */
export function sliceRange(range: CalendarRange, from: string, to: string): CalendarRange | null {
  if (from < range.from || to > range.to) return null
  const items = range.items.filter((item) => overlaps(item, from, to))
  const sources = range.sources.map((source) => ({
    ...source,
    count: items.filter((item) => item.source === source.id).length,
  }))
  return { from, to, items, sources }
}
