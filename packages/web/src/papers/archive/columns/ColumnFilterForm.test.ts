/*
 * Types a value into the filter form of a single column, submits it and checks what comes out:
 * either one emitted `filter` with the value in its normalised form, or a message and no event.
 */
import type { FolderFieldType } from '@vandrel/shared'
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { fieldColumn } from '@/stores/folders/folderColumns'
import { folderField } from '@/testing/folders'
import ColumnFilterForm from './ColumnFilterForm.vue'

// The forms are attached to `document.body`, so one left mounted would still be there in the next
// test.
enableAutoUnmount(afterEach)

async function submit(type: FolderFieldType, typed?: string) {
  const form = mount(ColumnFilterForm, {
    props: { col: fieldColumn(folderField('k', { type, options: ['a'] })) },
    attachTo: document.body,
  })
  // Without `typed` the form is submitted untouched: enough for a checkbox column, an error for a
  // select.
  if (typed) await form.get('input[aria-label="Wert für k"]').setValue(typed)
  await form.trigger('submit')
  await flushPromises()
  return form
}

it.each([
  ['money', '1.250,00', { key: 'k', op: 'gte', value: 1250 }],
  ['text', ' Halle ', { key: 'k', op: 'contains', value: 'Halle' }],
  ['date', '16.10.2026', { key: 'k', op: 'gte', value: '2026-10-16' }],
  ['checkbox', undefined, { key: 'k', op: 'notEmpty' }],
] as const)('filters a column of %s', async (type, typed, filter) => {
  // The outer list holds the emitted events and the inner one the arguments, so this also proves
  // that the form emitted exactly once.
  expect((await submit(type, typed)).emitted('filter')).toEqual([[filter]])
})

it.each([
  ['due_date', '2026-12-31'],
  ['valid_until', '2027-12-31'],
])('finds the year of "31.12." in January for %s', async (sourceKey, value) => {
  // On 4 January 2027, "31.12." means the day just past for a due date (2026-12-31), but the
  // coming one for a validity (2027-12-31). Only `Date` is faked, so real timers go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-04T08:00') })
  // Registered before the first assertion, so the real clock returns even when the test fails.
  onTestFinished(() => void vi.useRealTimers())
  const col = { ...fieldColumn(folderField('k', { type: 'date', sourceKey })), label: 'Fällig' }
  const form = mount(ColumnFilterForm, { props: { col }, attachTo: document.body })
  await form.get('input[aria-label="Wert für Fällig"]').setValue('31.12.')
  await form.trigger('submit')
  expect(form.emitted('filter')).toEqual([[{ key: col.sortKey, op: 'gte', value }]])
})

it.each([
  ['money', 'viel', 'Bitte gib eine Zahl ein, z. B. 1.250,00.'],
  ['select', undefined, 'Bitte gib einen Wert ein.'],
] as const)('says what is wrong with a value of %s', async (type, typed, error) => {
  const form = await submit(type, typed)
  expect(form.text()).toContain(error)
  expect(form.emitted('filter')).toBeUndefined()
})
