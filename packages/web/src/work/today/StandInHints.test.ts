import { flushPromises, mount } from '@vue/test-utils'
import type { StandInEntry } from '@vandrel/shared/wire/people'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { peopleApi } from '@/api/tables/peopleApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useAuthStore } from '@/stores/auth'
import { useTodayStore } from '@/stores/tasks/today'
import StandInHints from './StandInHints.vue'

it('comes back with the overview after a dead line', async () => {
  const entry = {
    absentId: 'h',
    absentName: 'Helene Brandt',
    standInId: 'p',
    until: '2027-01-08',
  } as StandInEntry
  vi.spyOn(peopleApi, 'standIns')
    .mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    .mockResolvedValue({ items: [entry] })
  const pinia = createPinia()
  useAuthStore(pinia).user = { id: 'p', role: 'member' } as never
  const hints = mount(StandInHints, { global: { plugins: [pinia, iconPlugin] } })
  await flushPromises()
  expect(hints.text()).toBe('')

  useTodayStore().stateAt = Date.now()
  await flushPromises()
  expect(hints.text()).toContain('Du vertrittst Helene Brandt')
})
