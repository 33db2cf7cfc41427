import { localDayOf } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { lastWholeDay } from '@/work/calendar/calendarEntries'

const lastDayOf = (item: CalendarItem) =>
  item.allDay ? lastWholeDay(item) : localDayOf(item.end || item.start)

/** What still lies ahead; the overdue and the past week are listed, but not counted. */
export function upcomingLine(items: readonly CalendarItem[], today: string): string {
  const count = items.filter((item) => !item.overdue && lastDayOf(item) >= today).length
  if (count === 0) return 'In den nächsten drei Monaten steht nichts an'
  return `${count} ${count === 1 ? 'Eintrag' : 'Einträge'} in den nächsten drei Monaten`
}
