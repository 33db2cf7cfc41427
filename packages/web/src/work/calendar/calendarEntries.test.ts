/*
 * Checks on which days calendar entries are listed, in what order, and how their time is worded on
 * each day. Days without a time end exclusively, as the day after the last; times with an offset
 * are read in German time. The cases lie mostly at edges: midnight, the turn of the year and the
 * clock changes.
 */
import { expect, it } from 'vitest'
import { entryOf } from '@/testing/calendar'
import { agendaDays, eventTimeLabel, monthGrid } from './calendarEntries'

// An end at midnight doesn't add its day, and neither does a night that ends at 08:00, whereas a
// meeting until noon does. In the Greenwich case 23:30 UTC is already 00:30 on 1 January in
// Germany.
it.each([
  ['an all-day end is the day after', '2026-03-03', '2026-03-05', ['2026-03-03', '2026-03-04']],
  ['an end on the first day', '2026-03-03', '2026-03-03', ['2026-03-03']],
  ['over the clock change', '2026-03-28', '2026-03-31', ['2026-03-28', '2026-03-29', '2026-03-30']],
  ['from last year', '2025-12-30', '2026-01-02', ['2026-01-01']],
  ['a fair', '2026-03-03T09:00', '2026-03-05T17:00', ['2026-03-03', '2026-03-04', '2026-03-05']],
  ['a fair until midnight', '2026-03-03T09:00', '2026-03-05T00:00', ['2026-03-03', '2026-03-04']],
  ['a meeting until noon', '2026-03-03T14:00', '2026-03-04T12:00', ['2026-03-03', '2026-03-04']],
  ['a night', '2026-03-03T20:00', '2026-03-04T08:00', ['2026-03-03']],
  ['still last year in Greenwich', '2025-12-31T23:30:00Z', undefined, ['2026-01-01']],
])('lists on its days: %s', (_case, start, end, dates) => {
  expect(agendaDays([entryOf('a', start, end)], '2026-01-01', '2026-12-31').map(({ date }) => date)).toEqual(
    dates,
  )
})

it('lists a colleague’s parental leave on each of its days, and at most 400 days of a range', () => {
  const leave = entryOf('a', '2025-10-01', '2026-10-01')
  // 31 days of August and 30 of September: the end, 1 October, is not included.
  expect(agendaDays([leave], '2026-08-01', '2026-12-31')).toHaveLength(61)
  // With the last argument true, days without entries are listed too, so the 730 days of two years
  // run into the limit.
  expect(agendaDays([], '2026-01-01', '2027-12-31', true)).toHaveLength(400)
})

it('orders a day: all-day entries by title, then by the moment, also in the hour that comes twice', () => {
  // 02:30 at +02:00 is 00:30 UTC and 02:10 at +01:00 is 01:10 UTC, so sorting by clock time would
  // swap them. Übergabe before Zoll needs German sorting, as plain character codes put Ü after Z.
  const entries = [
    entryOf('second 02:10', '2026-10-25T02:10:00+01:00'),
    entryOf('Zoll', '2026-10-25'),
    entryOf('first 02:30', '2026-10-25T02:30:00+02:00'),
    entryOf('Übergabe', '2026-10-25'),
  ]
  const weeks = monthGrid('2026-10-10', entries, '2026-10-25')
  // Weeks start on Monday, so October's grid begins with days of September.
  expect(weeks[0]![0]).toMatchObject({ date: '2026-09-28', day: 28, inMonth: false })
  expect(weeks[3]![6]).toMatchObject({ date: '2026-10-25', isToday: true })
  expect(weeks[3]![6]!.items.map(({ title }) => title)).toEqual([
    'Übergabe',
    'Zoll',
    'first 02:30',
    'second 02:10',
  ])
})

// An end that equals the start, or has no time, leaves the start alone. An unreadable start gives
// an empty label.
it.each([
  ['2026-03-03', undefined, 'ganztägig'],
  ['2026-03-03T08:00:00Z', '2026-03-03T09:30:00Z', '09:00–10:30'],
  ['2026-03-03T09:00', '2026-03-03T09:00', '09:00'],
  ['2026-03-03T09:00', '2026-03-04', '09:00'],
  ['2026-03-03Tbald', '2026-03-03T10:00', ''],
])('names the time from %s to %s', (start, end, label) => {
  expect(eventTimeLabel(entryOf('a', start, end), '2026-03-03')).toBe(label)
})

// A midnight end makes the day before it a whole day, not one "bis 00:00". A night shows its full
// span on the first day, while a longer event says "ab" there.
it.each([
  ['2026-12-31T10:00', '2027-01-02T16:00', ['ab 10:00', 'ganztägig', 'bis 16:00']],
  ['2026-12-31T10:00', '2027-01-03T00:00', ['ab 10:00', 'ganztägig', 'ganztägig']],
  ['2026-12-31T20:00', '2027-01-01T08:00', ['20:00–08:00', 'bis 08:00']],
  ['2026-12-31T10:00', '2027-01-01T16:00', ['ab 10:00', 'bis 16:00']],
  ['2026-12-31T20:00', '2027-01-01T00:00', ['20:00–00:00']],
])('says of each day from %s to %s what is true of it', (start, end, labels) => {
  // Each case checks as many days as it has labels.
  const days = ['2026-12-31', '2027-01-01', '2027-01-02'].slice(0, labels.length)
  expect(days.map((day) => eventTimeLabel(entryOf('Messe', start, end), day))).toEqual(labels)
})
