import { mergeFields, type RichTextNode } from '@vandrel/shared'
import { newClientId } from '@/offline/clientId'
import { canonicalJson } from '@/work/editor/model/compare'
import { blocksOf } from '@/work/editor/model/docText'
import { conflictParagraph, hasConflictNotice, wordingOf } from '@/work/editor/model/merge'
import { mergeLists } from '@/work/editor/model/mergeLists'
import type { NoteText, WrittenOn } from './noteOps'
import { cellsOf, haveSameColumns, joinCells, withSingleRows, withWholeTables } from './tableRows'

type Blocks = readonly RichTextNode[]

const isList = ({ type }: RichTextNode) => /^(?:bullet|ordered|task)List$/.test(type)

/** Each item of a list by itself: two people who add a line both mean it. */
const withSingleItems = (blocks: Blocks) =>
  blocks.flatMap((block) =>
    isList(block) ? (block.content ?? []).map((item) => ({ ...block, content: [item] })) : block,
  )

function withWholeLists(blocks: Blocks): RichTextNode[] {
  const whole: RichTextNode[] = []
  for (const block of blocks) {
    const last = whole.at(-1)
    if (last && isList(block) && last.type === block.type)
      whole.splice(-1, 1, { ...last, content: [...last.content!, ...block.content!] })
    else whole.push(block)
  }
  return whole
}

/** Each line is compared with many others: in a long table, spelling it out each time took seconds. */
function spelledOnce<Spelled>(spell: (block: RichTextNode) => Spelled) {
  const spelled = new WeakMap<RichTextNode, Spelled>()
  return (block: RichTextNode) => {
    const known = spelled.get(block) ?? spell(block)
    spelled.set(block, known)
    return known
  }
}

const keyOf = spelledOnce((block) => canonicalJson(wordingOf(block)))

/** The text with other ids of the to-dos that stand in it. */
const withIds = (
  { attrs, content, ...node }: RichTextNode,
  idOf: (id: unknown) => unknown,
): RichTextNode => ({
  ...node,
  ...(attrs && { attrs: attrs.todoId ? { ...attrs, todoId: idOf(attrs.todoId) } : attrs }),
  ...(content && { content: content.map((child) => withIds(child, idOf)) }),
})

/** The same line may stand under another id (see `withOneIdEach`), and its tick travels on its own. */
const wordsOf = spelledOnce((block) =>
  JSON.stringify(JSON.parse(keyOf(block)), (name, value) =>
    name === 'todoId' || name === 'checked' ? undefined : value,
  ),
)

/** A line up to the end of its last word, as it begins when more is typed. Nothing where it ends in something else. */
const openingOf = spelledOnce(
  (block) => /^(.+)","type":"text"\}(?:[\]}]|,"type":"\w+")*$/s.exec(wordsOf(block))?.[1] ?? '',
)

/** Whether `newer` is a line that was typed on, or a row in any of its cells. */
function isGrown(newer: RichTextNode, older: RichTextNode): boolean {
  const [now, before] = [newer, older].map(cellsOf)
  if (now && before)
    return (
      !before.every(isEmptyLine) &&
      before.every((cell, at) => isEmptyLine(cell) || (!!now[at] && isGrown(now[at], cell)))
    )
  const opening = openingOf(older)
  if (!opening) return wordsOf(newer) === wordsOf(older)
  return todoIdOf(newer) === todoIdOf(older) && wordsOf(newer).startsWith(opening)
}

type Stretches = readonly Blocks[]

/** The lines of `older` that were typed on in `newer`, by their words. What was in `known` has been cut since. */
function grownLines(older: Blocks, newer: Blocks, known: Blocks) {
  const [kept, seen] = [newer, [...older, ...known]].map((blocks) => new Set(blocks.map(wordsOf)))
  const fresh = newer.filter((block) => !seen!.has(wordsOf(block)))
  const gone = older.filter((block) => !kept!.has(wordsOf(block)))
  return gone.flatMap((block) => {
    // Of two that begin alike, the fuller has grown: a client's second row may begin like the first.
    const fuller = older.filter((one) => wordsOf(one) !== wordsOf(block) && isGrown(one, block))
    const isNewer = (one: RichTextNode) => isGrown(one, block) && !fuller.some((other) => isGrown(one, other))
    const grown = fresh.find(isNewer)
    return grown ? [[block, grown] as const] : []
  })
}

