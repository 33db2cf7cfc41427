/*
 * Runs `poll` under fake timers with a mocked step and counts the calls, to show when the next
 * step comes and what stops it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { ApiError } from './errors'
import { poll } from './poll'
import { beginNextSession } from './session'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('waits as long as each step says, outlasts a gap in the network, and ends with null', async () => {
  const step = vi
    .fn()
    .mockResolvedValueOnce(1_000)
    .mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
    .mockResolvedValue(null)
  poll(step)
  await vi.advanceTimersByTimeAsync(999)
  expect(step).toHaveBeenCalledTimes(1)
  // The second step runs at 1,000 ms and fails with status 0, so the third follows 5,000 ms later
  // and gives null. Nothing is called in the 54 seconds left.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(step).toHaveBeenCalledTimes(3)
})

it.each([
  ['its screen', (screen: EffectScope) => screen.stop()],
  ['its session', beginNextSession],
])('ends with %s, also in the middle of a step', async (_case, end) => {
  const screen = effectScope()
  const step = vi.fn(async () => {
    end(screen)
    return 1_000
  })
  screen.run(() => poll(step))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(step).toHaveBeenCalledOnce()
})
