import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { h, nextTick } from 'vue'
import ESheet from './ESheet.vue'

it('closes on a press beside it after the field has been left, which may save what was typed', async () => {
  const happened: string[] = []
  const sheet = mount(ESheet, {
    props: { modelValue: true, 'onUpdate:modelValue': () => happened.push('closed') },
    slots: { default: () => h('input', { onBlur: () => happened.push('left') }) },
    attachTo: document.body,
  })
  await nextTick()
  document.querySelector('input')!.focus()
  document.querySelector<HTMLElement>('.e-sheet-layer__scrim')!.click()
  expect(happened).toEqual(['left', 'closed'])
  sheet.unmount()
})
