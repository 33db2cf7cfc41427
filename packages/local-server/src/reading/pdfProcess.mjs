// Reads one PDF after the other for `pdfReader.ts`. Plain JavaScript, because this process runs without the
// TypeScript loader: that one would take ten times as long over the large PDF library as reading a paper takes.
import { readFile } from 'node:fs/promises'
import { getDocument, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { serveWithinLimits } from '../core/serveWithinLimits.mjs'

const MAX_PIECES = 200_000
const MAX_XML_BYTES = 20 * 2 ** 20

serveWithinLimits(async (source) => {
  try {
    return { content: await readPdf(typeof source === 'string' ? await readFile(source) : source) }
  } catch (error) {
    return { error: String(error) }
  }
})

async function readPdf(bytes) {
  const task = getDocument({ data: new Uint8Array(bytes), verbosity: VerbosityLevel.ERRORS })
  try {
    const pdf = await task.promise
    const [pages, lines] = [[], []]
    let piecesLeft = MAX_PIECES
    for (let number = 1; number <= pdf.numPages; number += 1) {
      const page = await pdf.getPage(number)
      const viewport = page.getViewport({ scale: 1 })
      pages.push({ width: viewport.width, height: viewport.height })
      const { items } = piecesLeft > 0 ? await page.getTextContent() : { items: [] }
      const pieces = items.filter(({ str }) => str?.trim()).slice(0, piecesLeft)
      piecesLeft -= pieces.length
      for (const row of rowsOf(pieces)) lines.push(lineOf(row, number, viewport))
      page.cleanup()
    }
    const xmlFiles = Object.values((await pdf.getAttachments()) ?? {})
      .filter(({ filename, content }) => /\.xml$/i.test(filename) && content?.length <= MAX_XML_BYTES)
      .slice(0, 3)
      .map(({ content }) => content)
    return { pages, lines, xmlFiles }
  } finally {
    await task.destroy()
  }
}

/** The pieces that stand at the same height, from top to bottom and from left to right. */
function rowsOf(items) {
  const pieces = items.map(({ str, transform: [, , , , x, y], width, height }) => ({
    text: str.trim(),
    x,
    y,
    width,
    height,
  }))
  const rows = []
  for (const piece of pieces.sort((a, b) => b.y - a.y)) {
    const row = rows.at(-1)
    if (row && row[0].y - piece.y < 3) row.push(piece)
    else rows.push([piece])
  }
  return rows.map((row) => row.sort((a, b) => a.x - b.x))
}

/** A ligature or the bold part of a word is a piece of its own that touches the rest. A number may be the next cell. */
const continues = (piece, before) =>
  before && Math.abs(piece.x - before.x - before.width) < piece.height * 0.05 && !/^\d/.test(piece.text)

function lineOf(row, page, viewport) {
  /** From the top left of the page as it is shown, turned or not. */
  function boxOf(first, last = first) {
    const { x, y, height } = first
    const [x1, y1, x2, y2] = viewport.convertToViewportRectangle([
      x,
      y - height * 0.2,
      last.x + last.width,
      y + height,
    ])
    return { x: Math.min(x1, x2), y: Math.min(y1, y2), w: Math.abs(x2 - x1), h: Math.abs(y2 - y1) }
  }
  return {
    text: row
      .map((piece, at) => (continues(piece, row[at - 1]) ? '' : ' ') + piece.text)
      .join('')
      .trim(),
    page,
    box: boxOf(row[0], row.at(-1)),
    pieces: row.map((piece) => ({ text: piece.text, box: boxOf(piece) })),
  }
}
