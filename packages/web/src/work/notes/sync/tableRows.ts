import { mergeFields, type RichTextNode } from '@vandrel/shared'
import { blocksOf } from '@/work/editor/model/docText'
import { hasConflictNotice } from '@/work/editor/model/merge'

type Blocks = readonly RichTextNode[]

const isTable = (block?: RichTextNode) => block?.type === 'table'

/** Each row as a table by itself: two people who write in different ones both mean it. */
export const withSingleRows = (blocks: Blocks): Blocks =>
  blocks.flatMap((block) =>
    isTable(block) ? (block.content ?? []).map((row) => ({ ...block, content: [row] })) : block,
  )

/** The notice that both have changed one row goes above their table, once. */
export function withWholeTables(blocks: Blocks): RichTextNode[] {
  const whole: RichTextNode[] = []
  blocks.forEach((block, at) => {
    const last = whole.at(-1)
    if (!last || !isTable(last)) whole.push(block)
    else if (isTable(block)) whole.splice(-1, 1, { ...last, content: [...last.content!, ...block.content!] })
    else if (!hasConflictNotice(block) || !isTable(blocks[at + 1])) whole.push(block)
    else if (!hasConflictNotice(whole.at(-2))) whole.splice(-1, 0, block)
  })
  return whole
}

/** Whether rows can be told from each other: all versions have the same columns, and no two tables touch. */
export function haveSameColumns(versions: readonly RichTextNode[]) {
  const columns = versions.map((content) =>
    blocksOf(content).flatMap((block, at, blocks) =>
      isTable(block) ? [isTable(blocks[at + 1]) ? 'touching' : block.content?.[0]?.content?.length] : [],
    ),
  )
  return new Set(columns.map(String)).size === 1 && !columns.flat().includes('touching')
}

/** Nothing of a whole table, unless it is but one row. */
export const cellsOf = (block?: RichTextNode) =>
  isTable(block) && block!.content?.length === 1 ? block!.content[0]!.content : undefined

/**
 * One row in which each side has changed other cells. Where both have, `newerCell` says which row has its newer state, if
 * that can be told.
 */
export function joinCells(
  stretches: readonly Blocks[],
  newerCell: (mine: Blocks, theirs: Blocks, at: number) => Blocks | undefined,
): RichTextNode[] | undefined {
  const [before, mine, theirs] = stretches.map(([block, ...more]) =>
    more.length > 0 ? undefined : cellsOf(block),
  )
  if (!before || !mine || !theirs) return undefined
  const { merged, conflicts } = mergeFields({ ...before }, { ...mine }, { ...theirs })
  for (const { key } of conflicts) {
    const newer = newerCell(mine, theirs, Number(key))
    if (!newer) return undefined
    merged[key] = newer[Number(key)]
  }
  const [table] = stretches[1]!
  return [
    { ...table!, content: [{ ...table!.content![0]!, content: Object.values(merged) as RichTextNode[] }] },
  ]
}
