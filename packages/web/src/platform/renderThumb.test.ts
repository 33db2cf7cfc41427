/*
 * Checks how large a thumbnail gets and which file types count as drawable, without needing a
 * canvas.
 */
import { expect, it } from 'vitest'
import { canThumb } from './renderThumb'
import { thumbSize } from './thumbCanvas'

// The long scan is bound by its height: 320 × 1.6 = 512, so 1000 shrinks by 0.128 to 128.
it.each([
  ['a photo', 4000, 3000, { w: 320, h: 240 }],
  ['a long scan', 1000, 4000, { w: 128, h: 512 }],
  ['a small image', 200, 100, { w: 200, h: 100 }],
  ['a hair line', 5000, 1, { w: 320, h: 1 }],
  ['an unknown size', 0, Number.NaN, { w: 320, h: 452 }],
])('sizes the thumbnail of %s', (_case, width, height, size) => {
  expect(thumbSize(width, height)).toEqual(size)
})

it.each([
  ['application/pdf', true],
  ['Image/JPEG; charset=binary', true],
  ['image/svg+xml', false],
  ['', false],
])('draws "%s": %s', (type, can) => {
  expect(canThumb(type)).toBe(can)
})
