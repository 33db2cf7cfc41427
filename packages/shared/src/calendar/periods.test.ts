/*
 * Tests how days are read and how months, quarters, years and spans are turned into ISO dates with
 * German labels.
 */
import { expect, it } from 'vitest'
import { periodDayIso, shiftPeriodDay } from './calendarDay'
import { monthPeriod, parsePeriodDay, periodSpanLabel, quarterPeriod, yearPeriod } from './periods'

// A leap day and both ends of the accepted years, each read and written back unchanged.
it.each(['2024-02-29', '1900-01-01', '2200-12-31'])('reads the day %s', (text) => {
  const day = parsePeriodDay(text)
  expect(day && periodDayIso(day)).toBe(text)
})

// 1899-12-31 and 2201-01-01 are real days, refused for their year; 1900 was no leap year.
it.each([
  '2026-02-29',
  '1900-02-29',
  '1899-12-31',
  '2201-01-01',
  '2026-1-5',
  ' 2026-01-05',
  '2026-01-05 ',
  '2026-01-00',
])('does not read "%s"', (text) => {
  expect(parsePeriodDay(text)).toBeNull()
})

it.each([
  [monthPeriod(2026, 2), '2026-02-01', '2026-02-28', 'im Februar 2026'],
  [monthPeriod(2028, 2), '2028-02-01', '2028-02-29', 'im Februar 2028'],
  [quarterPeriod(2026, 1), '2026-01-01', '2026-03-31', 'im 1. Quartal 2026 (Januar bis März)'],
  [quarterPeriod(2026, 4), '2026-10-01', '2026-12-31', 'im 4. Quartal 2026 (Oktober bis Dezember)'],
  [yearPeriod(2026), '2026-01-01', '2026-12-31', 'im Jahr 2026'],
])('%j', (period, from, to, label) => {
  expect(period).toEqual({ from, to, label })
})

// Six days on makes a span of seven, as both ends count. The last row runs backwards: the label
// writes the days as given and doesn't sort them.
it.each([
  [{ y: 2026, m: 3, d: 1 }, 6, '01.03.–07.03.2026'],
  [{ y: 2025, m: 12, d: 29 }, 6, '29.12.2025–04.01.2026'],
  [{ y: 2026, m: 3, d: 1 }, -1, '01.03.–28.02.2026'],
])('writes a span from %j over %d days', (from, days, label) => {
  expect(periodSpanLabel(from, shiftPeriodDay(from, days))).toBe(label)
})
