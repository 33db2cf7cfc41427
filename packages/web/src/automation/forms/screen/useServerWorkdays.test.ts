import { VACATION_REQUEST_FORM, type FederalStateCode } from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { api } from '@/api/tables/api'
import { useProfileStore } from '@/stores/account/profile'
import { useServerWorkdays } from './useServerWorkdays'

it.each<[string, chosen: FederalStateCode, FederalStateCode]>([
  ['learns the federal state of the firm', 'NW', 'BW'],
  ['leaves the one that the user has chosen', 'BY', 'BY'],
])('%s', async (_case, chosen, state) => {
  setActivePinia(createPinia())
  vi.spyOn(api.settings.company, 'get').mockResolvedValue({ state: 'BW' } as CompanyRecord)
  const profile = useProfileStore()
  await profile.set('state', chosen)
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
