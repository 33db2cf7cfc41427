/*
 * Lets a fake clock run past New Year to see when a field that began with today's value moves on
 * and when it stays. The clock must be faked before the fields are made, since they read the time
 * and start their interval at once.
 */
import { effectScope } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { monthOfIso } from './isoDates'
import { useFieldOfToday, useLastYearField, useTodayField } from './useNow'

afterEach(() => void vi.useRealTimers())

it.each([
  ['day', useTodayField, '2026-12-31', '2027-01-01', '2026-12-15'],
  ['month', () => useFieldOfToday<string | null>(monthOfIso), '2026-12', '2027-01', '2026-11'],
  ['past year', useLastYearField, '2025', '2026', '2024'],
])('takes a field on to the new %s overnight, but leaves what was chosen', async (_, useField, ...values) => {
  const [former, next, other] = values
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 17) })
  const scope = effectScope()
  const [untouched, chosen] = scope.run(() => [useField(), useField()])!
  expect(untouched!.value).toBe(former)
  chosen!.value = other
  // 17:00 plus 16 hours is 09:00 on 1 January; the async form also lets Vue's watchers run between
  // ticks.
  await vi.advanceTimersByTimeAsync(16 * 3_600_000)
  scope.stop()
  expect([untouched!.value, chosen!.value]).toEqual([next, other])
})

it('leaves a month while an amount for it stands there, and goes on once that is saved', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 17) })
  const scope = effectScope()
  let isBegun = true
  const month = scope.run(() => useFieldOfToday<string | null>(monthOfIso, () => isBegun))!
  await vi.advanceTimersByTimeAsync(16 * 3_600_000)
  expect(month.value).toBe('2026-12')
  isBegun = false
  // Saving alone moves nothing: the watcher runs again when the day changes, here to 2 January,
  // and still finds the December it offered.
  await vi.advanceTimersByTimeAsync(24 * 3_600_000)
  scope.stop()
  expect(month.value).toBe('2027-01')
})
