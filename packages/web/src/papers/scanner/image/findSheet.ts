import { blurGray, downscaleGray, histogramOf, otsuThreshold, toGrayscale, toWhiteness } from './pixels'
import type { GrayImage, RgbaImage, Size } from './pixels'
import {
  centreOf,
  cornerAt,
  distance,
  FULL_FRAME_QUAD,
  isConvexQuad,
  mapQuad,
  normalizeQuad,
  orderCorners,
  quadArea,
  type Point,
  type Quad,
} from './quad'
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
/** Levels of brightness, beside the best one, at which a sheet is looked for. */
const THRESHOLDS = 8
/** The sheet may run out of the picture on so many sides; each makes a whole outline more likely than this one. */
const MAX_CUT_SIDES = 2
const CUT_PENALTY = 0.7
/** How much darker the ground beside a sheet is, in gray levels. */
const EDGE_STEP = 9
const SAMPLES_PER_SIDE = 32

// In shares of the image's longer side.
const BORDER = 0.012
const EDGE_REACH = 0.03
const REACH_FROM_BORDER = 0.08

// In pixels of the reduced image.
const STRAIGHT_WITHIN = 1.5
const BESIDE_EDGE = 1.5
const BEHIND_PRINTED_LINE = 3

interface Side {
  from: Point
  to: Point
  /** The share of its length on which there is an edge, 0 to 1. */
  support: number
  /** The picture ends there, not the sheet. */
  isCut: boolean
}

interface Edge {
  /** How far along the side it lies. */
  share: number
  /** How many pixels outside of the side. */
  offset: number
}

interface Outline extends Omit<QuadResult, 'quad'> {
  quad: Quad
  score: number
}

/** The connected regions above a level of brightness that have at least `minSize` pixels. */
export function brightRegions(
  { data, width, height }: GrayImage,
  threshold: number,
  minSize: number,
): Int32Array[] {
  const size = width * height
  const isTaken = new Uint8Array(size)
  const stack = new Int32Array(size)
  const pixels = new Int32Array(size) // those of all regions, one after another
  const regions: Int32Array[] = []
  let depth = 0
  let filled = 0

  function take(at: number) {
    if (isTaken[at] || data[at]! <= threshold) return
    isTaken[at] = 1
    stack[depth++] = at
  }

  for (let seed = 0; seed < size; seed++) {
    const start = filled
    take(seed)
    while (depth > 0) {
      const at = stack[--depth]!
      pixels[filled++] = at
      const x = at % width
      if (x > 0) take(at - 1)
      if (x < width - 1) take(at + 1)
      if (at >= width) take(at - width)
      if (at < size - width) take(at + width)
    }
    if (filled > start && filled - start >= minSize) regions.push(pixels.subarray(start, filled))
  }
  return regions
}

/** The first and the last pixel of a region in each row: its corners are among them. */
function rimOf(region: ArrayLike<number>, { width, height }: Size): Point[] {
  const first = new Int32Array(height).fill(width)
  const last = new Int32Array(height)
  for (let index = 0; index < region.length; index++) {
    const x = region[index]! % width
    const y = (region[index]! - x) / width
    first[y] = Math.min(first[y]!, x)
    last[y] = Math.max(last[y]!, x)
  }
  return [...first].flatMap((x, y) =>
    x < width
      ? [
          { x, y },
          { x: last[y]!, y },
        ]
      : [],
  )
}

/** The two pixels that lie farthest apart, and on each side of the line between them the farthest from it. */
function cornersOf(region: ArrayLike<number>, size: Size): Quad {
  const rim = rimOf(region, size)
  const farthest = (reachOf: (point: Point) => number) =>
    rim.reduce((best, point) => (reachOf(point) > reachOf(best) ? point : best))
  const centre = centreOf(rim)
  const from = farthest((point) => distance(point, centre))
  const to = farthest((point) => distance(point, from))
  const besideLine = ({ x, y }: Point) => (to.x - from.x) * (y - from.y) - (to.y - from.y) * (x - from.x)
  return orderCorners([from, to, farthest(besideLine), farthest((point) => -besideLine(point))])
}

const pointOn = (from: Point, to: Point, share: number): Point => ({
  x: from.x + (to.x - from.x) * share,
  y: from.y + (to.y - from.y) * share,
})

/** One pixel long. Corners run clockwise, so it points away from the sheet. */
function outwards(from: Point, to: Point): Point {
  const length = distance(from, to) || 1
  return { x: (to.y - from.y) / length, y: (from.x - to.x) / length }
}

