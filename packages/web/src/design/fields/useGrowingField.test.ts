/*
 * Checks the height that the composable writes on a text field, first for a text that is there
 * from the start, then for a shorter one.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h, nextTick, ref, shallowRef } from 'vue'
import { useGrowingField } from './useGrowingField'

it('shows a kept text in full height at once, and follows what is written', async () => {
  // With support for `field-sizing` the composable would return without watching.
  vi.stubGlobal('CSS', { supports: () => false })
  // Each line counts 20 px: three give 60px, one gives 20px.
  vi.spyOn(HTMLElement.prototype, 'scrollHeight', 'get').mockImplementation(function (this: HTMLElement) {
    return 20 * (this as HTMLTextAreaElement).value.split('\n').length
  })
  const text = ref('Drei\nZeilen\nlang')
  const field = mount({
    setup() {
      const area = shallowRef<HTMLTextAreaElement | null>(null)
      useGrowingField(area, text)
      return () => h('textarea', { ref: area, value: text.value })
    },
  })
  // The ref going from null to the element sets off the watcher.
  await nextTick()
  expect(field.element.style.height).toBe('60px')

  text.value = 'Kurz'
  await nextTick()
  expect(field.element.style.height).toBe('20px')
})
