import { closeHistory } from '@tiptap/pm/history'
import type { Node } from '@tiptap/pm/model'
import type { EditorState, Transaction } from '@tiptap/pm/state'

export interface Match {
  from: number
  to: number
}

/** Stands for a line break, so that no match runs across it and every character keeps its position. */
const NO_TEXT = '\0'

export function findMatches(doc: Node, query: string, caseSensitive: boolean): Match[] {
  if (!query) return []
  const fold = (text: string) => (caseSensitive ? text : text.toLowerCase())
  const wanted = fold(query)
  const matches: Match[] = []
  doc.descendants((node, pos) => {
    if (!node.isTextblock) return true
    const text = fold(node.textBetween(0, node.content.size, undefined, NO_TEXT))
    // A few letters, such as İ, are longer in lower case: the places found would be the wrong ones.
    if (text.length !== node.content.size) return false
    for (let at = text.indexOf(wanted); at >= 0; at = text.indexOf(wanted, at + wanted.length)) {
      matches.push({ from: pos + 1 + at, to: pos + 1 + at + wanted.length })
    }
    return false
  })
  return matches
}

/** One step of undo. The new text keeps the marks of what it replaces, a link or a comment too. */
export function replaceAllMatches(state: EditorState, matches: readonly Match[], text: string): Transaction {
  const tr = closeHistory(state.tr)
  for (const { from, to } of matches.toReversed()) {
    if (text) tr.replaceWith(from, to, state.schema.text(text, state.doc.nodeAt(from)?.marks))
    else tr.delete(from, to)
  }
  return tr
}

export const replaceMatch = (state: EditorState, match: Match, text: string) =>
  replaceAllMatches(state, [match], text)
