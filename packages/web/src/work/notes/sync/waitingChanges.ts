import { docPlainText, noteTemplateById, type RichTextNode } from '@vandrel/shared'
import type { FullNote, NewNote, Note, TodoStatus } from '@vandrel/shared/wire/notes'
import { isOpOfPage, type NoteOp } from './noteOps'

/* What the server or the cache tells is older than what still waits to be sent. These lay the one over the other. */

const EXCERPT_LENGTH = 200

export const excerptOf = (content: RichTextNode) =>
  docPlainText(content).replace(/\s+/g, ' ').trim().slice(0, EXCERPT_LENGTH)

/** The page as the server will make it. */
export function localPage(body: NewNote, userName: string | null): FullNote {
  const { title, content } = noteTemplateById(body.template)
  return {
    ...body,
    title,
    content,
    excerpt: '',
    color: null,
    icon: null,
    cover: null,
    pinned: false,
    sort: -1,
    version: 1,
    openTodos: 0,
    updatedAt: new Date().toISOString(),
    updatedByName: userName,
    deletedAt: null,
    canWrite: true,
    files: [],
    todos: [],
  }
}

export function entryWith<Entry extends Note>(entry: Entry, op: NoteOp): Entry {
  if (!isOpOfPage(op, entry.id)) return entry
  if (op.kind === 'save') return { ...entry, title: op.body.title, excerpt: excerptOf(op.body.content) }
  return op.kind === 'patch' ? { ...entry, ...op.body } : entry
}

export function pageWith(page: FullNote, op: NoteOp): FullNote {
  if (op.kind === 'todo') return withTodoStatus(page, op.todoId, op.body.status)
  if (op.kind !== 'save' || op.noteId !== page.id) return entryWith(page, op)
  // With its own version: if a colleague has saved meanwhile, the server must see the conflict.
  return { ...entryWith(page, op), content: op.body.content, version: op.body.baseVersion }
}

function withTodoStatus(page: FullNote, todoId: string, status: TodoStatus): FullNote {
  const todo = page.todos.find(({ id }) => id === todoId)
  if (!todo || todo.recurrence) return page

  const ticked = (node: RichTextNode): RichTextNode => ({
    ...node,
    ...(node.attrs?.todoId === todoId && { attrs: { ...node.attrs, checked: status === 'done' } }),
    ...(node.content && { content: node.content.map(ticked) }),
  })
  const todos = page.todos.map((one) => (one === todo ? { ...one, status } : one))
  return { ...page, todos, content: ticked(page.content) }
}

/** Ticks go last: a waiting save may be older than they are. */
export const pageWithAll = (page: FullNote, ops: readonly NoteOp[]) =>
  [...ops.filter(({ kind }) => kind !== 'todo'), ...ops.filter(({ kind }) => kind === 'todo')].reduce(
    pageWith,
    page,
  )

/** The pages of a notebook, those that the server has yet to hear of at the front. */
export function listWithAll(pages: readonly Note[], notebookId: string, ops: readonly NoteOp[]): Note[] {
  const unborn = ops.flatMap((op) =>
    op.kind === 'create' && op.body.notebookId === notebookId && !pages.some(({ id }) => id === op.noteId)
      ? localPage(op.body, null)
      : [],
  )
  return [...unborn.reverse(), ...pages].map((entry) => ops.reduce<Note>(entryWith, entry))
}
