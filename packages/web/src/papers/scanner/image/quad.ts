export interface Point {
  x: number
  y: number
}

/**
 * Top left, top right, bottom right, bottom left: in pixels of an image or, normalised, in shares of its width and
 * height.
 */
export type Quad = readonly [Point, Point, Point, Point]

export const FULL_FRAME_QUAD: Quad = [
  { x: 0, y: 0 },
  { x: 1, y: 0 },
  { x: 1, y: 1 },
  { x: 0, y: 1 },
]

const FULL_FRAME_TOLERANCE = 0.005

export const clampShare = (value: number) => Math.min(1, Math.max(0, value))

export const distance = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y)

export const mapQuad = (quad: Quad, change: (corner: Point, index: number) => Point): Quad => [
  change(quad[0], 0),
  change(quad[1], 1),
  change(quad[2], 2),
  change(quad[3], 3),
]

/** Counts on round the quad: after the last corner comes the first. */
export const cornerAt = <Corner>(corners: readonly Corner[], index: number) => corners[index % 4]!

export const normalizeQuad = (quad: Quad, width: number, height: number) =>
  mapQuad(quad, ({ x, y }) => ({ x: clampShare(x / width), y: clampShare(y / height) }))

export const denormalizeQuad = (quad: Quad, width: number, height: number) =>
  mapQuad(quad, ({ x, y }) => ({ x: x * width, y: y * height }))

export const centreOf = (points: readonly Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
})

export function quadArea(quad: Quad): number {
  const shoelace = quad.reduce((sum, { x, y }, index) => {
    const next = cornerAt(quad, index + 1)
    return sum + x * next.y - next.x * y
  }, 0)
  return Math.abs(shoelace) / 2
}

export function isConvexQuad(quad: Quad): boolean {
  const turns = quad.map((a, index) => {
    const b = cornerAt(quad, index + 1)
    const c = cornerAt(quad, index + 2)
    return (b.x - a.x) * (c.y - b.y) - (b.y - a.y) * (c.x - b.x)
  })
  return turns.every((turn) => turn >= 1e-9) || turns.every((turn) => turn <= -1e-9)
}

/** Sorts four points clockwise, beginning at the top left. */
export function orderCorners(points: readonly Point[]): Quad {
  const centre = centreOf(points)
  const angle = ({ x, y }: Point) => Math.atan2(y - centre.y, x - centre.x)
  const clockwise = points.slice(0, 4).sort((a, b) => angle(a) - angle(b))
  const reach = clockwise.map(({ x, y }) => x + y)
  const first = reach.indexOf(Math.min(...reach))
  return mapQuad(FULL_FRAME_QUAD, (_corner, index) => cornerAt(clockwise, first + index))
}

/** The farthest that any corner has moved, sideways or up and down. */
export const quadDrift = (before: Quad, after: Quad) =>
  Math.max(
    ...before.flatMap(({ x, y }, index) => [Math.abs(x - after[index]!.x), Math.abs(y - after[index]!.y)]),
  )

export const isFullFrame = (quad: Quad | null | undefined) =>
  !quad || quadDrift(quad, FULL_FRAME_QUAD) < FULL_FRAME_TOLERANCE
