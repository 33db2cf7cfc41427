import { mergeFields } from '@vandrel/shared'
import type { EditorComment, StoredPosition } from '@vandrel/shared/wire/editor'
import { canonicalJson, lcsPairs } from './compare'

export interface MergeCounts {
  /** Places that both sides changed differently. */
  conflicts: number
  /** Places that only the other side changed. */
  tookTheirs: number
}

type Versions<Item> = readonly [base: readonly Item[], mine: readonly Item[], theirs: readonly Item[]]

/** One version's items, handed out stretch by stretch. */
function readerOf<Item>(items: readonly Item[], textOf: (item: Item) => string) {
  const texts = items.map(textOf)
  let next = 0
  return {
    texts,
    /** The items before `anchor`, or all that are left. Reading goes on behind the anchor. */
    readUpTo(anchor = items.length) {
      const stretch = { items: items.slice(next, anchor), text: texts.slice(next, anchor).join('\n') }
      next = anchor + 1
      return stretch
    },
  }
}

/**
 * Items that neither side has touched are the anchors. Between two of them the side that changed something wins;
 * where both did, `keepBoth` says what stands there. `complete` adds to each stretch what counts for no change in either
 * version.
 */
export function mergeLists<Item>(
  [base, mine, theirs]: Versions<Item>,
  textOf: (item: Item) => string,
  keepBoth: (stretches: Versions<Item>) => Item[],
  complete: (taken: readonly Item[], versions: readonly Item[]) => readonly Item[] = (taken) => taken,
): MergeCounts & { items: Item[] } {
  const readers = {
    base: readerOf(base, textOf),
    mine: readerOf(mine, textOf),
    theirs: readerOf(theirs, textOf),
  }
  const merged = { items: [] as Item[], conflicts: 0, tookTheirs: 0 }

  function mergeUpTo(inBase?: number, inMine?: number, inTheirs?: number) {
    const before = readers.base.readUpTo(inBase)
    const own = readers.mine.readUpTo(inMine)
    const other = readers.theirs.readUpTo(inTheirs)

    const take = (items: readonly Item[]) =>
      merged.items.push(...complete(items, [...own.items, ...other.items]))

    if (own.text === other.text || other.text === before.text) {
      take(own.items)
    } else if (own.text === before.text) {
      take(other.items)
      merged.tookTheirs++
    } else {
      take(keepBoth([before.items, own.items, other.items]))
      merged.conflicts++
    }
  }

  const keptByThem = new Map(lcsPairs(readers.base.texts, readers.theirs.texts))
  for (const [inBase, inMine] of lcsPairs(readers.base.texts, readers.mine.texts)) {
    const inTheirs = keptByThem.get(inBase)
    if (inTheirs === undefined) continue
    mergeUpTo(inBase, inMine, inTheirs)
    merged.items.push(...complete([mine[inMine]!], [theirs[inTheirs]!]))
  }
  mergeUpTo()
  return merged
}

/** What a row is known by, the surest first: one that is reworded has kept its figures, or else its first word. */
const MARKS_OF_ROW: ((row: StoredPosition) => unknown)[] = [
  ({ description }) => description,
  ({ description, quantity, unit, unitPrice }) => description && canonicalJson([quantity, unit, unitPrice]),
  ({ description }) => /[\p{L}\p{N}]+/u.exec(description)?.[0],
]

/**
 * What became of the rows of `base`: of one text, wherever they stand now; else between the same ones, since a row added
 * elsewhere is another one. Rows of one mark go by their order.
 */
function findAgain(base: readonly StoredPosition[], now: readonly StoredPosition[]) {
  const found = new Map<StoredPosition, StoredPosition>()
  for (const markOf of MARKS_OF_ROW) {
    const known = new Map([...found].flatMap(([before, after]) => [[before, after] as const, [after, after]]))
    const unknownIn = (rows: readonly StoredPosition[]) =>
      rows.flatMap((row, at) => {
        const behind = rows.slice(0, at).findLast((one) => known.has(one))
        return known.has(row) ? [] : [{ row, mark: markOf(row), behind: behind && known.get(behind) }]
      })
    const [lost, fresh] = [unknownIn(base), unknownIn(now)]
    for (const { row, mark, behind } of lost) {
      const [before, after] = [lost, fresh].map((rows) =>
        rows.filter((one) => one.mark === mark && one.behind === behind).map((one) => one.row),
      )
      if (mark && before!.length === after!.length) found.set(row, after![before!.indexOf(row)]!)
    }
  }
  return found
}

