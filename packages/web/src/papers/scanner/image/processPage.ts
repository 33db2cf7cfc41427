import { warpPerspective } from './perspective'
import { blankRgba, histogramOf, toGrayscale, type RgbaImage } from './pixels'
import { denormalizeQuad, isFullFrame, type Quad } from './quad'

export interface ProcessOptions {
  /** Normalised, in the unrotated photo; null for the whole picture. */
  quad: Quad | null
  maxSide?: number
  enhance: boolean
  /** Quarter turns, clockwise. */
  rotation?: number
}

/** The darkest 2 % of a page are taken for ink, the brightest 10 % for paper. A short letter has less ink than that. */
const INK_SHARE = 0.02
const PAPER_SHARE = 0.9
/** Stretching fewer levels than these would turn the grain of a blank sheet into dirt. */
const NARROWEST_RANGE = 40

/** Always 0 to 3. */
export const addQuarterTurns = (rotation: number, turns: number) => (((rotation + turns) % 4) + 4) % 4

/** Makes the paper white and the writing darker. */
export function enhanceImage(image: RgbaImage): RgbaImage {
  const { data, width, height } = image
  const counts = histogramOf(toGrayscale(data, width, height))
  function levelOf(share: number) {
    let below = 0
    return counts.findIndex((count) => (below += count) >= width * height * share)
  }
  const paper = levelOf(PAPER_SHARE)
  const low = Math.min(levelOf(INK_SHARE), paper / 2)
  const gain = 255 / Math.max(NARROWEST_RANGE, paper - low)
  const stretched = Uint8ClampedArray.from(counts, (_count, level) => (level - low) * gain)

  const enhanced = blankRgba(image)
  for (let at = 0; at < data.length; at++) {
    const isAlpha = at % 4 === 3
    enhanced.data[at] = isAlpha ? data[at]! : stretched[data[at]!]!
  }
  return enhanced
}

export function rotateQuarterTurns(image: RgbaImage, turns: number): RgbaImage {
  const rotation = addQuarterTurns(0, turns)
  if (rotation === 0) return image

  const { data, width, height } = image
  const turned = blankRgba(rotation === 2 ? image : { width: height, height: width })
  function placeOf(x: number, y: number) {
    if (rotation === 1) return x * height + (height - 1 - y)
    if (rotation === 2) return (height - 1 - y) * width + (width - 1 - x)
    return (width - 1 - x) * height + y
  }
  for (let y = 0, from = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const to = placeOf(x, y) * 4
      for (let channel = 0; channel < 4; channel++) turned.data[to + channel] = data[from++]!
    }
  }
  return turned
}

/** Straightens, enhances and turns, in this order: the corners belong to the unturned photo. */
export function processPage(photo: RgbaImage, { quad, maxSide, enhance, rotation = 0 }: ProcessOptions) {
  let page = photo
  if (quad && !isFullFrame(quad)) {
    page = warpPerspective(photo, denormalizeQuad(quad, photo.width, photo.height), maxSide) ?? photo
  }
  if (enhance) page = enhanceImage(page)
  return rotateQuarterTurns(page, rotation)
}
