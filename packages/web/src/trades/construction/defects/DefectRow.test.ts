/*
 * Mounts one defect that already has a letter and opens that letter by its button. Navigation is
 * replaced by a mock, so the test sees the target without a router.
 */
import type { BauDefect } from '@vandrel/shared/wire/construction'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useToast } from '@/stores/toasts'
import DefectRow from './DefectRow.vue'

/**
 * Vitest moves vi.mock above the imports, so the function that its factory uses has to be created
 * just as early.
 */
const goOn = vi.hoisted(() => vi.fn())
vi.mock('@/router/useGoOn', () => ({ useGoOn: () => goOn }))

it.each([
  [false, []],
  [true, [expect.stringContaining('bis 12.03.2026 weg sein')]],
])(
  'says to look at the term of a letter for an overdue defect (%s) before it goes out again',
  async (overdue, told) => {
    const defect = { status: 'open', dueDate: '2026-03-12', overdue, noticeDocId: 'letter', photoIds: [] }
    const row = mount(DefectRow, {
      props: { caseId: 'site', defect: defect as unknown as BauDefect, canWrite: true, invoices: [] },
      global: { plugins: [iconPlugin], stubs: { RouterLink: true }, directives: { press: {} } },
    })
    await row
      .findAll('button')
      .find((button) => button.text() === 'Mängelrüge öffnen')!
      .trigger('click')
    await flushPromises()
    expect(goOn).toHaveBeenLastCalledWith({ name: 'editor', params: { id: 'letter' } })
    // Only the overdue defect brings a toast, yet the letter is opened in both cases.
    expect(useToast().toasts.map(({ text }) => text)).toEqual(told)
  },
)
