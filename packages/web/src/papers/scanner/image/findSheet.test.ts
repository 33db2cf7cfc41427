import { describe, expect, it } from 'vitest'
import { drawPicture } from '@/testing/pictures'
import { analyzeFrame, findDocumentQuad, largestComponent } from './findSheet'
import { downscaleGray, otsuThreshold, toGrayscale } from './pixels'
import { orderCorners } from './quad'
import {
  assessFrameQuality,
  laplacianVariance,
  measureSharpness,
  motionThumb,
  thumbDifference,
} from './quality'

type LevelAt = (x: number, y: number) => number

const gray = (width: number, height: number, levelAt: LevelAt) =>
  toGrayscale(drawPicture(width, height, levelAt).data, width, height)
const onDesk = (isSheet: (x: number, y: number) => boolean) =>
  drawPicture(360, 270, (x, y) => (isSheet(x, y) ? 230 : 50))
const checkered =
  (level: number, step: number): LevelAt =>
  (x, y) =>
    level + ((x + y) % 2 ? step : -step)

describe('finding the sheet', () => {
  it('gives the corners of a slanted sheet in shares of the frame', () => {
    const { quad, confidence } = analyzeFrame(
      onDesk((x, y) => y >= 30 && y < 240 && x >= 120 - y / 6 && x < 240 + y / 6),
    )
    const corners = [115, 30, 245, 30, 280, 240, 80, 240].map((pixels) => expect.closeTo(pixels, -0.8))
    expect(quad?.flatMap(({ x, y }) => [x * 360, y * 270])).toEqual(corners)
    expect(confidence).toBeGreaterThan(0.8)
  })

  it.each<[string, (x: number, y: number) => boolean]>([
    ['an empty desk', () => false],
    ['a sheet that fills the frame', (x, y) => x > 10 || y > 10],
    ['a small card', (x, y) => x > 100 && x < 200 && y > 100 && y < 170],
    [
      'a frame with nothing in it',
      (x, y) => [20, 340].some((at) => Math.abs(x - at) < 15) || Math.abs(y - 135) < 9,
    ],
  ])('finds none in %s', (_case, isSheet) => {
    const { data, width, height } = onDesk(isSheet)
    expect(findDocumentQuad(data, width, height)).toMatchObject({ quad: null, confidence: 0 })
  })

  it('takes a patch of light with soft edges for no sheet', () => {
    const { data } = drawPicture(200, 200, (x, y) => {
      if (x < 6 && y < 6) return 255 // the one hard edge
      return Math.min(220, 350 - 4 * Math.min(80, Math.max(Math.abs(x - 100), Math.abs(y - 100))))
    })
    const { quad, confidence } = findDocumentQuad(data, 200, 200)
    expect(quad).toBeNull()
    expect(confidence).toBeGreaterThan(0)
  })

  it('keeps the first of equal regions, and joins none across the end of a row', () => {
    expect([...largestComponent([0, 0, 1, 1, 1, 1, 0, 0], 4, 2)]).toEqual([2, 3])
  })

  it.each([0, 1, 2])('copes with a picture of %i pixels a side', (side) => {
    expect(analyzeFrame(drawPicture(side, side, () => 200))).toMatchObject({ quad: null, confidence: 0 })
  })

  it('has a threshold for a frame of one gray, and rounds half levels to the even one', () => {
    expect(otsuThreshold(gray(4, 4, () => 90))).toBe(127)
    const { gray: reduced, scale } = downscaleGray(
      gray(5, 2, (x) => [0, 1, 1, 2, 255][x]!),
      3,
    )
    expect([scale, ...reduced.data]).toEqual([2, 0, 2])
  })

  it('sorts corners clockwise from the top left', () => {
    const [topLeft, topRight, bottomRight, bottomLeft] = [
      { x: 10, y: 10 },
      { x: 90, y: 10 },
      { x: 90, y: 90 },
      { x: 10, y: 90 },
    ] as const
    expect(orderCorners([topRight, bottomLeft, topLeft, bottomRight])).toEqual([
      topLeft,
      topRight,
      bottomRight,
      bottomLeft,
    ])
  })
})

describe('judging a picture', () => {
  it.each<[string, LevelAt, string[]]>([
    ['a good one', checkered(128, 20), []],
    ['a dark one, which is never called blurred', () => 54, ['dark']],
    ['a bright one', checkered(245, 8), ['bright']],
    ['a soft reflection', (x) => Math.min(255, 40 + 3 * x), ['glare', 'blurry']],
  ])('hints at %s', (_case, levelAt, hints) => {
    expect(assessFrameQuality(gray(100, 100, levelAt)).hints).toEqual(hints)
  })

  it('calls a photo as sharp as its sharpest part', () => {
    const writing = checkered(128, 20)
    const letter = gray(64, 64, (x, y) => (x >= 16 && x < 32 && y >= 48 ? writing(x, y) : 128))
    expect(measureSharpness(letter)).toBe(laplacianVariance(gray(16, 16, writing)))
    const tiny = gray(20, 20, (x, y) => (x < 5 ? writing(x, y) : 128))
    expect(measureSharpness(tiny)).toBe(laplacianVariance(tiny))
  })

  it('measures movement, and sees a turned phone as a wholly new view', () => {
    const thumb = (width: number, height: number, level: number) =>
      motionThumb(drawPicture(width, height, () => level).data, width, height)
    expect(thumbDifference(thumb(360, 270, 100), thumb(360, 270, 107))).toBe(7)
    expect(thumbDifference(thumb(360, 270, 100), thumb(270, 360, 100))).toBe(255)
  })
})
