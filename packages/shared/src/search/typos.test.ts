import { expect, it } from 'vitest'
import { allowedTypos, boundedEditDistance } from './typos'

it('forgives longer words more', () => {
  expect([4, 5, 8, 9].map(allowedTypos)).toEqual([0, 1, 1, 2])
})

it.each([
  ['mueller', 'muller', 3, 1],
  ['rechnung', 'rechnung', 3, 0],
  ['', 'abc', 3, 3],
  ['kitten', 'sitting', 3, 3],
  ['abcdefgh', 'abcd', 3, 4], // the lengths alone are too far apart
  ['abcd', 'wxyz', 1, 2], // given up on the way
  ['ab', 'ba', 1, 2], // only the last value is too large
])('counts the edits from "%s" to "%s", at most %d', (from, to, bound, distance) => {
  expect(boundedEditDistance(from, to, bound)).toBe(distance)
})
