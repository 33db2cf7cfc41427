/*
 * Lays out a letter as pages of positioned marks and reports where each value marked by `fact`
 * landed. `printLetter` puts letterhead, address and heading at fixed heights, then lets table,
 * sums and paragraphs flow down a `Sheet`, whose `y` is the cursor its helpers share and move.
 * `write` strips the marks, places the text and records the boxes in one step, so facts match what
 * is printed. Footers come last, when the number of pages is known.
 */
import type { Fact } from '@vandrel/shared/wire/documents'
import { textWidth } from './drawPage'
import { A4, type Mark, type PrintedLine } from './writePdf'

export interface Letterhead {
  name: string
  /** The large words at the top. */
  logo: string[]
  street: string
  city: string
  color: string
  /** Plain, with a stripe down the edge, or on a coloured band. */
  look?: 'stripe' | 'band'
}

/** Its texts may mark values with `fact`. */
export interface Letter {
  from: Letterhead
  to: string[]
  /** Beside the address: numbers and dates. */
  details: [label: string, value: string][]
  heading: string
  intro?: string
  table?: { head: string[]; rows: { cells: string[]; note?: string }[] }
  /** Below the table; the last is the total. */
  sums?: [label: string, value: string][]
  /** Paragraphs; one that begins with # is a subheading. */
  text?: string[]
}

/**
 * `page` counts from 1, and `quote` is the whole printed line in which the value stands.
 */
export interface PrintedFact extends Pick<Fact, 'page' | 'bbox' | 'quote'> {
  key: string
  value: string
}

/** Marks a value in a letter's text, so that its place on the page is noted when it is printed. */
export const fact = (key: string, value: string | number) =>
  `{${key}|${String(value).replaceAll(' ', '\u00a0')}}`

/**
 * A value ends at the first closing brace, so it must not contain one itself.
 */
const FACT = /\{(\w+)\|([^}]*)\}/g
/**
 * Turns the no-break spaces set by `fact` back into plain ones. Until then they keep a value in
 * one piece when `paragraph` splits at spaces; a mark torn over two lines would no longer match.
 */
const withoutMarks = (text: string) => text.replace(FACT, '$2').replaceAll('\u00a0', ' ')

const [LEFT, RIGHT, TOP, BOTTOM] = [56, 539, 72, 752]
const [INK, GREY, HAIRLINE] = ['#1c1c1e', '#6b6b70', '#d9d9dc']
/** Right edges of a table's last columns. */
const COLUMN_ENDS = [400, 470, RIGHT]

type Style = Omit<PrintedLine, 'text' | 'x' | 'y'> & { alignRight?: boolean }

/** Pages that are being filled from the top down. */
class Sheet {
  /**
   * Starts with one empty page, so the length is also the number of the current page.
   */
  readonly pages: Mark[][] = [[]]
  readonly facts: PrintedFact[] = []
  y = TOP

  write(
    marked: string,
    at: number,
    y: number,
    { alignRight, ...style }: Style = {},
    page = this.pages.length,
  ) {
    // `y` is the baseline. At size 9.5 the box of a fact begins 8.55 above it and is 11.4 high,
    // which leaves room for descenders.
    const face = { size: 9.5, color: INK, ...style }
    const text = withoutMarks(marked)
    const x = alignRight ? at - textWidth(text, face) : at
    this.pages[page - 1]!.push({ text, x, y, ...face })
    for (const { 1: key = '', 2: shown = '', index } of marked.matchAll(FACT)) {
      const value = withoutMarks(shown)
      // Measures the text before the mark with earlier marks removed, since their keys take no
      // room on the page.
      const left = x + textWidth(withoutMarks(marked.slice(0, index)), face)
      const bbox = { x: left, y: y - face.size * 0.9, w: textWidth(value, face), h: face.size * 1.2 }
      this.facts.push({ key, value, page, bbox, quote: text })
    }
  }

  fill(x: number, y: number, w: number, h: number, color: string, page = this.pages.length) {
    this.pages[page - 1]!.push({ x, y, w, h, color })
  }

  /** Begins a new page unless this much fits on the present one; tells whether it did. */
  makeRoom(height: number): boolean {
    // False means that the present page goes on, true that a new one was begun; `printTable`
    // repeats its head on true. The block is not split, so one higher than the 680 units between
    // TOP and BOTTOM would run past the end.
    if (this.y + height <= BOTTOM) return false
    this.pages.push([])
    this.y = TOP
    return true
  }

  paragraph(text: string) {
    const lines = ['']
    for (const word of text.split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trimStart()
      // The width is taken without marks, yet the marked text is kept, as `write` still needs the
      // keys.
      if (textWidth(withoutMarks(longer), { size: 9.5 }) <= RIGHT - LEFT) lines[lines.length - 1] = longer
      else lines.push(word)
    }
    // Asks for the whole paragraph at once, so its lines stay on one page.
    this.makeRoom(lines.length * 14)
    for (const line of lines) this.write(line, LEFT, (this.y += 14))
    this.y += 7
  }
}

