import { isRecord, type RichTextNode } from '@vandrel/shared'
import { RESCUE_PREFIX } from '@/offline/notesDatabase'
import type { TodoTurn } from '@/api/tables/todosApi'
import type { NewNote, NotePatch, NoteSave, Todo, TodoPatch, TodoStatus } from '@vandrel/shared/wire/notes'

/** A change that waits on the device until the server has it. */
export type NoteOp =
  | { kind: 'create'; noteId: string; body: NewNote }
  | { kind: 'save'; noteId: string; body: NoteSave }
  | { kind: 'patch'; noteId: string; body: NotePatch }
  /** `title` is what the user knows it by, should the server refuse the change. */
  | {
      kind: 'todo'
      todoId: string
      title?: string
      body: TodoPatch & { status: TodoStatus }
      turn?: TodoTurn
    }

export interface NoteSyncOp {
  key: string
  /** Its place in the queue. */
  seq: number
  op: NoteOp
  /** A save that got no answer. It may have arrived: sent again first, it doesn't make what followed a conflict. */
  tried?: NoteOp
  /** What a save was written on, for when somebody else has saved the page meanwhile. */
  base?: WrittenOn
  /** Failed sends so far, of whatever kind. */
  attempts: number
  lastError: string | null
}

/** The text of a save that was given up. */
export interface RescueCopy {
  at: number
  body: NoteSave
}

export interface DroppedOp {
  message: string
  /** The page of which a rescue copy was kept; only saves leave one. */
  rescuedNoteId: string | null
  /** Older ones don't say. */
  at?: number
}

export type NoteText = Pick<NoteSave, 'title' | 'content'>

export interface WrittenOn extends NoteText {
  /** The page as the server last gave it. Whoever writes at the same time may not have seen what is newer. */
  since?: RichTextNode
  /** What has stood here since then, with the newest last. */
  shown?: readonly RichTextNode[]
  /** All that the text has grown from, also what others have written meanwhile. */
  states?: readonly RichTextNode[]
}

/** Brings back the turn of a recurring to-do. It replaces a tick that still waits, which would end the turn again. */
export const turnBackOp = ({ id, title, dueDate, remindAt }: Todo): NoteOp => ({
  kind: 'todo',
  todoId: id,
  title,
  body: { status: 'open', dueDate, remindAt },
})

export const noteOpKey = (op: NoteOp) => `${op.kind}:${op.kind === 'todo' ? op.todoId : op.noteId}`

export const rescueKey = (noteId: string) => RESCUE_PREFIX + noteId

export const isOpOfPage = (op: NoteOp, noteId: string) => op.kind !== 'todo' && op.noteId === noteId

export const isSameText = (one: NoteText, other: NoteText) =>
  one.title === other.title && JSON.stringify(one.content) === JSON.stringify(other.content)

/** Ticks travel on their own and are laid over a loaded page: they don't make it another text. */
const withoutTicks = ({ title, content }: NoteText) =>
  JSON.stringify([title, content], (name, value) => (name === 'checked' ? undefined : value))

export const isSameButTicks = (one: NoteText, other: NoteText) => withoutTicks(one) === withoutTicks(other)

/** Whether a waiting save holds something that a text written on from `writtenOn` has never seen. */
export const isUnseenSave = (waiting: NoteOp, writtenOn: NoteText) =>
  waiting.kind === 'save' && !isSameButTicks(waiting.body, writtenOn)

/** A merged save stays based on the version that the first unsent change was based on. */
export function mergeNoteOps(old: NoteOp | undefined, next: NoteOp): NoteOp {
  if (old?.kind === 'save' && next.kind === 'save') {
    const baseVersion = old.body.baseVersion ?? next.body.baseVersion
    return { ...next, body: { ...old.body, ...next.body, baseVersion } }
  }
  if (old?.kind === 'patch' && next.kind === 'patch') return { ...next, body: { ...old.body, ...next.body } }
  return next
}

/** A save that was changed while it was under way builds on the version that the server has just made. */
export function rebaseNoteOp(op: NoteOp, answer: unknown): NoteOp {
  const version = isRecord(answer) && isRecord(answer.note) ? answer.note.version : undefined
  if (op.kind !== 'save' || typeof version !== 'number') return op
  return { ...op, body: { ...op.body, baseVersion: version } }
}
