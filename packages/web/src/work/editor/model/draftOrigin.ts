import type { RichTextNode } from '@vandrel/shared'
import type { EditorDocKind } from '@vandrel/shared/wire/editor'
import { canonicalJson } from './compare'
import { blocksOf } from './docText'
import type { LocalDraft } from './localDraft'
import { lastShared, mergeEditorDocs, type DocVersion, type MergedDoc } from './merge'

/**
 * What a draft started from: the version that both sides last shared, then the saves since whose answers were lost.
 * A letter may hold photos, so a block that stands in the draft, too, is only named by its place there.
 */
export type DraftOrigin = (Omit<DocVersion, 'content'> & { blocks: (RichTextNode | number)[] })[]

export function originOf(draft: RichTextNode, versions: readonly DocVersion[]): DraftOrigin {
  const own = blocksOf(draft).map(canonicalJson)
  const packed = (block: RichTextNode) => {
    const place = own.indexOf(canonicalJson(block))
    return place < 0 ? block : place
  }
  return versions.map(({ content, meta, title }) => ({ blocks: blocksOf(content).map(packed), meta, title }))
}

/** The draft, together with what was written since it began. Null when it doesn't know what it started from. */
export function mergeDraft(
  draft: LocalDraft,
  current: DocVersion & { kind: EditorDocKind },
): (MergedDoc & { kind: EditorDocKind }) | null {
  const own = blocksOf(draft.content)
  const unpacked = (block: RichTextNode | number) => (typeof block === 'number' ? own[block] : block)
  const [base, ...unanswered] = (draft.origin ?? []).map(({ blocks, ...version }) => ({
    ...version,
    content: { type: 'doc', content: blocks.map(unpacked) },
  }))
  if (!base) return null
  const mine = { ...draft, meta: draft.meta ?? {} }
  // The last save may have left with the page.
  const merged = mergeEditorDocs(lastShared(base, [...unanswered, mine], current), mine, current)
  return { ...merged, kind: draft.kind === draft.baseKind ? current.kind : draft.kind }
}
