import {
  grayscale,
  PageSizes,
  StandardFonts,
  type PDFDocument,
  type PDFFont,
  type PDFImage,
  type PDFPage,
} from '@cantoo/pdf-lib'
import { printableAnyway } from './withPdf'

const [width, height] = PageSizes.A4
/** In points. The margins are those of a German business letter: 25 mm left, 20 mm right. */
export const PAGE = { width, height, left: 71, top: 50, bottom: height - 72, textWidth: width - 71 - 57 }

const LEADING = 1.4

export interface Cell {
  text: string
  /** From the left margin. */
  left?: number
  width?: number
  size?: number
  bold?: boolean
  align?: string
}

/** The pages of one letter, filled from the top down. */
export class LetterPages {
  /** From the top of the page. */
  y = PAGE.top
  readonly #pdf: PDFDocument
  readonly #plain: PDFFont
  readonly #bold: PDFFont
  readonly #words = new Map<PDFPage, string[]>()
  #page: PDFPage

  constructor(pdf: PDFDocument) {
    this.#pdf = pdf
    this.#plain = pdf.embedStandardFont(StandardFonts.Helvetica)
    this.#bold = pdf.embedStandardFont(StandardFonts.HelveticaBold)
    this.#page = this.#newPage()
  }

  skip(points: number) {
    this.y += points
  }

  /** Sets cells side by side and moves below them, line by line, so that a long one goes on over the page. */
  row(cells: readonly Cell[]) {
    for (const line of this.#lines(cells)) {
      this.#makeRoom(lineHeight(cells))
      this.#draw(line, this.y)
      this.y += lineHeight(cells)
    }
  }

  /** Sets cells where it stands, without moving on; gives their height. */
  place(cells: readonly Cell[]): number {
    const lines = this.#lines(cells)
    lines.forEach((line, at) => this.#draw(line, this.y + at * lineHeight(cells)))
    return lines.length * lineHeight(cells)
  }

  rule() {
    const y = PAGE.height - this.y - 3
    const [start, end] = [
      { x: PAGE.left, y },
      { x: PAGE.left + PAGE.textWidth, y },
    ]
    this.#page.drawLine({ start, end, thickness: 0.5, color: grayscale(0.75) })
    this.y += 6
  }

  picture(image: PDFImage, size: { width: number; height: number }) {
    this.#makeRoom(size.height)
    this.y += size.height
    this.#page.drawImage(image, { x: PAGE.left, y: PAGE.height - this.y, ...size })
  }

  onEveryPage(draw: (page: PDFPage, number: number, count: number) => void) {
    for (const [at, page] of [...this.#words.keys()].entries())
      draw((this.#page = page), at + 1, this.#words.size)
  }

  texts = () => [...this.#words.values()].map((lines) => lines.join('\n'))

  #newPage() {
    const page = this.#pdf.addPage(PageSizes.A4)
    this.#words.set(page, [])
    this.y = PAGE.top
    return page
  }

  #makeRoom(needed: number) {
    if (this.y + needed > PAGE.bottom) this.#page = this.#newPage()
  }

  #styleOf({ bold, size = 10.5, left = 0, width = PAGE.textWidth - left }: Cell) {
    const font = bold ? this.#bold : this.#plain
    return { font, size, left, width, widthOf: (text: string) => font.widthOfTextAtSize(text, size) }
  }

  /** The first lines of all cells, then their second ones, and so on. */
  #lines(cells: readonly Cell[]): Cell[][] {
    const columns = cells.map((cell) => {
      const { font, width, widthOf } = this.#styleOf(cell)
      return cell.text.split('\n').flatMap((line) => wrap(printableAnyway(font, line), width, widthOf))
    })
    const count = Math.max(0, ...columns.map((lines) => lines.length))
    return Array.from({ length: count }, (_, at) =>
      cells.map((cell, column) => ({ ...cell, text: columns[column]![at] ?? '' })),
    )
  }

  #draw(line: readonly Cell[], top: number) {
    const filled = line.filter(({ text }) => text)
    for (const cell of filled) {
      const { font, size, left, width, widthOf } = this.#styleOf(cell)
      const spare = width - widthOf(cell.text)
      const x = PAGE.left + left + (cell.align === 'right' ? spare : cell.align === 'center' ? spare / 2 : 0)
      this.#page.drawText(cell.text, { x, y: PAGE.height - top - size, font, size })
    }
    if (filled.length > 0) this.#words.get(this.#page)!.push(filled.map(({ text }) => text).join(' '))
  }
}

const lineHeight = (cells: readonly Cell[]) => LEADING * Math.max(...cells.map(({ size = 10.5 }) => size))

/** Breaks at blanks, and inside a word that is wider than the line. */
function wrap(text: string, width: number, widthOf: (text: string) => number): string[] {
  const lines = ['']
  for (const word of text.split(' ')) {
    const longer = lines.at(-1) ? `${lines.at(-1)} ${word}` : word
    if (widthOf(longer) <= width) {
      lines[lines.length - 1] = longer
      continue
    }
    if (lines.at(-1)) lines.push('')
    for (const sign of word) {
      if (lines.at(-1) && widthOf(lines.at(-1) + sign) > width) lines.push('')
      lines[lines.length - 1] += sign
    }
  }
  return lines
}
