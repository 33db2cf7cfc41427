import type { DiffLine } from '@vandrel/shared/wire/documentRecord'

/** The table of common lines grows with the product of both lengths. */
const MOST_CELLS = 16_000_000

/** The fewest lines to take away and add that make `after` of `before`; null when the texts are too long for that. */
export function diffLines(before: readonly string[], after: readonly string[]): DiffLine[] | null {
  const width = after.length + 1
  if ((before.length + 1) * width > MOST_CELLS) return null

  // How many lines the rest of `before` from i and the rest of `after` from j have in common.
  const table = new Uint16Array((before.length + 1) * width)
  const common = (i: number, j: number) => table[i * width + j] ?? 0
  for (let i = before.length - 1; i >= 0; i -= 1) {
    for (let j = after.length - 1; j >= 0; j -= 1) {
      table[i * width + j] =
        before[i] === after[j] ? common(i + 1, j + 1) + 1 : Math.max(common(i + 1, j), common(i, j + 1))
    }
  }

  const lines: DiffLine[] = []
  for (let i = 0, j = 0; i < before.length || j < after.length;) {
    const [old, next] = [before[i], after[j]]
    const isKept = old === next
    const isGone = old !== undefined && (next === undefined || common(i + 1, j) >= common(i, j + 1))
    const op = isKept ? 'same' : isGone ? 'del' : 'add'
    lines.push({ op, text: (op === 'add' ? next : old)! })
    if (op !== 'add') i += 1
    if (op !== 'del') j += 1
  }
  return lines
}
