import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { expect, it } from 'vitest'
import { agendaDays } from '@/work/calendar/calendarEntries'
import { isListed, upcomingLine } from './upcomingEntries'

const entry = (start: string, end?: string, overdue = false) =>
  ({ kind: 'event', start, end, overdue, allDay: !start.includes('T') }) as CalendarItem
const NOTHING = 'In den nächsten drei Monaten steht nichts an'

it.each([
  ['yesterday’s all-day event, which ends today', [entry('2026-03-11', '2026-03-12')], NOTHING],
  ['an overdue deadline', [entry('2026-03-09', undefined, true)], NOTHING],
  ['the last day of a fair', [entry('2026-03-10', '2026-03-13')], '1 Eintrag in den nächsten drei Monaten'],
  ['a hearing in five months', [entry('2026-08-12T10:00')], NOTHING],
  [
    'a meeting this morning and a deadline today',
    [entry('2026-03-12T08:00', '2026-03-12T09:00'), entry('2026-03-12')],
    '2 Einträge in den nächsten drei Monaten',
  ],
])('counts what is to come: %s', (_case, items, line) => {
  expect(upcomingLine(items, '2026-03-12')).toBe(line)
})

it('lists a building site of many months on each day to come soon, and no later one without a start', () => {
  const items = [entry('2026-03-12', '2026-10-01'), entry('2026-08-12T10:00', '2026-08-12T11:00')]
  const days = agendaDays(items, '2026-03-05', '2027-03-12', false, '2026-03-12')
  const listed = days.filter((day) => isListed(day, '2026-03-12')).map(({ date }) => date)
  expect([listed.length, ...listed.slice(-2)]).toEqual([92, '2026-06-10', '2026-08-12'])
})
