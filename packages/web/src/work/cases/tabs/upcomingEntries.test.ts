/*
 * Checks which entries count as still ahead on 12 March; whole days are compared, so a meeting
 * that ended this morning counts.
 */
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { expect, it } from 'vitest'
import { upcomingLine } from './upcomingEntries'

const entry = (start: string, end?: string, overdue = false) =>
  ({ kind: 'event', start, end, overdue, allDay: !start.includes('T') }) as CalendarItem
const NOTHING = 'In den nächsten drei Monaten steht nichts an'

// An all-day end is exclusive: one ending on the 12th was last on the 11th, the fair ending on the
// 13th lasts through today.
it.each([
  ['yesterday’s all-day event, which ends today', [entry('2026-03-11', '2026-03-12')], NOTHING],
  ['an overdue deadline', [entry('2026-03-09', undefined, true)], NOTHING],
  ['the last day of a fair', [entry('2026-03-10', '2026-03-13')], '1 Eintrag in den nächsten drei Monaten'],
  [
    'a meeting this morning and a deadline today',
    [entry('2026-03-12T08:00', '2026-03-12T09:00'), entry('2026-03-12')],
    '2 Einträge in den nächsten drei Monaten',
  ],
])('counts what is to come: %s', (_case, items, line) => {
  expect(upcomingLine(items, '2026-03-12')).toBe(line)
})