/** One item whose own line is as it was: what both have changed is the list below it. */
function joinBelow(stretches: Stretches, shown: Blocks): RichTextNode[] | undefined {
  const parts = stretches.map(([block, ...more]) =>
    block && isList(block) && more.length === 0 ? (block.content?.[0]?.content ?? []) : [],
  )
  const lines = new Set(parts.map(([line]) => line && keyOf(line)))
  if (lines.size > 1 || lines.has(undefined)) return undefined
  const [before, mine, theirs] = parts.map(withSingleItems)
  const { items } = mergeLists([before!, mine!, theirs!], keyOf, (parts) => keepBoth(parts, shown))
  const [list] = stretches[1]!
  return [{ ...list!, content: [{ ...list!.content![0]!, content: withWholeLists(items) }] }]
}

/** Both may fill in the same empty line of a template: that takes nothing away. Of a whole table, there would be two. */
const isEmptyLine = ({ type, content }: RichTextNode): boolean =>
  content
    ? !(type === 'table' && content.length > 1) && content.every(isEmptyLine)
    : /^(?:paragraph|heading)$/.test(type)

/** Some lines of a text, with their place between those that stood there before. */
function placed(lines: Blocks, text: Blocks, before: Blocks) {
  const former = before.map(wordsOf)
  const places = text.map((block) => former.indexOf(wordsOf(block)))
  return lines.map((block) => {
    const at = text.indexOf(block)
    const above = places.slice(0, at + 1).findLast((place) => place >= 0) ?? -1
    const below = places.slice(at).find((place) => place >= 0) ?? former.length
    return { block, place: above + below }
  })
}

/** How many cells of a row a later one still has, or has typed on in. Of two, the first decides: it mostly names the row. */
function keptCells(now: RichTextNode, before: RichTextNode) {
  const [cells, former = []] = [now, before].map(cellsOf)
  const isKept = (cell: RichTextNode, at: number) =>
    !isEmptyLine(cell) && !!cells?.[at] && isGrown(cells[at], cell)
  return former.reduce((sum, cell, at) => sum + (isKept(cell, at) ? (at === 0 ? 1.5 : 1) : 0), 0)
}

/** Whether each row is still the one most like what stood there. Else another came in above it, or one was taken out. */
const areInPlace = (before: Blocks, now: Blocks) =>
  before.every((row, place) => {
    if (isEmptyLine(row)) return !!cellsOf(row) && !!cellsOf(now[place])
    const kept = now.map((one) => keptCells(one, row))
    return !!kept[place] && kept.every((count) => count <= kept[place]!)
  })

/** Neighbouring rows that both have worked on, each by itself, and what was added below them. */
function joinRows([before, mine, theirs]: Stretches, shown: Blocks): RichTextNode[] | undefined {
  const count = before!.length
  const isOne = mine!.length === 1 && theirs!.length === 1
  if (count === 0 || isOne || !areInPlace(before!, mine!) || !areInPlace(before!, theirs!)) return undefined
  const rows = before!.flatMap((row, at) => keepBoth([[row], [mine![at]!], [theirs![at]!]], shown))
  return [...rows, ...keepBoth([[], mine!.slice(count), theirs!.slice(count)], shown)]
}

/** A line that either side took out is gone, and the new ones of both stay: below a notice where they replace the same. */
function keepBoth(stretches: Stretches, shown: Blocks): RichTextNode[] {
  const within =
    joinBelow(stretches, shown) ??
    // Where the first cell is contested, too, each may have begun a row of their own.
    joinCells(stretches, (one, other, at) => (at > 0 ? newerCell(one, other, at, shown) : undefined)) ??
    joinRows(stretches, shown)
  if (within) return within
  const [before, mine, theirs] = stretches
  const [former, own, other] = [before, mine, theirs].map((blocks) => new Set(blocks!.map(wordsOf)))
  const ofThem = theirs!.filter((block) => own!.has(wordsOf(block)) || !former!.has(wordsOf(block)))
  const ofMe = mine!.filter((block) => !other!.has(wordsOf(block)) && !former!.has(wordsOf(block)))
  const isReplacedByBoth = before!.some(
    (block) => !isEmptyLine(block) && !own!.has(wordsOf(block)) && !other!.has(wordsOf(block)),
  )
  const isTold = ofThem.some((block) => hasConflictNotice(block))
  const isContested = isReplacedByBoth && ofMe.length > 0 && ofThem.length > 0 && !isTold
  if (isContested) return [conflictParagraph(), ...ofThem, ...ofMe]
  // In the same order on both devices, or the next joining would find the same lines in two places.
  const sides = [placed(ofThem, theirs!, before!), placed(ofMe, mine!, before!)].filter(
    ({ length }) => length > 0,
  )
  return sides
    .sort(([one], [other]) => (wordsOf(one!.block) < wordsOf(other!.block) ? -1 : 1))
    .flat()
    .sort((one, other) => one.place - other.place)
    .map(({ block }) => block)
}

