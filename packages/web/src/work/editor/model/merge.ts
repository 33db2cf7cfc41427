import { docPlainText, isRecord, makeText, mergeFields, paragraph, type RichTextNode } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import { withCommentsOf, withoutComments } from './commentPlaces'
import { canonicalJson } from './compare'
import { blocksOf } from './docText'
import { mergeComments, mergeLists, mergePositions, type MergeCounts } from './mergeLists'

export const CONFLICT_NOTICE =
  'Hier haben Du und jemand anders dieselbe Stelle geändert. Oben die andere Fassung, darunter Deine – lösch die, die nicht stimmt (und diesen Hinweis).'

export const conflictParagraph = (where = '') =>
  paragraph(makeText(CONFLICT_NOTICE + where, [{ type: 'bold' }]))

export const hasConflictNotice = (content: unknown) => docPlainText(content).includes(CONFLICT_NOTICE)

/** `conflicts` counts the places in the text, where both versions stand below a notice. */
export interface MergeOutcome extends MergeCounts {
  /** Both sides changed the positions, and the table holds the rows of both. */
  joinedPositions: boolean
  /** The fields that both sides changed, `title` among them. They have room for one value. */
  keptMine: string[]
}

export interface DocVersion {
  content: unknown
  meta: EditorDocMeta
  title: string
}

export interface MergedDoc extends DocVersion, MergeOutcome {
  content: RichTextNode
}

/** The editor writes these out in every block it has held; a template or the assistant doesn't. That is no change. */
const DEFAULT_ATTRS: Record<string, unknown> = { indent: 0, start: 1, colspan: 1, rowspan: 1, alt: '' }

/** A block as it is compared with others: a comment in it is no change of its words, either. */
export function wordingOf({ attrs, content, ...node }: RichTextNode): RichTextNode {
  const chosen = Object.entries(attrs ?? {}).filter(([name, value]) => value !== DEFAULT_ATTRS[name])
  return {
    ...node,
    attrs: Object.fromEntries(chosen),
    content: content && withoutComments(content.map(wordingOf)),
  }
}

/** Where both sides changed the same stretch, both versions stay, below a notice. */
export function mergeBlocks(
  base: readonly RichTextNode[],
  mine: readonly RichTextNode[],
  theirs: readonly RichTextNode[],
): MergeCounts & { blocks: RichTextNode[] } {
  const { items, ...counts } = mergeLists(
    [base, mine, theirs],
    (block) => canonicalJson(wordingOf(block)),
    ([, own, other]) => [conflictParagraph(), ...other, ...own],
    withCommentsOf,
  )
  return { blocks: withCommentsOf(items, [...mine, ...theirs], true), ...counts }
}

/** Positions and comments count one by one: somebody may have added to them. */
const partsOf = ({ content, meta, title }: DocVersion) =>
  [...blocksOf(content).map(wordingOf), ...Object.entries(meta).flatMap(itemsOf), title].map(canonicalJson)

const itemsOf = ([key, value]: [string, unknown]) => [value].flat().map((item) => [key, item])

/**
 * What both sides last shared. That may be a save whose answer got lost: when the other version has all that was new in
 * it, and nothing that it took out, that one was written on top of it.
 */
export function lastShared(confirmed: DocVersion, unanswered: readonly DocVersion[], theirs: DocVersion) {
  const [known, there] = [new Set(partsOf(confirmed)), new Set(partsOf(theirs))]
  const hasArrived = (save: DocVersion) => {
    const parts = new Set(partsOf(save))
    const added = [...parts].filter((part) => !known.has(part))
    const isBack = (part: string) => known.has(part) && !parts.has(part)
    return added.length > 0 && added.every((part) => there.has(part)) && ![...there].some(isBack)
  }
  return unanswered.findLast(hasArrived) ?? confirmed
}

/** Nobody has written a notice: it goes once somebody has chosen a version. */
const passagesOf = ({ content, meta, title }: DocVersion) =>
  [title, ...blocksOf(content).map(docPlainText), ...listOf(meta.positions).map(canonicalJson)].filter(
    (passage) => passage && !passage.includes(CONFLICT_NOTICE),
  )

const wordsOf = (passage: string) => new Set(passage.split(/[\s"]+/))

/** A colleague who puts it differently replaces fewer words. */
const MOST_REWORDED = 2

/**
 * Whether a newer version lacks what was saved since `before`, because somebody has kept their own text instead: an old
 * passage is back in its place, or most of its words are gone.
 */
export function isDisplaced(before: DocVersion, saved: DocVersion, newer: DocVersion): boolean {
  const [old, own, there] = [before, saved, newer].map(passagesOf) as [string[], string[], string[]]
  const [known, left] = [wordsOf(old.join(' ')), wordsOf(there.join(' '))]
  const isCut = (passage: string) => [...wordsOf(passage)].some((word) => !left.has(word))
  const missing = own.filter((passage) => !old.includes(passage) && isCut(passage))
  const isBack = (passage: string) => there.includes(passage) && !own.includes(passage)
  if (missing.length > 0 && old.some(isBack)) return true
  return missing.some((passage) => {
    const added = [...wordsOf(passage)].filter((word) => !known.has(word))
    const gone = added.filter((word) => !left.has(word)).length
    return gone > MOST_REWORDED && gone > added.length / 2
  })
}

/** Both versions of such a row count in the sum until one is deleted. */
function markContested(blocks: RichTextNode[], rows: readonly string[]): RichTextNode[] {
  const where = ` Es geht um ${rows.map((row) => `„${row}“`).join(' und ')} in den Positionen.`
  return blocks.flatMap((block) => (block.type === 'positions' ? [conflictParagraph(where), block] : block))
}

const listOf = <Item>(stored: Item[] | undefined) =>
  (Array.isArray(stored) ? stored.filter(isRecord) : []) as Item[]

/** Merges the text block by block, positions and comments entry by entry, and all else field by field. */
export function mergeEditorDocs(base: DocVersion, mine: DocVersion, theirs: DocVersion): MergedDoc {
  const text = mergeBlocks(blocksOf(base.content), blocksOf(mine.content), blocksOf(theirs.content))
  const fields = mergeFields(base.meta, mine.meta, theirs.meta)
  const title = mergeFields({ title: base.title }, { title: mine.title }, { title: theirs.title })

  const meta: EditorDocMeta = fields.merged
  const contested = [...title.conflicts, ...fields.conflicts].map(({ key }) => key)
  const listsAt = <Item>(read: (meta: EditorDocMeta) => Item[] | undefined) =>
    [listOf(read(base.meta)), listOf(read(mine.meta)), listOf(read(theirs.meta))] as const
  const [joinedPositions, joinedComments] = [contested.includes('positions'), contested.includes('comments')]
  if (joinedPositions) {
    const { positions, contestedRows } = mergePositions(listsAt((one) => one.positions))
    meta.positions = positions
    if (contestedRows.length > 0) text.blocks = markContested(text.blocks, contestedRows)
  }
  if (joinedComments) meta.comments = mergeComments(listsAt(({ comments }) => comments))

  return {
    content: { type: 'doc', ...(isRecord(mine.content) && mine.content), content: text.blocks },
    meta,
    title: title.tookTheirs.length > 0 ? theirs.title : mine.title,
    conflicts: text.conflicts,
    tookTheirs: text.tookTheirs + fields.tookTheirs.length + title.tookTheirs.length + Number(joinedComments),
    joinedPositions,
    keptMine: contested.filter((key) => key !== 'positions' && key !== 'comments'),
  }
}
