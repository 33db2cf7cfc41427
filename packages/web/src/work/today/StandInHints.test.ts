/*
 * Mounts the hints over a stubbed `peopleApi.standIns` and checks what makes them ask again. The
 * answers are queued in the order of the requests, and the first is used up on mounting, so the
 * stub has to be in place before `shown()`. After that, the tests touch only the stores, never the
 * component.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { StandInEntry } from '@vandrel/shared/wire/people'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { peopleApi } from '@/api/tables/peopleApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useAuthStore } from '@/stores/auth'
import { useAbsencesStore } from '@/stores/calendar/absences'
import { useTodayStore } from '@/stores/tasks/today'
import StandInHints from './StandInHints.vue'

const entry = {
  absentId: 'h',
  absentName: 'Helene Brandt',
  standInId: 'p',
  until: '2027-01-08',
} as StandInEntry

async function shown() {
  const pinia = createPinia()
  // Set before mounting; the id equals the entry's `standInId`, which makes this user the one who
  // stands in.
  useAuthStore(pinia).user = { id: 'p', role: 'member' } as never
  const hints = mount(StandInHints, { global: { plugins: [pinia, iconPlugin] } })
  await flushPromises()
  return hints
}

it('follows the overview: back after a dead line, and gone once the colleague is back', async () => {
  vi.spyOn(peopleApi, 'standIns')
    .mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    .mockResolvedValueOnce({ items: [entry] })
    .mockResolvedValue({ items: [] })
  const hints = await shown()
  expect(hints.text()).toBe('')

  // Without an argument, this is the store of the pinia that `shown()` made active, so the
  // component sees the change.
  const overview = useTodayStore()
  overview.stateAt = Date.now()
  await flushPromises()
  expect(hints.text()).toContain('Du vertrittst Helene Brandt')

  // A minute on is past the 3000 ms in which `followOverview` leaves a block alone that already
  // has data.
  vi.useFakeTimers({ now: Date.now() + 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  overview.stateAt = Date.now()
  await flushPromises()
  expect(hints.text()).toBe('')
})

it('goes as soon as the stand-in is reported ill beside it', async () => {
  vi.spyOn(peopleApi, 'standIns')
    .mockResolvedValueOnce({ items: [entry] })
    .mockResolvedValue({ items: [] })
  const hints = await shown()
  expect(hints.text()).toContain('Du vertrittst Helene Brandt')

  useAbsencesStore().invalidate()
  await flushPromises()
  expect(hints.text()).toBe('')
})
