import { downscaleGray, toGrayscale, type GrayImage } from './pixels'

export type QualityHint = 'dark' | 'bright' | 'glare' | 'blurry'

export interface FrameQuality {
  /** Mean gray level. */
  brightness: number
  sharpness: number
  /** Share of the pixels that are all but white. */
  glare: number
  hints: QualityHint[]
}

export const QUALITY_LIMITS = {
  dark: 55,
  bright: 238,
  blurry: 35,
  glare: 0.12,
  minCoverage: 0.12,
  maxCoverage: 0.985,
  minConfidence: 0.75,
} as const

export const QUALITY_HINT_TEXTS: Record<QualityHint, string> = {
  dark: 'Zu dunkel – mach Licht an oder nimm den Blitz.',
  blurry: 'Unscharf – halt das Handy kurz ruhig.',
  glare: 'Spiegelt – kipp das Blatt ein wenig.',
  bright: 'Zu hell – geh etwas aus der Sonne.',
}

/** Frames are reduced to this side before they are judged or searched. */
export const ANALYSIS_SIDE = 320
const GLARE_LEVEL = 250
const SMALLEST_TILE = 8

/** Of several hints the user is told the first. */
export const firstHintText = ([hint]: readonly QualityHint[]) => (hint ? QUALITY_HINT_TEXTS[hint] : '')

export function assessFrameQuality(frame: GrayImage): FrameQuality {
  const { gray } = downscaleGray(frame, ANALYSIS_SIDE)
  let sum = 0
  let glaring = 0
  for (const level of gray.data) {
    sum += level
    if (level >= GLARE_LEVEL) glaring++
  }
  const count = gray.data.length || 1
  const brightness = sum / count
  const glare = glaring / count
  const sharpness = laplacianVariance(gray)

  const hints: QualityHint[] = []
  const isDark = brightness < QUALITY_LIMITS.dark
  if (isDark) hints.push('dark')
  else if (brightness > QUALITY_LIMITS.bright) hints.push('bright')
  else if (glare > QUALITY_LIMITS.glare) hints.push('glare')
  if (!isDark && sharpness < QUALITY_LIMITS.blurry) hints.push('blurry')
  return { brightness, sharpness, glare, hints }
}

/** High where edges are crisp, near 0 in a blurred image. */
export const laplacianVariance = (gray: GrayImage) => varianceInTile(gray, 0, 0, gray.width, gray.height)

function varianceInTile(gray: GrayImage, left: number, top: number, width: number, height: number): number {
  if (width < 3 || height < 3) return 0
  const { data, width: row } = gray
  let sum = 0
  let squares = 0
  for (let y = top + 1; y < top + height - 1; y++) {
    for (let x = left + 1; x < left + width - 1; x++) {
      const at = y * row + x
      const laplacian = data[at - row]! + data[at + row]! + data[at - 1]! + data[at + 1]! - 4 * data[at]!
      sum += laplacian
      squares += laplacian * laplacian
    }
  }
  const count = (width - 2) * (height - 2)
  return squares / count - (sum / count) ** 2
}

/** The sharpest tile counts: a sharp letter is mostly blank paper, which would thin out a mean. */
export function measureSharpness(photo: GrayImage, maxSide = 1000, tilesPerSide = 4): number {
  const { gray } = downscaleGray(photo, maxSide)
  const width = Math.floor(gray.width / tilesPerSide)
  const height = Math.floor(gray.height / tilesPerSide)
  if (width < SMALLEST_TILE || height < SMALLEST_TILE) return laplacianVariance(gray)

  let sharpest = 0
  for (let row = 0; row < tilesPerSide; row++) {
    for (let column = 0; column < tilesPerSide; column++) {
      sharpest = Math.max(sharpest, varianceInTile(gray, column * width, row * height, width, height))
    }
  }
  return sharpest
}

/** A picture so small that only real movement changes it, not the noise of the sensor. */
export const motionThumb = (rgba: ArrayLike<number>, width: number, height: number, side = 32) =>
  downscaleGray(toGrayscale(rgba, width, height), side).gray

/** From 0 for the same view to 255; thumbnails of different shapes have nothing in common. */
export function thumbDifference(a: GrayImage, b: GrayImage): number {
  if (a.width !== b.width || a.height !== b.height) return 255
  const sum = a.data.reduce((total, level, at) => total + Math.abs(level - b.data[at]!), 0)
  return sum / (a.data.length || 1)
}
