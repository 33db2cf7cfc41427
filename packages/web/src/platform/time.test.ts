/*
 * Checks the German texts for dates, times and ages, mostly against a fixed moment just after
 * midnight, where a few minutes already change the calendar day. The expectations for UTC input
 * need a time zone one hour ahead in winter and two in summer.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { computed } from 'vue'
import { formatDate, formatDateTime, formatDayTime, formatShortDateTime, relativeTime } from './time'

afterEach(() => void vi.useRealTimers())

const now = new Date(2026, 2, 5, 0, 10)
const ago = (minutes: number) => new Date(now.getTime() - minutes * 60_000).toISOString()
const HOUR = 60
const DAY = 24 * HOUR

// The rows sit on both sides of each limit. A moment up to a minute ahead still counts as just
// now; one further ahead gets a date.
it.each([
  [0.5, 'gerade eben'],
  [59 / 60, 'gerade eben'],
  [61 / 60, 'vor 1 Min.'],
  [HOUR, 'vor 1 Std.'],
  [DAY - 1, 'vor 23 Std.'],
  [DAY, 'gestern'],
  [7 * DAY - HOUR, 'vor 6 Tagen'],
  [7 * DAY, '26.02.2026'],
  [-0.5, 'gerade eben'],
  [-2, '05.03.2026'],
])('tells what happened %s minutes ago', (minutes, text) => {
  expect(relativeTime(ago(minutes), now)).toBe(text)
})

// Calendar days count here, not hours: 20 minutes before 00:10 is already yesterday.
it.each([
  [20, 'gestern, 23:50'],
  [5, 'heute, 00:05'],
  [DAY + 20, '03.03., 23:50'],
])('names the calendar day of %s minutes ago', (minutes, text) => {
  expect(formatDayTime(ago(minutes), now)).toBe(text)
})

it('tells anew what the screen shows, once the device has slept for days', () => {
  vi.useFakeTimers({ now })
  const [passed, day] = [computed(() => relativeTime(ago(1))), computed(() => formatDayTime(ago(1)))]
  expect([passed.value, day.value]).toEqual(['vor 1 Min.', 'heute, 00:09'])
  vi.setSystemTime(now.getTime() + 4 * DAY * 60_000)
  // Setting the clock fires no timer; without this event the computed texts would stay cached.
  document.dispatchEvent(new Event('visibilitychange'))
  expect([passed.value, day.value]).toEqual(['vor 4 Tagen', '05.03., 00:09'])
})

it('writes dates and times as people here do', () => {
  expect(formatDate('2026-03-05')).toBe('05.03.2026')
  expect(formatDate('2026-03-05T23:30:00Z')).toBe('06.03.2026') // half past midnight here
  expect(formatDateTime('2026-07-01T12:05:00Z')).toBe('01.07.2026, 14:05')
  expect(formatShortDateTime(new Date(2026, 1, 3, 14, 5))).toBe('Di., 03.02., 14:05')
})

it('takes a date without time for the day here', () => {
  expect(formatDateTime('2026-03-05')).toBe('05.03.2026, 00:00')
  // Read as UTC, this date would begin at 01:00 here, after `now`.
  expect(relativeTime('2026-03-05', now)).toBe('vor 10 Min.')
})

it('has a text for nothing and for what is no date', () => {
  expect([formatDate(null), formatDate(''), formatDate('demnächst')]).toEqual(['–', '–', 'demnächst'])
  for (const format of [formatDateTime, formatDayTime, formatShortDateTime, relativeTime]) {
    expect([format(undefined), format('demnächst')]).toEqual(['', ''])
  }
})
