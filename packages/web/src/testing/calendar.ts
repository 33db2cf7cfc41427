import type { CalendarItem, CalendarRange } from '@vandrel/shared/wire/calendar'

/** An entry with its title as id; all-day when it starts on a plain day. */
export const entryOf = (
  title: string,
  start: string,
  end?: string,
  details: Partial<CalendarItem> = {},
): CalendarItem => ({
  id: title,
  refId: title,
  kind: 'event',
  source: 'zandro',
  title,
  start,
  end,
  allDay: !start.includes('T'),
  overdue: false,
  tone: 'info',
  ...details,
})

export const rangeOf = (from: string, to: string, items: CalendarItem[] = []): CalendarRange => ({
  from,
  to,
  items,
  sources: [{ id: 'zandro', label: 'Vandrel', connected: true, count: items.length }],
})
