import { noteTemplateById } from '@vandrel/shared'
import type { Note, NotebookSharing, NotebookVisibility, NoteShare } from '@vandrel/shared/wire/notes'
import { counted } from '@/platform/format'

export const VISIBILITIES: Record<NotebookVisibility, { icon: string; label: string }> = {
  private: { icon: 'lock', label: 'Nur ich' },
  team: { icon: 'users', label: 'Team' },
  shared: { icon: 'share-nodes', label: 'Geteilt' },
}

/** The people, groups or projects that read the notebook: guests are among the people, or see one of the projects. */
export const sharedWith = (wanted: NoteShare['kind'], { visibility, shares }: NotebookSharing) =>
  visibility === 'shared' ? shares.flatMap(({ kind, id }) => (kind === wanted ? id : [])) : []

export const notePath = (noteId: string) => `/notizen/${encodeURIComponent(noteId)}`

export const pageTitle = ({ title }: { title: string }) => title || 'Ohne Titel'

export const notePageIcon = ({ template }: Pick<Note, 'template'>) =>
  template && template !== 'blank' ? noteTemplateById(template).icon : 'file-lines'

export const comparePinned = (one: Note, other: Note) => Number(other.pinned) - Number(one.pinned)

export const comparePages = (one: Note, other: Note) => comparePinned(one, other) || one.sort - other.sort

/** What to know before pages go to the trash: their to-dos then stand on nobody's list any more. */
export function leavingTodos(pages: readonly Pick<Note, 'openTodos'>[]): string {
  const open = pages.reduce((sum, { openTodos }) => sum + openTodos, 0)
  return open > 0
    ? ` ${counted(open, 'offenes To-do verschwindet', 'offene To-dos verschwinden')} damit aus allen Listen.`
    : ''
}

export const notePdfName = (title: string) =>
  `${title.replace(/[^\p{L}\d ._-]+/gu, '').trim() || 'Notiz'}.pdf`
