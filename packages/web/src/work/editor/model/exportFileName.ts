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
 * would look like the next one's: before it stands the number or to whom it is, and behind it about what. A law office
 * writes to one court for many clients, and what is cut off a long subject is missed least.
 */
export function exportFileName(
  title: string,
  format: EditorExportFormat,
  number?: string | null,
  meta?: EditorDocMeta,
): string {
  const added = (mark = '') => (title.includes(mark) ? '' : mark)
  const [before, behind] = number ? [number] : [recipientLines(meta?.recipient)[0], looseText(meta?.subject)]
  const name = [added(before), title, added(behind)].join(' ')
  const words = name.normalize().match(/[\p{L}\p{N}]+/gu) ?? []
  const joined = [...words.join('_')].slice(0, LONGEST_NAME).join('')
  return (joined || 'Dokument') + ENDINGS[format]
}
