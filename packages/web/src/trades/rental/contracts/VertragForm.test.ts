import type { RentalContract } from '@vandrel/shared/wire/rental'
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { iconPlugin } from '@/design/icons/iconPlugin'
import VertragForm from './VertragForm.vue'

it.each([
  ['of who has just moved out', '2022-04-01', '31.12.2026'],
  ['of who has just moved in', '2027-01-01', '31.12.2027'],
])('takes "31.12." in January for the end of a tenancy %s', async (_, beginn, end) => {
  vi.useFakeTimers({ now: new Date(2027, 0, 4), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  setActivePinia(createPinia())
  const router = createRouter({ history: createMemoryHistory(), routes: [] })
  const form = mount(VertragForm, {
    props: { vertrag: { id: 'flat', beginn } as RentalContract },
    global: { plugins: [router, iconPlugin] },
  })
  const field = form
    .findAll('.e-date')
    .find((one) => one.text().startsWith('Mietende'))!
    .get('input')
  await field.setValue('31.12.')
  await field.trigger('blur')
  expect(field.element.value).toBe(end)
})
