/*
 * Sends a form with three figure fields twice: first with an unreadable amount, a missing number
 * and a negative one, then with all three corrected. The first attempt must stay at the fields
 * with a message each, the second must reach `save`.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import EFigureInput from './EFigureInput.vue'

enableAutoUnmount(afterEach)

it('holds a form while a figure in it can’t be read or is missing, and says so at the field', async () => {
  const [amount, hours, left] = [ref('zwölf'), ref(''), ref('-2')]
  const save = vi.fn()
  const Form = defineComponent({
    components: { EFigureInput },
    setup: () => ({ amount, hours, left, save }),
    template: `
      <form novalidate @submit.prevent="save">
        <EFigureInput v-model="amount" label="Betrag" />
        <EFigureInput v-model="hours" kind="number" label="Stunden" required />
        <EFigureInput v-model="left" kind="number" label="Resttage" no-minus />
      </form>`,
  })
  const form = mount(Form, { attachTo: document.body })
  await form.trigger('submit')
  expect(form.text()).toContain('„zwölf“ ist kein Betrag.')
  expect(form.text()).toContain('Hier fehlt die Zahl.')
  expect(form.text()).toContain('Hier geht kein Minus.')

  const [amountField, hoursField, leftField] = form.findAll('input')
  // The first of the faulty fields takes the focus, which works only because the form is attached
  // to the document.
  expect(document.activeElement).toBe(amountField!.element)
  // Thousands point, dash and unit may be written along.
  await amountField!.setValue('1.200,- EUR')
  await hoursField!.setValue('8,5 Std.')
  await leftField!.setValue('2')
  // Correcting the fields does not send the form by itself.
  expect(save).not.toHaveBeenCalled()
  await form.trigger('submit')
  expect(save).toHaveBeenCalledOnce()
})
