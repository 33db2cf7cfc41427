import { isRecord, makeText, mergeFields, paragraph, type RichTextNode } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import { canonicalJson, lcsPairs } from './compare'
import { blocksOf } from './docText'

export const CONFLICT_NOTICE =
  'Hier haben Du und jemand anders dieselbe Stelle geändert. Oben die andere Fassung, darunter Deine – lösch die, die nicht stimmt (und diesen Hinweis).'

export const conflictParagraph = () => paragraph(makeText(CONFLICT_NOTICE, [{ type: 'bold' }]))

export interface MergeCounts {
  /** Places that both sides changed differently. */
  conflicts: number
  /** Places that only the other side changed. */
  tookTheirs: number
}

export interface DocVersion {
  content: unknown
  meta: EditorDocMeta
  title: string
}

export interface MergedDoc extends DocVersion, MergeCounts {
  content: RichTextNode
}

/** The editor writes these out in every block it has held; a template or the assistant doesn't. That is no change. */
const DEFAULT_ATTRS: Record<string, unknown> = { indent: 0, start: 1, colspan: 1, rowspan: 1, alt: '' }

function withoutDefaults({ attrs, content, ...node }: RichTextNode): RichTextNode {
  const chosen = Object.entries(attrs ?? {}).filter(([name, value]) => value !== DEFAULT_ATTRS[name])
  return { ...node, attrs: Object.fromEntries(chosen), content: content?.map(withoutDefaults) }
}

/** One version's blocks, handed out stretch by stretch. */
function readerOf(blocks: readonly RichTextNode[]) {
  const texts = blocks.map((block) => canonicalJson(withoutDefaults(block)))
  let next = 0
  return {
    texts,
    /** The blocks before `anchor`, or all that are left. Reading goes on behind the anchor. */
    readUpTo(anchor = blocks.length) {
      const stretch = { blocks: blocks.slice(next, anchor), text: texts.slice(next, anchor).join('\n') }
      next = anchor + 1
      return stretch
    },
  }
}

/**
 * Blocks that neither side has touched are the anchors. Between two of them the side that changed something wins;
 * where both did, both versions stay, below a notice.
 */
export function mergeBlocks(
  base: readonly RichTextNode[],
  mine: readonly RichTextNode[],
  theirs: readonly RichTextNode[],
): MergeCounts & { blocks: RichTextNode[] } {
  const readers = { base: readerOf(base), mine: readerOf(mine), theirs: readerOf(theirs) }
  const merged = { blocks: [] as RichTextNode[], conflicts: 0, tookTheirs: 0 }

  function mergeUpTo(inBase?: number, inMine?: number, inTheirs?: number) {
    const before = readers.base.readUpTo(inBase)
    const own = readers.mine.readUpTo(inMine)
    const other = readers.theirs.readUpTo(inTheirs)

    if (own.text === other.text || other.text === before.text) {
      merged.blocks.push(...own.blocks)
    } else if (own.text === before.text) {
      merged.blocks.push(...other.blocks)
      merged.tookTheirs++
    } else {
      merged.blocks.push(conflictParagraph(), ...other.blocks, ...own.blocks)
      merged.conflicts++
    }
  }

  const keptByThem = new Map(lcsPairs(readers.base.texts, readers.theirs.texts))
  for (const [inBase, inMine] of lcsPairs(readers.base.texts, readers.mine.texts)) {
    if (!keptByThem.has(inBase)) continue
    mergeUpTo(inBase, inMine, keptByThem.get(inBase))
    merged.blocks.push(mine[inMine]!)
  }
  mergeUpTo()
  return merged
}

/** Merges the text block by block, and meta and title field by field; of a field that both changed, mine stays. */
export function mergeEditorDocs(base: DocVersion, mine: DocVersion, theirs: DocVersion): MergedDoc {
  const text = mergeBlocks(blocksOf(base.content), blocksOf(mine.content), blocksOf(theirs.content))
  const meta = mergeFields(base.meta, mine.meta, theirs.meta)
  const title = mergeFields({ title: base.title }, { title: mine.title }, { title: theirs.title })
  return {
    content: { type: 'doc', ...(isRecord(mine.content) && mine.content), content: text.blocks },
    meta: meta.merged,
    title: title.tookTheirs.length > 0 ? theirs.title : mine.title,
    conflicts: text.conflicts + meta.conflicts.length + title.conflicts.length,
    tookTheirs: text.tookTheirs + meta.tookTheirs.length + title.tookTheirs.length,
  }
}
