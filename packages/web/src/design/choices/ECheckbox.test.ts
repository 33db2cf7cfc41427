/*
 * Clicks the mounted checkbox components in a real document and compares what they emit and hand
 * on.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import ECheckbox from './ECheckbox.vue'
import ECheckRow from './ECheckRow.vue'

it.each([
  [['a', 'b'], 'c', ['a', 'b', 'c']],
  [['a', 'b'], 'a', ['b']],
  [true, undefined, false],
])('turns %j by the value %s into %j', async (modelValue, value, expected) => {
  const checkbox = mount(ECheckRow, { props: { modelValue, value }, attachTo: document.body })
  await checkbox.get('input').trigger('click')
  // Each inner list holds the arguments of one emit, so a second emit fails as well.
  expect(checkbox.emitted('update:modelValue')).toEqual([[expected]])
})

it('tells one click and one change for a press on its label', () => {
  const onClick = vi.fn()
  const onChange = vi.fn()
  const checkbox = mount(ECheckbox, {
    props: { label: 'Alle', indeterminate: true },
    attrs: { onClick, onChange, 'data-guide': 'all' },
    attachTo: document.body,
  })
  // A click inside a label makes the browser click its input too, and both bubble; the listener
  // may hear one.
  checkbox.get('.e-choice__text').element.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(onClick).toHaveBeenCalledOnce()
  expect(onChange).toHaveBeenCalledOnce()
  expect(checkbox.attributes('data-guide')).toBe('all')
})
