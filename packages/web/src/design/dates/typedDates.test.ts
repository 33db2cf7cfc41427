/*
 * Checks how typed text becomes an ISO day or month, always against a given day so that the
 * results stay fixed. The later tables cover the same short entries where a coming, a near or a
 * past day is meant, which decides the missing year.
 */
import { expect, it } from 'vitest'
import {
  parseComingDate,
  parseDateInput,
  parseMonthInput,
  parseNearbyDate,
  parsePastDate,
} from './typedDates'

const today = '2026-03-01'

// Two-digit years reach 20 years ahead of 2026: 46 is 2046, but 47 is 1947. Digits without dots
// need a length of 4, 6 or 8, so 12345 is nothing.
it.each([
  ['17.10.', '2026-10-17'],
  ['17.10', '2026-10-17'],
  ['17.10.26', '2026-10-17'],
  ['17.10.2026.', '2026-10-17'],
  ['17/10/2026', '2026-10-17'],
  ['17-10-26', '2026-10-17'],
  ['1. 2. 26', '2026-02-01'],
  ['1710', '2026-10-17'],
  ['171026', '2026-10-17'],
  ['17102026', '2026-10-17'],
  ['2026-10-17', '2026-10-17'],
  ['17.10.46', '2046-10-17'],
  ['17.10.47', '1947-10-17'],
  ['übermorgen', '2026-03-03'],
  ['Vorgestern ', '2026-02-27'],
  ['h', '2026-03-01'],
  ['+ 14', '2026-03-15'],
  ['+1000', null],
  ['31.02.', null],
  ['17.10.202', null],
  ['12345', null],
  ['17. Oktober', null],
  ['constructor', null],
  ['', null],
])('reads the date %j as %s', (typed, expected) => {
  expect(parseDateInput(typed, today)).toBe(expected)
})

// "ju" fits both Juni and Juli and is refused. 1026 is month 10 of 2026, while 2026 would be month
// 20.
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

it('reads nothing without a day to start from', () => {
  expect(parseDateInput('morgen', '2026-02-30')).toBeNull()
  expect(parseMonthInput('okt', '')).toBeNull()
})

// Only a missing year is filled in to suit: 3.1. moves to 2027, but 3.1.26 and "gestern" stay in
// the past.
it.each([
  ['3.1.', '2027-01-03'],
  ['0103', '2027-03-01'],
  ['20.12.', '2026-12-20'],
  ['3.1.26', '2026-01-03'],
  ['gestern', '2026-12-26'],
  ['31.02.', null],
])('reads %j as %s where a day to come is meant', (typed, expected) => {
  expect(parseComingDate(typed, '2026-12-27')).toBe(expected)
})

// The nearer year wins: on 3 January, 28.12. is 6 days back and not 359 ahead.
it.each([
  ['28.12.', '2027-01-03', '2026-12-28'],
  ['3.1.', '2026-12-27', '2027-01-03'],
  ['30.9.', '2026-12-27', '2026-09-30'],
  ['28.12.27', '2027-01-03', '2027-12-28'],
  ['gestern', '2027-01-03', '2027-01-02'],
  ['+330', '2027-01-03', '2027-11-29'],
  ['31.02.', '2027-01-03', null],
])('reads %j on %s as %s where a day about now is meant', (typed, on, expected) => {
  expect(parseNearbyDate(typed, on)).toBe(expected)
})

// 15.1. goes back to January 2026, though the next one is only 19 days off.
it.each([
  ['15.1.', '2026-12-27', '2026-01-15'],
  ['28.12.', '2027-01-03', '2026-12-28'],
  ['28.12.27', '2027-01-03', '2027-12-28'],
  ['morgen', '2027-01-03', '2027-01-04'],
])('reads %j on %s as %s where a day that has been is meant', (typed, on, expected) => {
  expect(parsePastDate(typed, on)).toBe(expected)
})
