import { afterEach, expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { useTodayStore } from '@/stores/tasks/today'
import { mountAt } from '@/testing/mountAt'
import { overviewOf, taskOf } from '@/testing/tasks'
import { useFreshOverview } from './useFreshOverview'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('shows within a minute what a colleague has settled, and asks for nothing while out of view', async () => {
  vi.useFakeTimers()
  const get = vi.spyOn(api.today, 'get')
  get.mockResolvedValueOnce(overviewOf([taskOf('settled'), taskOf('open')]))
  get.mockResolvedValue(overviewOf([taskOf('open')]))
  await mountAt('heute', '', useFreshOverview)
  const shownIds = () => useTodayStore().tasks.map(({ id }) => id)
  await vi.waitFor(() => expect(shownIds()).toEqual(['settled', 'open']))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shownIds()).toEqual(['open'])

  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await vi.advanceTimersByTimeAsync(300_000)
  expect(get).toHaveBeenCalledTimes(2)
})
