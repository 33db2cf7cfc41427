/*
 * Mounts the combobox with a search that the test answers by hand, so that a second answer can
 * arrive between the arrow keys and Enter.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ECombobox from './ECombobox.vue'

it('picks what the arrow keys have reached, also when another answer came since', async () => {
  let answer = (_names: string[]) => {}
  const suggestions = () =>
    new Promise<{ value: string; label: string }[]>(
      (found) => (answer = (names) => found(names.map((name) => ({ value: name, label: name })))),
    )
  const field = mount(ECombobox, {
    props: {
      suggestions,
      debounce: 0,
      'onUpdate:modelValue': (modelValue) => field.setProps({ modelValue }),
    },
    global: { plugins: [iconPlugin] },
    attachTo: document.body,
  })
  onTestFinished(() => field.unmount())
  const input = field.get('input')
  async function type(text: string) {
    await input.setValue(text)
    // Even a debounce of 0 goes through setTimeout. This timer is set later and so fires after it,
    // when the search has begun and `answer` belongs to it.
    await new Promise((searched) => setTimeout(searched))
  }

  await type('Br')
  answer(['Tankhof Zaberbrücke', 'Brandner'])
  await flushPromises()
  await type('Bra')
  await input.trigger('keydown', { key: 'ArrowDown' })
  await input.trigger('keydown', { key: 'ArrowDown' })
  // Brandner was second in the first answer and is first in this one, where Brauhaus is second.
  // Enter must therefore go by the option reached, not by its place.
  answer(['Brandner', 'Brauhaus'])
  await flushPromises()
  await input.trigger('keydown', { key: 'Enter' })
  expect(field.emitted('commit')).toEqual([['Brandner']])
})
