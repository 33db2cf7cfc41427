/*
 * Clicks the way back of one toast twice, with a mounted host. An action whose promise gives false
 * must leave its toast in the list with the button still working; true must take the toast out.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished } from 'vitest'
import { useToast } from '@/stores/toasts'
import EToastHost from './EToastHost.vue'

it('keeps a way back on offer that has failed, without a connection perhaps', async () => {
  const host = mount(EToastHost, { attachTo: document.body })
  onTestFinished(() => host.unmount())
  const { toasts, success } = useToast()
  const outcomes = [false, true]
  success('Stand geändert.', { action: { label: 'Rückgängig', onClick: async () => outcomes.shift() } })
  for (const isOffered of [true, false]) {
    await flushPromises()
    document.querySelector<HTMLElement>('.e-toast__action')!.click()
    await flushPromises()
    expect(toasts.some(({ text }) => text === 'Stand geändert.')).toBe(isOffered)
  }
})
