/*
 * Makes a download name from a document's title: its letters and digits, joined by underscores,
 * and the ending of the format.
 */
import { fileTitle } from '@vandrel/shared'
import type { EditorDocMeta, EditorExportFormat } from '@vandrel/shared/wire/editor'

const LONGEST_NAME = 80

const ENDINGS: Record<EditorExportFormat, string> = {
  pdf: '.pdf',
  docx: '.docx',
  xlsx: '.xlsx',
  xrechnung: '_XRechnung.xml',
}

/** "Angebot Dach & Fassade!" is downloaded as "Angebot_Dach_Fassade.pdf". */
export function exportFileName(
  title: string,
  format: EditorExportFormat,
  number?: string | null,
  meta?: EditorDocMeta,
): string {
  const name = fileTitle({ title, meta }, number)
  // Composed first: the loose accent of a decomposed "ü" is no letter and would split the word.
  const words = name.normalize().match(/[\p{L}\p{N}]+/gu) ?? []
  // Cut by code points, so no surrogate pair is torn; the ending comes on top of the 80.
  const joined = [...words.join('_')].slice(0, LONGEST_NAME).join('')
  return (joined || 'Dokument') + ENDINGS[format]
}