/** Where the brightness drops most on the way out, at each of the samples along a line. */
function edgesBeside({ data, width, height }: GrayImage, from: Point, to: Point, reach: number): Edge[] {
  const out = outwards(from, to)
  const edges: Edge[] = []
  for (let sample = 0; sample < SAMPLES_PER_SIDE; sample++) {
    const share = (sample + 0.5) / SAMPLES_PER_SIDE
    const { x, y } = pointOn(from, to, share)
    /** Outside of the image NaN, which no edge is found with. */
    const levelAt = (offset: number) => {
      const column = Math.round(x + out.x * offset)
      const row = Math.round(y + out.y * offset)
      return column < 0 || row < 0 || column >= width || row >= height ? NaN : data[row * width + column]!
    }
    let steepest = EDGE_STEP
    let edge: number | null = null
    for (let offset = -reach; offset <= reach; offset += 0.5) {
      const ground = Math.max(levelAt(offset + BESIDE_EDGE), levelAt(offset + BEHIND_PRINTED_LINE) || 0)
      const paper = levelAt(offset - BESIDE_EDGE)
      // Light fades slowly: what it loses before the edge doesn't count for it.
      const fading = Math.max(0, levelAt(offset - 3 * BESIDE_EDGE) - paper)
      const step = paper - ground - fading
      if (step > steepest) {
        steepest = step
        edge = offset
      }
    }
    if (edge !== null) edges.push({ share, offset: edge })
  }
  return edges
}

/** The edges that lie on one straight line, the most that do. */
function straightEdges(edges: readonly Edge[]): Edge[] {
  let most = { start: 0, slope: 0, count: 0 }
  const isOn = ({ share, offset }: Edge, start: number, slope: number) =>
    Math.abs(start + slope * share - offset) <= STRAIGHT_WITHIN
  for (const [index, one] of edges.entries()) {
    for (const other of edges.slice(index + SAMPLES_PER_SIDE / 4)) {
      const slope = (other.offset - one.offset) / (other.share - one.share)
      const start = one.offset - slope * one.share
      let count = 0
      for (const edge of edges) if (isOn(edge, start, slope)) count++
      if (count > most.count) most = { start, slope, count }
    }
  }
  return edges.filter((edge) => most.count > 0 && isOn(edge, most.start, most.slope))
}

/** The line that fits the edges best, by its offsets at both ends of the side. */
function lineThrough(edges: readonly Edge[]) {
  const mean = (valueOf: (edge: Edge) => number) =>
    edges.reduce((sum, edge) => sum + valueOf(edge), 0) / edges.length
  const [share, offset] = [mean((edge) => edge.share), mean((edge) => edge.offset)]
  const spread = mean((edge) => (edge.share - share) ** 2)
  const slope = mean((edge) => (edge.share - share) * (edge.offset - offset)) / (spread || 1)
  return { start: offset - slope * share, end: offset + slope * (1 - share) }
}

/** Moves a side onto the straight edge beside it. */
function fitSide(gray: GrayImage, from: Point, to: Point): Side {
  const { width, height } = gray
  const longer = Math.max(width, height)
  const gaps = [from, to].map(({ x, y }) => [x, y, width - 1 - x, height - 1 - y])
  const isOnBorder = gaps[0]!.some((gap, border) => Math.max(gap, gaps[1]![border]!) <= BORDER * longer)

  const reach = Math.ceil((isOnBorder ? REACH_FROM_BORDER : EDGE_REACH) * longer)
  const edges = straightEdges(edgesBeside(gray, from, to, reach))
  const support = edges.length / SAMPLES_PER_SIDE
  if (isOnBorder && support < QUALITY_LIMITS.minConfidence) return { from, to, support: 1, isCut: true }
  if (edges.length === 0) return { from, to, support, isCut: false }

  const { start, end } = lineThrough(edges)
  const out = outwards(from, to)
  // The edge runs between two pixels, and a corner is the sheet's own.
  const moved = ({ x, y }: Point, offset: number) => ({
    x: x + out.x * (offset - 0.5),
    y: y + out.y * (offset - 0.5),
  })
  return { from: moved(from, start), to: moved(to, end), support, isCut: false }
}

