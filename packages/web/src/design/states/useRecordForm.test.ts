import { expect, it } from 'vitest'
import { shallowRef } from 'vue'
import { useRecordForm } from './useRecordForm'

it('keeps what the user has changed, and shows what others have, when its record loads anew', () => {
  const record = shallowRef<{ name: string; days: number } | null>(null)
  const form = useRecordForm(
    () => record.value,
    (now) => now && { name: now.name, days: String(now.days) },
  )
  expect(form.value).toBeNull()
  record.value = { name: 'Urlaub', days: 28 }
  form.value!.name = 'Erholung'
  record.value = { name: 'Ferien', days: 30 }
  expect(form.value).toEqual({ name: 'Erholung', days: '30' })
})