const todoIn = ({ type, content }: RichTextNode) => (type === 'taskList' ? content?.[0] : undefined)
const todoIdOf = (block: RichTextNode) => todoIn(block)?.attrs?.todoId

/** A to-do is known by its id: one that is ticked, reworded or moved by either side stays one, with all of that. */
function shareTodos(versions: Blocks[]) {
  const byId = versions.map((blocks) => new Map(blocks.map((block) => [todoIdOf(block), todoIn(block)])))
  const share = (block: RichTextNode): RichTextNode => {
    const id = todoIdOf(block)
    const [before, own, other] = byId.map((items) => (id ? items.get(id) : undefined))
    if (!before || !own || !other) return block
    const [was, mine, theirs] = [before, own, other].map(({ attrs, content }) => ({ ...attrs, content }))
    const { merged, conflicts } = mergeFields(was!, mine!, theirs!)
    const { content, ...attrs } = merged
    const lines = conflicts.length > 0 ? todoIn(block)!.content : (content as RichTextNode[])
    return { ...block, content: [{ ...own, attrs, content: lines }] }
  }
  return versions.map((blocks) => blocks.map(share))
}

/** One that both sides have moved stands in two places. */
const withTodosOnce = (blocks: Blocks) =>
  blocks.filter(
    (block, at) => !todoIdOf(block) || blocks.findIndex((one) => keyOf(one) === keyOf(block)) === at,
  )

/** A to-do has room for one text: where both have put it in other words, the second line becomes one of its own. */
function withOneIdEach(content: RichTextNode) {
  const taken = new Set<unknown>()
  return withIds(content, (id) => {
    const own = taken.has(id) ? newClientId() : id
    taken.add(own)
    return own
  })
}

/**
 * A row counts by its first cell, too: each may have been filled in since. Not by all of them: a row that only one has
 * added would pass for one that the other has added, and be taken out.
 */
const linesOf = spelledOnce(
  (content) =>
    new Set(
      withSingleRows(withSingleItems(blocksOf(content)))
        .flatMap((block) => [block, ...(cellsOf(block)?.slice(0, 1) ?? [])])
        .map(wordsOf),
    ),
)

/** A cell with its column, and the first one of its row. */
const placeOf = (row: Blocks, at: number) => [at, wordsOf(row[0]!), wordsOf(row[at]!)].join('\n')
const placesOf = spelledOnce((content) => {
  const rows = withSingleRows(blocksOf(content)).map((block) => cellsOf(block) ?? [])
  return new Set(rows.flatMap((row) => row.map((_, at) => placeOf(row, at))))
})

const stoodIn = (states: Blocks, row: Blocks, at: number) =>
  states.some((state) => placesOf(state).has(placeOf(row, at)))

/** The first cells that several rows begin with. */
function sharedNames(lines: Blocks) {
  const names = lines.flatMap((line) => cellsOf(line)?.slice(0, 1) ?? []).map(wordsOf)
  return names.filter((name, at) => names.indexOf(name) < at)
}

/** Of several rows that begin alike, only that counts: what stood in one says nothing of the others. */
function withNamedRows(state: RichTextNode, shared: readonly string[]): RichTextNode {
  const lines = withSingleRows(blocksOf(state))
  const unclear = new Set([...shared, ...sharedNames(lines)])
  if (unclear.size === 0) return state
  const content = lines.map((line) => {
    const [name] = cellsOf(line) ?? []
    return name && unclear.has(wordsOf(name))
      ? { ...line, content: [{ ...line.content![0]!, content: [name] }] }
      : line
  })
  return { ...state, content }
}

/** Which of two rows has the newer state of a cell. What has `shown` here before is no news of theirs. */
function newerCell(mine: Blocks, theirs: Blocks, at: number, shown: Blocks): Blocks | undefined {
  if (!mine[at] || !theirs[at]) return undefined
  if (stoodIn(shown, theirs, at)) return mine
  const isLonger = isGrown(mine[at], theirs[at])
  // Nothing was written there since, or they have cut what was. Several rows may begin with the same cell.
  if (at > 0 && stoodIn(isLonger ? shown : shown.slice(0, 1), mine, at)) return theirs
  if (isLonger) return mine
  return isGrown(theirs[at], mine[at]) ? theirs : undefined
}

