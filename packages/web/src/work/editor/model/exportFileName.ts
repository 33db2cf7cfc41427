import { looseText, recipientLines } from '@vandrel/shared'
import type { EditorDocMeta, EditorExportFormat } from '@vandrel/shared/wire/editor'

const LONGEST_NAME = 80

const ENDINGS: Record<EditorExportFormat, string> = {
  pdf: '.pdf',
  docx: '.docx',
  xlsx: '.xlsx',
  xrechnung: '_XRechnung.xml',
}

/**
 * "Angebot Dach & Fassade!" is downloaded as "Angebot_Dach_Fassade.pdf". Most keep the template's title, and one customer's
 * would look like the next one's: before it stands the number, or to whom and about what it is. A law office writes to one
 * court for many clients.
 */
export function exportFileName(
  title: string,
  format: EditorExportFormat,
  number?: string | null,
  meta?: EditorDocMeta,
): string {
  const marks = number ? [number] : [recipientLines(meta?.recipient)[0], looseText(meta?.subject)]
  const name = [...marks.filter((mark) => mark && !title.includes(mark)), title].join(' ')
  const words = name.normalize().match(/[\p{L}\p{N}]+/gu) ?? []
  const joined = [...words.join('_')].slice(0, LONGEST_NAME).join('')
  return (joined || 'Dokument') + ENDINGS[format]
}
