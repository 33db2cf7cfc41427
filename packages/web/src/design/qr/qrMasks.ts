/** Which modules each mask inverts, by row `i` and column `j`. */
export const MASKS: readonly ((i: number, j: number) => boolean)[] = [
  (i, j) => (i + j) % 2 === 0,
  (i) => i % 2 === 0,
  (_, j) => j % 3 === 0,
  (i, j) => (i + j) % 3 === 0,
  (i, j) => (Math.floor(i / 2) + Math.floor(j / 3)) % 2 === 0,
  (i, j) => ((i * j) % 2) + ((i * j) % 3) === 0,
  (i, j) => (((i * j) % 2) + ((i * j) % 3)) % 2 === 0,
  (i, j) => (((i + j) % 2) + ((i * j) % 3)) % 2 === 0,
]

const FINDER_LIKE = /(?=10111010000|00001011101)/g

/** How hard a symbol is to read: long runs, blocks, false finder patterns and a lack of balance. */
export function penalty(modules: readonly boolean[][]): number {
  const size = modules.length
  const rows = modules.map((row) => row.map(Number).join(''))
  const columns = modules.map((_, x) => modules.map((row) => Number(row[x])).join(''))

  let score = 0
  for (const line of [...rows, ...columns]) {
    for (const [run] of line.matchAll(/0{5,}|1{5,}/g)) score += run.length - 2
    score += 40 * [...line.matchAll(FINDER_LIKE)].length
  }
  for (let y = 1; y < size; y++) {
    for (let x = 1; x < size; x++) {
      const colour = modules[y]![x]
      const above = modules[y - 1]!
      if (above[x] === colour && above[x - 1] === colour && modules[y]![x - 1] === colour) score += 3
    }
  }
  const darkCount = modules.flat().filter(Boolean).length
  return score + 10 * Math.floor(Math.abs(20 * darkCount - 10 * size ** 2) / size ** 2)
}
