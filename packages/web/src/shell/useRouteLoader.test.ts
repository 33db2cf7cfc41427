/*
 * Checks with fake timers that the loader flag rises only for navigations that outlast its delay
 * of 280 ms, and that an overtaken navigation doesn't lower it for its successor. Each route's
 * component resolves after a set time, so moving the clock drives both the arrival and the
 * loader's timer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useRouteLoader } from './useRouteLoader'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const screen = (ms: number) => () =>
  new Promise<object>((resolve) => setTimeout(() => resolve({ template: '' }), ms))

const makeRouter = () =>
  createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: {} },
      { path: '/quick', component: screen(270) },
      { path: '/slow', component: screen(500) },
      { path: '/slower', component: screen(2_000) },
    ],
  })

it('shows only for a screen that takes its time, and ends with it', async () => {
  const router = makeRouter()
  const { pending, stop } = useRouteLoader(router)

  void router.push('/quick')
  // The screen arrives after 270 ms, 10 ms before the timer would fire.
  await vi.advanceTimersByTimeAsync(1_000)
  expect([router.currentRoute.value.path, pending.value]).toEqual(['/quick', false])

  void router.push('/slow')
  // Past the delay of 280 ms, but before the arrival at 500 ms.
  await vi.advanceTimersByTimeAsync(290)
  expect(pending.value).toBe(true)
  await vi.advanceTimersByTimeAsync(300)
  expect([router.currentRoute.value.path, pending.value]).toEqual(['/slow', false])

  stop()
  void router.push('/slower')
  // The screen needs 2000 ms, so an attached loader would show by now.
  await vi.advanceTimersByTimeAsync(1_000)
  expect(pending.value).toBe(false)
})

it('stays for the newer of two navigations when the older one arrives', async () => {
  const router = makeRouter()
  const { pending, stop } = useRouteLoader(router)
  void router.push('/slow')
  await vi.advanceTimersByTimeAsync(100)
  void router.push('/slower')
  // At 1100 ms, the older screen has loaded (at 500 ms) but its navigation was cancelled; the
  // newer one's timer fired at 380 ms.
  await vi.advanceTimersByTimeAsync(1_000)
  expect(pending.value).toBe(true)
  await vi.advanceTimersByTimeAsync(1_100)
  expect([router.currentRoute.value.path, pending.value]).toEqual(['/slower', false])
  stop()
})
