/*
 * Pins how a list merges its first answer with a record added earlier, while the second answer
 * replaces the whole list.
 */
import { expect, it } from 'vitest'
import { useRecords } from './useRecords'

it('keeps what was added before the list came, and later shows it as it stands at the server', () => {
  const { items, put, take } = useRecords<{ id: string; revokedAt?: string }>()
  put({ id: 'new' })
  take([{ id: 'a' }, { id: 'b' }])
  expect(items.value).toEqual([{ id: 'new' }, { id: 'a' }, { id: 'b' }])

  const now = [{ id: 'new' }, { id: 'a', revokedAt: '2026-12-28' }]
  take(now)
  expect(items.value).toEqual(now)
})
