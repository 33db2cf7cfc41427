/*
 * Runs useServerWorkdays outside a component with a stubbed API, and checks that it takes over the
 * firm's federal state and that it catches up on ranges entered offline. Each test has its own
 * Pinia, so no profile or network state carries over.
 */
import { VACATION_REQUEST_FORM, type FederalStateCode, type WorkdayCount } from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { api } from '@/api/tables/api'
import { useProfileStore } from '@/stores/account/profile'
import { useOfflineStore } from '@/stores/offline'
import { useServerWorkdays } from './useServerWorkdays'

// The firm is in BW in both cases: NW gives way to it, while BY stays.
it.each<[string, chosen: FederalStateCode, FederalStateCode]>([
  ['learns the federal state of the firm', 'NW', 'BW'],
  ['leaves the one that the user has chosen', 'BY', 'BY'],
])('%s', async (_case, chosen, state) => {
  setActivePinia(createPinia())
  vi.spyOn(api.settings.company, 'get').mockResolvedValue({ state: 'BW' } as CompanyRecord)
  const profile = useProfileStore()
  await profile.set('state', chosen)
  // Stands in for the component: the watchers belong to this scope, and stopping it ends them and
  // cancels a pending request round.
  const screen = effectScope()
  onTestFinished(() => screen.stop())
  screen.run(() =>
    useServerWorkdays(
      () => VACATION_REQUEST_FORM,
      () => ({}),
      {},
    ),
  )
  await flushPromises()
  expect(profile.state).toBe(state)
})

it('asks the server for what was entered without network, once the line is back', async () => {
  setActivePinia(createPinia())
  // The requests are debounced, so the test moves the clock itself instead of waiting.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(api.settings.company, 'get').mockResolvedValue({ state: 'BW' } as CompanyRecord)
  const answer: WorkdayCount = { workdays: 4, stateName: 'Berlin' }
  vi.spyOn(api.forms, 'workdays').mockResolvedValue(answer)
  const offline = useOfflineStore()
  offline.online = false
  const counts: Record<string, WorkdayCount> = {}
  const screen = effectScope()
  onTestFinished(() => screen.stop())
  const entered = { zeitraum: { from: '2027-01-04', to: '2027-01-07' } }
  screen.run(() =>
    useServerWorkdays(
      () => VACATION_REQUEST_FORM,
      () => entered,
      counts,
    ),
  )
  // A second is well past the delay of 250 ms, so the empty result is due to the missing network
  // and not to the wait.
  await vi.advanceTimersByTimeAsync(1000)
  expect(counts).toEqual({})
  // The range hasn't changed; going online alone must start the request.
  offline.online = true
  await vi.advanceTimersByTimeAsync(1000)
  expect(Object.values(counts)).toEqual([answer])
})
