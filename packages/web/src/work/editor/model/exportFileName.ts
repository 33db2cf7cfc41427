import type { EditorExportFormat } from '@vandrel/shared/wire/editor'

const LONGEST_NAME = 80

const ENDINGS: Record<EditorExportFormat, string> = {
  pdf: '.pdf',
  docx: '.docx',
  xlsx: '.xlsx',
  xrechnung: '_XRechnung.xml',
}

/** "Angebot Dach & Fassade!" is downloaded as "Angebot_Dach_Fassade.pdf". */
export function exportFileName(title: string, format: EditorExportFormat): string {
  const words = title.normalize().match(/[\p{L}\p{N}]+/gu) ?? []
  const name = [...words.join('_')].slice(0, LONGEST_NAME).join('')
  return (name || 'Dokument') + ENDINGS[format]
}
