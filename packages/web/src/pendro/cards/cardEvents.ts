/*
 * Turns a calendar item into what a card shows of it: a day heading, a colour, an icon and a short
 * note. These are pure functions, and unknown kinds and missing texts have a fallback.
 */
import { formatIsoDate, type Tone } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { nearDayName } from '@/design/dates/calendarDays'
import { WEEKDAY_LONG } from '@/design/dates/dateLabels'
import { weekdayIndex } from '@/design/dates/isoDates'

/** "Heute", or "Freitag, 06.03." */
export const dayHeading = (day: string, today: string) =>
  nearDayName(day, today) ?? `${WEEKDAY_LONG[weekdayIndex(day)]}, ${formatIsoDate(day).slice(0, 6)}`

/**
 * Being overdue outweighs the item's own tone: an overdue item with the tone 'success' still turns
 * 'rose'.
 */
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

/**
 * Missing parts leave no stray separator: without a detail, only the source remains, and without
 * both the note is empty.
 */
export const cardEventNote = ({ detail, source }: CalendarItem) =>
  [detail, source !== 'zandro' && source].filter(Boolean).join(' · ')
