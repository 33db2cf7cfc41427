/*
 * Covers both halves of a form over a reloading record: edits surviving a reload, and what shows
 * after a save. The record is a shallow ref, so assigning it runs the form's synchronous watcher
 * at once and the next line can already check the result, without a tick.
 */
import { expect, it, vi } from 'vitest'
import { ref, shallowRef } from 'vue'
import { emptyOnceSaved, savedForm, showSaved, useRecordForm } from './useRecordForm'

it('keeps what the user has changed, tells what that replaces, and shows what else is new', () => {
  const noteReplaced = vi.fn(() => () => {})
  const record = shallowRef<{ name: string; days: number; kinds: string[] } | null>(null)
  const form = useRecordForm(
    () => record.value,
    (now) => now && { name: now.name, days: String(now.days), kinds: now.kinds },
    noteReplaced,
  )
  expect(form.value).toBeNull()
  record.value = { name: 'Urlaub', days: 28, kinds: ['kur'] }
  form.value = { ...form.value!, name: 'Erholung', kinds: ['kur', 'umzug'] }
  record.value = { name: 'Ferien', days: 30, kinds: ['kur', 'elternzeit'] }
  // `days` was untouched and follows the record to '30'; `name` was edited and stays. The list is
  // merged: 'umzug', which the user added to ['kur'], is laid over the new ['kur', 'elternzeit'].
  expect(form.value).toEqual({ name: 'Erholung', days: '30', kinds: ['kur', 'elternzeit', 'umzug'] })
  // The first load has no earlier form and notes nothing. `kinds` is missing from the edits
  // because a merged list replaces nothing.
  expect(noteReplaced).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ name: 'Urlaub' }),
    { name: 'Erholung' },
    expect.objectContaining({ name: 'Ferien' }),
  )
})

it('keeps what was typed while the server answered, and else shows what it has stored', () => {
  const sent = { days: '28,0', name: 'Urlaub' }
  // The field still holds '28,0' as sent, so the server's '28' wins; 'Ferien' differs from what
  // was sent and stays.
  expect(savedForm({ days: '28', name: 'Urlaub' }, sent, { ...sent, name: 'Ferien' })).toEqual({
    days: '28',
    name: 'Ferien',
  })
})

it('keeps also what was put back while the server answered', async () => {
  const record = shallowRef({ mode: 'soft', days: '30' })
  const form = useRecordForm(
    () => record.value,
    (stored) => ({ ...stored }),
  )
  const sent = { mode: 'hard', days: '30' }
  // Against the old record 'soft' is no edit, so the watcher alone would show 'hard'. Only the
  // comparison with `sent` reveals it as typed since.
  await showSaved(form, sent, sent, () => (record.value = sent))
  expect(form.value).toEqual({ mode: 'soft', days: '30' })
})

it('empties the fields for the next entry, but leaves what was typed while one was being saved', () => {
  const [name, until] = [ref<string | null>('Jonas'), ref<string | null>('2026-03-31')]
  const empty = emptyOnceSaved(name, until)
  name.value = 'Leyla'
  expect([empty(), name.value, until.value]).toEqual([false, 'Leyla', ''])
})
