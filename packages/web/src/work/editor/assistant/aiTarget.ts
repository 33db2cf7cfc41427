import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { EditorState } from '@tiptap/pm/state'
import { paragraph } from '@vandrel/shared'
import { isInlineNode, textToNodes } from '../model/docText'
import { sanitizeBlocks } from '../model/sanitize'
import { docOutline } from '../schema/outline'

/** The place that a suggestion is for. Its positions don't follow later edits. */
export interface AiTarget {
  from: number
  to: number
  /** Empty for a bare caret. */
  text: string
  /** The heading above. */
  section: string
}

export type InsertMode = 'replace' | 'below'

const textBetween = (doc: Node, from: number, to: number) => doc.textBetween(from, to, '\n')

export function targetOf({ doc, selection: { from, to } }: EditorState): AiTarget {
  const section = docOutline(doc).findLast(({ pos }) => pos <= from)?.text ?? ''
  return { from, to, text: textBetween(doc, from, to), section }
}

/** A suggestion as blocks that the editor accepts. */
export function suggestionBlocks(text: string) {
  const nodes = textToNodes(text)
  return sanitizeBlocks(nodes.some(isInlineNode) ? [paragraph(...nodes)] : nodes)
}

/** Behind the top-level block at a position. An empty one may give its place instead. */
function roomForBlocks(doc: Node, pos: number, takesEmptyBlock: boolean) {
  const $pos = doc.resolve(pos)
  if ($pos.depth === 0) return doc.content.size
  const isEmptyBlock = $pos.depth === 1 && $pos.parent.isTextblock && $pos.parent.content.size === 0
  return isEmptyBlock && takesEmptyBlock ? { from: $pos.before(1), to: $pos.after(1) } : $pos.after(1)
}

/** Marked text that has changed since is never replaced. False when the editor refused the change. */
export function insertSuggestion(editor: Editor, text: string, target: AiTarget, mode: InsertMode): boolean {
  const { doc } = editor.state
  const [from, to] = [Math.min(target.from, doc.content.size), Math.min(target.to, doc.content.size)]
  const isIntact = target.text !== '' && textBetween(doc, from, to) === target.text
  const blocks = suggestionBlocks(text)
  const chain = editor.chain().focus()

  if (isIntact && mode === 'replace') {
    const flowsInline = textToNodes(text).some(isInlineNode)
    chain.insertContentAt({ from, to }, flowsInline ? (blocks[0]?.content ?? []) : blocks).run()
  } else {
    chain.insertContentAt(roomForBlocks(doc, isIntact ? to : from, !isIntact), blocks).run()
  }
  return editor.state.doc !== doc
}
