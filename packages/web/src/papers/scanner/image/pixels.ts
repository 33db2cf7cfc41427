export interface Size {
  width: number
  height: number
}

/** One byte a pixel, row by row. The clamped array rounds and limits what is written into it. */
export interface GrayImage extends Size {
  data: Uint8ClampedArray
}

/** Red, green, blue and alpha for every pixel, row by row. */
export interface RgbaImage extends Size {
  data: Uint8ClampedArray<ArrayBuffer>
}

export const blankRgba = ({ width, height }: Size): RgbaImage => ({
  data: new Uint8ClampedArray(width * height * 4),
  width,
  height,
})

export function toGrayscale(rgba: ArrayLike<number>, width: number, height: number): GrayImage {
  const data = new Uint8ClampedArray(width * height)
  for (let pixel = 0, at = 0; pixel < data.length; pixel++, at += 4) {
    data[pixel] = (77 * rgba[at]! + 150 * rgba[at + 1]! + 29 * rgba[at + 2]!) >> 8
  }
  return { data, width, height }
}

/** The weakest of the three colours, which tells white paper from a ground that is as bright, but coloured. */
export function toWhiteness(rgba: ArrayLike<number>, width: number, height: number): GrayImage {
  const data = new Uint8ClampedArray(width * height)
  for (let pixel = 0, at = 0; pixel < data.length; pixel++, at += 4) {
    data[pixel] = Math.min(rgba[at]!, rgba[at + 1]!, rgba[at + 2]!)
  }
  return { data, width, height }
}

/** Averages whole blocks of `scale` × `scale` pixels; what is left over at the right and below is dropped. */
export function downscaleGray(source: GrayImage, targetSide: number): { gray: GrayImage; scale: number } {
  const longer = Math.max(source.width, source.height)
  if (longer <= targetSide) return { gray: source, scale: 1 }

  const scale = Math.ceil(longer / targetSide)
  const width = Math.floor(source.width / scale)
  const height = Math.floor(source.height / scale)
  const data = new Uint8ClampedArray(width * height)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      let sum = 0
      for (let row = 0; row < scale; row++) {
        const start = (y * scale + row) * source.width + x * scale
        for (let column = 0; column < scale; column++) sum += source.data[start + column]!
      }
      data[y * width + x] = sum / (scale * scale)
    }
  }
  return { gray: { data, width, height }, scale }
}

/** Weights 1 2 1 / 2 4 2 / 1 2 1; the border stays as it is. */
export function blurGray({ data: source, width, height }: GrayImage): GrayImage {
  const data = source.slice()
  const rowSum = (at: number) => source[at - 1]! + 2 * source[at]! + source[at + 1]!
  for (let y = 1; y < height - 1; y++) {
    for (let x = 1; x < width - 1; x++) {
      const at = y * width + x
      data[at] = (rowSum(at - width) + 2 * rowSum(at) + rowSum(at + width)) >> 4
    }
  }
  return { data, width, height }
}

/** How many pixels have each of the 256 levels. */
export function histogramOf({ data }: GrayImage): Uint32Array {
  const counts = new Uint32Array(256)
  for (let at = 0; at < data.length; at++) counts[data[at]!]!++
  return counts
}

/** The level that best parts the dark pixels from the bright ones. */
export function otsuThreshold(gray: GrayImage): number {
  const counts = histogramOf(gray)
  const totalSum = counts.reduce((sum, count, level) => sum + count * level, 0)
  let threshold = 127
  let bestVariance = 0
  let darkCount = 0
  let darkSum = 0
  for (const [level, count] of counts.entries()) {
    darkCount += count
    darkSum += count * level
    if (darkCount === 0) continue
    const brightCount = gray.data.length - darkCount
    if (brightCount === 0) break
    const variance = darkCount * brightCount * (darkSum / darkCount - (totalSum - darkSum) / brightCount) ** 2
    if (variance > bestVariance) {
      bestVariance = variance
      threshold = level
    }
  }
  return threshold
}
