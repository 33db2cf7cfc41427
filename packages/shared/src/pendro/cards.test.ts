/*
 * Checks that made cards have distinct ids and that only an object with a text id and a known kind
 * passes as a card.
 */
import { expect, it } from 'vitest'
import { isCard, makeCard } from './cards'

it('gives every card an id of its own and the fields of its kind', () => {
  // Many of the 50 can share a millisecond, so the counter has to tell them apart.
  const cards = Array.from({ length: 50 }, () => makeCard('documents', { documentIds: ['a'] }))
  expect(new Set(cards.map((card) => card.id)).size).toBe(50)
  expect(cards[0]).toEqual({
    id: expect.stringMatching(/^c[0-9a-z]+$/),
    kind: 'documents',
    documentIds: ['a'],
  })
  expect(makeCard('notice', { id: 'mine' }).id).toBe('mine')
})

it.each([
  [{ id: 'x', kind: 'custom', more: 1 }, true],
  [{ id: 'x', kind: 'calendar' }, false],
  [{ id: 7, kind: 'custom' }, false],
  [{ kind: 'custom' }, false],
  [[], false],
  [null, false],
])('isCard(%j) is %s', (value, expected) => {
  expect(isCard(value)).toBe(expected)
})
