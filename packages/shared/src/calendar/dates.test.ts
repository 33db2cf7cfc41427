/*
 * Runs the date helpers on a frozen clock and in Berlin's time zone, since the century of a
 * two-digit year, today's date and the written weekday depend on one or both. Reading dates out of
 * text and counting days are tested with tables, each with a counterpart for input that has no
 * answer.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { addDays, daysBetween, formatWeekdayDate, parseDateText, todayIso } from './dates'

beforeEach(() => {
  // The year 2026 sets the border for two-digit years: 46 is exactly 20 years ahead and gives
  // 2046, while 47 gives 1947.
  vi.useFakeTimers({ now: new Date('2026-06-15T12:00:00Z') })
  vi.stubEnv('TZ', 'Europe/Berlin')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

describe('parseDateText', () => {
  it.each([
    ['Rechnung vom 5.3.2026', '2026-03-05'],
    ['fällig 2026-03-05T10:00', '2026-03-05'],
    ['5. 3. 26', '2026-03-05'],
    ['31.12.46', '2046-12-31'],
    ['31.12.47', '1947-12-31'],
    ['05. März 2026', '2026-03-05'],
    ['5. Ma\u0308rz 2026', '2026-03-05'],
    ['5.Mar 2026', '2026-03-05'],
    ['5. Ma 2026', '2026-03-05'],
    ['5. MÄRZ 2026', '2026-03-05'],
    ['1. Mai 2026', '2026-05-01'],
    ['1. Jun 2026', '2026-06-01'],
    ['29.02.2028', '2028-02-29'],
    ['1.1.0026', '0026-01-01'],
  ])('finds the date in "%s"', (text, date) => {
    expect(parseDateText(text)).toBe(date)
  })

  it.each([
    ['no date', 'morgen'],
    ['a day that does not exist', '31.02.2026'],
    ['a leap day in a common year', '29.02.2026'],
    ['the year 0', '0000-01-01'],
    ['a year of three digits', '5.3.123'],
    ['a month that nobody knows', '5. Brumaire 2026'],
    ['an umlaut spelled out', '5. Maerz 2026'],
    ['an impossible date before a good one', '2026-02-30 oder 1.3.2026'],
  ])('gives null for %s', (_case, text) => {
    expect(parseDateText(text)).toBeNull()
  })
})

describe('day arithmetic', () => {
  // Each row is used in three ways: adding, counting and counting back. A row with 0 days would
  // fail the last, as toBe tells 0 from -0.
  it.each([
    ['2024-02-28', 1, '2024-02-29'],
    ['2026-01-31', 1, '2026-02-01'],
    ['2026-03-01', -1, '2026-02-28'],
    ['2026-03-28', 2, '2026-03-30'], // over the change to summer time
    ['2026-12-31', 366, '2028-01-01'],
    ['0099-12-31', 1, '0100-01-01'],
  ])('%s and %d days is %s', (from, days, to) => {
    expect(addDays(from, days)).toBe(to)
    expect(daysBetween(from, to)).toBe(days)
    expect(daysBetween(to, from)).toBe(-days)
  })

  // The two functions fail differently: counting gives NaN, adding throws. A date with a time of
  // day is refused as well.
  it.each(['gestern', '2026-02-30', '2026-03-05T10:00:00Z', ''])('has no answer for "%s"', (text) => {
    expect(daysBetween(text, '2026-03-01')).toBeNaN()
    expect(() => addDays(text, 1)).toThrow(RangeError)
  })

  it('never leaves the years that an ISO date can name', () => {
    expect(() => addDays('9999-12-31', 1)).toThrow(RangeError)
  })
})

it('takes today from the calendar on the wall, not from UTC', () => {
  // In winter Berlin is one hour ahead, so 23:30 UTC is already 00:30 on New Year's Day.
  expect(todayIso(new Date('2025-12-31T23:30:00Z'))).toBe('2026-01-01')
  expect(todayIso()).toBe('2026-06-15')
})

it('writes weekday, day and month', () => {
  expect(formatWeekdayDate(new Date('2026-03-04T23:30:00Z'))).toBe('Donnerstag, 5. März')
})
