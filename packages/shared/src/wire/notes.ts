import type { RECURRENCE_KINDS } from '../calendar/recurrence'
import type { NoteColor } from '../editor/noteTemplates'
import type { RichTextNode } from '../editor/richText'
import type { Card } from '../pendro/cards'

/** `team`: all members except guests read and write. `shared`: only those in the list of shares. */
export type NotebookVisibility = 'private' | 'team' | 'shared'

export interface NoteShare {
  /** `case` is a project. */
  kind: 'user' | 'group' | 'case'
  id: string
  name: string
  canWrite: boolean
}

export interface NoteSection {
  id: string
  name: string
  color: NoteColor
}

export interface Notebook {
  id: string
  name: string
  color: NoteColor | null
  visibility: NotebookVisibility
  shares: NoteShare[]
  ownerId: string
  isOwner: boolean
  /** The signed-in user may add pages and sections, and edit them. */
  canWrite: boolean
  pageCount: number
  /** In the order in which they are shown. */
  sections: NoteSection[]
}

export interface NotebookSharing {
  visibility: NotebookVisibility
  /** Empty unless `shared`. */
  shares: Omit<NoteShare, 'name'>[]
}

/** A page as lists give it. */
export interface Note {
  /** Made by the client, so that a creation that is sent twice makes no copy. */
  id: string
  notebookId: string
  sectionId: string | null
  title: string
  excerpt: string
  /** Of its card in the overview. */
  color: NoteColor | null
  /** One emoji. */
  icon: string | null
  /** The colour of its title band. */
  cover: NoteColor | null
  pinned: boolean
  sort: number
  template: string | null
  /** 1 for a new page; every save raises it. */
  version: number
  openTodos: number
  updatedAt: string
  updatedByName: string | null
  /** Set while the page is in the trash. */
  deletedAt: string | null
  canWrite: boolean
}

export interface FullNote extends Note {
  /** Its task items carry the id of their to-do as `todoId`. */
  content: RichTextNode
  files: NoteFile[]
  todos: Todo[]
}

export interface NewNote {
  id: string
  notebookId: string
  sectionId: string | null
  template: string
}

export interface NoteSave {
  title: string
  content: RichTextNode
  baseVersion: number
}

export interface NoteSaveResult {
  note: Pick<FullNote, 'version' | 'updatedAt' | 'todos' | 'openTodos'> & Partial<Pick<FullNote, 'deletedAt'>>
  /** The page had changed since `baseVersion`. The save holds all the same; what it overwrote is kept as a version. */
  conflict: boolean
}

export type NotePatch = Partial<Pick<Note, 'pinned' | 'icon' | 'cover' | 'color' | 'sectionId'>>

export interface NoteOrder {
  kind: 'notes' | 'notebooks' | 'sections'
  /** In their new order. Of pages, only those that were shown. */
  ids: string[]
}

export interface NoteFile {
  id: string
  fileName: string
}

export interface NewNoteFile {
  fileName: string
  mime: string
  dataBase64: string
}

export interface NoteVersion {
  id: string
  createdAt: string
  /** `conflict`: overwritten by a save with an outdated base. `restore`: the state before a version was restored. */
  reason: 'edit' | 'conflict' | 'restore'
  title: string
  /** What it says where the state after it says something else. */
  excerpt?: string
  createdByName?: string | null
}

export interface NoteSearchHit {
  id: string
  title: string
  notebookName: string
  sectionName?: string | null
  /** With its matches between "<<" and ">>". */
  snippet?: string | null
}

export type TodoStatus = 'open' | 'done'

export type TodoRecurrence = (typeof RECURRENCE_KINDS)[number]

export interface TodoInput {
  title: string
  dueDate: string | null
  remindAt: string | null
  recurrence: TodoRecurrence | null
  /** Null means whoever made it. */
  assigneeId: string | null
}

/** One that recurs comes back `open` with its next due day when it is set to `done`. */
export interface Todo extends TodoInput {
  id: string
  status: TodoStatus
  assigneeName: string | null
  /** The page on which it stands. */
  noteId: string | null
  noteTitle: string | null
}

export type NewTodo = Pick<TodoInput, 'title'> & Partial<TodoInput>

export type TodoPatch = Partial<TodoInput & { status: TodoStatus }>

export interface TodoBatch {
  /** `note`: the to-dos go onto a new page with the title `noteTitle`. */
  target: 'note' | 'list'
  noteTitle: string
  /** The card that proposed them. */
  draftId: string
  source: string
  items: TodoInput[]
}

export interface TodoBatchResult {
  todos: Todo[]
  noteId: string | null
}

export interface TodoDraftItem extends Partial<Omit<TodoInput, 'title'>> {
  id: string
  title: string
  /** The passage of the source that gave rise to it. */
  quote?: string | null
  page?: number | null
}

/** To-dos that the assistant proposes. */
export interface TodoDraftCardData extends Card {
  kind: 'todo_draft'
  title: string
  items: TodoDraftItem[]
  target: TodoBatch['target']
  noteTitle?: string | null
  /** Says where the points come from. */
  source: string
  sourceHref?: string | null
}
