/*
 * Checks the placement arithmetic with plain rectangles, so no DOM layout is involved. The
 * expected numbers rest on the default offset of 6 and padding of 8.
 */
import { expect, it } from 'vitest'
import { placeFloating, type Placement } from './placeFloating'

/**
 * With the padding, panels may occupy 8 to 392 across and 8 to 792 down.
 */
const phone = { top: 0, left: 0, width: 400, height: 800 }
const button = { left: 20, width: 100, height: 30 }
const panel = { width: 200, height: 300 }

// For the first case, the panel starts at 100 + 30 + 6 = 136, which leaves 792 - 136 = 656 below.
// With the anchor at 600 only 156 remain below for a height of 300, so it moves above: 594 - 300 =
// 294.
it.each([
  [
    'below when there is room',
    { ...button, top: 100 },
    panel,
    'bottom-start',
    { top: 136, left: 20, maxHeight: 656, maxWidth: 384, placement: 'bottom-start' },
  ],
  [
    'above when below is too little',
    { ...button, top: 600 },
    panel,
    'bottom-start',
    { top: 294, left: 20, maxHeight: 586, placement: 'top-start' },
  ],
  [
    'away from the right edge',
    { top: 100, left: 350, width: 40, height: 30 },
    panel,
    'bottom-start',
    { left: 192 },
  ],
  ['with the right edges together', { ...button, top: 100, left: 250 }, panel, 'bottom-end', { left: 150 }],
  [
    'on the left when the right is too narrow',
    { ...button, top: 100, left: 290 },
    panel,
    'right-end',
    { left: 84, top: 100, maxHeight: 784, placement: 'left-start' },
  ],
  [
    'on the roomier side when it fits on none',
    { ...button, top: 500 },
    { width: 200, height: 900 },
    'bottom-start',
    { top: 8, maxHeight: 486, placement: 'top-start' },
  ],
  [
    'on the wanted side when both are alike',
    { ...button, top: 385 },
    { width: 200, height: 900 },
    'top-start',
    { top: 8, maxHeight: 371, placement: 'top-start' },
  ],
  [
    'from the left edge when it is wider than the screen',
    { ...button, top: 100 },
    { width: 900, height: 50 },
    'bottom-end',
    { left: 8, maxWidth: 384 },
  ],
] satisfies [string, object, object, Placement, object][])(
  'puts a panel %s',
  (_case, anchor, size, placement, expected) => {
    // Compares only the fields that a case lists.
    expect(placeFloating(anchor, size, phone, placement)).toMatchObject(expected)
  },
)

it('keeps a panel usable where hardly any room is left', () => {
  const view = { ...phone, height: 150 }
  // Both sides offer 46, so the panel stays below with the minimum height of 120; its top moves up
  // from 96 to 142 - 120 = 22 and it covers the anchor.
  expect(placeFloating({ ...button, top: 60 }, panel, view, 'bottom-start')).toMatchObject({
    maxHeight: 120,
    top: 22,
  })
})
