import { fitWithin } from '@/platform/fitInto'
import { blankRgba, type RgbaImage, type Size } from './pixels'
import { denormalizeQuad, distance, FULL_FRAME_QUAD, type Quad } from './quad'

/** The longer side of a finished page: about 200 dots per inch on A4. */
export const PAGE_MAX_SIDE = 2400

/** A 3 × 3 matrix, row by row. */
type Homography = [number, number, number, number, number, number, number, number, number]

/** The size of the straightened sheet: the longer of each two opposite edges. */
export function warpSize([topLeft, topRight, bottomRight, bottomLeft]: Quad, maxSide = PAGE_MAX_SIDE): Size {
  const width = Math.max(distance(topLeft, topRight), distance(bottomLeft, bottomRight))
  const height = Math.max(distance(topLeft, bottomLeft), distance(topRight, bottomRight))
  const size = fitWithin(width, height, maxSide)
  return { width: Math.max(1, Math.round(size.width)), height: Math.max(1, Math.round(size.height)) }
}

/** Gauss-Jordan elimination; null when there is no single solution. */
export function solveLinearSystem(matrix: number[][], rightSide: number[]): number[] | null {
  const size = rightSide.length
  const rows = matrix.map((row, index) => [...row, rightSide[index]!])
  for (let column = 0; column < size; column++) {
    const weights = rows.slice(column).map((row) => Math.abs(row[column]!))
    const heaviest = Math.max(...weights)
    if (!(heaviest >= 1e-12)) return null
    const pivotIndex = column + weights.indexOf(heaviest)
    const pivot = rows[pivotIndex]!
    rows[pivotIndex] = rows[column]!
    rows[column] = pivot

    for (const row of rows) {
      const factor = row[column]! / pivot[column]!
      if (row === pivot || factor === 0) continue
      for (let at = column; at <= size; at++) row[at]! -= factor * pivot[at]!
    }
  }
  return rows.map((row, index) => row[size]! / row[index]!)
}

/** The projection that puts every corner of `from` on its corner of `to`. */
export function homographyFromCorners(from: Quad, to: Quad): Homography | null {
  const equations = from.flatMap(({ x, y }, index) => {
    const { x: u, y: v } = to[index]!
    return [
      [x, y, 1, 0, 0, 0, -u * x, -u * y],
      [0, 0, 0, x, y, 1, -v * x, -v * y],
    ]
  })
  const solution = solveLinearSystem(
    equations,
    to.flatMap(({ x, y }) => [x, y]),
  )
  return solution && ([...solution, 1] as Homography)
}

/** What lies inside the quad (in pixels), pulled into a rectangle. What lies outside the photo is white. */
export function warpPerspective(source: RgbaImage, quad: Quad, maxSide = PAGE_MAX_SIDE): RgbaImage | null {
  const size = warpSize(quad, maxSide)
  const pageCorners = denormalizeQuad(FULL_FRAME_QUAD, size.width - 1, size.height - 1)
  const homography = homographyFromCorners(pageCorners, quad)
  if (!homography) return null

  const [h0, h1, h2, h3, h4, h5, h6, h7, h8] = homography
  const page = blankRgba(size)
  page.data.fill(255)
  for (let y = 0, at = 0; y < size.height; y++) {
    // Along a row all three grow evenly: three additions a pixel instead of six multiplications.
    let across = h1 * y + h2
    let down = h4 * y + h5
    let depth = h7 * y + h8
    for (let x = 0; x < size.width; x++, at += 4) {
      copyColourAt(source, across / depth, down / depth, page.data, at)
      across += h0
      down += h3
      depth += h6
    }
  }
  return page
}

/** Blends the four pixels around a point; writes nothing for a point outside the image. */
function copyColourAt(source: RgbaImage, x: number, y: number, target: Uint8ClampedArray, at: number) {
  const { data, width, height } = source
  const column = Math.floor(x)
  const row = Math.floor(y)
  if (!(column >= -1 && row >= -1 && column < width && row < height)) return

  const left = Math.max(column, 0) * 4
  const right = Math.min(column + 1, width - 1) * 4
  const upper = Math.max(row, 0) * width * 4
  const lower = Math.min(row + 1, height - 1) * width * 4
  const shareX = x - column
  const shareY = y - row
  for (let channel = 0; channel < 3; channel++) {
    const topLeft = data[upper + left + channel]!
    const bottomLeft = data[lower + left + channel]!
    const top = topLeft + (data[upper + right + channel]! - topLeft) * shareX
    const bottom = bottomLeft + (data[lower + right + channel]! - bottomLeft) * shareX
    target[at + channel] = top + (bottom - top) * shareY
  }
}
