import { todayIso, type Tone } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { nearDayName } from '@/design/dates/calendarDays'
import { WEEKDAY_LONG } from '@/design/dates/dateLabels'
import { isIsoDate, weekdayIndex } from '@/design/dates/isoDates'
import { formatClock, formatDayMonth } from '@/platform/time'
import { isTimedItem, itemStartDay } from '@/stores/calendar/entryDays'

export interface EventDayGroup {
  day: string
  heading: string
  items: CalendarItem[]
}

export const eventDay = (item: CalendarItem) => (item.allDay ? item.start.slice(0, 10) : itemStartDay(item))

/** "Heute", or "Freitag, 06.03." */
export function dayHeading(day: string, now = new Date()): string {
  if (!isIsoDate(day)) return day
  return nearDayName(day, todayIso(now)) ?? `${WEEKDAY_LONG[weekdayIndex(day)]}, ${formatDayMonth(day)}`
}

export const cardEventTime = (item: CalendarItem) =>
  isTimedItem(item) ? formatClock(item.start) : 'ganztägig'

export function groupEventsByDay(items: readonly CalendarItem[], now = new Date()): EventDayGroup[] {
  const sorted = [...items].sort((a, b) => a.start.localeCompare(b.start))
  return [...new Set(sorted.map(eventDay))].sort().map((day) => ({
    day,
    heading: dayHeading(day, now),
    items: sorted.filter((item) => eventDay(item) === day),
  }))
}

export function cardEventTone({ overdue, tone }: CalendarItem): Tone {
  if (overdue || tone === 'error') return 'rose'
  return tone === 'success' || tone === 'warning' ? 'yellow' : 'violet'
}

const KIND_ICONS = new Map([
  ['deadline', 'hourglass-half'],
  ['task', 'list-check'],
  ['schedule', 'repeat'],
  ['absence', 'umbrella-beach'],
])

export const cardEventIcon = ({ kind }: CalendarItem) => KIND_ICONS.get(kind) ?? 'calendar-day'

export const cardEventNote = ({ detail, source }: CalendarItem) =>
  [detail, source !== 'zandro' && source].filter(Boolean).join(' · ')
