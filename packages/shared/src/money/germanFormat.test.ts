/*
 * Pins the German spelling of amounts, numbers and dates, with a dash where a value is missing.
 */
import { expect, it } from 'vitest'
import { formatEur, formatIsoDate, formatNumber } from './germanFormat'

// Amounts have a no-break space before the euro sign. -0.001 rounds to zero and must lose its
// minus.
it.each([
  [1234.5, '1.234,50\u00a0€', '1.234,5'],
  [1234.567, '1.234,57\u00a0€', '1.234,57'],
  [-3, '-3,00\u00a0€', '-3'],
  [0, '0,00\u00a0€', '0'],
  [-0.001, '0,00\u00a0€', '0'],
  [null, '–', '–'],
  [undefined, '–', '–'],
  [NaN, '–', '–'],
])('writes %s as an amount and as a number', (value, amount, number) => {
  expect(formatEur(value)).toBe(amount)
  expect(formatNumber(value)).toBe(number)
})

// Digits are only rearranged, not checked against the calendar, so month 13 passes through.
it.each([
  ['2026-03-05', '05.03.2026'],
  ['2026-03-05T10:00:00Z', '05.03.2026'],
  ['2026-13-40', '40.13.2026'],
  ['gestern', 'gestern'],
  ['', '–'],
  [null, '–'],
])('writes the date "%s" as "%s"', (text, date) => {
  expect(formatIsoDate(text)).toBe(date)
})
