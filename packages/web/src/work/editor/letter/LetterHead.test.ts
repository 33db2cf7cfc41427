/*
 * Types days into the letter head of an invoice and checks what ends up in the document's meta.
 * The head writes into the reactive object it is given, so the tests read results from there and
 * not from events. Most cases are about the due day: when it follows the invoice day, when it
 * stays, and which year it gets if none was typed.
 */
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it } from 'vitest'
import { reactive } from 'vue'
import LetterHead from './LetterHead.vue'

enableAutoUnmount(afterEach)

/**
 * Each call mounts a further head on the same meta, and earlier ones stay mounted until the test
 * ends.
 */
async function enterDay(meta: EditorDocMeta, label: string, text: string) {
  const head = mount(LetterHead, {
    props: { kind: 'invoice', title: 'Rechnung', meta, editable: true },
    global: { stubs: { RouterLink: true } },
  })
  const day = head.get(`[aria-label="${label}"]`)
  await day.setValue(text)
  // The tests enter a day as a user would, by typing and then leaving the field.
  await day.trigger('blur')
}

// 24 December is 14 + 10 days, so it moves to 2 + 10 January. Without a term, 28 December is 14
// days on and becomes 16 January. 31 January doesn't match the term of 10 days, so it counts as
// agreed and stays.
it.each([
  ['moves a due day that comes from the term', 10, '2026-12-24', '2027-01-12'],
  ['moves the one that every new invoice has', undefined, '2026-12-28', '2027-01-16'],
  ['leaves one that was agreed', 10, '2027-01-31', '2027-01-31'],
])('%s with the day of the invoice', async (_case, paymentDays, dueDate, expected) => {
  const meta: EditorDocMeta = reactive({ date: '2026-12-14', paymentDays, dueDate })
  await enterDay(meta, 'Datum des Schreibens', '2.1.2027')
  expect(meta).toMatchObject({ date: '2027-01-02', dueDate: expected })
})

it('takes a due day without a year for the next one after the invoice, however late that is written', async () => {
  const meta: EditorDocMeta = reactive({ date: '2025-12-14' })
  await enterDay(meta, 'Fällig am', '28.12.')
  expect(meta.dueDate).toBe('2025-12-28')
})

// At first the next 31 December after the invoice lies in 2027. Moving the invoice back to 17
// December 2026 has to bring the due day back to 2026 as well.
it('takes it for that one also when the invoice gets its own day only then', async () => {
  const meta: EditorDocMeta = reactive({ date: '2027-01-02', dueDate: '2027-01-16' })
  await enterDay(meta, 'Fällig am', '31.12.')
  await enterDay(meta, 'Datum des Schreibens', '17.12.2026')
  expect(meta).toMatchObject({ date: '2026-12-17', dueDate: '2026-12-31' })
})

it('shows the due day that is printed, also where it follows from a term, which another day ends', async () => {
  const meta: EditorDocMeta = reactive({ date: '2027-01-01', paymentDays: 30, dueDate: '' })
  const head = mount(LetterHead, {
    props: { kind: 'invoice', title: 'Rechnung', meta },
    global: { stubs: { RouterLink: true } },
  })
  // 30 days after 1 January is 31 January. This head isn't editable and shows plain text; it picks
  // up the change that the second head makes through the shared meta.
  expect(head.text()).toContain('Fällig am31.01.2027')
  await enterDay(meta, 'Fällig am', '')
  expect(head.text()).toContain('Fällig am—')
})
