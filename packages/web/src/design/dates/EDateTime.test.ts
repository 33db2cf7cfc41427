/*
 * Types into the two inputs of the date and time field and compares the emitted values and the
 * texts left standing.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import EDateTime from './EDateTime.vue'

/**
 * setValue only fires the input event; the blur after it stands for leaving the field.
 */
async function type(field: ReturnType<typeof mount>, label: string, text: string) {
  const input = field.get(`input[aria-label=${label}]`)
  await input.setValue(text)
  await input.trigger('blur')
}

it('begins a day with its first allowed time and has a value only when it is whole', async () => {
  const field = mount(EDateTime, { props: { modelValue: null, min: '2026-10-17T10:00', year: 'coming' } })
  await type(field, 'Datum', '17.10.2026')
  await type(field, 'Uhrzeit', '')
  await type(field, 'Datum', '18.10.2026')
  // The first day takes 10:00 from min. The second lies after min's day and starts at 09:00,
  // because the time was emptied in between.
  expect(field.emitted('change')).toEqual([['2026-10-17T10:00'], [null], ['2026-10-18T09:00']])
})

it('takes a time alone for the day that the host names, and gives up both with the day', async () => {
  const props = { modelValue: null, defaultDay: () => '2026-12-31', year: 'coming' as const }
  const field = mount(EDateTime, { props })
  await type(field, 'Uhrzeit', '8:00')
  await type(field, 'Datum', '')
  expect(field.emitted('change')).toEqual([['2026-12-31T08:00'], [null]])
  expect(field.findAll('input').map(({ element }) => element.value)).toEqual(['', ''])
})

it('keeps half an entry when the host clears the value, and drops a whole one', async () => {
  const field = mount(EDateTime, { props: { modelValue: '2026-10-17T10:00', year: 'coming' } })
  const shown = () => field.findAll('input').map(({ element }) => element.value)
  await type(field, 'Uhrzeit', '')
  await field.setProps({ modelValue: '' })
  expect(shown()).toEqual(['17.10.2026', ''])
  // A whole value comes back first, so that the next clearing meets no half entry and empties both
  // inputs.
  await field.setProps({ modelValue: '2026-10-17T11:00' })
  await field.setProps({ modelValue: '' })
  expect(shown()).toEqual(['', ''])
})
