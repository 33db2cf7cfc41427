export interface ThumbSize {
  w: number
  h: number
}

const MAX_WIDTH = 320
const A4_RATIO = 1.414
const TALLEST_RATIO = 1.6

/** The size of a thumbnail: within a box, in the proportions of the page, never enlarged. */
export function thumbSize(width: number, height: number, maxWidth = MAX_WIDTH): ThumbSize {
  if (!(width > 0 && height > 0)) return { w: maxWidth, h: Math.round(maxWidth * A4_RATIO) }
  const scale = Math.min(1, maxWidth / width, (maxWidth * TALLEST_RATIO) / height)
  return { w: Math.max(1, Math.round(width * scale)), h: Math.max(1, Math.round(height * scale)) }
}

/** A white sheet to draw on; `null` where the platform doesn't draw. */
export function whiteCanvas(w: number, h: number): HTMLCanvasElement | null {
  const canvas = Object.assign(document.createElement('canvas'), { width: w, height: h })
  const context = canvas.getContext('2d')
  if (!context) return null
  context.fillStyle = 'white'
  context.fillRect(0, 0, w, h)
  return canvas
}