function crossingOf(one: Side, other: Side): Point | null {
  const [a, b] = [one, other].map(({ from, to }) => ({ x: to.x - from.x, y: to.y - from.y })) as [
    Point,
    Point,
  ]
  const turn = a.x * b.y - a.y * b.x
  if (Math.abs(turn) < 1e-9) return null
  const share = ((other.from.x - one.from.x) * b.y - (other.from.y - one.from.y) * b.x) / turn
  return pointOn(one.from, one.to, share)
}

/** A sheet's edge ends at its corner. Where it goes on, only a shadow begins there. */
function endsInShadow(gray: GrayImage, quad: Quad): boolean {
  return quad.some((from, index) => {
    const to = cornerAt(quad, index + 1)
    const stretches = [
      [-0.2, -0.04],
      [1.04, 1.2],
    ] as const
    return stretches.some(([start, end]) => {
      const edges = edgesBeside(gray, pointOn(from, to, start), pointOn(from, to, end), 1)
      return edges.length >= SAMPLES_PER_SIDE * 0.8
    })
  })
}

function fitOutline(gray: GrayImage, rough: Quad, coverage: number): Outline {
  const sides = rough.map((corner, index) => fitSide(gray, corner, cornerAt(rough, index + 1)))
  const quad = mapQuad(
    rough,
    (corner, index) => crossingOf(cornerAt(sides, index + 3), cornerAt(sides, index)) ?? corner,
  )
  const cutSides = sides.filter(({ isCut }) => isCut).length
  const isSheet = cutSides <= MAX_CUT_SIDES && isConvexQuad(quad) && !endsInShadow(gray, quad)
  const confidence = isSheet ? Math.min(...sides.map(({ support }) => support)) : 0
  return { quad, confidence, coverage, score: quadArea(quad) * confidence ** 2 * CUT_PENALTY ** cutSides }
}

/** A shadow or a pale ground can ask for another level than the one that parts the whole image best. */
function thresholdsFor(gray: GrayImage): number[] {
  const counts = histogramOf(gray)
  function levelOf(share: number) {
    let below = 0
    return counts.findIndex((count) => (below += count) >= gray.data.length * share)
  }
  const [dark, bright] = [levelOf(0.02), levelOf(0.98)]
  const between = Array.from({ length: THRESHOLDS }, (_, index) =>
    Math.round(dark + ((bright - dark) * (index + 1)) / (THRESHOLDS + 1)),
  )
  return [...new Set([otsuThreshold(gray), ...between])]
}

/** The outlines of all bright regions that are shaped like a sheet. */
function outlinesIn(gray: GrayImage): Outline[] {
  const size = gray.width * gray.height
  const blurred = blurGray(gray)
  return thresholdsFor(blurred).flatMap((threshold) => {
    return brightRegions(blurred, threshold, size * QUALITY_LIMITS.minCoverage).flatMap((region) => {
      const coverage = region.length / size
      if (coverage > QUALITY_LIMITS.maxCoverage) return []
      const rough = cornersOf(region, gray)
      const areaRatio = quadArea(rough) / region.length
      const isQuad = areaRatio >= MIN_AREA_RATIO && areaRatio <= MAX_AREA_RATIO && isConvexQuad(rough)
      return isQuad ? fitOutline(blurred, rough, coverage) : []
    })
  })
}

/**
 * The sheet's corners in pixels of the image. Each of its sides must be a real edge or the border of the image: a wrong
 * outline cuts text away, and without one the whole picture is kept.
 */
export function findDocumentQuad(
  rgba: ArrayLike<number>,
  width: number,
  height: number,
  analysisSide = ANALYSIS_SIDE,
): QuadResult {
  const reduced = [toGrayscale, toWhiteness].map((convert) =>
    downscaleGray(convert(rgba, width, height), analysisSide),
  )
  const outlines = reduced.flatMap(({ gray }) => outlinesIn(gray))
  const scale = reduced[0]!.scale
  const nothing: Outline = { quad: FULL_FRAME_QUAD, confidence: 0, coverage: 0, score: 0 }
  const { quad, confidence, coverage } = outlines.reduce(
    (best, one) => (one.score > best.score && one.confidence >= QUALITY_LIMITS.minConfidence ? one : best),
    nothing,
  )
  if (confidence === 0) {
    return { quad: null, confidence: Math.max(0, ...outlines.map((one) => one.confidence)), coverage }
  }
  const inPixels = mapQuad(quad, ({ x, y }) => ({ x: (x + 0.5) * scale, y: (y + 0.5) * scale }))
  return { quad: inPixels, confidence, coverage }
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
