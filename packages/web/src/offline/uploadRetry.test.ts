/*
 * Pins down the rules by which the upload queue decides what a failure means, how long a file
 * waits and when to look again. They are pure functions that take the time as an argument, so no
 * clock has to be faked.
 */
import { expect, it } from 'vitest'
import { ApiError } from '@/api/errors'
import { classifyUploadError, isDue, nextPassAt, retryDelay } from './uploadRetry'
import { QueueIntegrityError } from './vault'

const answer = (status: number, code = `http_${status}`) => new ApiError(status, code, '')

// Status 0 occurs with three outcomes and 403 with two, so the classification has to look at the
// code before it settles on the status.
it.each([
  ['a damaged file', new QueueIntegrityError(), 'fatal'],
  ['a time-out, which has no status either', answer(0, 'timeout'), 'retry'],
  ['no answer', answer(0, 'network'), 'offline'],
  ['bytes that are gone', answer(0, 'missing'), 'fatal'],
  ['an ended session', answer(401), 'auth'],
  ['a second factor to set up first', answer(403, 'setup_required'), 'auth'],
  ['a missing right', answer(403), 'fatal'],
  ['too large a file', answer(413), 'fatal'],
  ['a slow line', answer(408), 'retry'],
  ['too early', answer(425), 'retry'],
  ['too many requests', answer(429), 'retry'],
  ['a failing server', answer(500), 'retry'],
  ['a proxy without a server', answer(502), 'retry'],
  ['a failure on the device', new Error('disk'), 'retry'],
])('classifies %s', (_case, error, expected) => {
  expect(classifyUploadError(error)).toBe(expected)
})

it('waits longer after each failure, up to a quarter of an hour', () => {
  // The sixth failure would give 5 × 3^5 = 1215 seconds and is cut to 900; zero and one both give
  // the first step.
  expect([0, 1, 2, 3, 4, 5, 6, 7].map((attempts) => retryDelay(attempts) / 1000)).toEqual([
    5, 5, 15, 45, 135, 405, 900, 900,
  ])
})

it('does not wait for a date that a wrong clock has set', () => {
  const now = Date.UTC(2026, 4, 4)
  expect([now, now + 1, now + 900_000, Date.UTC(2031, 0, 1)].map((time) => isDue(time, now))).toEqual([
    true,
    false,
    false,
    true,
  ])
})

it.each([
  ['nothing waits', [], 500, null],
  ['all is due already', [50, 100], null, null],
  ['the next file is due later', [50, 300, 200], null, 200],
  ['the server gives no answer', [50, 300], 250, 250],
  ['the pause is over', [50], 20, 100],
  ['the pause is over, and the file waits for longer', [300], 20, 300],
])('knows when to look again: %s', (_case, times, pausedUntil, expected) => {
  const waiting = times.map((nextTryAt) => ({ nextTryAt }))
  // The time is 100 here. With files at 50 and 300 and a pause until 250, the first is due but
  // held up, so the pause's end is the earliest time. With only a file at 300, the pause holds
  // nothing up and doesn't count.
  expect(nextPassAt(waiting, pausedUntil, 100)).toBe(expected)
})
