/** No camera takes such a picture: it is a scrolled screenshot, or a drawing on a roll. */
const LONG_RATIO = 3

/**
 * The size whose longer side is `maxSide`, with the same proportions; null when the image already fits. A long picture
 * may have as many pixels as a square of that side: fitted by its length, no word on it could be read.
 */
export function fitInto(width: number, height: number, maxSide: number) {
  const longer = Math.max(width, height)
  const isLong = longer > LONG_RATIO * Math.min(width, height)
  const scale = maxSide / (isLong ? Math.sqrt(width * height) : longer)
  if (scale >= 1) return null
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** Like `fitInto`; an image that already fits keeps its size. */
export const fitWithin = (width: number, height: number, maxSide: number) =>
  fitInto(width, height, maxSide) ?? { width, height }
