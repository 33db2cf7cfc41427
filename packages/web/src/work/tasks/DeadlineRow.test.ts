/*
 * Checks two things that a deadline's row shows: the person responsible, after a choice in the
 * picker and after the deadline is loaded anew, and the client's name beside the paper.
 */
import { mount, RouterLinkStub } from '@vue/test-utils'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useAuthStore } from '@/stores/auth'
import DeadlineRow from './DeadlineRow.vue'

// Stands in for the lazily loaded sheet, so that the test can find it by name and emit a choice
// itself.
vi.mock('@/design/sheets/lazySheet', () => ({
  lazySheet: () => ({ name: 'Picker', emits: ['changed'], template: '<i />' }),
}))

it('names nobody any more once the deadline, loaded anew, is nobody’s as it was before the choice', async () => {
  const pinia = createPinia()
  vi.spyOn(useAuthStore(pinia), 'canWrite', 'get').mockReturnValue(true)
  const deadline = { id: 'd', title: 'Einspruch', dueDate: '2099-01-25', status: 'open', owner: null }
  const props = { deadline: deadline as Deadline }
  const row = mount(DeadlineRow, { props, global: { plugins: [iconPlugin, pinia] } })
  // Looked up anew each time; the pattern fits both "Zuständig: Petra" and "Zuständige Person
  // wählen".
  const button = () => row.findAll('button').find((one) => /Zuständig/.test(one.html()))!
  await button().trigger('click')
  row
    .findComponent({ name: 'Picker' })
    .vm.$emit('changed', { ...deadline, owner: { id: 'p', name: 'Petra' } })
  await row.vm.$nextTick()
  expect(button().html()).toContain('Zuständig: Petra')
  // The copy has the same content as the first deadline, with owner null in both. Only the new
  // object shows that it was loaded again, and the row must then forget Petra.
  await row.setProps({ deadline: { ...deadline } as Deadline })
  expect(button().html()).toContain('Zuständige Person wählen')
})

it('names the client beside the paper, which has the same title in other files', () => {
  const document = { id: 'p', title: 'Finanzamt Heilbronn Bescheid' }
  const deadline = { id: 'd', title: 'Einspruch', dueDate: '2099-01-25', status: 'open', document }
  const props = { deadline: { ...deadline, caseName: 'Anna Müller' } as Deadline }
  // No router is installed here, so the link is stubbed.
  const stubs = { RouterLink: RouterLinkStub }
  const row = mount(DeadlineRow, { props, global: { plugins: [iconPlugin, createPinia()], stubs } })
  expect(row.text()).toContain('Anna Müller · Finanzamt Heilbronn Bescheid')
})
