/*
 * Mounts what `lazySheet` gives around a tiny sheet and checks both ends the fetch can have. When
 * the code arrives, the sheet has to see its opening as a change from closed to open. When it does
 * not, the wrapper takes the opening back through `update:modelValue` and leaves an error toast.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, watch } from 'vue'
import { useToast } from '@/stores/toasts'
import { lazySheet } from './lazySheet'

const Sheet = defineComponent({
  props: { modelValue: Boolean, title: { type: String, default: '' } },
  emits: ['update:modelValue', 'opened'],
  setup(props, { emit }) {
    // Without `immediate` this fires only on a change, so a sheet that was mounted already open
    // would not emit `opened`.
    watch(
      () => props.modelValue,
      (open) => open && emit('opened'),
    )
    return () => h('p', props.title)
  },
})

it('is fetched at its first opening, and sees that opening like any other', async () => {
  const load = vi.fn(() => Promise.resolve({ default: Sheet }))
  const onOpened = vi.fn()
  const wrapper = mount(lazySheet(load), { props: { modelValue: false, title: 'Spalten', onOpened } })
  expect(load).not.toHaveBeenCalled()

  await wrapper.setProps({ modelValue: true })
  await flushPromises()

  expect(wrapper.text()).toBe('Spalten')
  expect(onOpened).toHaveBeenCalledOnce()
})

it('closes with a message when its code does not come, so that the next press tries again', async () => {
  const load = () =>
    Promise.reject<{ default: typeof Sheet }>(new TypeError('Failed to fetch dynamically imported module'))
  const wrapper = mount(lazySheet(load), { props: { modelValue: true } })
  await flushPromises()

  expect(wrapper.emitted('update:modelValue')).toEqual([[false]])
  expect(useToast().toasts.at(-1)?.tone).toBe('error')
})
