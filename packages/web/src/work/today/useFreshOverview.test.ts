/*
 * Checks when the day's overview is asked for again, and what the user is told meanwhile. Each
 * test mounts the composable on the day's route with a mocked request, then moves the clock or the
 * page's visibility and reads the outcome from the store or from the returned state.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { lookOnReturn } from '@/api/lookOnReturn'
import { api } from '@/api/tables/api'
import { useTodayStore } from '@/stores/tasks/today'
import { noNetwork } from '@/testing/failures'
import { mountAt } from '@/testing/mountAt'
import { overviewOf, taskOf } from '@/testing/tasks'
import { useFreshOverview } from './useFreshOverview'

/** At midnight it looks once more. */
const MORNING = new Date('2026-03-12T09:00:00')

// Real timers come back even after a failed test, or the next one would start on a frozen clock.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('shows within a minute what a colleague has settled, and asks for nothing while out of view', async () => {
  vi.useFakeTimers({ now: MORNING })
  const get = vi.spyOn(api.today, 'get')
  // The first answer still holds the settled task; every later one lacks it, so its disappearance
  // proves a second request.
  get.mockResolvedValueOnce(overviewOf([taskOf('settled'), taskOf('open')]))
  get.mockResolvedValue(overviewOf([taskOf('open')]))
  await mountAt('heute', '', useFreshOverview)
  const shownIds = () => useTodayStore().tasks.map(({ id }) => id)
  await vi.waitFor(() => expect(shownIds()).toEqual(['settled', 'open']))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shownIds()).toEqual(['open'])

  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  // Five more minutes pass while hidden. The count stays at two: the load on mounting and the one
  // after the first minute.
  await vi.advanceTimersByTimeAsync(300_000)
  expect(get).toHaveBeenCalledTimes(2)
})

it('shows at once what was settled elsewhere when the user comes back, however new the state is', async () => {
  const get = vi.spyOn(api.today, 'get').mockResolvedValueOnce(overviewOf([taskOf('settled')]))
  get.mockResolvedValue(overviewOf([taskOf('open')]))
  await mountAt('heute', '', () => {
    lookOnReturn() // as the frame does
    return useFreshOverview()
  })
  const shownIds = () => useTodayStore().tasks.map(({ id }) => id)
  await vi.waitFor(() => expect(shownIds()).toEqual(['settled']))
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  // Leaves and returns without moving the clock, so the new request comes from the return and not
  // from the minute's tick.
  for (const state of ['hidden', 'visible'] as const) {
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  await vi.waitFor(() => expect(shownIds()).toEqual(['open']))
})

it('goes on telling that the state is an older one while it asks again on a dead line', async () => {
  vi.useFakeTimers({ now: MORNING })
  const get = vi.spyOn(api.today, 'get').mockRejectedValue(noNetwork())
  const { state } = await mountAt('heute', '', useFreshOverview)
  // Puts the store where a failed load with a kept overview would leave it.
  Object.assign(useTodayStore(), { data: overviewOf([taskOf('open')]), fromCache: true })
  expect(state.isKeptState.value).toBe(true)

  const asked = get.mock.calls.length
  // A request that never settles keeps the store refreshing. The flag must hold through that,
  // which it does by remembering its previous value.
  get.mockReturnValue(new Promise(() => {}))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(get.mock.calls.length).toBeGreaterThan(asked)
  expect(state.isKeptState.value).toBe(true)
})

it('tells that the refresh failed which the user has asked for, also when the minute ends meanwhile', async () => {
  vi.useFakeTimers({ now: MORNING })
  const get = vi.spyOn(api.today, 'get').mockResolvedValue(overviewOf([taskOf('open')]))
  await mountAt('heute', '', useFreshOverview)
  await vi.advanceTimersByTimeAsync(40_000)

  // Asked for at 40 seconds, the request fails at 70, so the minute's tick falls in between. That
  // tick must skip its load while a refresh runs. The mock also rejects on abort, as a replaced
  // request would.
  get.mockImplementation(
    (signal) =>
      new Promise((_, fail) => {
        signal?.addEventListener('abort', () => fail(signal.reason))
        setTimeout(() => fail(noNetwork()), 30_000)
      }),
  )
  const today = useTodayStore()
  void today.refresh()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(today.error).toBeTruthy()
})
