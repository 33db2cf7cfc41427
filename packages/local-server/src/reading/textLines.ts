import { readFile } from 'node:fs/promises'
import type { PdfPage, PdfPiece, PdfReader } from './pdfReader'

export interface TextLine {
  text: string
  /** From 1. */
  page: number
  /** Where the line stands, measured from the page's top left. */
  box: { x: number; y: number; w: number; h: number } | null
}

export interface ReadText {
  lines: TextLine[]
  pages: { width: number; height: number }[]
}

const PLAIN_TEXT = /^(text\/|application\/xml$|message\/rfc822$)/

/** The text of a file, line by line; a picture or a scan has none. */
export async function readTextLines(file: string, mime: string, pdf: PdfReader): Promise<ReadText> {
  if (mime === 'application/pdf') {
    const pages = await pdf.read(file)
    return {
      lines: pages.flatMap(joinLines),
      pages: pages.map(({ width, height }) => ({ width, height })),
    }
  }
  if (!PLAIN_TEXT.test(mime)) return { lines: [], pages: [] }
  const text = await readFile(file, 'utf8')
  const lines = text.replace(/<[^>]+>/g, ' ').split(/\r\n?|\n/)
  return { lines: lines.map((line) => ({ text: line.trim(), page: 1, box: null })), pages: [] }
}

/** Puts the pieces that stand at the same height into one line, from top to bottom. */
function joinLines({ pieces, height }: PdfPage, at: number): TextLine[] {
  const rows: PdfPiece[][] = []
  for (const piece of pieces) {
    const row = rows.find(([first]) => Math.abs(first!.y - piece.y) < 3)
    if (row) row.push(piece)
    else rows.push([piece])
  }
  rows.sort(([a], [b]) => b!.y - a!.y)
  return rows.map((row) => {
    row.sort((a, b) => a.x - b.x)
    const left = row[0]!.x
    const right = Math.max(...row.map(({ x, w }) => x + w))
    const size = Math.max(...row.map(({ h }) => h))
    return {
      text: row.map(({ text }) => text).join(' '),
      page: at + 1,
      box: { x: left, y: height - row[0]!.y - size, w: right - left, h: size * 1.2 },
    }
  })
}
