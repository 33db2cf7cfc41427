/*
 * Plays a server that switches the second factor off but whose answer never arrives. The block
 * must then show what the server says now, not what the failed call suggests.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { peopleApi } from '@/api/tables/peopleApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import TwoFactorBlock from './TwoFactorBlock.vue'

it('shows the second factor as off when it went off though the answer got lost', async () => {
  setActivePinia(createPinia())
  const state = { enabled: true, required: false, recoveryLeft: 10 }
  // Hands out a copy each time, so the block can learn of the change only by asking again.
  vi.spyOn(peopleApi, 'twoFactor').mockImplementation(() => Promise.resolve({ ...state }))
  vi.spyOn(peopleApi, 'twoFactorDisable').mockImplementation(() => {
    // The state changes before the rejection: the server has acted, and only its answer is lost.
    state.enabled = false
    return Promise.reject(new ApiError(0, 'network', 'Keine Verbindung'))
  })
  // Feeds the emitted value back as a prop, as a parent with `v-model` would.
  const block = mount(TwoFactorBlock, {
    props: { modelValue: null, 'onUpdate:modelValue': (modelValue) => block.setProps({ modelValue }) },
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => block.unmount())
  await flushPromises()
  expect(block.text()).toContain('Zwei-Schritt-Anmeldung ist an')

  await block.get('form').trigger('submit')
  await flushPromises()
  expect(block.text()).toContain('Zwei-Schritt-Anmeldung ist aus')
})
