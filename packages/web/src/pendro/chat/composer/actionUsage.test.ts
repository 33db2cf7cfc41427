/*
 * Checks that stored counts are cleaned when read, and that ranking by them is stable.
 */
import { expect, it } from 'vitest'
import { parseActionUsage, rankByUsage } from './actionUsage'

it.each([
  [[3], {}],
  [{ a: -1, b: '3', c: 2.7 }, { c: 2 }],
])('reads %j', (stored, counts) => {
  expect(parseActionUsage(stored)).toEqual(counts)
})

it('puts the most used first and leaves equals in their order', () => {
  // Every plain object inherits a `constructor`, so this id shows that only own entries are
  // counted.
  const actions = ['constructor', 'a', 'b', 'c'].map((id) => ({ id }))
  expect(rankByUsage(actions, { a: 2, b: 5, c: 2 }).map(({ id }) => id)).toEqual([
    'b',
    'a',
    'c',
    'constructor',
  ])
})
