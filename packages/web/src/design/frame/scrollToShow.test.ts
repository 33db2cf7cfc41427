/*
 * Checks the scroll position for a row that shows 300 of 1000, with 16 to spare.
 */
import { expect, it } from 'vitest'
import { scrollToShow } from './scrollToShow'

it.each([
  ['stays when the item is seen with room', { start: 100, size: 50 }, 40, 40],
  ['goes back to an item on the left', { start: 100, size: 50 }, 90, 84],
  ['goes on to an item on the right', { start: 400, size: 50 }, 40, 166],
  ['stops at the start', { start: 10, size: 50 }, 30, 0],
  ['stops at the end', { start: 950, size: 50 }, 0, 700],
])('%s', (_case, item, from, to) => {
  // The item on the right ends at 450, hence 450 + 16 - 300 = 166; the furthest position is 700.
  expect(scrollToShow(item, { start: from, size: 300, full: 1000 }, 16)).toBe(to)
})
