/*
 * Signs the return sheet for one holder, then changes the item's holder from outside, and checks
 * that the signature is gone and the new holder is named.
 */
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import SignaturePad from '@/design/signature/SignaturePad.vue'
import GegenstandBackSheet from './GegenstandBackSheet.vue'

it('says that a colleague has handed the item on meanwhile, and keeps no signature of its former holder', async () => {
  setActivePinia(createPinia())
  const heldBy = (name: string) => ({ id: 'drill', holder: { kind: 'user', id: name, label: name } }) as never
  const props = { item: heldBy('Jonas'), busy: false, submit: () => Promise.resolve(true), modelValue: true }
  const sheet = mount(GegenstandBackSheet, { props })
  const pad = sheet.getComponent(SignaturePad)
  pad.vm.$emit('update:modelValue', 'data:image/png;base64,AA==')
  // A change that leaves the holder as he is must neither clear the signature nor show the notice.
  await sheet.setProps({ busy: true })
  expect(pad.props('modelValue')).not.toBe('')
  expect(document.body.textContent).not.toContain('Inzwischen')
  await sheet.setProps({ item: heldBy('Henrik') })
  expect(pad.props('modelValue')).toBe('')
  expect(document.body.textContent).toContain('Inzwischen hat es Henrik.')
})
