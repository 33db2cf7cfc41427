/*
 * Checks turning, straightening and enhancing singly on small drawn pictures, then together
 * through processPage. The pictures come from formulas, so the expected levels can be worked out
 * by hand. One channel per pixel is compared, which is enough for grays.
 */
import { expect, it } from 'vitest'
import { drawPicture } from '@/testing/pictures'
import { warpPerspective, warpSize } from './perspective'
import type { RgbaImage } from './pixels'
import { enhanceImage, processPage, rotateQuarterTurns } from './processPage'
import { denormalizeQuad, FULL_FRAME_QUAD, mapQuad, type Quad } from './quad'

const levels = ({ data }: RgbaImage) => [...data].filter((_value, at) => at % 4 === 0)
const quadOf = (...xy: number[]): Quad =>
  mapQuad(FULL_FRAME_QUAD, (_corner, index) => ({ x: xy[2 * index]!, y: xy[2 * index + 1]! }))

// Columns are turns, new width and levels. The rows 1 2 3 / 4 5 6 turned once clockwise read 4 1 /
// 5 2 / 6 3; -1 counts as 3, and 4 as none.
it.each([
  [1, 2, [4, 1, 5, 2, 6, 3]],
  [2, 3, [6, 5, 4, 3, 2, 1]],
  [-1, 2, [3, 6, 2, 5, 1, 4]],
  [4, 3, [1, 2, 3, 4, 5, 6]],
])('turns a picture by %i quarters', (turns, width, expected) => {
  const turned = rotateQuarterTurns(
    drawPicture(3, 2, (x, y) => 1 + x + 3 * y),
    turns,
  )
  expect([turned.width, levels(turned)]).toEqual([width, expected])
})

it('pulls the corners of a slanted sheet into the corners of the page', () => {
  const photo = drawPicture(100, 100, (x, y) => x + y)
  const page = warpPerspective(photo, quadOf(30, 10, 70, 10, 90, 80, 10, 80))!
  const all = levels(page)
  expect([page.width, page.height]).toEqual([80, 73])
  // With x + y as level, the corner (30, 10) must read 40 and (90, 80) must read 170.
  expect([all[0], all[79], all.at(-1), all.at(-80)]).toEqual([40, 80, 170, 90])
})

it('repeats the edge for one pixel beyond the photo, and is white after that', () => {
  const page = warpPerspective(
    drawPicture(4, 4, () => 10),
    quadOf(-1.5, 0, 2.5, 0, 2.5, 3, -1.5, 3),
  )!
  expect(levels(page).slice(0, 4)).toEqual([255, 10, 10, 10])
})

it('limits the longer side of a page', () => {
  expect(warpSize(denormalizeQuad(FULL_FRAME_QUAD, 3000, 1500))).toEqual({ width: 2400, height: 1200 })
})

// The second quad drifts by 0.004, under the tolerance of 0.005; the third falls back to the photo
// because it can't be warped.
it.each([
  ['no corners', null],
  ['corners that are all but the whole picture', quadOf(0.004, 0.004, 0.996, 0, 1, 1, 0, 1)],
  ['corners on one spot', quadOf(0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.5)],
])('leaves a photo with %s as it is', (_case, quad) => {
  const photo = drawPicture(20, 20, (x) => x)
  expect(processPage(photo, { quad, enhance: false })).toBe(photo)
})

// In the second row low is 50 / 2 = 25 and the gain 255 / 40, so 30 becomes 32.
it.each([
  ['from ink to paper', [60, 120, 180], [0, 128, 255]],
  ['never over fewer than 40 levels', [30, 34, 50], [32, 57, 159]],
  ['of a sheet with hardly any ink so that it stays light', [224, 232, 240], [221, 238, 255]],
])('stretches the levels %s', (_case, before, after) => {
  expect(levels(enhanceImage(drawPicture(3, 1, (x) => before[x]!)))).toEqual(after)
})

// Enhancing before the cut would count the black right side as ink, and 60 would end near 96
// instead of 0.
it('cuts first, then enhances what is left, and turns last', () => {
  const photo = drawPicture(40, 20, (x, y) => (x > 20 ? 0 : y < 10 ? 60 : 160))
  const page = processPage(photo, { quad: quadOf(0, 0, 0.25, 0, 0.25, 1, 0, 1), enhance: true, rotation: 1 })
  expect([page.width, page.height, levels(page)[0], levels(page)[19]]).toEqual([20, 10, 255, 0])
})
