/** In CSS pixels from the pad's top left corner. */
export interface Point {
  x: number
  y: number
}
export type Stroke = Point[]

type Pen = CanvasRenderingContext2D

const INK = '#16181d'
const LINE_WIDTH = 2.4
const SHARPEST_RATIO = 2
/** Closer points are only the trembling of the hand. */
const LEAST_STEP = 0.8

export const isNewPoint = (last: Point, next: Point) =>
  Math.hypot(next.x - last.x, next.y - last.y) >= LEAST_STEP

/** Gives the canvas the pixels of its shown size, and its pen; null while it isn't shown. */
export function preparePen(canvas: HTMLCanvasElement, height: number): Pen | null {
  const width = Math.round(canvas.clientWidth)
  if (width === 0) return null
  const ratio = Math.min(window.devicePixelRatio || 1, SHARPEST_RATIO)
  canvas.width = Math.round(width * ratio)
  canvas.height = Math.round(height * ratio)
  const pen = canvas.getContext('2d')
  if (!pen) return null
  pen.setTransform(ratio, 0, 0, ratio, 0, 0)
  return Object.assign(pen, {
    lineCap: 'round',
    lineJoin: 'round',
    lineWidth: LINE_WIDTH,
    strokeStyle: INK,
    fillStyle: INK,
  })
}

export function drawSegment(pen: Pen, from: Point, to: Point) {
  pen.beginPath()
  pen.moveTo(from.x, from.y)
  pen.lineTo(to.x, to.y)
  pen.stroke()
}

export function redrawStrokes(pen: Pen, strokes: readonly Stroke[]) {
  pen.save()
  pen.resetTransform()
  pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height)
  pen.restore()
  for (const stroke of strokes) drawSmoothly(pen, stroke)
}

/** Curves through the middles between the points; a single point is a dot. */
function drawSmoothly(pen: Pen, [first, ...rest]: Stroke) {
  if (!first) return
  pen.beginPath()
  if (rest.length === 0) {
    pen.arc(first.x, first.y, LINE_WIDTH / 2, 0, 2 * Math.PI)
    return pen.fill()
  }
  pen.moveTo(first.x, first.y)
  for (const [index, { x, y }] of rest.entries()) {
    const next = rest[index + 1]
    if (next) pen.quadraticCurveTo(x, y, (x + next.x) / 2, (y + next.y) / 2)
    else pen.lineTo(x, y)
  }
  pen.stroke()
}

/** A signature is a picture of a drawing, or else a typed name. */
export const isDrawnSignature = (value: string) => value.startsWith('data:')
