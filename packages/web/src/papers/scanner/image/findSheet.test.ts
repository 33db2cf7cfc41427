/*
 * Checks the sheet finder and the picture judgement on drawn pictures whose levels follow from x
 * and y, so the expected corners and values can be worked out by hand. One group runs whole
 * pictures through the search and then tests its helpers for regions, thresholds, reduction and
 * corner order. The other covers quality hints, sharpness and movement.
 */
import { describe, expect, it } from 'vitest'
import { drawPicture } from '@/testing/pictures'
import { analyzeFrame, brightRegions, findDocumentQuad } from './findSheet'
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
/**
 * Pixels that share a side differ by twice the step, so there is detail everywhere while the mean
 * stays at the level.
 */
const checkered =
  (level: number, step: number): LevelAt =>
  (x, y) =>
    level + ((x + y) % 2 ? step : -step)

describe('finding the sheet', () => {
  it('gives the corners of a slanted sheet in shares of the frame', () => {
    const { quad, confidence } = analyzeFrame(
      onDesk((x, y) => y >= 30 && y < 240 && x >= 120 - y / 6 && x < 240 + y / 6),
    )
    // At y = 30 the sheet spans 120 - 5 to 240 + 5, at y = 240 it spans 80 to 280. A precision of
    // -0.8 allows 10^0.8 / 2, about 3.2 pixels.
    const corners = [115, 30, 245, 30, 280, 240, 80, 240].map((pixels) => expect.closeTo(pixels, -0.8))
    expect(quad?.flatMap(({ x, y }) => [x * 360, y * 270])).toEqual(corners)
    expect(confidence).toBeGreaterThan(0.8)
  })

  // The last case is a bright H of 20,794 pixels. The outline through its far corners spans about
  // 93,600, a ratio of 4.5 where 1.4 is the most allowed.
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
    // The light fades by 4 levels a pixel. Midway down the slope, at full size, a drop of 12 over
    // three pixels is cancelled by the 12 lost just before, so no edge step remains.
    const { data } = drawPicture(200, 200, (x, y) => {
      if (x < 6 && y < 6) return 255 // the one hard edge
      return Math.min(220, 350 - 4 * Math.min(80, Math.max(Math.abs(x - 100), Math.abs(y - 100))))
    })
    expect(findDocumentQuad(data, 200, 200).quad).toBeNull()
  })

  it('cuts no sheet off where a shadow begins', () => {
    const lies = (x: number, y: number) => x >= 30 && x < 330 && y >= 20 && y < 250
    // Shade turns the sheet's 230 into about 80, below the lit ground's 90, so no single threshold
    // parts the whole sheet from its ground.
    const { data } = drawPicture(360, 270, (x, y) => (lies(x, y) ? 230 : 90) * (y > 130 ? 0.35 : 1))
    const { quad } = findDocumentQuad(data, 360, 270)
    // Finding nothing is allowed here. A quad that is found must have its bottom left corner near
    // the sheet's end at 250, not at the shadow's start at 131.
    if (quad) expect(quad[3].y).toBeGreaterThan(245)
  })

  it('tells a white sheet from a ground that is as bright, but coloured', () => {
    const picture = onDesk(() => true)
    const lies = (x: number, y: number) => x >= 60 && x < 300 && y >= 40 && y < 230
    for (let at = 0; at < 360 * 270; at++) {
      // By the usual luma weights both colours come to about 220, so brightness alone hardly parts
      // them; the search on whiteness has to.
      const colour = lies(at % 360, Math.floor(at / 360)) ? [220, 220, 220] : [255, 221, 130]
      picture.data.set(colour, at * 4)
    }
    expect(findDocumentQuad(picture.data, 360, 270).quad).toEqual(
      [60, 40, 300, 40, 300, 230, 60, 230].flatMap((x, index, all) =>
        index % 2 ? [] : { x: expect.closeTo(x, -0.8), y: expect.closeTo(all[index + 1]!, -0.8) },
      ),
    )
  })

  it('joins no region across the end of a row', () => {
    // Indices 3 and 4 are neighbours in memory, but one ends the first row and the other begins
    // the second.
    const data = Uint8ClampedArray.from([0, 0, 9, 9, 9, 9, 0, 0])
    const regions = brightRegions({ data, width: 4, height: 2 }, 8, 2)
    expect(regions.map((region) => [...region].sort())).toEqual([
      [2, 3],
      [4, 5],
    ])
  })

  // Side 0 has no pixels at all and must still give a result instead of throwing.
  it.each([0, 1, 2])('copes with a picture of %i pixels a side', (side) => {
    expect(analyzeFrame(drawPicture(side, side, () => 200))).toMatchObject({ quad: null, confidence: 0 })
  })

  it('has a threshold for a frame of one gray, and rounds half levels to the even one', () => {
    expect(otsuThreshold(gray(4, 4, () => 90))).toBe(127)
    // Blocks of 2 × 2 average to 0.5 and 1.5, which become 0 and 2. The fifth column fills no
    // block, so its 255 must not show.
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
  // The reflection reaches 255 from x = 72 on, which clips 28 of 100 columns.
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
    // The writing fills only one sixteenth of the picture, yet the result must equal that patch
    // measured alone, not thinned out by the blank rest.
    const letter = gray(64, 64, (x, y) => (x >= 16 && x < 32 && y >= 48 ? writing(x, y) : 128))
    expect(measureSharpness(letter)).toBe(laplacianVariance(gray(16, 16, writing)))
    const tiny = gray(20, 20, (x, y) => (x < 5 ? writing(x, y) : 128))
    expect(measureSharpness(tiny)).toBe(laplacianVariance(tiny))
  })

  it('measures movement, and sees a turned phone as a wholly new view', () => {
    const thumb = (width: number, height: number, level: number) =>
      motionThumb(drawPicture(width, height, () => level).data, width, height)
    expect(thumbDifference(thumb(360, 270, 100), thumb(360, 270, 107))).toBe(7)
    // Both views have the same level, so only the swapped sides can cause the greatest difference.
    expect(thumbDifference(thumb(360, 270, 100), thumb(270, 360, 100))).toBe(255)
  })
})
