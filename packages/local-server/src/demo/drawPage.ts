import { createRequire } from 'node:module'
import { createCanvas, GlobalFonts } from '@napi-rs/canvas'
import { A4, type Mark, type PrintedLine } from './writePdf'

const THUMB_WIDTH = 320

// These faces have the widths of the two that the PDFs name.
for (const face of ['Regular', 'Bold']) {
  const file = createRequire(import.meta.url).resolve(`pdfjs-dist/standard_fonts/LiberationSans-${face}.ttf`)
  GlobalFonts.registerFromPath(file, `Paper${face}`)
}

type Face = Pick<PrintedLine, 'size' | 'bold'>

const fontOf = ({ size = 10, bold }: Face) => `${size}px Paper${bold ? 'Bold' : 'Regular'}`

const ruler = createCanvas(1, 1).getContext('2d')
const signWidths = new Map<string, number>()

/** Sign by sign, for a PDF's text is set without kerning. */
export function textWidth(text: string, { size = 10, bold = false }: Face): number {
  let width = 0
  for (const sign of text) {
    const key = `${bold}${sign}`
    if (!signWidths.has(key)) {
      ruler.font = fontOf({ size: 1000, bold })
      signWidths.set(key, ruler.measureText(sign).width / 1000)
    }
    width += signWidths.get(key)!
  }
  return width * size
}

/** A page as a small WebP picture. */
export function drawThumb(marks: readonly Mark[]): Buffer {
  const scale = THUMB_WIDTH / A4.width
  const canvas = createCanvas(THUMB_WIDTH, Math.round(A4.height * scale))
  const pen = canvas.getContext('2d')
  pen.fillStyle = '#ffffff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.scale(scale, scale)
  for (const mark of marks) {
    pen.fillStyle = mark.color ?? '#000000'
    if ('text' in mark) {
      pen.font = fontOf(mark)
      pen.fillText(mark.text, mark.x, mark.y)
    } else {
      pen.fillRect(mark.x, mark.y, mark.w, mark.h)
    }
  }
  return canvas.encodeSync('webp', 75) // many pictures at once by `encode` can bring the process down
}
