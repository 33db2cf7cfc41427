/*
 * Checks the calendar's paging without a component. Keys and chosen cells go in with a cursor day,
 * and the new cursor day comes out; the same cursor then decides the page title and the cells.
 */
import { expect, it } from 'vitest'
import { calendarRows, moveCursor, moveTo, pageOf } from './calendarPages'

// Arrows go by cell and row: up in the years is one row of 3, from 2026 to 2023. Home leads to
// 2016 there, as 2026 leaves 10 when divided by 12. The key "constructor" must not be found among
// inherited properties.
it.each([
  ['days', '2026-10-17', 'ArrowLeft', false, '2026-10-16'],
  ['days', '2026-10-17', 'ArrowDown', false, '2026-10-24'],
  ['days', '2026-10-17', 'Home', false, '2026-10-12'],
  ['days', '2026-10-17', 'End', false, '2026-10-18'],
  ['days', '2026-10-31', 'PageDown', false, '2026-11-30'],
  ['days', '2024-02-29', 'PageDown', true, '2025-02-28'],
  ['months', '2026-10-17', 'ArrowDown', false, '2027-01-17'],
  ['months', '2026-10-31', 'End', false, '2026-12-31'],
  ['months', '2026-10-17', 'PageUp', false, '2025-10-17'],
  ['years', '2026-10-17', 'ArrowUp', false, '2023-10-17'],
  ['years', '2026-10-17', 'Home', false, '2016-10-17'],
  ['years', '2026-10-17', 'PageDown', false, '2038-10-17'],
  ['days', '2026-10-17', 'a', false, null],
  ['days', '2026-10-17', 'constructor', false, null],
] as const)('in %s moves from %s by %s (Shift: %s) to %s', (view, cursor, key, shift, expected) => {
  expect(moveCursor(view, cursor, key, shift)).toBe(expected)
})

it('keeps the day when the month or the year changes, if there is one', () => {
  expect(moveTo('2026-10-31', '2026-02')).toBe('2026-02-28')
  // A bare year keeps the month, and 48 months on there is a 29 February again.
  expect(moveTo('2024-02-29', '2028')).toBe('2028-02-29')
})

it('titles the pages', () => {
  const titles = (['days', 'months', 'years'] as const).map((view) => pageOf(view, '2026-10-17').title)
  expect(titles).toEqual(['Oktober 2026', '2026', '2016 – 2027'])
})

it('marks what a cell is', () => {
  const marks = {
    today: '2026-10-05',
    value: '2026-10-07',
    min: '2026-10-02',
    rangeStart: '2026-10-07',
    rangeEnd: '2026-10-09',
  }
  const cells = calendarRows('days', '2026-10-07', marks).flat()
  const marked = (mark: keyof (typeof cells)[number]) =>
    cells.filter((cell) => cell[mark] === true).map(({ key }) => key)
  expect(marked('isCurrent')).toEqual(['2026-10-05'])
  expect(marked('isSelected')).toEqual(['2026-10-07'])
  // Both ends are left out, so only the 8th lies between the 7th and the 9th.
  expect(marked('isInRange')).toEqual(['2026-10-08'])
  expect(marked('isRangeEnd')).toEqual(['2026-10-09'])
  expect(marked('isDisabled').at(-1)).toBe('2026-10-01')
  // The grid runs from 28 September to 8 November: 3 days before October and 8 after it.
  expect(marked('isMuted')).toHaveLength(11)
})

it('offers a month or year as soon as one of its days is allowed', () => {
  const allowed = (view: 'months' | 'years', min: string, max: string) =>
    calendarRows(view, '2026-10-01', { today: '2026-10-01', min, max })
      .flat()
      .filter((cell) => !cell.isDisabled)
      .map(({ label }) => label)
  // Bounds are cut to the length of the cell's key: 2026-03-31 counts as 2026-03, so March stays
  // open for its last day.
  expect(allowed('months', '2026-03-31', '2026-05-01')).toEqual(['Mär', 'Apr', 'Mai'])
  expect(allowed('years', '2025-12', '2026-01')).toEqual(['2025', '2026'])
})
