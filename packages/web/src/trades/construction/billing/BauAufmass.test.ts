/*
 * Mounts the measurement section against a server that answers once and then fails, and checks
 * that a background reload disturbs nobody: the figures stay and no toast appears.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { routerKey } from 'vue-router'
import { noteOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useToast } from '@/stores/toasts'
import BauAufmass from './BauAufmass.vue'

it('keeps its figures without a word when an unasked look for news fails', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const figures = {
    offerId: 'a',
    offers: [],
    sources: [{ id: 's', title: 'Küche' }],
    measured: [],
    progress: null,
  }
  const server = vi.spyOn(bauApi, 'aufmass').mockResolvedValueOnce(figures)
  // Holds for each call after the first, as the value given once is used up before it.
  server.mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
  const section = mount(BauAufmass, {
    props: { caseId: 'c', canWrite: false },
    global: { plugins: [iconPlugin], stubs: { RouterLink: true }, provide: { [routerKey as symbol]: {} } },
  })
  onTestFinished(() => {
    section.unmount()
    vi.useRealTimers()
  })
  await flushPromises()
  noteOvertaken('/api/tasks')
  await vi.advanceTimersByTimeAsync(200)
  // Proves that the second, failing request was really made; without it, the checks below would
  // pass even if nothing had been reloaded.
  expect(server).toHaveBeenCalledTimes(2)
  expect(section.text()).toContain('1 Aufmaß')
  expect(useToast().toasts).toEqual([])
})
