/*
 * Checks where the toolbar stands in a window of 400 by 600.
 */
import { expect, it } from 'vitest'
import { placeToolbar } from './selection'

// In the first case left is (100 + 300 - 200) / 2 = 100, and top is 120 + 8 = 128.
it.each([
  ['below', { top: 100, bottom: 120, left: 100, right: 300 }, { left: 100, top: 128 }],
  ['above, held inside the left edge', { top: 540, bottom: 560, left: 0, right: 20 }, { left: 8, top: 492 }],
  [
    'at the lower edge, held inside the right',
    { top: 10, bottom: 900, left: 380, right: 400 },
    { left: 192, top: 552 },
  ],
])('stands %s', (_case, marked, place) => {
  expect(placeToolbar(marked, { width: 200, height: 40 }, { width: 400, height: 600 }, 8)).toEqual(place)
})
