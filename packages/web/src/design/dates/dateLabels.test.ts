/*
 * Checks the German names and that text without a real day or month gives an empty one.
 */
import { expect, it } from 'vitest'
import { formatIsoLong, formatIsoShort, formatMonthLabel, WEEKDAY_LONG, WEEKDAY_SHORT } from './dateLabels'

it('names days and months', () => {
  expect(formatIsoShort('2026-10-17')).toBe('17.10.2026')
  expect(formatIsoLong('2026-10-17')).toBe('Samstag, 17. Oktober 2026')
  expect(formatMonthLabel('2026-10')).toBe('Oktober 2026')
  expect([WEEKDAY_SHORT[0], WEEKDAY_LONG[6]]).toEqual(['Mo', 'Sonntag'])
})

it('names nothing that is none', () => {
  // 2026-13 fits the pattern and fails only for want of a thirteenth name.
  expect([formatIsoShort('2026-02-30'), formatIsoLong(''), formatMonthLabel('2026-13')]).toEqual(['', '', ''])
})
