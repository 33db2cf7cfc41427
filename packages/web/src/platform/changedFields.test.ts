/*
 * Checks that saving a form sends only real differences, and that an edited list keeps what others
 * changed meanwhile.
 */
import { expect, it, vi } from 'vitest'
import { changedChoice, changedFields, sendChanges } from './changedFields'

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
  // The trailing blank, the empty text in place of null and the other key order count as
  // unchanged; 0 and a cleared day do not.
  expect(changedFields(opened, entered)).toEqual({ price: 0, tags: ['neu', 'rot'], day: null })
})

it('sends nothing when nothing was changed', async () => {
  const known = { name: 'Bohrer' }
  const send = vi.fn(() => Promise.resolve({ name: 'Säge' }))
  expect(await sendChanges(known, {}, send)).toBe(known)
  expect(send).not.toHaveBeenCalled()
  expect(await sendChanges(known, { name: 'Säge' }, send)).toEqual({ name: 'Säge' })
})

it('takes fields that belong together as one', () => {
  const opened = { title: 'Aufmaß', start: '09:00', end: '10:00' }
  const times = ['start', 'end'] as const
  expect(changedFields(opened, { ...opened, end: '11:00' }, times)).toEqual({ start: '09:00', end: '11:00' })
  expect(changedFields(opened, { ...opened, title: 'Montage' }, times)).toEqual({ title: 'Montage' })
})

it('leaves alone who was chosen or taken out by somebody else', () => {
  // Emma was taken out here and Jonas by somebody else, so both stay away; Robin and Leyla were
  // each added on one side.
  expect(changedChoice(['emma', 'jonas'], ['jonas', 'leyla'], ['emma', 'robin'])).toEqual(['robin', 'leyla'])
  const [paint, wood, steel] = ['Lack', 'Holz', 'Stahl'].map((text) => ({ if: { text }, then: { tags: [] } }))
  // The copies show that entries are compared by content. An untouched list takes the entered
  // order; otherwise additions go last.
  expect(changedChoice([{ ...paint }], [wood, paint], [paint, steel])).toEqual([paint, steel, wood])
  expect(changedChoice([{ ...paint }], [wood, paint], [paint])).toEqual([wood, paint])
})
