import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { takePhoto } from '@/platform/photos'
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
