/*
 * Checks the holiday table through its public functions: feasts that move with Easter, rules bound
 * to a state or a year, and working days counted over a stretch.
 */
import { expect, it } from 'vitest'
import { countWorkdays, holidayOn, publicHolidays } from './holidays'

it('knows the holidays that follow Easter', () => {
  // Easter 2024 is 31 March. ISO dates sort as text, and "2024-03-29" comes after its own
  // beginning "2024-03".
  expect([...publicHolidays(2024)].filter((day) => day > '2024-03' && day < '2024-06').sort()).toEqual(
    ['03-29', '04-01', '05-01', '05-09', '05-20', '05-30'].map((day) => `2024-${day}`),
  )
  expect(publicHolidays(2024, 'XX').size).toBe(9)
})

// 23 November 2022 is itself a Wednesday, so the holiday falls a full week earlier.
it.each([
  ['2024-11-20', 'SN', 'Buß- und Bettag'],
  ['2022-11-16', 'sn', 'Buß- und Bettag'],
  ['2022-11-23', 'SN', undefined],
  ['2022-03-08', 'MV', undefined],
  ['2023-03-08', 'MV', 'Frauentag'],
  ['2025-05-08', 'BE', 'Tag der Befreiung'],
  ['2026-05-08', 'BE', undefined],
  ['2028-06-17', 'BE', 'Jahrestag des Volksaufstands'],
])('%s in %s is %s', (day, state, name) => expect(holidayOn(day, state)).toBe(name))

// Ten weekdays less 25 and 26 December and 1 January leave 7.
it.each([
  ['2024-12-23', '2025-01-03', 7],
  ['2024-12-23', '2024-12-23', 1],
  ['2024-12-23', '2024-12-22', 0],
  ['2023-02-30', '2023-03-10', 0],
])('counts the working days from %s to %s as %i', (from, to, count) =>
  expect(countWorkdays(from, to)).toBe(count),
)
