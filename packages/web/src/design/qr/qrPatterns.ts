/** A symbol in the making: its modules, and which of them carry no data. */
export interface QrGrid {
  size: number
  modules: boolean[][]
  isFunction: boolean[][]
}

const ALIGNMENT = [
  [],
  [6, 18],
  [6, 22],
  [6, 26],
  [6, 30],
  [6, 34],
  [6, 22, 38],
  [6, 24, 42],
  [6, 26, 46],
  [6, 28, 50],
]

const square = (size: number) => Array.from({ length: size }, () => new Array<boolean>(size).fill(false))
const bitOf = (bits: number, index: number) => ((bits >> index) & 1) === 1

/** Everything in a symbol that is the same for every text. */
export function gridWithPatterns(version: number): QrGrid {
  const size = 17 + 4 * version
  const grid: QrGrid = { size, modules: square(size), isFunction: square(size) }

  for (let i = 0; i < size; i++) {
    put(grid, 6, i, i % 2 === 0)
    put(grid, i, 6, i % 2 === 0)
  }
  const far = size - 4
  for (const [x, y] of [
    [3, 3],
    [far, 3],
    [3, far],
  ] as const)
    drawRings(grid, x, y, 4, [2, 4])

  const centres = ALIGNMENT[version - 1]!
  const last = centres.length - 1
  centres.forEach((x, i) =>
    centres.forEach((y, j) => {
      const meetsFinder = (i === 0 && (j === 0 || j === last)) || (i === last && j === 0)
      if (!meetsFinder) drawRings(grid, x, y, 2, [1])
    }),
  )
  writeFormat(grid, 0) // keeps its place free; the chosen mask writes it anew
  if (version >= 7) writeVersion(grid, version)
  return grid
}

function put(grid: QrGrid, x: number, y: number, isDark: boolean) {
  grid.modules[y]![x] = isDark
  grid.isFunction[y]![x] = true
}

/** Square rings around a centre, dark but for those at the given distances. */
function drawRings(grid: QrGrid, centreX: number, centreY: number, reach: number, light: number[]) {
  for (let y = Math.max(0, centreY - reach); y <= Math.min(grid.size - 1, centreY + reach); y++) {
    for (let x = Math.max(0, centreX - reach); x <= Math.min(grid.size - 1, centreX + reach); x++) {
      put(grid, x, y, !light.includes(Math.max(Math.abs(x - centreX), Math.abs(y - centreY))))
    }
  }
}

/** `value` followed by its check bits: the remainder of a division by `generator`. */
function withCheckBits(value: number, generator: number, checkBits: number): number {
  let remainder = value << checkBits
  while (remainder >> checkBits) {
    remainder ^= generator << (Math.clz32(generator) - Math.clz32(remainder))
  }
  return (value << checkBits) | remainder
}

/** Tells the reader the mask; the level M of error correction is written as 00. */
export function writeFormat(grid: QrGrid, mask: number) {
  const bits = withCheckBits(mask, 1335, 10) ^ 21522
  const { size } = grid
  for (let i = 0; i < 15; i++) {
    const isDark = bitOf(bits, i)
    // Around the upper left corner, past the timing patterns …
    if (i < 8) put(grid, 8, i < 6 ? i : i + 1, isDark)
    else put(grid, i === 8 ? 7 : 14 - i, 8, isDark)
    // … and split between the two other corners.
    if (i < 8) put(grid, size - 1 - i, 8, isDark)
    else put(grid, 8, size - 15 + i, isDark)
  }
  put(grid, 8, size - 8, true)
}

function writeVersion(grid: QrGrid, version: number) {
  const bits = withCheckBits(version, 7973, 12)
  for (let i = 0; i < 18; i++) {
    const near = Math.floor(i / 3)
    const far = grid.size - 11 + (i % 3)
    put(grid, far, near, bitOf(bits, i))
    put(grid, near, far, bitOf(bits, i))
  }
}
