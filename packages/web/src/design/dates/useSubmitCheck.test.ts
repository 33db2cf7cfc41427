/*
 * Submits a form with a date and a time field to see that unreadable text holds it back. The form
 * is attached to the page, because the submit listeners sit on the document and focus works only
 * on attached elements.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import { useToast } from '@/stores/toasts'
import EDatePicker from './EDatePicker.vue'
import ETimePicker from './ETimePicker.vue'

enableAutoUnmount(afterEach)

const due = ref<string | null>('2026-10-17')
const at = ref<string | null>('09:30')
const save = vi.fn()
afterEach(() => {
  due.value = '2026-10-17'
  save.mockClear()
})

const Form = defineComponent({
  components: { EDatePicker, ETimePicker },
  setup: () => ({ due, at, save: () => save(due.value, at.value) }),
  template: `
    <form novalidate @submit.prevent="save">
      <EDatePicker v-model="due" aria-label="Fällig" year="coming" />
      <ETimePicker v-model="at" aria-label="Uhrzeit" />
      <button>Speichern</button>
    </form>`,
})

function openForm() {
  const form = mount(Form, { attachTo: document.body })
  const field = (name: string) => form.get<HTMLInputElement>(`input[aria-label="${name}"]`)
  return { form, field, submit: () => form.trigger('submit') }
}

it('sends a form with what stands in its fields, or not at all', async () => {
  const { field, submit } = openForm()
  await field('Fällig').setValue('31.02.')
  await field('Uhrzeit').setValue('25')
  // Both listeners sit on the document, so stopPropagation keeps the event from the form but not
  // from the second field: the date takes the focus, and the time still marks itself.
  await submit()
  expect(save).not.toHaveBeenCalled()
  expect(document.activeElement).toBe(field('Fällig').element)
  expect(field('Uhrzeit').attributes('aria-invalid')).toBe('true')

  // The year is written, so the result does not depend on the day the test runs.
  await field('Fällig').setValue('28.2.26')
  await field('Uhrzeit').setValue('8')
  await submit()
  expect(save.mock.calls).toEqual([['2026-02-28', '08:00']])
})

it('says what is wrong with a field that can not be seen', async () => {
  const { field, submit } = openForm()
  await field('Fällig').setValue('31.02.')
  // With focus doing nothing, activeElement is not the field, and the reason goes to a toast.
  vi.spyOn(field('Fällig').element, 'focus').mockImplementation(() => {}) // as browsers do when it is hidden
  await submit()
  expect(save).not.toHaveBeenCalled()
  expect(useToast().toasts.at(-1)?.text).toContain('Das Datum verstehe ich nicht')
})
