import type { DiffLine } from '@vandrel/shared/wire/documentRecord'

export type FoldedLine = DiffLine | { op: 'skip'; count: number }

/** Keeps each change with `context` lines around it; every run of other lines becomes one entry that counts them. */
export function foldDiffLines(lines: readonly DiffLine[], context = 2): FoldedLine[] {
  const folded: FoldedLine[] = []
  for (const [index, line] of lines.entries()) {
    const around = lines.slice(Math.max(0, index - context), index + context + 1)
    const last = folded.at(-1)
    if (around.some(({ op }) => op !== 'same')) folded.push(line)
    else if (last?.op === 'skip') last.count += 1
    else folded.push({ op: 'skip', count: 1 })
  }
  return folded
}
