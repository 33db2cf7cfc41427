/*
 * Pins the German texts and the numbers that the format helpers give, chiefly at the edges where a
 * unit, a rounding or a fallback changes. The number rows call their formatter while the table is
 * built, so that test only compares two strings.
 */
import { expect, it } from 'vitest'
import * as format from './format'

const { formatBigNumber, formatBytes, formatDuration, formatMinSec, formatMoney } = format

// Weekdays count from 1 for Monday; 0 and 9 lie outside and are drawn to the nearest end of the
// week.
it.each([
  ['daily', { kind: 'daily', time: '07:30' }, 'Täglich um 07:30'],
  ['weekly', { kind: 'weekly', time: '07:30', weekday: 3 }, 'Jeden Mittwoch um 07:30'],
  ['weekly below Monday', { kind: 'weekly', time: '07:30', weekday: 0 }, 'Jeden Montag um 07:30'],
  ['weekly above Sunday', { kind: 'weekly', time: '07:30', weekday: 9 }, 'Jeden Sonntag um 07:30'],
  ['monthly without a day', { kind: 'monthly', time: '07:30' }, 'Monatlich am 1. um 07:30'],
] as const)('names a schedule: %s', (_case, schedule, text) => {
  expect(format.scheduleText(schedule)).toBe(text)
})

// Units are chosen before rounding: 999,999.6 is still below a million and 1,048,575 one byte
// short of a megabyte, so both keep the smaller unit.
it.each([
  [formatMoney(1234.5), '1.234,50 €'],
  [formatMoney(0), '0,00 €'],
  [formatMoney(0.0345), '0,0345 €'],
  [formatMoney(-0.05, '$'), '-0,05 $'],
  [formatMoney(null), '–'],
  [formatMoney(Infinity), '–'],
  [formatBigNumber(999_999.6), '1.000.000'],
  [formatBigNumber(1_000_000), '1 Mio.'],
  [formatBigNumber(1_250_000), '1,3 Mio.'],
  [formatBigNumber(undefined), '–'],
  [formatDuration(999), '999 ms'],
  [formatDuration(1234), '1,2 s'],
  [formatDuration(60_000), '60 s'],
  [formatDuration(NaN), ''],
  [formatMinSec(75), '1:15'],
  [formatMinSec(3600), '60:00'],
  [formatMinSec(-3), '0:00'],
  [formatBytes(1023), '1023 B'],
  [formatBytes(1_048_575), '1024 KB'],
  [formatBytes(1_048_576), '1 MB'],
  [formatBytes(1_572_864), '1,5 MB'],
  [formatBytes(null), ''],
])('writes a number as %s', (text, expected) => {
  expect(text).toBe(expected)
})

// 1 of 1000 rounds to 0 percent and is raised to 2; 150 of 100 is cut to 100.
it.each([
  [1, 1000, 2],
  [5, 0, 0],
  [-5, 100, 0],
  [150, 100, 100],
  [1, 3, 33],
])('draws %s of %s as a bar of %s percent', (value, total, percent) => {
  expect(format.barPercent(value, total)).toBe(percent)
})

it('knows roles and times by their exact names only', () => {
  // "constructor" would be found in a plain object, as an inherited member; here it has to stay
  // unknown.
  expect(['owner', '', undefined, 'constructor'].map(format.roleLabel)).toEqual([
    'Inhaber',
    '',
    '',
    undefined,
  ])
  expect(['00:00', '23:59', '24:00', '7:30', '07:60'].map(format.isTimeOfDay)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ])
})
