/*
 * Checks two promises of the photo field: its form can't be submitted while a photo is being
 * taken, and a photo that was removed or replaced can be brought back from a toast. The camera and
 * the conversion are mocked, so each test decides when a photo arrives and what it looks like.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { takePhoto } from '@/platform/photos'
import { useToast } from '@/stores/toasts'
import PhotoField from './PhotoField.vue'
import { photoToDataUrl } from './photoToDataUrl'

vi.mock('@/platform/photos', () => ({ takePhoto: vi.fn() }))
vi.mock('./photoToDataUrl', () => ({ photoToDataUrl: vi.fn() }))

it('holds its form while a photo is on its way: it would arrive without it', async () => {
  // Keeps the resolver of the pending photo, so that the test can end the wait itself after the
  // first submit.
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

  // Null means that no photo came of it; the form has to be released all the same.
  finish(null)
  await flushPromises()
  await form.trigger('submit')
  expect(save).toHaveBeenCalledOnce()
})

it.each([
  ['thrown away', 'Entfernen', undefined],
  ['replaced by the next one', 'Neu aufnehmen', 'data:image/jpeg;base64,next'],
])('offers a photo again that one tap has %s', async (_what, button, instead) => {
  vi.mocked(takePhoto).mockResolvedValue(new File([], 'next.jpg'))
  vi.mocked(photoToDataUrl).mockResolvedValue('data:image/jpeg;base64,next')
  // The listener writes each new value back into the props, as v-model would; without it the field
  // would go on showing the first photo.
  const field = mount(PhotoField, {
    props: {
      modelValue: 'data:image/jpeg;base64,first',
      'onUpdate:modelValue': (modelValue: string) => field.setProps({ modelValue }),
    },
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => field.unmount())
  const shown = () => field.findAll('img')[0]?.attributes('src')
  await field
    .findAll('button')
    .find((one) => one.text() === button)!
    .trigger('click')
  await flushPromises()
  expect(shown()).toBe(instead)

  await useToast().toasts[0]!.action!.onClick()
  await flushPromises()
  expect(shown()).toBe('data:image/jpeg;base64,first')

  // Bringing back a removed photo fills an empty field and displaces nothing, so only the replaced
  // case has a second step to undo.
  if (!instead) return
  await useToast().toasts.at(-1)!.action!.onClick()
  await flushPromises()
  expect(shown()).toBe(instead) // the way back has replaced a photo, too
})
