import { addDays, localDayOf } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { itemStartDay } from '@/stores/calendar/entryDays'
import { lastWholeDay, type AgendaDay } from '@/work/calendar/calendarEntries'

const DAYS_COUNTED = 90

const lastDayOf = (item: CalendarItem) =>
  item.allDay ? lastWholeDay(item) : localDayOf(item.end || item.start)

/** What lies ahead soon; the overdue, the past week and what comes later are listed, but not counted. */
export function upcomingLine(items: readonly CalendarItem[], today: string): string {
  const end = addDays(today, DAYS_COUNTED)
  const isSoon = (item: CalendarItem) => lastDayOf(item) >= today && itemStartDay(item) <= end
  const count = items.filter((item) => !item.overdue && isSoon(item)).length
  if (count === 0) return 'In den nächsten drei Monaten steht nichts an'
  return `${count} ${count === 1 ? 'Eintrag' : 'Einträge'} in den nächsten drei Monaten`
}

/** Months ahead, a building site that lasts from spring to autumn stands on its first day only. */
export const isListed = ({ date, items }: AgendaDay, today: string) =>
  date <= addDays(today, DAYS_COUNTED) || items.some((item) => itemStartDay(item) === date)
