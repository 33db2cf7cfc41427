import { daysBetween, localDayOf, todayIso, type Tone } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { calendarDayHeading, dayOfMonth, daysFrom } from '@/design/dates/calendarDays'
import { addDaysIso, monthOfIso } from '@/design/dates/isoDates'
import { formatClock } from '@/platform/time'
import { isPlainDay, isTimedItem, itemStartDay } from '@/stores/calendar/entryDays'
import { calendarPeriodRange } from './calendarPeriods'

type Kind = CalendarItem['kind']

export const CALENDAR_KIND_LABELS: Readonly<Record<Kind, string>> = {
  deadline: 'Frist',
  task: 'Aufgabe',
  schedule: 'Zeitplan',
  event: 'Termin',
  absence: 'Abwesenheit',
}

export const CALENDAR_KIND_ICONS: Readonly<Record<Kind, string>> = {
  deadline: 'hourglass-half',
  task: 'list-check',
  schedule: 'clock',
  event: 'calendar-day',
  absence: 'umbrella-beach',
}

const KIND_TONES: Partial<Record<Kind, Tone>> = { deadline: 'yellow', task: 'violet', schedule: 'teal' }

export const OWN_SOURCE = 'zandro'
const MOST_DAYS_OF_RANGE = 400

export const compareTitles = new Intl.Collator('de').compare

export function calendarItemTone({ kind, overdue, tone }: { kind: Kind } & Partial<CalendarItem>): Tone {
  return overdue || tone === 'error' ? 'rose' : (KIND_TONES[kind] ?? 'gray')
}

/** The id of the user's own event behind an entry; null for every other entry. */
export const ownEventRef = ({ kind, source, id, refId }: CalendarItem) =>
  kind === 'event' && source === OWN_SOURCE && id.startsWith('event:') ? refId : null

/** The end when it has a time of day. */
export const endTimeOf = ({ end }: CalendarItem) => (end && !isPlainDay(end) ? end : undefined)

/**
 * "ganztägig", "09:00" or "09:00–10:30", and "20:00–08:00" where a night begins. Of a longer one, or on a later `day`,
 * only what is true of that day: "ab 09:00", "bis 08:00".
 */
export function eventTimeLabel(item: CalendarItem, day: string): string {
  if (!isTimedItem(item)) return 'ganztägig'
  const endTime = endTimeOf(item)
  const [start, end] = [formatClock(item.start), formatClock(endTime)]
  if (endTime && day > itemStartDay(item)) return day < localDayOf(endTime) ? 'ganztägig' : `bis ${end}`
  if (endTime && Date.parse(endTime) - Date.parse(item.start) >= 24 * 3_600_000) return `ab ${start}`
  return start && end && end !== start ? `${start}–${end}` : start
}

/** The same where there is room for the start alone: "09:00". */
export const startLabel = (item: CalendarItem, day: string) =>
  isTimedItem(item) && itemStartDay(item) >= day ? formatClock(item.start) : eventTimeLabel(item, day)

export const joinFacts = (...facts: (string | false | undefined)[]) => facts.filter(Boolean).join(' · ')

/** The last day of an entry without times. Its `end` names the day after. */
export function lastWholeDay(item: CalendarItem): string {
  const first = itemStartDay(item)
  return item.end && isPlainDay(item.end) && item.end > first ? addDaysIso(item.end, -1) : first
}

export interface AgendaDay {
  date: string
  heading: string
  items: CalendarItem[]
  isToday: boolean
  isPast: boolean
}

/** What ends by then is a night: it is listed on its first day only. */
const MORNING_MS = 8 * 3_600_000

function lastListedDay(item: CalendarItem): string {
  if (item.allDay) return lastWholeDay(item)
  const evening = Date.parse(endTimeOf(item) ?? '') - MORNING_MS - 1
  return evening > Date.parse(item.start) ? todayIso(new Date(evening)) : itemStartDay(item)
}

/** All-day entries first and by title, then the others by their start. */
function inOrderOfDay(items: readonly CalendarItem[]): CalendarItem[] {
  const allDay = items.filter((item) => item.allDay).sort((a, b) => compareTitles(a.title, b.title))
  const timed = items
    .filter((item) => !item.allDay)
    .map((item) => ({ item, at: Date.parse(item.start) || 0 }))
    .sort((a, b) => a.at - b.at)
  return [...allDay, ...timed.map(({ item }) => item)]
}

export function agendaDays(
  items: readonly CalendarItem[],
  first: string,
  last: string,
  withEmptyDays = false,
  today = todayIso(),
): AgendaDay[] {
  const days = daysFrom(first, Math.min(MOST_DAYS_OF_RANGE, daysBetween(first, last) + 1)).map((date) => ({
    date,
    heading: calendarDayHeading(date, today),
    items: [] as CalendarItem[],
    isToday: date === today,
    isPast: date < today,
  }))
  for (const item of inOrderOfDay(items)) {
    const [from, to] = [itemStartDay(item), lastListedDay(item)]
    for (const day of days) if (day.date >= from && day.date <= to) day.items.push(item)
  }
  return days.filter((day) => withEmptyDays || day.items.length > 0)
}

export interface MonthCell {
  date: string
  day: number
  inMonth: boolean
  isToday: boolean
  items: CalendarItem[]
}

/** The six weeks that show the anchor's month. */
export function monthGrid(
  anchor: string,
  entries: readonly CalendarItem[],
  today = todayIso(),
): MonthCell[][] {
  const { from, to } = calendarPeriodRange('monat', anchor)
  const cells = agendaDays(entries, from, to, true, today).map(({ date, isToday, items }) => ({
    date,
    day: dayOfMonth(date),
    inMonth: monthOfIso(date) === monthOfIso(anchor),
    isToday,
    items,
  }))
  return Array.from({ length: 6 }, (_, week) => cells.slice(7 * week, 7 * week + 7))
}
