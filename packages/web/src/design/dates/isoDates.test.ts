/*
 * Checks the day arithmetic on ISO text: what counts as a day, how days move, and how values
 * compare with bounds. Text that is no day, or a move that leaves the calendar, must give back the
 * input and not throw.
 */
import { describe, expect, it } from 'vitest'
import {
  addDaysIso,
  addMonthsIso,
  clampIsoDate,
  inDateBounds,
  isIsoDate,
  monthGridIso,
  weekEndIso,
  weekStartIso,
} from './isoDates'

it.each([
  ['2024-02-29', true],
  ['2026-02-29', false],
  ['0000-01-01', false],
  ['9999-12-31', true],
  ['2026-1-5', false],
  [' 2026-01-05', false],
  [null, false],
])('tells whether %s is a calendar day', (text, expected) => {
  expect(isIsoDate(text)).toBe(expected)
})

describe('day arithmetic', () => {
  // The clocks change in Germany on 29 March 2026, within the two days of that case; a day counted
  // as 24 local hours could slip there.
  it.each([
    ['into a shorter month of a leap year', addMonthsIso('2024-01-31', 1), '2024-02-29'],
    ['back into February', addMonthsIso('2026-03-31', -1), '2026-02-28'],
    ['back over the turn of the year', addMonthsIso('2026-01-15', -13), '2024-12-15'],
    ['over the clock change', addDaysIso('2026-03-28', 2), '2026-03-30'],
    ['nowhere beyond the calendar', addDaysIso('9999-12-31', 1), '9999-12-31'],
    ['nowhere from no day', addDaysIso('2026-02-30', 1), '2026-02-30'],
    ['to Monday', weekStartIso('2026-03-01'), '2026-02-23'],
    ['to Sunday', weekEndIso('2026-02-23'), '2026-03-01'],
  ])('moves %s', (_case, moved, expected) => {
    expect(moved).toBe(expected)
  })

  // 1 October 2026 is a Thursday, so three days of September come first; 1 June is a Monday and
  // needs none.
  it.each([
    [2026, 10, '2026-09-28', '2026-11-08'],
    [2026, 6, '2026-06-01', '2026-07-12'],
  ])('shows %i-%i in six weeks', (year, month, first, last) => {
    const days = monthGridIso(year, month)
    expect([days.length, days[0], days.at(-1)]).toEqual([42, first, last])
  })
})

// A bound is cut to the value's length before comparing, and an empty one is no bound.
it.each([
  ['a month that holds the first allowed day', '2026-10', '2026-10-17', undefined, true],
  ['a year that holds the last allowed day', '2026', undefined, '2026-01-05', true],
  ['a day before the first', '2026-10-16', '2026-10-17', undefined, false],
  ['a day after the last', '2026-10-18', '', '2026-10-17', false],
])('compares %s with the bounds', (_case, value, min, max, expected) => {
  expect(inDateBounds(value, min, max)).toBe(expected)
})

it('moves a day to the nearest bound that is a day', () => {
  expect(clampIsoDate('2026-10-01', '2026-10-17')).toBe('2026-10-17')
  // 2026-11 is no day and is ignored as min, so only max moves the day.
  expect(clampIsoDate('2026-10-01', '2026-11', '2026-09-30')).toBe('2026-09-30')
})
