/*
 * Checks that the crop never leaves the picture, whatever view is asked for.
 */
import { expect, it } from 'vitest'
import { clampCropView, cropSourceSquare } from './cropAvatar'

const FRAME = 240

// The wide one has a scale of 240 / 600 = 0.4 and is 480 wide on the screen. So `x` stops at 120,
// and the square starts at 600 - 300 - 300 = 0.
it.each([
  ['a wide picture, pushed far to the right', { w: 1200, h: 600 }, { zoom: 1, x: 9999, y: 50 }, [0, 0, 600]],
  ['a tall one, pushed up', { w: 480, h: 960 }, { zoom: 2, x: 0, y: -9999 }, [120, 720, 240]],
  ['a tiny one', { w: 1, h: 1 }, { zoom: 3, x: 4, y: 0 }, [1 / 3 - 4 / 720, 1 / 3, 1 / 3]],
])('shows nothing beside %s', (_case, size, view, expected) => {
  const { sx, sy, side } = cropSourceSquare(clampCropView(view, size, FRAME), size, FRAME)
  for (const [at, value] of [sx, sy, side].entries()) expect(value).toBeCloseTo(expected[at]!)
})

it('comes back inside when it zooms out', () => {
  const size = { w: 800, h: 600 }
  const zoomedIn = clampCropView({ zoom: 3, x: 300, y: 240 }, size, FRAME)
  // At zoom 1 the picture measures 320 by 240, which leaves 40 to either side and nothing above or
  // below.
  expect(clampCropView({ ...zoomedIn, zoom: 1 }, size, FRAME)).toEqual({ zoom: 1, x: 40, y: 0 })
})
