import {
  normalizeEditorDoc,
  normalizeSearchText,
  readPositions,
  recipientLines,
  withoutPictures,
} from '@vandrel/shared'
import type { EditorDoc, EditorDocKind } from '@vandrel/shared/wire/editor'
import { plainExcerpt } from '../model/docText'
import { draftDiffers, type LocalDraft } from '../model/localDraft'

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
  searched: string
  /** What only this device has of it: whoever reads it at another one sees the old price. */
  unsaved?: string
}

export function listedDoc(doc: EditorDoc): ListedDoc {
  // A draft of the assistant that nobody has opened yet may still be markdown.
  const text = plainExcerpt(normalizeEditorDoc(doc.content), SEARCHED_LENGTH)
  const { recipient, number, subject, positions } = doc.meta ?? {}
  const addressed = recipientLines(recipient)
  // Many offers and invoices keep the template's title and greeting.
  const excerpt = [doc.billing?.number, addressed[0], text].filter(Boolean).join(' · ')
  const rows = readPositions(positions).map(({ line }) => line.description)
  return {
    doc,
    excerpt: excerpt.length > EXCERPT_LENGTH ? `${excerpt.slice(0, EXCERPT_LENGTH - 1).trimEnd()}…` : excerpt,
    searched: normalizeSearchText(
      [doc.title, text, doc.billing?.number, number, subject, ...addressed, ...rows].join('\n'),
    ),
  }
}

/** The server lists documents without their pictures. */
const wordsDiffer = (draft: LocalDraft, doc: EditorDoc) =>
  draftDiffers(
    { ...draft, content: withoutPictures(draft.content) },
    { ...doc, content: withoutPictures(doc.content) },
  )

/** Those that somebody has deleted come first. */
export const withDrafts = (docs: readonly EditorDoc[], drafts: readonly LocalDraft[]): ListedDoc[] => [
  ...drafts
    .filter(({ docId }) => docs.every(({ id }) => id !== docId))
    .map(({ docId: id, title, kind, content, meta = {}, baseVersion: version, savedAt }) => {
      const updatedAt = new Date(savedAt).toISOString()
      const doc = { id, title, kind, content, meta, version, caseId: null, updatedAt }
      return { ...listedDoc(doc), unsaved: 'nur auf diesem Gerät' }
    }),
  ...docs.map((doc) => {
    const isChanged = drafts.some((draft) => draft.docId === doc.id && wordsDiffer(draft, doc))
    return { ...listedDoc(doc), unsaved: isChanged ? 'nicht gespeichert' : undefined }
  }),
]

export function filterDocs(docs: readonly ListedDoc[], kind: KindFilter, search: string): ListedDoc[] {
  const words = search.split(/\s+/).map(normalizeSearchText)
  return docs.filter(
    ({ doc, searched }) =>
      (kind === 'all' || doc.kind === kind) && words.every((word) => searched.includes(word)),
  )
}
