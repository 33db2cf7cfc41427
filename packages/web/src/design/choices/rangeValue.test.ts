/*
 * Checks the German text of a value and its share of a scale, even off the scale.
 */
import { expect, it } from 'vitest'
import { rangeShare, rangeValueText } from './rangeValue'

// 0.1 + 0.2 is 0.30000000000000004; the step's single decimal rounds it to 0,3.
it.each([
  [0.35, 0.05, undefined, '0,35'],
  [0.35, 0.05, ' %', '0,35 %'],
  [0.1 + 0.2, 0.1, undefined, '0,3'],
  [12500, 500, ' €', '12.500 €'],
])('writes %d in steps of %d', (value, step, suffix, text) => {
  expect(rangeValueText(value, step, suffix)).toBe(text)
})

it.each([
  [30, 20, 40, 0.5],
  [99, 20, 40, 1],
  [0, 20, 40, 0],
  [10, 10, 10, 0],
])('places %d between %d and %d', (value, min, max, share) => {
  expect(rangeShare(value, min, max)).toBe(share)
})
