import { MASKS, penalty } from './qrMasks'
import { gridWithPatterns, writeFormat, type QrGrid } from './qrPatterns'
import { errorCorrection } from './reedSolomon'

/** A QR symbol without its quiet zone. */
export interface QrMatrix {
  version: number
  /** Modules per side. */
  size: number
  mask: number
  /** Rows from top to bottom; true is a dark module. */
  modules: boolean[][]
}

export interface QrOptions {
  minVersion?: number
  /** Takes this mask, 0 to 7, instead of the one that reads best. */
  mask?: number
}

/* Error correction level M, versions 1 to 10. */
const DATA_CODEWORDS = [16, 28, 44, 64, 86, 108, 124, 154, 182, 216]
const CORRECTION_PER_BLOCK = [10, 16, 26, 18, 24, 16, 18, 22, 22, 26]
const BLOCKS = [1, 1, 1, 2, 2, 4, 4, 4, 5, 5]
const MOST_VERSION = 10

const countWidth = (version: number) => (version < 10 ? 8 : 16)
const byteCapacity = (version: number) =>
  Math.floor((DATA_CODEWORDS[version - 1]! * 8 - 4 - countWidth(version)) / 8)

/** Draws a text as the smallest QR code that holds it. Throws when it is too long. */
export function encodeQr(text: string, { minVersion = 1, mask }: QrOptions = {}): QrMatrix {
  const bytes = new TextEncoder().encode(text)
  let version = Math.max(1, minVersion)
  while (version <= MOST_VERSION && bytes.length > byteCapacity(version)) version++
  if (version > MOST_VERSION) {
    throw new Error(`Text zu lang für den QR-Code (höchstens ${byteCapacity(MOST_VERSION)} Byte).`)
  }

  const grid = gridWithPatterns(version)
  placeData(grid, interleave(dataCodewords(bytes, version), version))

  const candidates = (mask === undefined ? MASKS.map((_, index) => index) : [mask]).map((index) => ({
    mask: index,
    modules: maskedModules(grid, index),
  }))
  const best = candidates.length > 1 ? easiestToRead(candidates) : candidates[0]!
  return { version, size: grid.size, ...best }
}

function dataCodewords(bytes: Uint8Array, version: number): number[] {
  const binary = (value: number, width: number) => value.toString(2).padStart(width, '0')
  const length = DATA_CODEWORDS[version - 1]!
  const content = [
    '0100',
    binary(bytes.length, countWidth(version)),
    ...Array.from(bytes, (byte) => binary(byte, 8)),
  ]
  let bits = content.join('')
  bits += '0'.repeat(Math.min(4, length * 8 - bits.length))
  bits = bits.padEnd(Math.ceil(bits.length / 8) * 8, '0')

  const codewords = (bits.match(/.{8}/g) ?? []).map((byte) => parseInt(byte, 2))
  for (let pad = 236; codewords.length < length; pad = pad === 236 ? 17 : 236) codewords.push(pad)
  return codewords
}

/** Spreads the blocks over the symbol, so that one stain never hits a whole block. */
function interleave(data: number[], version: number): number[] {
  const blockCount = BLOCKS[version - 1]!
  const shortLength = Math.floor(data.length / blockCount)
  const shortCount = blockCount - (data.length % blockCount)
  let start = 0
  const blocks = Array.from({ length: blockCount }, (_, i) =>
    data.slice(start, (start += shortLength + (i < shortCount ? 0 : 1))),
  )
  const corrections = blocks.map((block) => errorCorrection(block, CORRECTION_PER_BLOCK[version - 1]!))
  return [...columnsOf(blocks), ...columnsOf(corrections)]
}

const columnsOf = (rows: number[][]) =>
  rows.at(-1)!.flatMap((_, i) => rows.flatMap((row) => (i < row.length ? [row[i]!] : [])))

/** Fills the free modules in pairs of columns, from the right, up and down in turns. */
function placeData({ size, modules, isFunction }: QrGrid, codewords: number[]) {
  let index = 0
  let isUpwards = true
  for (let right = size - 1; right > 0; right -= 2) {
    if (right === 6) right = 5 // the upright timing pattern
    for (let step = 0; step < size; step++) {
      const y = isUpwards ? size - 1 - step : step
      for (const x of [right, right - 1]) {
        if (isFunction[y]![x]) continue
        modules[y]![x] = (((codewords[index >> 3] ?? 0) >> (7 - (index & 7))) & 1) === 1
        index++
      }
    }
    isUpwards = !isUpwards
  }
}

function maskedModules({ size, modules, isFunction }: QrGrid, mask: number): boolean[][] {
  const inverts = MASKS[mask]!
  const masked = {
    size,
    isFunction,
    modules: modules.map((row, i) =>
      row.map((isDark, j) => isDark !== (!isFunction[i]![j] && inverts(i, j))),
    ),
  }
  writeFormat(masked, mask)
  return masked.modules
}

function easiestToRead<Candidate extends { modules: boolean[][] }>(candidates: Candidate[]): Candidate {
  const scores = candidates.map(({ modules }) => penalty(modules))
  return candidates[scores.indexOf(Math.min(...scores))]!
}

/** Modules that stay empty around a symbol, so that readers find it. */
export const QUIET_ZONE = 4

/** All dark modules as one SVG path. */
export function qrPath({ modules }: Pick<QrMatrix, 'modules'>, quietZone = QUIET_ZONE): string {
  return modules
    .flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x + quietZone},${y + quietZone}h1v1h-1z` : '')))
    .join('')
}