/** Of a line that was typed on, or cut again, its newest state. Nothing for two rows that only begin alike. */
function newestOf(mine: RichTextNode, theirs: RichTextNode, shown: Blocks): RichTextNode | undefined {
  const [own, other] = [mine, theirs].map(cellsOf)
  if (!own || !other) {
    const [wasMine, wasTheirs] = [mine, theirs].map((line) =>
      shown.some((state) => linesOf(state).has(wordsOf(line))),
    )
    return wasTheirs || (isGrown(mine, theirs) && !wasMine) ? mine : theirs
  }
  if (wordsOf(own[0]!) !== wordsOf(other[0]!)) {
    const isOther = isGrown(own[0]!, other[0]!)
      ? stoodIn(shown.slice(0, 1), own, 0)
      : stoodIn(shown, other, 0)
    if (isOther) return undefined
  }
  const cells = own.map((cell, at) => {
    // Of two rows that only begin alike, nothing may go.
    if (isEmptyLine(cell) || !other[at]) return other[at] ?? cell
    return isEmptyLine(other[at]) ? cell : (newerCell(own, other, at, shown) ?? own)[at]!
  })
  return { ...mine, content: [{ ...mine.content![0]!, content: cells }] }
}

/** Of a row that never stood here, no other has grown: a colleague may have begun theirs with the same day. */
const isKnownRow = (line: RichTextNode, states: Blocks) =>
  !cellsOf(line) || states.some((state) => linesOf(state).has(wordsOf(line)))

/** Whether a row can be told by its first cell, whatever was filled in since. */
function hasOneRow(lines: Blocks, row: RichTextNode) {
  const [name] = cellsOf(row) ?? []
  const isOfName = (line: RichTextNode) => {
    const [first] = cellsOf(line) ?? []
    return !!first && wordsOf(first) === wordsOf(name!)
  }
  return !!name && !isEmptyLine(name) && lines.filter(isOfName).length === 1
}

/**
 * Which of the states that a text has grown from `theirs` was written on: the one that it differs least from. Somebody may
 * have saved without having seen the newest, and a line in its former words would count as theirs.
 */
export function sharedState(states: readonly RichTextNode[], theirs: NoteText): RichTextNode {
  const there = linesOf(theirs.content)
  const differences = states.map((state) => {
    const lines = linesOf(state)
    return lines.size + there.size - 2 * [...lines].filter((line) => there.has(line)).length
  })
  return states[differences.indexOf(Math.min(...differences))]!
}

/**
 * A page's text together with what others have saved on it meanwhile; `base` is what it was written on. Of a line that
 * both have put in other words, both stay, below a notice.
 */
export function joinTexts(base: WrittenOn, mine: NoteText, theirs: NoteText): NoteText {
  const texts = [base.content, mine.content, theirs.content]
  const hasRows = haveSameColumns(texts)
  const [former, own, other, since] = [...texts, base.since ?? base.content].map((content) => {
    const lines = withSingleItems(blocksOf(content))
    return hasRows ? withSingleRows(lines) : lines
  })
  // An older save may still have the beginning of a line: that is no other line.
  const shared = [own!, other!].flatMap(sharedNames)
  const shown = (base.shown ?? []).map((state) => withNamedRows(state, shared))
  const pairs = [
    ...grownLines(own!, other!, former!),
    ...grownLines(other!, own!, since!).map(([theirLine, line]) => [line, theirLine] as const),
  ].filter((versions) => !base.states || versions.some((line) => isKnownRow(line, base.states!)))
  const grown = new Map(
    pairs.flatMap((versions) => {
      const newest = newestOf(...versions, shown)
      return newest ? versions.map((line) => [wordsOf(line), newest] as const) : []
    }),
  )
  // Two may have begun a row with the same word: only one of them was typed on.
  const withGrown = (blocks: Blocks) => {
    const words = blocks.map(wordsOf)
    return blocks.map((block, at) => (words.indexOf(words[at]!) === at && grown.get(words[at]!)) || block)
  }
  const [before, ...now] = [former, own, other].map((blocks) => withGrown(blocks!))
  // A newer line that they lack was not taken out: they have written without having seen it.
  const seen = new Set([...since!, ...now[1]!].map(wordsOf))
  const isSeen = (block: RichTextNode) =>
    seen.has(wordsOf(block)) || [before!, since!, now[1]!].every((lines) => hasOneRow(lines, block))
  const [sharedLines, mineNow, theirsNow] = shareTodos([before!.filter(isSeen), ...now])
  const { items } = mergeLists([sharedLines!, mineNow!, theirsNow!], keyOf, (parts) => keepBoth(parts, shown))
  const blocks = withWholeLists(withTodosOnce(items))
  return {
    title: mine.title === base.title ? theirs.title : mine.title,
    content: withOneIdEach({ type: 'doc', content: hasRows ? withWholeTables(blocks) : blocks }),
  }
}
