import { grayscale, PageSizes, type PDFDocument, type PDFImage, type PDFPage } from '@cantoo/pdf-lib'
import type { LetterFonts, Run } from './LetterFonts'

const [width, height] = PageSizes.A4
/** In points. The margins are those of a German business letter: 25 mm left, 20 mm right. */
export const PAGE = { width, height, left: 71, top: 57, bottom: height - 76, textWidth: width - 71 - 57 }

export const TEXT_SIZE = 10
const LEADING = 1.45
const INK = 0.09
/** For what only explains. */
export const SOFT = 0.4

export interface Cell {
  text: string | Run[]
  /** From the left margin. */
  left?: number
  width?: number
  size?: number
  bold?: boolean
  align?: string
  /** From 0, black, to 1. */
  gray?: number
}

export interface Rule {
  thickness?: number
  gray?: number
  left?: number
  width?: number
}

/** A cell's line. */
type Line = Omit<Cell, 'text'> & { runs: Run[] }

/** The pages of one letter, filled from the top down. */
export class LetterPages {
  /** From the top of the page. */
  y = PAGE.top
  readonly #pdf: PDFDocument
  readonly #fonts: LetterFonts
  readonly #words = new Map<PDFPage, string[]>()
  #page: PDFPage

  constructor(pdf: PDFDocument, fonts: LetterFonts) {
    this.#pdf = pdf
    this.#fonts = fonts
    this.#page = this.#newPage()
  }

  skip(points: number) {
    this.y += points
  }

  /** Goes on to a new page when so much doesn't fit any more; true when it did. What fits on no page is cut anyway. */
  keepTogether(needed: number): boolean {
    const isTooMuch = this.y + needed > PAGE.bottom && this.y > PAGE.top && needed < PAGE.bottom - PAGE.top
    if (isTooMuch) this.#page = this.#newPage()
    return isTooMuch
  }

  heightOf = (cells: readonly Cell[]) => this.#lines(cells).length * lineHeight(cells)

  /** Sets cells side by side and moves below them, line by line, so that a long one goes on over the page. */
  row(cells: readonly Cell[]) {
    for (const line of this.#lines(cells)) {
      if (this.y + lineHeight(cells) > PAGE.bottom) this.#page = this.#newPage()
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

  /** A line across the page, or from `left` on. */
  rule({ thickness = 0.5, gray = 0.82, left = 0, width = PAGE.textWidth - left }: Rule = {}) {
    const y = PAGE.height - this.y
    const start = { x: PAGE.left + left, y }
    this.#page.drawLine({ start, end: { x: start.x + width, y }, thickness, color: grayscale(gray) })
  }

  picture(image: PDFImage, size: { width: number; height: number }) {
    this.keepTogether(size.height)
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

  /** The first lines of all cells, then their second ones, and so on. */
  #lines(cells: readonly Cell[]): Line[][] {
    const columns = cells.map(
      ({ text, bold, align, size = TEXT_SIZE, left = 0, width = PAGE.textWidth - left }) => {
        const runs = typeof text === 'string' ? [{ text }] : text
        const style = { ...(bold && { bold }), ...(align === 'right' && { tabular: true }) }
        const styled = runs.map((run) => ({ ...run, ...style }))
        return linesIn(styled).flatMap((line) => wrap(line, width, (run) => this.#fonts.widthOf(run, size)))
      },
    )
    const count = Math.max(0, ...columns.map((lines) => lines.length))
    return Array.from({ length: count }, (_, at) =>
      cells.map(({ text: _text, ...place }, column) => ({ ...place, runs: columns[column]![at] ?? [] })),
    )
  }

  #draw(line: readonly Line[], top: number) {
    for (const { runs, size = TEXT_SIZE, left = 0, width = PAGE.textWidth - left, align, gray } of line) {
      const spare = width - runs.reduce((sum, run) => sum + this.#fonts.widthOf(run, size), 0)
      let x = PAGE.left + left + (align === 'right' ? spare : align === 'center' ? spare / 2 : 0)
      const y = PAGE.height - top - size
      for (const run of runs) {
        const start = x
        for (const { text, font } of this.#fonts.stretches(run)) {
          this.#page.drawText(text, { x, y, font, size, color: grayscale(gray ?? INK) })
          x += font.widthOfTextAtSize(text, size)
        }
        for (const [isDrawn, rise] of [
          [run.underline, -0.12],
          [run.strike, 0.28],
        ] as const) {
          const level = y + rise * size
          if (isDrawn)
            this.#page.drawLine({ start: { x: start, y: level }, end: { x, y: level }, thickness: size / 16 })
        }
      }
    }
    const words = line.map(({ runs }) => runs.map(({ text }) => text).join('')).filter((text) => text.trim())
    if (words.length > 0) this.#words.get(this.#page)!.push(words.join(' '))
  }
}

const lineHeight = (cells: readonly Cell[]) =>
  LEADING * Math.max(...cells.map(({ size = TEXT_SIZE }) => size))

/** Cuts runs at their line feeds. */
function linesIn(runs: readonly Run[]): Run[][] {
  const lines: Run[][] = [[]]
  for (const { text, ...style } of runs) {
    for (const [at, part] of text.split('\n').entries()) {
      if (at > 0) lines.push([])
      if (part) lines.at(-1)!.push({ text: part, ...style })
    }
  }
  return lines
}

/** Breaks at blanks, and inside a word that is wider than the line. */
function wrap(runs: readonly Run[], width: number, widthOf: (run: Run) => number): Run[][] {
  const text = runs.map((run) => run.text).join('')
  const between = (from: number, to: number) => {
    let start = 0
    return runs.flatMap((run) => {
      const part = run.text.slice(Math.max(0, from - start), Math.max(0, to - start))
      start += run.text.length
      return part ? { ...run, text: part } : []
    })
  }
  const widthBetween = (from: number, to: number) =>
    between(from, to).reduce((sum, run) => sum + widthOf(run), 0)

  const lines: Run[][] = []
  let [start, used] = [0, 0]
  function add(from: number, to: number) {
    const needed = widthBetween(from, to)
    if (used > 0 && used + needed > width) {
      lines.push(between(start, from - (text[from - 1] === ' ' ? 1 : 0)))
      ;[start, used] = [from, 0]
    }
    used += needed
  }
  for (const { 0: word, index } of text.matchAll(/[^ ]+| +/g)) {
    if (word.startsWith(' ')) used += widthBetween(index, index + word.length)
    else if (widthBetween(index, index + word.length) <= width) add(index, index + word.length)
    else
      for (let at = index; at < index + word.length; at += signLength(text, at))
        add(at, at + signLength(text, at))
  }
  return [...lines, between(start, text.length)]
}

const signLength = (text: string, at: number) => (text.codePointAt(at)! > 0xffff ? 2 : 1)
