/*
 * Checks how entries become blocks in the day grid, how overlapping blocks share its width, and at
 * which minute the grid opens. Offsets count from 06:00, so the tests add 360 minutes to turn them
 * back into clock times.
 */
import { expect, it } from 'vitest'
import { minutesToTime } from '@/design/dates/timesOfDay'
import { entryOf } from '@/testing/calendar'
import { firstShownMinute, layoutDayColumns, nowGridOffset, type TimedBlock } from './dayLayout'

/** "<06:00–06:20" is cut at its start, "21:30–22:00>" at its end. */
const drawn = ({ top, height, clippedStart, clippedEnd }: TimedBlock) =>
  `${clippedStart ? '<' : ''}${minutesToTime(360 + top)}–${minutesToTime(360 + top + height)}${clippedEnd ? '>' : ''}`

// A block keeps at least 20 minutes inside the grid: 05:00–05:30 lies wholly before 06:00 and is
// drawn as 06:00–06:20, cut at its start. A missing end, or one earlier on the same day, gives 30
// minutes.
it.each([
  ['late at night', '2026-03-03T23:00', '2026-03-03T23:30', '2026-03-03', ['21:30–22:00>']],
  ['early', '2026-03-03T05:00', '2026-03-03T05:30', '2026-03-03', ['<06:00–06:20']],
  ['without an end', '2026-03-03T09:00', undefined, '2026-03-03', ['09:00–09:30']],
  ['ending before its start', '2026-03-03T09:00', '2026-03-03T08:00', '2026-03-03', ['09:00–09:30']],
  ['ending the day before', '2026-03-03T09:00', '2026-03-02T10:00', '2026-03-03', []],
  ['up to midnight, next day', '2026-03-02T22:00', '2026-03-03T00:00', '2026-03-03', []],
  ['over midnight, next day', '2026-03-02T22:00', '2026-03-03T00:30', '2026-03-03', ['<06:00–06:20']],
  ['a middle day', '2026-12-31T20:00', '2027-01-02T08:00', '2027-01-01', ['<06:00–22:00>']],
  [
    'when the clocks go forward',
    '2026-03-29T07:00:00Z',
    '2026-03-29T08:00:00Z',
    '2026-03-29',
    ['09:00–10:00'],
  ],
  ['when the clocks go back', '2026-10-24T20:00:00Z', '2026-10-25T08:00:00Z', '2026-10-25', ['<06:00–09:00']],
  ['unreadable', '2026-03-03Tbald', undefined, '2026-03-03', []],
])('draws an entry: %s', (_case, start, end, day, blocks) => {
  expect(layoutDayColumns([entryOf('a', start, end)], day).timed.map(drawn)).toEqual(blocks)
})

// The entry at 10:00 reuses column 0, but 09:30–10:30 still runs, so all three stay one group of
// two columns. At 11:00 nothing runs any more and a new group begins; 12:00 stands alone at full
// width.
it('sets overlapping entries side by side, the longer one first', () => {
  const hours = ['09:30–10:30', '11:00–11:30', '09:00–10:00', '10:00–11:00', '11:00–12:00', '12:00–13:00']
  const entries = hours.map((one) =>
    entryOf(one, `2026-03-03T${one.slice(0, 5)}`, `2026-03-03T${one.slice(6)}`),
  )
  expect(
    layoutDayColumns(entries, '2026-03-03').timed.map(({ item, col, cols }) => [item.title, col, cols]),
  ).toEqual([
    ['09:00–10:00', 0, 2],
    ['09:30–10:30', 1, 2],
    ['10:00–11:00', 0, 2],
    ['11:00–12:00', 0, 2],
    ['11:00–11:30', 1, 2],
    ['12:00–13:00', 0, 1],
  ])
})

// The grid opens 90 minutes before the present, but not above 06:00. Outside 06:00–22:00 the
// offset is null and 08:00 applies.
it.each([
  ['14:10', '12:40'],
  ['06:30', '06:00'],
  ['05:59', '08:00'],
  ['22:01', '08:00'],
])('opens at %s on %s', (now, first) => {
  const offset = nowGridOffset(new Date(`2026-03-03T${now}`))
  expect(minutesToTime(360 + firstShownMinute([], '2026-03-03', offset))).toBe(first)
})

// At 15:00 the usual opening would be 13:30. With today's next entry at 17:00, its half hour must
// end within the 8 hours shown: 17:30 minus 8 hours is 09:30, which outweighs tomorrow's 07:00.
it.each([
  ['tomorrow’s first', ['2026-03-02T06:30', '2026-03-03T07:00', '2026-03-04T07:30'], '07:30'],
  ['as much before today’s next as there is room', ['2026-03-03T17:00', '2026-03-04T07:00'], '09:30'],
])('opens a week in the afternoon at %s', (_name, starts, first) => {
  // The fair fills each of these columns but begins before tomorrow, so its block at 06:00 there
  // must not count as tomorrow's first appointment.
  const days = ['2026-03-02', '2026-03-03', '2026-03-04']
  const columns = days.map((day) =>
    layoutDayColumns(
      [
        entryOf('Messe', '2026-03-02T10:00', '2026-03-05T16:00'),
        ...starts.map((start) => entryOf(start, start)),
      ],
      day,
    ),
  )
  const offset = nowGridOffset(new Date('2026-03-03T15:00'))
  expect(minutesToTime(360 + firstShownMinute(columns, '2026-03-03', offset, 8 * 60))).toBe(first)
})