/**
 * Every version of a row gets what either side changed in it; what is left to merge are the rows that were added, moved
 * or removed, and the contested ones, where both changed the same.
 */
function shareChanges([base, mine, theirs]: Versions<StoredPosition>) {
  const shared = new Map<StoredPosition, StoredPosition>()
  const contestedRows: string[] = []
  const [inMine, inTheirs] = [findAgain(base, mine), findAgain(base, theirs)]
  for (const before of base) {
    const [own, other] = [inMine.get(before), inTheirs.get(before)]
    if (!own || !other) continue
    const { merged, conflicts } = mergeFields({ ...before }, { ...own }, { ...other })
    if (conflicts.some(({ key }) => key !== 'total')) {
      contestedRows.push(before.description)
      continue
    }
    // A total fits only the figures that it was reckoned from. Without one, the row is reckoned anew.
    const whole = [own, other].filter(
      ({ quantity, unitPrice }) => quantity === merged.quantity && unitPrice === merged.unitPrice,
    )
    if (whole.length < 2) merged.total = whole[0]?.total
    for (const row of [before, own, other]) shared.set(row, merged as unknown as StoredPosition)
  }
  const share = (rows: readonly StoredPosition[]) => rows.map((row) => shared.get(row) ?? row)
  const versions: Versions<StoredPosition> = [share(base), share(mine), share(theirs)]
  return { versions, contestedRows }
}

/**
 * Where two versions of a row stood to choose from, and each side has kept another one, the choice is still open: the row
 * would be gone. As in a text, both versions stay.
 */
function openChoices([base, mine, theirs]: Versions<StoredPosition>) {
  return [...new Set(base.map(({ description }) => description))].filter((description) => {
    const [before, own, other] = [base, mine, theirs].map((rows) =>
      rows.filter((row) => row.description === description).map(canonicalJson),
    ) as [string[], string[], string[]]
    const haveChosen = [own, other].every(({ length }) => length > 0 && length < before.length)
    return haveChosen && !own.some((row) => other.includes(row))
  })
}

/**
 * A row that both edited is one row, unless they changed the same figure or word: then both stay. A row that one side
 * has replaced or removed must not count again.
 */
export function mergePositions([before, ...changed]: Versions<StoredPosition>) {
  const open = openChoices([before, ...changed])
  const settled = before.filter(({ description }) => !open.includes(description))
  const { versions, contestedRows } = shareChanges([settled, ...changed])
  const [base, mine, theirs] = versions
  const isIn = (rows: readonly StoredPosition[], row: StoredPosition) =>
    rows.map(canonicalJson).includes(canonicalJson(row))
  const isLeft = (row: StoredPosition) => !isIn(base, row) || (isIn(mine, row) && isIn(theirs, row))
  const { items } = mergeLists(versions, canonicalJson, ([before, own, other]) => {
    const ofThem = (row: StoredPosition) => !isIn(before, row) || isIn(own, row)
    const ofMe = (row: StoredPosition) => !isIn(before, row) && !isIn(other, row)
    return [...other.filter(ofThem), ...own.filter(ofMe)]
  })
  const positions = [...new Set(items.filter(isLeft))] // a row that both moved stands in two places
  return { positions, contestedRows: [...open, ...contestedRows] }
}

/**
 * Comments go by their id. Of one that both sides reworded, both wordings stay; one that a side has deleted comes back
 * only with new words.
 */
export function mergeComments([base, mine, theirs]: Versions<EditorComment>): EditorComment[] {
  const byId = (comments: readonly EditorComment[]) =>
    Object.fromEntries(comments.map((one) => [one.id, one]))
  const [before, own, other] = [byId(base), byId(mine), byId(theirs)]
  const { merged, conflicts } = mergeFields(before, own, other)

  for (const { key: id } of conflicts) {
    const [ofMe, ofThem] = [own[id], other[id]]
    if (!ofMe || !ofThem) {
      const left = ofMe ?? ofThem
      if (left?.text === before[id]?.text) delete merged[id]
      else merged[id] = left
      continue
    }
    const fields = mergeFields({ ...before[id] }, { ...ofMe }, { ...ofThem })
    const isReworded = fields.conflicts.some(({ key }) => key === 'text')
    merged[id] = {
      ...fields.merged,
      ...(isReworded && { text: `${ofThem.text}\n\n${ofMe.text}` }),
      // Who ticked it off has not read what the other side has added.
      resolved: ofMe.resolved && ofThem.resolved,
    }
  }
  return Object.values(merged) as EditorComment[]
}
