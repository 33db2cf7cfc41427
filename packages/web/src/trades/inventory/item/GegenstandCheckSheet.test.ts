import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import EInput from '@/design/fields/EInput.vue'
import FormSheet from '@/design/sheets/FormSheet.vue'
import GegenstandCheckSheet from './GegenstandCheckSheet.vue'

it('begins with the check that is due first, and the next one without the result of the last', async () => {
  setActivePinia(createPinia())
  const submit = vi.fn(() => Promise.resolve(true))
  const checks = [
    { checkKind: 'UVV', nextDue: '2027-09-01' },
    { checkKind: 'Wartung', nextDue: '2027-02-01' },
    { checkKind: 'Sichtprüfung', nextDue: null },
  ]
  const props = { item: { id: 'drill', checks } as never, busy: false, submit, modelValue: true }
  const sheet = mount(GegenstandCheckSheet, { props })
  const result = () => sheet.getComponent(EInput)
  result().vm.$emit('update:modelValue', 'Kabel getauscht')
  sheet.getComponent(FormSheet).vm.$emit('submit')
  await flushPromises()
  expect(submit).toHaveBeenCalledWith(
    expect.objectContaining({ checkKind: 'Wartung', result: 'Kabel getauscht' }),
  )
  await sheet.setProps({ modelValue: false })
  await sheet.setProps({ modelValue: true })
  expect(result().props('modelValue')).toBe('')
})
