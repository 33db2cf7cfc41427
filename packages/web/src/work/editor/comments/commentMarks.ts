import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { isRecord, looseText, type RichTextNode } from '@vandrel/shared'
import type { EditorComment } from '@vandrel/shared/wire/editor'
import { counted } from '@/platform/format'

export interface CommentRange {
  from: number
  to: number
  text: string
}

const MAX_QUOTE_LENGTH = 90

export function newCommentId(): string {
  const chance = Math.floor(Math.random() * 36 ** 5)
  return `k${Date.now().toString(36)}${chance.toString(36).padStart(5, '0')}`
}

/** The marked stretches of all comments by id, found in one walk. */
export function rangesByComment(doc: Node): Map<string, CommentRange[]> {
  const found = new Map<string, CommentRange[]>()
  doc.descendants(({ text, marks, nodeSize }, from) => {
    if (!text) return
    for (const { type, attrs } of marks) {
      if (type.name !== 'comment') continue
      const id = attrs.id as string
      const ranges = found.get(id) ?? []
      const last = ranges.at(-1)
      if (last?.to === from) Object.assign(last, { to: from + nodeSize, text: last.text + text })
      else found.set(id, [...ranges, { from, to: from + nodeSize, text }])
    }
  })
  return found
}

export const commentRanges = (editor: Editor, id: string) => rangesByComment(editor.state.doc).get(id) ?? []

export function quoteOf(ranges: readonly CommentRange[]): string {
  const quote = ranges.map(({ text }) => text).join(' … ')
  return quote.length > MAX_QUOTE_LENGTH ? `${quote.slice(0, MAX_QUOTE_LENGTH)}…` : quote
}

/** Other comments on the same words keep their marks. */
export function removeCommentMark(editor: Editor, id: string) {
  const { tr, doc, schema } = editor.state
  const mark = schema.marks.comment?.create({ id })
  if (!mark) return
  tr.removeMark(0, doc.content.size, mark)
  // Undo knows nothing of the list of comments: it would bring back a mark that belongs to none.
  if (tr.docChanged) editor.view.dispatch(tr.setMeta('addToHistory', false))
}

/** For whoever sends the document: a colleague may have asked them to wait. */
export function openCommentsText(comments: readonly EditorComment[] = []): string | null {
  const open = comments.filter(({ resolved }) => !resolved)
  const authors = new Set(open.map(({ author }) => author))
  return open.length > 0
    ? `${counted(open.length, 'Kommentar ist', 'Kommentare sind')} noch offen (${[...authors].join(', ')}).`
    : null
}

/** The text with the marks of open comments only: those of others could not be taken away any more. */
export function withMarksOf(comments: readonly EditorComment[] = [], content: RichTextNode): RichTextNode {
  const open = new Set<unknown>(comments.flatMap(({ id, resolved }) => (resolved ? [] : id)))
  const marks = content.marks?.filter(({ type, attrs }) => type !== 'comment' || open.has(attrs?.id))
  return {
    ...content,
    ...(marks && { marks }),
    ...(content.content && { content: content.content.map((node) => withMarksOf(comments, node)) }),
  }
}

/** The comments among whatever a stored document holds in their place. */
export function sanitizeComments(value: unknown): EditorComment[] {
  if (!Array.isArray(value)) return []
  return value.filter(isRecord).flatMap(({ id, text, author, authorId, at, resolved }) =>
    typeof id === 'string' && typeof text === 'string'
      ? {
          id,
          text,
          author: looseText(author),
          authorId: typeof authorId === 'string' ? authorId : null,
          at: looseText(at),
          resolved: !!resolved,
        }
      : [],
  )
}
