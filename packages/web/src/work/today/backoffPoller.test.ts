/*
 * Runs the poller on a fake clock, with a tick that notes its time and then fails with a network
 * error. The tests steer it by changing the flags in `scene` between two advances of the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { noNetwork } from '@/testing/failures'
import { backoffPoller } from './backoffPoller'

// The clock starts at 0, so the noted seconds count from the start of the test.
beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

function startPoller() {
  const scene = { isActive: true, canRun: true, seconds: [] as number[] }
  const poller = backoffPoller({
    active: () => scene.isActive,
    canRun: () => scene.canRun,
    tick: () => (scene.seconds.push(Date.now() / 1000), Promise.reject(noNetwork())),
  })
  poller.start()
  return { scene, poller }
}

it('asks ever more rarely, also after failures and a second start, until nothing is left to wait for', async () => {
  const { scene, poller } = startPoller()
  await vi.advanceTimersByTimeAsync(7_000)
  poller.start()
  await vi.advanceTimersByTimeAsync(83_000)
  scene.isActive = false
  await vi.advanceTimersByTimeAsync(100_000)
  // The waits are 2, 4, 8, 16, then 30 twice, as 32 is capped; the start at 7 changes nothing.
  expect(scene.seconds).toEqual([2, 6, 14, 30, 60, 90])
  expect(poller).toMatchObject({ running: false, delay: 2_000 })
})

it('slows down over skipped ticks, and is quick again after a restart', async () => {
  const { scene, poller } = startPoller()
  scene.canRun = false
  await vi.advanceTimersByTimeAsync(7_000)
  scene.canRun = true
  await vi.advanceTimersByTimeAsync(8_000)
  poller.restart()
  await vi.advanceTimersByTimeAsync(2_000)
  // The skipped ticks at 2 and 6 still doubled the delay; the restart at 15 sets it back to 2
  // seconds.
  expect(scene.seconds).toEqual([14, 17])
  poller.stop()
})
