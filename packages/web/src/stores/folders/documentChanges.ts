import { isPaid, tagsWithPaid, type FolderFieldType } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { FieldValue } from '@vandrel/shared/wire/folders'
import type { SetFields } from '@/api/optimistic'
import { formatFieldValue, type FieldInput } from './folderColumns'

/** `set` is that of an optimistic write, where a refusal is to take the change back. */
export function setPaidTag(doc: DocumentSummary, paid: boolean, set: SetFields = Object.assign) {
  if (paid === isPaid(doc)) return
  set(doc, { tags: tagsWithPaid(doc.tags, paid) })
}

/** Only the name is known; the server tells the rest with the next look. */
export function setCaseName(doc: DocumentSummary, name: string | null, set: SetFields = Object.assign) {
  if (!name) set(doc, { case: null })
  else if (name !== doc.case?.name)
    set(doc, { case: { id: '', name, number: null, kind: doc.case?.kind ?? 'project' } })
}

/** A value as the user has typed it. */
export function userFieldValue(type: FolderFieldType, value: FieldInput, previous?: FieldValue): FieldValue {
  return {
    value,
    text: formatFieldValue(type, value),
    ...(value === null
      ? { source: null, confidence: null, status: null }
      : { source: 'user', confidence: 1, status: 'confirmed' }),
    factId: previous?.factId ?? null,
    documentId: previous?.documentId ?? null,
    page: null,
  }
}
