import { blurGray, downscaleGray, otsuThreshold, sobelMagnitude, toGrayscale } from './pixels'
import type { GrayImage, RgbaImage } from './pixels'
import { cornerAt, distance, isConvexQuad, mapQuad, normalizeQuad, quadArea, type Quad } from './quad'
import { ANALYSIS_SIDE, assessFrameQuality, motionThumb, QUALITY_LIMITS, type FrameQuality } from './quality'

export interface QuadResult {
  quad: Quad | null
  /** How clearly the outline follows real edges, 0 to 1. */
  confidence: number
  /** The share of the image that the bright region covers. */
  coverage: number
}

export interface FrameAnalysis {
  /** Normalised. */
  quad: Quad | null
  confidence: number
  quality: FrameQuality
  thumb: GrayImage
}

/** The outline's area against the region's: beyond these the region is not shaped like a sheet. */
const MIN_AREA_RATIO = 0.7
const MAX_AREA_RATIO = 1.4
/** An edge may lie this many pixels beside the outline. */
const EDGE_REACH = 2

/** The pixels of the largest connected region of the mask; of equal ones the first. */
export function largestComponent(mask: ArrayLike<number>, width: number, height: number): Int32Array {
  const size = width * height
  const isTaken = new Uint8Array(size)
  const stack = new Int32Array(size)
  const regions = new Int32Array(size) // all of them, one after another
  let depth = 0
  let filled = 0
  let best = regions.subarray(0, 0)

  function take(at: number) {
    if (!mask[at] || isTaken[at]) return
    isTaken[at] = 1
    stack[depth++] = at
  }

  for (let seed = 0; seed < size && best.length <= size / 2; seed++) {
    const start = filled
    take(seed)
    while (depth > 0) {
      const at = stack[--depth]!
      regions[filled++] = at
      const x = at % width
      if (x > 0) take(at - 1)
      if (x < width - 1) take(at + 1)
      if (at >= width) take(at - width)
      if (at < size - width) take(at + width)
    }
    if (filled - start > best.length) best = regions.subarray(start, filled)
  }
  return best
}

/** The pixels that reach farthest towards the four corners of the image. */
export function extremeCorners(pixels: ArrayLike<number>, width: number): Quad | null {
  if (pixels.length === 0) return null

  function farthest(right: 1 | -1, down: 1 | -1) {
    let corner = { x: 0, y: 0 }
    let bestReach = -Infinity
    for (let index = 0; index < pixels.length; index++) {
      const x = pixels[index]! % width
      const y = Math.floor(pixels[index]! / width)
      const reach = right * x + down * y
      if (reach > bestReach) {
        bestReach = reach
        corner = { x, y }
      }
    }
    return corner
  }
  return [farthest(-1, -1), farthest(1, -1), farthest(1, 1), farthest(-1, 1)]
}

/** The mean strength of the edges under the outline, against the strongest edge of the image. */
export function edgeConfidence(magnitudes: Float32Array, width: number, height: number, quad: Quad): number {
  const strongest = magnitudes.reduce((most, magnitude) => Math.max(most, magnitude), 0)
  if (strongest === 0) return 0

  function strongestAround(centreX: number, centreY: number) {
    let most = 0
    for (let y = Math.max(0, centreY - EDGE_REACH); y <= Math.min(height - 1, centreY + EDGE_REACH); y++) {
      for (let x = Math.max(0, centreX - EDGE_REACH); x <= Math.min(width - 1, centreX + EDGE_REACH); x++) {
        most = Math.max(most, magnitudes[y * width + x]!)
      }
    }
    return most
  }

  let sum = 0
  let samples = 0
  for (const [index, from] of quad.entries()) {
    const to = cornerAt(quad, index + 1)
    const steps = Math.max(2, Math.round(distance(from, to)))
    for (let step = 1; step < steps; step++, samples++) {
      const share = step / steps
      sum += strongestAround(
        Math.round(from.x + (to.x - from.x) * share),
        Math.round(from.y + (to.y - from.y) * share),
      )
    }
  }
  return Math.min(1, sum / samples / strongest)
}

/**
 * Takes the largest bright region for the sheet, so it has to lie on something darker. `scale` leads from the
 * reduced image back to the caller's pixels.
 */
export function detectDocumentQuad(gray: GrayImage, scale = 1): QuadResult {
  const { width, height } = gray
  const blurred = blurGray(gray)
  const threshold = otsuThreshold(blurred)
  const mask = blurred.data.map((level) => (level > threshold ? 1 : 0))
  const region = largestComponent(mask, width, height)
  const coverage = region.length / (width * height || 1)
  const nothing = { quad: null, confidence: 0, coverage }
  if (coverage < QUALITY_LIMITS.minCoverage || coverage > QUALITY_LIMITS.maxCoverage) return nothing

  const corners = extremeCorners(region, width)
  if (!corners || !isConvexQuad(corners)) return nothing
  const areaRatio = quadArea(corners) / region.length
  if (areaRatio < MIN_AREA_RATIO || areaRatio > MAX_AREA_RATIO) return nothing

  const confidence = edgeConfidence(sobelMagnitude(blurred), width, height, corners)
  if (confidence < QUALITY_LIMITS.minConfidence) return { ...nothing, confidence }
  const quad = mapQuad(corners, ({ x, y }) => ({ x: (x + 0.5) * scale, y: (y + 0.5) * scale }))
  return { quad, confidence, coverage }
}

/** The sheet's corners in pixels of the image. */
export function findDocumentQuad(
  rgba: ArrayLike<number>,
  width: number,
  height: number,
  analysisSide = ANALYSIS_SIDE,
): QuadResult {
  const { gray, scale } = downscaleGray(toGrayscale(rgba, width, height), analysisSide)
  return detectDocumentQuad(gray, scale)
}

export function analyzeFrame({ data, width, height }: RgbaImage): FrameAnalysis {
  const { quad, confidence } = findDocumentQuad(data, width, height)
  return {
    quad: quad && normalizeQuad(quad, width, height),
    confidence,
    quality: assessFrameQuality(toGrayscale(data, width, height)),
    thumb: motionThumb(data, width, height),
  }
}
