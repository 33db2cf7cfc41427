/*
 * Pins how a typed month is read: a written year decides, and without one the distance from
 * today's month does.
 */
import { expect, it } from 'vitest'
import { parseMonthInput } from './typedMonths'

const today = '2026-03-01'

// From March, October is 7 months ahead, just within the limit, so it stays in 2026. "2026" alone
// splits into month 20 and fails.
it.each([
  ['okt', '2026-10'],
  ['Okt.', '2026-10'],
  ['Oktober 2027', '2027-10'],
  ['okt27', '2027-10'],
  ['mrz 27', '2027-03'],
  ['MÄRZ', '2026-03'],
  ['juli 25', '2025-07'],
  ['1026', '2026-10'],
  ['102026', '2026-10'],
  ['1-2026', '2026-01'],
  ['10/26', '2026-10'],
  ['2026-10', '2026-10'],
  ['diesen Monat', '2026-03'],
  ['ju', null],
  ['xyz', null],
  ['13.2026', null],
  ['2026', null],
])('reads the month %j as %s', (typed, expected) => {
  expect(parseMonthInput(typed, today)).toBe(expected)
})

// December is 11 ahead of January, more than 7, so a year comes off; January is 11 behind
// December, more than 10, so one is added.
it.each([
  [
    'December, typed in January, for the one that has just ended',
    '2027-01-04',
    '2026-12 2027-12 2027-01 2027-07',
  ],
  ['January, typed in December, for the next one', '2026-12-30', '2026-12 2027-12 2027-01 2026-07'],
])('takes %s', (_which, today, expected) => {
  const months = ['Dezember', 'Dez 27', 'Januar', 'Juli'].map((typed) => parseMonthInput(typed, today))
  expect(months.join(' ')).toBe(expected)
})

it('reads nothing without a day to start from', () => {
  expect(parseMonthInput('okt', '')).toBeNull()
})
