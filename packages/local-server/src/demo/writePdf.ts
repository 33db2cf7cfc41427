export interface PrintedLine {
  text: string
  x: number
  /** Measured from the top of the page. */
  y: number
  size?: number
  bold?: boolean
}

const PAGE = { width: 595, height: 842 }

/** Signs of Windows-1252 that Latin-1 has not. */
const EXTRA: Record<string, number> = { '€': 0x80, '„': 0x84, '“': 0x93, '–': 0x96, '…': 0x85 }

/** A one-page A4 letter whose text is really in it, so that it can be read, searched and marked. */
export function writePdf(lines: readonly PrintedLine[]): Buffer {
  const drawing = lines
    .map(({ text, x, y, size = 10, bold = false }) => {
      return `BT /F${bold ? 2 : 1} ${size} Tf 1 0 0 1 ${x} ${PAGE.height - y} Tm <${toHex(text)}> Tj ET`
    })
    .join('\n')
  const font = (name: string) =>
    `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE.width} ${PAGE.height}] /Contents 4 0 R /Resources << /Font << /F1 5 0 R /F2 6 0 R >> >> >>`,
    `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    font('Helvetica'),
    font('Helvetica-Bold'),
  ]

  let file = '%PDF-1.4\n'
  const offsets = objects.map((object, at) => {
    const offset = file.length
    file += `${at + 1} 0 obj\n${object}\nendobj\n`
    return offset
  })
  const table = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`).join('')
  const start = file.length
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}`
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`
  return Buffer.from(file, 'latin1')
}

const toHex = (text: string) =>
  [...text]
    .map((sign) => (EXTRA[sign] ?? sign.charCodeAt(0)).toString(16).padStart(2, '0').slice(-2))
    .join('')
