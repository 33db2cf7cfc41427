/*
 * Checks the frame around a found value, and the scroll place that follows from it, against fixed
 * numbers.
 */
import { expect, it } from 'vitest'
import { frameAround, scrollPlaceFor } from './geometry'

it.each([
  ['grows by two units', { x: 52, y: 102, w: 46, h: 96 }, { x: 0.25, y: 0.25, w: 0.25, h: 0.25 }],
  ['ends at the edge of the page', { x: 152, y: -9, w: 500, h: 107 }, { x: 0.75, y: 0, w: 0.25, h: 0.25 }],
  ['needs a width', { x: 5, y: 5, w: 0, h: 9 }, null],
  ['needs numbers', { x: NaN, y: 5, w: 9, h: 9 }, null],
  ['needs a place on the page', { x: 300, y: 5, w: 9, h: 9 }, null],
])('a frame %s', (_case, box, frame) => {
  // In the first case the left edge is (52 − 2) / 200 = 0.25 and the right one (52 + 46 + 2) / 200
  // = 0.5, so `w` is 0.25.
  expect(frameAround(box, { w: 200, h: 400 })).toEqual(frame)
})

it('scrolls a frame to the middle, and a page without one just below the top', () => {
  const [page, view] = [
    { x: 12, y: 2000, w: 800, h: 1000 },
    { w: 400, h: 600 },
  ]
  // Left is 12 + 0.625 × 800 − 200 = 312, and top is 2000 + 0.75 × 1000 − 300 = 2450.
  expect(scrollPlaceFor({ x: 0.5, y: 0.5, w: 0.25, h: 0.5 }, page, view)).toEqual({ left: 312, top: 2450 })
  expect(scrollPlaceFor(null, page, view)).toEqual({ left: 0, top: 1992 })
})
