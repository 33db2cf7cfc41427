/*
 * Gives nextRun and berlinTimestamp fixed moments and compares the exact strings they return, so
 * the current time plays no part.
 */
import { expect, it } from 'vitest'
import { berlinTimestamp, nextRun } from './cadence'

// In the clock-change case the run falls on the Sunday itself: 07:30 in Berlin is 05:30 UTC there,
// an hour earlier in UTC than it would have been on the Saturday.
it.each([
  ['later today', { kind: 'daily', time: '08:00' }, '2026-03-05T06:00:00Z', '2026-03-05T07:00:00.000Z'],
  [
    'after a weekend',
    { kind: 'weekdays', time: '08:00' },
    '2026-03-06T08:00:00Z',
    '2026-03-09T07:00:00.000Z',
  ],
  [
    'after the clocks were changed',
    { kind: 'weekly', time: '07:30', weekday: 7 },
    '2026-03-28T12:00:00Z',
    '2026-03-29T05:30:00.000Z',
  ],
  [
    'on the last day of a short month',
    { kind: 'monthly', time: '09:00', day: 31 },
    '2026-02-01T12:00:00Z',
    '2026-02-28T08:00:00.000Z',
  ],
  [
    'when midnight in Berlin has passed',
    { kind: 'daily', time: '00:15' },
    '2026-07-01T22:20:00Z',
    '2026-07-02T22:15:00.000Z',
  ],
] as const)('finds the next run %s', (_case, cadence, now, next) => {
  expect(nextRun(cadence, Date.parse(now))).toBe(next)
})

it.each([
  ['2026-01-15T23:30:05.400Z', '2026-01-16T00:30:05+01:00'],
  ['2026-07-15T08:00:00Z', '2026-07-15T10:00:00+02:00'],
])('writes %s as a clock in Berlin shows it', (moment, text) => {
  expect(berlinTimestamp(Date.parse(moment))).toBe(text)
})
