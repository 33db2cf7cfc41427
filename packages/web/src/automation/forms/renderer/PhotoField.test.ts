import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { takePhoto } from '@/platform/photos'
import { useToast } from '@/stores/toasts'
import PhotoField from './PhotoField.vue'

vi.mock('@/platform/photos', () => ({ takePhoto: vi.fn() }))

it('holds its form while a photo is on its way: it would arrive without it', async () => {
  let finish = (_: File | null) => {}
  vi.mocked(takePhoto).mockReturnValue(new Promise((resolve) => (finish = resolve)))
  const save = vi.fn()
  const form = mount(
    {
      components: { PhotoField },
      setup: () => ({ save }),
      template: '<form @submit.prevent="save"><PhotoField /></form>',
    },
    { attachTo: document.body, global: { plugins: [iconPlugin] } },
  )
  onTestFinished(() => form.unmount())
  await form.get('button').trigger('click')
  await form.trigger('submit')
  expect(save).not.toHaveBeenCalled()

  finish(null)
  await flushPromises()
  await form.trigger('submit')
  expect(save).toHaveBeenCalledOnce()
})

it('offers a photo again that one tap has thrown away', async () => {
  const field = mount(PhotoField, {
    props: {
      modelValue: 'data:image/jpeg;base64,',
      'onUpdate:modelValue': (modelValue: string) => field.setProps({ modelValue }),
    },
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => field.unmount())
  await field.findAll('button')[1]!.trigger('click')
  expect(field.find('img').exists()).toBe(false)

  await useToast().toasts[0]!.action!.onClick()
  await flushPromises()
  expect(field.find('img').exists()).toBe(true)
})
