/*
 * Finds a query typed after a sign such as "/" or "@" and says where it stands. The readers take
 * the text before the caret and return the words behind the sign, or null. queryAtCaret feeds them
 * from the editor and turns the result into a document range, which rectAt measures for a floating
 * menu.
 */
import type { Editor } from '@tiptap/core'

export const NOTE_SLASH_ITEMS = [
  {
    id: 'heading',
    label: 'Überschrift',
    hint: 'Neuer Abschnitt',
    icon: 'heading',
    words: ['titel', 'h2', 'heading'],
  },
  {
    id: 'bullet',
    label: 'Liste',
    hint: 'Punkte untereinander',
    icon: 'list-ul',
    words: ['aufzählung', 'punkte', 'list'],
  },
  {
    id: 'todo',
    label: 'To-do',
    hint: 'Check-Liste mit Haken',
    icon: 'list-check',
    words: ['todo', 'aufgabe', 'checkliste', 'haken'],
  },
  { id: 'table', label: 'Tabelle', hint: '3 × 3 mit Kopfzeile', icon: 'table', words: ['table', 'raster'] },
  {
    id: 'image',
    label: 'Bild oder Foto',
    hint: 'Datei oder Kamera',
    icon: 'image',
    words: ['foto', 'bild', 'kamera', 'image'],
  },
  {
    id: 'file',
    label: 'Anhang',
    hint: 'Datei an die Seite hängen',
    icon: 'paperclip',
    words: ['datei', 'file', 'pdf'],
  },
  {
    id: 'mention',
    label: 'Erwähnung',
    hint: 'Person, Dokument, Projekt …',
    icon: 'at',
    words: ['person', 'verlinken', 'link', 'mention'],
  },
] as const

export type NoteSlashItem = (typeof NOTE_SLASH_ITEMS)[number]

export type NoteTool = NoteSlashItem['id'] | 'bold' | 'dictate'

/**
 * An empty query keeps all items. Labels match anywhere, the other words only from their start:
 * "liste" finds "Liste" but not the to-do, whose word is "checkliste".
 */
export function filterNoteSlashItems(query: string): NoteSlashItem[] {
  const typed = query.trim().toLowerCase()
  return NOTE_SLASH_ITEMS.filter(
    ({ label, words }) => label.toLowerCase().includes(typed) || words.some((word) => word.startsWith(typed)),
  )
}

/** What follows a "/" at the end of the text; null when there is none. "45 € /h" or "45,- /h" is a price. */
export const noteSlashQuery = (text: string) =>
  /(?:^|(?<![\d€-]|Euro|EUR)\s)\/([\p{L}\d-]{0,20})$/u.exec(text)?.[1] ?? null

export const noteMentionQuery = (text: string) => /(?:^|\s)@([\p{L}\d. -]{0,30})$/u.exec(text)?.[1] ?? null

/** A query before the caret; the range begins at its sign. */
export interface TypedQuery {
  query: string
  from: number
  to: number
}

export function queryAtCaret(editor: Editor, read: (text: string) => string | null): TypedQuery | null {
  const { $from, empty } = editor.state.selection
  if (!editor.isEditable || !empty || !$from.parent.isTextblock) return null
  // Each leaf node gives exactly one character, so that offsets in this string match document
  // positions. A hard break becomes a line break, after which a sign counts as standing at the
  // start.
  const before = $from.parent.textBetween(0, $from.parentOffset, undefined, ({ type }) =>
    type.name === 'hardBreak' ? '\n' : '\uFFFC',
  )
  const query = read(before)
  // The extra 1 is the sign: with the caret at 12, "/tab" gives the query "tab" and the range 8 to
  // 12.
  return query === null ? null : { query, from: $from.pos - query.length - 1, to: $from.pos }
}

/** For a menu that floats at a place in the text; null when that can't be measured. */
export function rectAt(editor: Editor, typed: TypedQuery | null) {
  // The range may be older than the document, and coordsAtPos throws for a position beyond its
  // end.
  if (!typed || editor.isDestroyed || typed.from > editor.state.doc.content.size) return null
  const { left, top, bottom } = editor.view.coordsAtPos(typed.from)
  return { left, top, width: 0, height: bottom - top }
}
