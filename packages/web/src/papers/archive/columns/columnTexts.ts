/*
 * Words and rules for a folder's columns: cleaning a typed name, describing a column and naming
 * its two sort directions by type.
 */
import type { FolderFieldType } from '@vandrel/shared'
import { FIELD_TYPE_LABELS, isNumericType, type FolderColumn } from '@/stores/folders/folderColumns'

export const FIELD_LABEL_MAX = 80
export const VALUES_STAY_NOTE = 'Die Werte bleiben am Dokument erhalten – nur die Spalte verschwindet.'

export const fieldLabelOf = (typed: string) => typed.trim().slice(0, FIELD_LABEL_MAX)

/** The column's new name; empty when the typed text would change nothing. */
export function newLabelFor({ label }: FolderColumn, typed: string): string {
  // Compares the cleaned text: for the column "Preis", both " Preis " and blanks alone give an
  // empty result, so neither counts as a new name.
  return fieldLabelOf(typed) === label ? '' : fieldLabelOf(typed)
}

export const columnKindLine = ({ type, builtin }: FolderColumn) =>
  `${FIELD_TYPE_LABELS[type]}${builtin ? ' · aus dem Dokument' : ''}`

export function sortLabels(type: FolderFieldType): { asc: string; desc: string } {
  if (type === 'date') return { asc: 'Älteste zuerst', desc: 'Neueste zuerst' }
  if (isNumericType(type)) return { asc: 'Kleinste zuerst', desc: 'Größte zuerst' }
  // Whatever is not a date, a number or a checkbox is sorted as text.
  return type === 'checkbox' ? { asc: 'Nein zuerst', desc: 'Ja zuerst' } : { asc: 'A bis Z', desc: 'Z bis A' }
}
