import { normalizeEditorDoc } from '@vandrel/shared'
import type { EditorDoc, EditorDocKind } from '@vandrel/shared/wire/editor'
import { plainExcerpt } from '../model/docText'

const SEARCHED_LENGTH = 4000
const EXCERPT_LENGTH = 90

export type KindFilter = 'all' | EditorDocKind

export const KIND_FILTERS: readonly { value: KindFilter; label: string }[] = [
  { value: 'all', label: 'Alle' },
  { value: 'letter', label: 'Briefe' },
  { value: 'offer', label: 'Angebote' },
  { value: 'invoice', label: 'Rechnungen' },
  { value: 'report', label: 'Berichte' },
  { value: 'note', label: 'Notizen' },
]

export const KIND_ICONS: Record<EditorDocKind, string> = {
  letter: 'envelope',
  offer: 'euro-sign',
  invoice: 'coins',
  report: 'square-check',
  note: 'pen',
  other: 'file-lines',
}

/** A document with its text, which is read once and not at every key of a search. */
export interface ListedDoc {
  doc: EditorDoc
  excerpt: string
  searched: string[]
}

export function listedDoc(doc: EditorDoc): ListedDoc {
  // A draft of the assistant that nobody has opened yet may still be markdown.
  const text = plainExcerpt(normalizeEditorDoc(doc.content), SEARCHED_LENGTH)
  return {
    doc,
    excerpt: text.length > EXCERPT_LENGTH ? `${text.slice(0, EXCERPT_LENGTH - 1).trimEnd()}…` : text,
    searched: [doc.title.toLowerCase(), text.toLowerCase()],
  }
}

export function filterDocs(docs: readonly ListedDoc[], kind: KindFilter, search: string): ListedDoc[] {
  const wanted = search.trim().toLowerCase()
  return docs.filter(
    ({ doc, searched }) =>
      (kind === 'all' || doc.kind === kind) && searched.some((text) => text.includes(wanted)),
  )
}
