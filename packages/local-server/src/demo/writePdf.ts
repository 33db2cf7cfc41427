/** Places are in points from the page's top left; colours are written #rrggbb. */
export interface PrintedLine {
  text: string
  x: number
  /** Of the baseline. */
  y: number
  size?: number
  bold?: boolean
  color?: string
}

export interface PrintedBox {
  x: number
  y: number
  w: number
  h: number
  color: string
}

/**
 * draw tells the two apart by the key text, so a box must never carry one.
 */
export type Mark = PrintedLine | PrintedBox

export const A4 = { width: 595, height: 842 }

/** Signs of Windows-1252 that Latin-1 has not. */
const EXTRA: Record<string, number> = { '€': 0x80, '„': 0x84, '“': 0x93, '–': 0x96, '…': 0x85 }

/** A4 pages whose text is really in them, so that it can be read, searched and marked. */
export function writePdf(...pages: (readonly Mark[])[]): Buffer {
  const font = (name: string) =>
    `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`
  // Objects 1 to 4 are the catalogue, the page tree and the two fonts. Then each page takes two
  // numbers, itself and its drawing: the first page 5 and 6, the second 7 and 8.
  const pageObject = (at: number) => 5 + 2 * at
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${pages.map((_, at) => `${pageObject(at)} 0 R`).join(' ')}] /Count ${pages.length} >>`,
    font('Helvetica'),
    font('Helvetica-Bold'),
    ...pages.flatMap((marks, at) => {
      // Text goes in as hex digits, so the drawing is plain ASCII and its length in characters is
      // the Length in bytes.
      const drawing = marks.map(draw).join('\n')
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${A4.width} ${A4.height}] /Contents ${pageObject(at) + 1} 0 R /Resources << /Font << /F1 3 0 R /F2 4 0 R >> >> >>`,
        `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
      ]
    }),
  ]

  let file = '%PDF-1.4\n'
  // An offset must be taken before its object is appended, as the table points to the object's
  // first byte.
  const offsets = objects.map((object, at) => {
    const offset = file.length
    file += `${at + 1} 0 obj\n${object}\nendobj\n`
    return offset
  })
  // The format demands exactly 20 bytes an entry, hence the padding and the space before the line
  // break.
  const table = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`).join('')
  const start = file.length
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}`
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`
  // Latin-1 writes one byte per character, which keeps the counted offsets true.
  return Buffer.from(file, 'latin1')
}

function draw(mark: Mark): string {
  // #ff8000 becomes 1.00 0.50 0.00.
  const channels = (mark.color ?? '#000000').match(/\w\w/g)!.map((hex) => parseInt(hex, 16) / 255)
  const fill = `${numbers(...channels)} rg`
  // PDF counts upwards from the bottom edge: a box at y 100 with height 50 starts at 842 - 100 -
  // 50 = 692.
  if (!('text' in mark)) return `${fill} ${numbers(mark.x, A4.height - mark.y - mark.h, mark.w, mark.h)} re f`
  const { text, x, y, size = 10, bold = false } = mark
  return `${fill} BT /F${bold ? 2 : 1} ${size} Tf 1 0 0 1 ${numbers(x, A4.height - y)} Tm <${toHex(text)}> Tj ET`
}

const numbers = (...values: number[]) => values.map((value) => value.toFixed(2)).join(' ')

/**
 * € becomes 80 through EXTRA, ä becomes e4 by its own code.
 */
const toHex = (text: string) =>
  [...text]
    .map((sign) => (EXTRA[sign] ?? sign.charCodeAt(0)).toString(16).padStart(2, '0').slice(-2))
    .join('')
