/*
 * Each row gives the month owed, the day of payment if there is one, and the year expected.
 */
import { expect, it } from 'vitest'
import { yearOfRent } from './incomeYear'

it.each([
  ['2026-12', '2027-01-05', '2026'],
  ['2027-01', '2026-12-29', '2027'],
  ['2026-10', '2027-01-05', '2027'],
  ['2026-12', '2027-02-01', '2027'],
  ['2025-12', '2026-12-29', '2026'],
  ['2026-12', undefined, '2026'],
])('counts the rent of %s that came on %s for %s', (month, day, year) => {
  expect(yearOfRent(month, day)).toBe(year)
})
