/*
 * Submits one check, lets the item come back with a later date for it, then closes and reopens the
 * sheet to see that it starts afresh with the check now due first.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import EInput from '@/design/fields/EInput.vue'
import ESelect from '@/design/selects/ESelect.vue'
import FormSheet from '@/design/sheets/FormSheet.vue'
import GegenstandCheckSheet from './GegenstandCheckSheet.vue'

it('begins with the check that is due first, also after another, and without the result of that', async () => {
  setActivePinia(createPinia())
  // Stands in for the parent: it moves 'Wartung' from 2027-02-01 to 2028-02-01 before it reports
  // success, so 'UVV' with 2027-09-01 comes first. `checks` and `sheet` are declared below, but
  // exist by the time of the submit.
  const submit = vi.fn(async () => {
    const done = checks.map((check) =>
      check.checkKind === 'Wartung' ? { ...check, nextDue: '2028-02-01' } : check,
    )
    await sheet.setProps({ item: { id: 'drill', checks: done } as never })
    return true
  })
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
  expect(sheet.getComponent(ESelect).props('modelValue')).toBe('UVV')
})
