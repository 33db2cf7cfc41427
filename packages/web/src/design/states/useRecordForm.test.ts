import { expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { useRecordForm } from './useRecordForm'

it('keeps what the user has changed, tells what that replaces, and shows what else is new', () => {
  const noteReplaced = vi.fn(() => () => {})
  const record = shallowRef<{ name: string; days: number } | null>(null)
  const form = useRecordForm(
    () => record.value,
    (now) => now && { name: now.name, days: String(now.days) },
    noteReplaced,
  )
  expect(form.value).toBeNull()
  record.value = { name: 'Urlaub', days: 28 }
  form.value!.name = 'Erholung'
  record.value = { name: 'Ferien', days: 30 }
  expect(form.value).toEqual({ name: 'Erholung', days: '30' })
  expect(noteReplaced).toHaveBeenCalledExactlyOnceWith(
    { name: 'Urlaub', days: '28' },
    { name: 'Erholung' },
    { name: 'Ferien', days: '30' },
  )
})