/** Sets a business letter on as many pages as it needs, and tells where its marked values stand. */
export function printLetter(letter: Letter) {
  const { from, to, details, heading, intro, table, sums = [], text = [] } = letter
  const sheet = new Sheet()
  printLetterhead(sheet, from)
  to.forEach((line, at) => sheet.write(line, LEFT, 160 + at * 14))
  details.forEach(([label, value], at) => {
    sheet.write(label, 352, 160 + at * 14, { color: GREY })
    sheet.write(value, RIGHT, 160 + at * 14, { alignRight: true })
  })
  sheet.write(heading, LEFT, 268, { size: 14, bold: true })
  // The flow starts below the heading. Whatever is written before this uses fixed heights and
  // leaves the cursor alone.
  sheet.y = 280
  if (intro) sheet.paragraph(intro)
  if (table) printTable(sheet, table, from.color)
  // Keeps the sums together: three of them ask for 67.
  sheet.makeRoom(sums.length * 19 + 10)
  sums.forEach(([label, value], at) => {
    const style = at === sums.length - 1 ? { bold: true, size: 10.5 } : {}
    sheet.write(label, 300, (sheet.y += 19), style)
    sheet.write(value, RIGHT, sheet.y, { ...style, alignRight: true })
  })
  if (table) sheet.y += 18
  for (const paragraph of text) {
    if (paragraph.startsWith('#')) {
      // Keeps a subheading from standing alone at the foot of a page. It uses 25 of the 80, so a
      // paragraph of up to three lines still follows on the same page.
      sheet.makeRoom(80)
      sheet.write(paragraph.slice(1), LEFT, (sheet.y += 22), { bold: true, size: 10.5 })
      sheet.y += 3
    } else {
      sheet.paragraph(paragraph)
    }
  }
  sheet.pages.forEach((_, at) => printFooter(sheet, from, at + 1))
  return { pages: sheet.pages, facts: sheet.facts }
}

/** Digits that stay the same for a firm, for its made-up phone and account numbers. */
function digitsOf(name: string): string {
  // The remainder stays below 900000, so adding 100000 gives six digits for any name. For "A" it
  // is 7 * 31 + 65 = 282, thus 100282.
  const hash = [...name].reduce((sum, sign) => (sum * 31 + sign.charCodeAt(0)) % 900_000, 7)
  return String(100_000 + hash)
}

function printLetterhead(sheet: Sheet, { name, logo, street, city, color, look }: Letterhead) {
  // The background goes first so that the text is written over it.
  if (look === 'band') sheet.fill(0, 0, A4.width, 108, color)
  if (look === 'stripe') sheet.fill(0, 0, 16, A4.height, color)
  const onBand = look === 'band' ? '#ffffff' : undefined
  // The last word stands at 84 and earlier ones 24 higher each, so the logo grows upwards.
  logo.forEach((word, at) =>
    sheet.write(word, LEFT, 84 - (logo.length - 1 - at) * 24, {
      size: 22,
      bold: true,
      color: onBand ?? color,
    }),
  )
  // A single umlaut is spelled out and other runs of signs are dropped: "Tür" and "Bau" give
  // tuer-bau.
  const host = logo
    .join('-')
    .toLowerCase()
    .replace(/[^a-z-]+/g, (signs) => ({ ä: 'ae', ö: 'oe', ü: 'ue' })[signs] ?? '')
  const contact = [
    `${street} · ${city}`,
    `Telefon 07131 00 ${digitsOf(name).slice(0, 4)}`,
    `post@${host}.example`,
  ]
  contact.forEach((line, at) =>
    sheet.write(line, RIGHT, 60 + at * 12, { size: 7.5, color: onBand ?? GREY, alignRight: true }),
  )
  sheet.write(`${fact('sender', name)} · ${street} · ${city}`, LEFT, 142, { size: 7, color: GREY })
}

function printTable(sheet: Sheet, { head, rows }: NonNullable<Letter['table']>, color: string) {
  const printRow = ([first = '', second = '', ...rest]: string[], style: Style = {}) => {
    sheet.write(first, LEFT, sheet.y, style)
    sheet.write(second, LEFT + 36, sheet.y, style)
    // Counts from the end, so a lone third cell lands at the right margin and three cells fill all
    // the column ends. More than five columns have no place.
    rest.forEach((cell, at) =>
      sheet.write(cell, COLUMN_ENDS.at(at - rest.length)!, sheet.y, { ...style, alignRight: true }),
    )
  }
  const printHead = () => {
    sheet.y += 18
    printRow(head, { size: 8, bold: true, color })
    sheet.fill(LEFT, (sheet.y += 7), RIGHT - LEFT, 0.9, color)
  }
  printHead()
  for (const { cells, note } of rows) {
    // A row with a note needs 16 + 12 + 8 = 36, so 38 keeps both on one page.
    if (sheet.makeRoom(38)) printHead()
    sheet.y += 16
    printRow(cells)
    if (note) sheet.write(note, LEFT + 36, (sheet.y += 12), { size: 7.5, color: GREY })
    sheet.fill(LEFT, (sheet.y += 8), RIGHT - LEFT, 0.5, HAIRLINE)
  }
}

function printFooter(sheet: Sheet, { name, street, city }: Letterhead, page: number) {
  const digits = digitsOf(name)
  const columns: [x: number, lines: string[]][] = [
    [LEFT, [name, `${street}, ${city}`]],
    [250, ['Amtsgericht Stuttgart', `USt-IdNr. DE000${digits}`]],
    [385, ['Neckarbank eG', `IBAN DE00 0000 0000 0000 ${digits.slice(0, 4)} ${digits.slice(4)}`]],
  ]
  // Lies below BOTTOM, out of reach of the flowing text. The page is passed along because `write`
  // and `fill` otherwise use the last one.
  sheet.fill(LEFT, 778, RIGHT - LEFT, 0.5, HAIRLINE, page)
  for (const [x, lines] of columns) {
    lines.forEach((line, at) => sheet.write(line, x, 792 + at * 10, { size: 7, color: GREY }, page))
  }
  if (sheet.pages.length > 1) {
    sheet.write(
      `Seite ${page} von ${sheet.pages.length}`,
      RIGHT,
      771,
      { size: 7, color: GREY, alignRight: true },
      page,
    )
  }
}
