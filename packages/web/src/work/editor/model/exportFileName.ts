import type { EditorExportFormat } from '@vandrel/shared/wire/editor'

const LONGEST_NAME = 80

const ENDINGS: Record<EditorExportFormat, string> = {
  pdf: '.pdf',
  docx: '.docx',
  xlsx: '.xlsx',
  xrechnung: '_XRechnung.xml',
}

/**
 * "Angebot Dach & Fassade!" is downloaded as "Angebot_Dach_Fassade.pdf". Before that stands its `mark`, the number or the
 * recipient: most keep the template's title, and one customer's would look like the next one's.
 */
export function exportFileName(title: string, format: EditorExportFormat, mark?: string | null): string {
  const name = mark && !title.includes(mark) ? `${mark} ${title}` : title
  const words = name.normalize().match(/[\p{L}\p{N}]+/gu) ?? []
  const joined = [...words.join('_')].slice(0, LONGEST_NAME).join('')
  return (joined || 'Dokument') + ENDINGS[format]
}
