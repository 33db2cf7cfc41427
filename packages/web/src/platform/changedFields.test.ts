import { expect, it, vi } from 'vitest'
import { changedFields, sendChanges } from './changedFields'

it('keeps to what was changed, also when it was emptied', () => {
  const opened = {
    id: 'a',
    name: 'Bohrer',
    place: null,
    price: 12,
    tags: ['neu'],
    size: { w: 1, h: 2 },
    day: '2026-03-01',
  }
  const entered = {
    name: 'Bohrer ',
    place: '',
    price: 0,
    tags: ['neu', 'rot'],
    size: { h: 2, w: 1 },
    day: null,
  }
  expect(changedFields(opened, entered)).toEqual({ price: 0, tags: ['neu', 'rot'], day: null })
})

it('sends nothing when nothing was changed', async () => {
  const known = { name: 'Bohrer' }
  const send = vi.fn(() => Promise.resolve({ name: 'Säge' }))
  expect(await sendChanges(known, {}, send)).toBe(known)
  expect(send).not.toHaveBeenCalled()
  expect(await sendChanges(known, { name: 'Säge' }, send)).toEqual({ name: 'Säge' })
})
