import type { TeamListItem } from '@vandrel/shared'

export type MessageRow = Exclude<TeamListItem, { type: 'day' }>

/** Neighbouring rows that are drawn in one go. */
export interface RowGroup {
  key: string
  rows: MessageRow[]
  /** The ids of its messages. */
  ids: ReadonlySet<string>
}

export interface DayBlock {
  key: string
  label: string
  groups: RowGroup[]
}

const SEQS_PER_GROUP = 24

function isSameRow(one: MessageRow, other: MessageRow | undefined) {
  if (one.type !== 'msg' || other?.type !== 'msg') return one.key === other?.key
  return one.msg === other.msg && one.first === other.first && one.last === other.last
}

/**
 * Cuts a thread into days, and these into groups. A group in which nothing has changed is handed back as it was, so
 * a new message redraws its neighbours only. Groups go by the messages' numbers: older pages move none of them.
 */
export function dayBlocks(items: readonly TeamListItem[], former: readonly DayBlock[] = []): DayBlock[] {
  const known = new Map(former.flatMap(({ groups }) => groups.map((group) => [group.key, group] as const)))
  const blocks: DayBlock[] = []
  let rows: MessageRow[] = []

  items.forEach((item, at) => {
    if (item.type === 'day' || blocks.length === 0) {
      blocks.push({ key: item.key, label: item.type === 'day' ? item.label : '', groups: [] })
    }
    if (item.type === 'day') return
    const block = blocks.at(-1)!
    const message = item.type === 'msg' ? item : items[at + 1] // the mark belongs to the message below it
    const number = message?.type === 'msg' ? Math.floor(message.msg.seq / SEQS_PER_GROUP) : 0
    const key = `${block.key} ${number}`
    if (block.groups.at(-1)?.key !== key) block.groups.push({ key, rows: (rows = []), ids: new Set() })
    rows.push(item)
  })

  for (const block of blocks) {
    block.groups = block.groups.map((group) => {
      const before = known.get(group.key)
      const isUnchanged =
        before?.rows.length === group.rows.length &&
        group.rows.every((row, at) => isSameRow(row, before.rows[at]))
      return isUnchanged ? before : { ...group, ids: new Set(group.rows.map(({ key }) => key)) }
    })
  }
  return blocks
}
