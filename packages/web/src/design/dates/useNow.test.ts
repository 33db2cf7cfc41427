import { effectScope } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { useTodayField } from './useNow'

afterEach(() => void vi.useRealTimers())

it('takes a field on to the next morning, but leaves a day that was chosen', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 17) })
  const scope = effectScope()
  const [untouched, chosen] = scope.run(() => [useTodayField(), useTodayField()])!
  expect(untouched!.value).toBe('2026-12-31')
  chosen!.value = '2026-12-15'
  await vi.advanceTimersByTimeAsync(16 * 3_600_000)
  scope.stop()
  expect([untouched!.value, chosen!.value]).toEqual(['2027-01-01', '2026-12-15'])
})
