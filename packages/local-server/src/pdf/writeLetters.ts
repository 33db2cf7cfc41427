/*
 * Turns letters made of blocks into PDF bytes, alone, in a batch or with enclosures appended. Both
 * exported writers create one document, embed its fonts once for the words to come, and leave each
 * letter to `addLetter`, which sets the head, then block after block, and the footers last. The
 * helpers share one position, `pages.y`, that grows downwards, so the order of their calls is the
 * layout. `row`, `rule` and `skip` go on from there, while `place` sets cells without moving it
 * and gives back their height.
 */
import { degrees, grayscale, PDFDocument, type PDFImage } from '@cantoo/pdf-lib'
import { embedPhoto, photosToPdf } from '../combine/photosToPdf'
import { LetterFonts, type Run } from './LetterFonts'
import { LetterPages, PAGE, SOFT, TEXT_SIZE, type Cell, type Rule } from './LetterPages'
import { bytesOf } from './withPdf'

export type Text = string | Run[]

/**
 * `level` is an index into HEADING_SIZES, with 0 for plain text. `shares` are percentages of the
 * text width, `figures` the indexes of columns that are set to the right, counted from 0.
 * `percent` is a share of the text width as well; with null or 0 the picture's own size counts.
 */
export type Block =
  | { kind: 'text'; text: Text; level?: number; indent?: number; align?: string; marker?: string }
  | { kind: 'table'; rows: Text[][]; hasHead: boolean; shares?: number[]; figures?: number[] }
  | { kind: 'sums'; lines: { label: string; amount: string; isTotal?: boolean }[] }
  | { kind: 'picture'; src: string; alt: string; percent: number | null }
  /** The greeting, room for a signature, and the name. */
  | { kind: 'closing'; greeting: Text; name: Text }
  | { kind: 'rule' }

export interface Letter {
  title: string
  firm: { name: string; address: string; contact: string }
  /**
   * Null leaves out the address and the details; the date line then follows the head directly.
   */
  window: { recipient: string; details: [string, string][] } | null
  dateLine: string
  subject: string
  blocks: Block[]
  footer: string
  watermark: string | null
}

export interface WrittenPdf {
  bytes: Uint8Array
  /**
   * Enclosures count here but not in `texts`: a letter of two pages with an enclosure of three has
   * five sizes and two texts.
   */
  pages: { width: number; height: number }[]
  /** The words of each page that was set here. */
  texts: string[]
}

export interface Enclosure {
  id: string
  title: string
  mime: string
  bytes: Uint8Array
}

/** Without the time of writing, the same letter is the same file: one that is filed again is known by it. */
const UNDATED = { updateMetadata: false }

/**
 * By level: plain text, then headings from 15 down to 11 at level 3.
 */
const HEADING_SIZES = [TEXT_SIZE, 15, 12.5, 11]
const FINE = 8
const SIGNATURE_ROOM = 42
/**
 * Asked for ahead of the block before a closing, so that the last words of the letter move to the
 * new page along with the greeting.
 */
const WITH_CLOSING = 110
/** A heading needs room for some lines that it heads. */
const BELOW_HEADING = 45
/** What a picture shows mostly stands below it. */
const BELOW_PICTURE = 45
const INDENT = 20
/**
 * Deeper lists stay at 10 × 20 = 200 points, which leaves their text a column to stand in.
 */
const MOST_INDENTS = 10

/** Sets letters as they look on the screen, each from a new page on, with the address where an envelope has its window. */
export async function writeLetters(letters: readonly Letter[]): Promise<WrittenPdf> {
  const pdf = await PDFDocument.create(UNDATED)
  const fonts = await LetterFonts.embed(pdf, textsIn(letters)) // once: a hundred letters would need gigabytes
  const texts: string[] = []
  // One after the other: the letters append pages to the same document, and side by side their
  // pages and texts would mix.
  for (const letter of letters) texts.push(...(await addLetter(pdf, letter, fonts)))
  return written(pdf, letters[0]?.title ?? '', texts)
}

/** The letter with a list of its enclosures, and then these. One that can't be read is left out, also of the list. */
export async function writeLetterWith(letter: Letter, enclosures: readonly Enclosure[]) {
  // Enclosures are opened before the letter is set, because its list may name only those that can
  // be appended.
  const attached: (Enclosure & { pdf: PDFDocument })[] = []
  for (const enclosure of enclosures) {
    const pdf = await pagesOf(enclosure).catch(() => null) // a damaged file fails in any way
    if (pdf) attached.push({ ...enclosure, pdf })
  }
  // Numbered by place in `attached`: if the second of three enclosures can't be read, the third is
  // listed as "2."
  const list: Block[] = [
    { kind: 'text', text: 'Anlagenverzeichnis', level: 3 },
    ...attached.map(({ title }, at): Block => ({
      kind: 'text',
      text: title,
      indent: 1,
      marker: `${at + 1}.`,
    })),
  ]
  const pdf = await PDFDocument.create(UNDATED)
  // The fonts are embedded for `listed`, not for `letter`, so that signs found only in the titles
  // of enclosures are known to them too.
  const listed = { ...letter, blocks: [...letter.blocks, ...list] }
  const texts = await addLetter(pdf, listed, await LetterFonts.embed(pdf, textsIn(listed)))
  // A page belongs to the document that it was loaded with and has to be copied before it can be
  // added. This runs after `addLetter`, so the enclosures follow the letter, in the order of its
  // list.
  for (const enclosure of attached)
    for (const page of await pdf.copyPages(enclosure.pdf, enclosure.pdf.getPageIndices())) pdf.addPage(page)
  return { ...(await written(pdf, letter.title, texts)), attachedIds: attached.map(({ id }) => id) }
}

/**
 * Anything that doesn't call itself a PDF is taken for a photo and made into one. Null means a PDF
 * without pages; a damaged file throws, and the caller treats both alike.
 */
async function pagesOf({ mime, bytes }: Enclosure) {
  if (mime !== 'application/pdf')
    return PDFDocument.load(await photosToPdf([new File([bytes as Uint8Array<ArrayBuffer>], '')]))
  const pdf = await PDFDocument.load(bytes)
  return pdf.getPages().length > 0 ? pdf : null
}

/**
 * Comes last, when no page is added any more, since it saves the document and measures its pages.
 */
async function written(pdf: PDFDocument, title: string, texts: string[]): Promise<WrittenPdf> {
  pdf.setTitle(title)
  return { bytes: await bytesOf(pdf), pages: pdf.getPages().map((page) => page.getSize()), texts }
}

async function addLetter(pdf: PDFDocument, letter: Letter, fonts: LetterFonts) {
  // Made anew for each letter on the shared document, which is why page numbers start again at 1
  // with every letter.
  const pages = new LetterPages(pdf, fonts)
  addHead(pages, letter)
  for (const [at, block] of letter.blocks.entries()) {
    // Nobody signs a page that says nothing.
    if (letter.blocks[at + 1]?.kind === 'closing') pages.keepTogether(WITH_CLOSING)
    // The last branch draws a rule for whatever is left, without looking at the kind: a new kind
    // of block needs its own branch before it, or it silently becomes a line.
    if (block.kind === 'text') addText(pages, block)
    else if (block.kind === 'table') addTable(pages, block)
    else if (block.kind === 'sums') addSums(pages, block)
    else if (block.kind === 'closing') addClosing(pages, block)
    else if (block.kind === 'picture') addPicture(pages, block, await pictureOf(pdf, block.src))
    else addRule(pages)
    pages.skip(6)
  }
  // Runs after the blocks, as the number of pages isn't known earlier. It moves `pages.y` to the
  // foot of the page, so nothing that belongs to the flow may be set after it.
  pages.onEveryPage((page, number, count) => {
    pages.y = PAGE.height - 54
    pages.rule()
    pages.skip(6)
    // Both cells share a line: the footer text leaves 30 points for the page number, which a
    // letter of one page doesn't show.
    pages.place([
      { text: letter.footer, size: 7, width: PAGE.textWidth - 30, gray: SOFT },
      { text: count > 1 ? `${number} / ${count}` : '', size: 7, align: 'right', gray: SOFT },
    ])
    // Drawn over the finished page, so it has to stay faint enough for the text below it to be
    // read.
    if (letter.watermark)
      page.drawText(letter.watermark, {
        x: 130,
        y: 220,
        size: 96,
        rotate: degrees(45),
        color: grayscale(0.5),
        opacity: 0.18,
      })
  })
  return pages.texts()
}

/** All that may be written of a letter; a picture's data would only take time. */
const textsIn = (letters: Letter | readonly Letter[]) =>
  JSON.stringify(letters, (key, value: unknown) => (key === 'src' ? undefined : value))

function addHead(pages: LetterPages, { firm, window, dateLine, subject }: Letter) {
  pages.rule({ thickness: 2.25, gray: 0.09 })
  pages.skip(7)
  // The contact lines stand at the right, beside the name and the address. They are set from the
  // same top, and the flow then goes on below whichever side is taller.
  const top = pages.y
  const contact = pages.place([{ text: firm.contact, size: FINE, align: 'right', gray: SOFT }])
  pages.row([{ text: firm.name, size: 16, bold: true, width: PAGE.textWidth - 130 }])
  pages.row([{ text: firm.address, size: FINE, gray: SOFT }])
  pages.y = Math.max(pages.y, top + contact)
  if (window) {
    pages.y = 145 // 51 mm from the top: six lines below the sender end above 90 mm
    const sender = [firm.name, firm.address].filter(Boolean).join(' · ')
    pages.row([{ text: sender, size: 6.5, width: 227, gray: SOFT }])
    pages.rule({ width: 227 })
    pages.skip(6)
    // As `place` leaves `pages.y` alone, the details that follow begin beside the first line of
    // the address.
    const belowAddress = pages.y + pages.place([{ text: window.recipient, width: 227 }])
    for (const [label, value] of window.details)
      pages.row([
        { text: label, size: FINE, left: 290, width: 72, gray: SOFT },
        { text: value, size: 9, left: 366 },
      ])
    // Takes the lowest of three: the end of the details, the end of the address, and 262, which
    // keeps the date line at one height for short addresses.
    pages.y = Math.max(pages.y, belowAddress, 262)
  }
  pages.skip(14)
  pages.row([{ text: dateLine, align: 'right' }])
  pages.skip(8)
  pages.row([{ text: subject, size: 11.5, bold: true }])
  pages.skip(12)
}

function addText(
  pages: LetterPages,
  { text, level = 0, indent = 0, align, marker }: Block & { kind: 'text' },
) {
  // An indent of 2 gives 40 points, 12 is cut to 200, and a negative one counts as 0. The marker
  // stands one step further left, so wrapped lines align with the text and not with the marker.
  const left = Math.min(Math.max(0, indent), MOST_INDENTS) * INDENT
  // Asked before the gap is added, so that the gap and the heading land on the same page.
  if (level) pages.keepTogether(BELOW_HEADING)
  if (level) pages.skip(6)
  pages.row([
    { text: marker ?? '', left: left - INDENT },
    { text, left, align, size: HEADING_SIZES[level], bold: level > 0 },
  ])
  // Takes back 4 of the 6 points that `addLetter` adds after a block, so that list items stand
  // closer together than paragraphs.
  if (marker) pages.skip(-4)
}

function addClosing(pages: LetterPages, { greeting, name }: Block & { kind: 'closing' }) {
  // The three parts are asked for as one height; otherwise a page could end between the greeting
  // and the name.
  pages.keepTogether(pages.heightOf([{ text: greeting }]) + SIGNATURE_ROOM + pages.heightOf([{ text: name }]))
  pages.row([{ text: greeting }])
  pages.skip(SIGNATURE_ROOM)
  pages.row([{ text: name }])
}

function addRule(pages: LetterPages) {
  pages.skip(4)
  pages.rule()
  pages.skip(4)
}

const CELL_SPACE = 4

/** No row is cut by the end of a page, and each page begins with the head. */
function addTable(pages: LetterPages, { rows, hasHead, shares, figures = [] }: Block & { kind: 'table' }) {
  // Without a share, a column gets an equal part: 25 percent with four cells. Columns after the
  // first begin 8 points further in, at the cost of their own width, so that neighbouring texts
  // don't touch; `left` still moves on by the full width.
  const lines = rows.map((cells, line) => {
    let left = 0
    return cells.map((text, column): Cell => {
      const width = (PAGE.textWidth * (shares?.[column] ?? 100 / cells.length)) / 100
      const inset = column > 0 ? 8 : 0
      const place = { left: left + inset, width: width - inset }
      left += width
      return {
        text,
        size: 9.5,
        bold: hasHead && line === 0,
        align: figures.includes(column) ? 'right' : 'left',
        ...place,
      }
    })
  })
  const head = hasHead ? lines.shift() : undefined
  const heightOf = (cells: Cell[]) => pages.heightOf(cells) + 2 * CELL_SPACE

  function add(cells: Cell[], rule?: Rule) {
    pages.skip(CELL_SPACE)
    pages.row(cells)
    pages.skip(CELL_SPACE)
    pages.rule(rule)
  }
  const addHeadRow = () => head && add(head, { thickness: 1.1, gray: 0.09 })

  // Asks for the head and the first row together, so that a head never stands alone at the foot of
  // a page.
  if (head) pages.keepTogether(heightOf(head) + (lines[0] ? heightOf(lines[0]) : 0))
  addHeadRow()
  for (const cells of lines) {
    // `keepTogether` tells whether it began a new page, and only then the head is repeated. It has
    // to come before `add`, while the row is still unset.
    if (pages.keepTogether(heightOf(cells))) addHeadRow()
    add(cells)
  }
}

const SUMS_LEFT = 0.32 * PAGE.textWidth

function addSums(pages: LetterPages, { lines }: Block & { kind: 'sums' }) {
  // Sums fill the right 68 percent of the text width, and labels end 80 points before the edge to
  // leave room for the amounts.
  const cells = lines.map(({ label, amount, isTotal: bold }): Cell[] => [
    { text: label, bold, size: 9.5, left: SUMS_LEFT, width: PAGE.textWidth - SUMS_LEFT - 80 },
    { text: amount, bold, size: 9.5, align: 'right' },
  ])
  // The sums stay on one page as a whole. Three lines ask for 12 points beyond their text, while
  // the gaps around the rule of one total take 5.
  pages.keepTogether(cells.reduce((sum, line) => sum + pages.heightOf(line) + 4, 0))
  for (const [at, line] of cells.entries()) {
    if (lines[at]!.isTotal) {
      pages.skip(2)
      pages.rule({ left: SUMS_LEFT, thickness: 1.1, gray: 0.09 })
      pages.skip(3)
    }
    pages.row(line)
  }
}

/** Only a PNG or JPEG that the text itself holds: the server fetches no address. */
async function pictureOf(pdf: PDFDocument, src: string) {
  const [prefix] = /^data:image\/(png|jpeg);base64,/.exec(src) ?? []
  // The prefix reaches up to the comma, so only the base64 data is decoded. Other sources and
  // pictures that can't be embedded both give null, and `addPicture` then writes the alternative
  // text.
  return prefix ? embedPhoto(pdf, Buffer.from(src.slice(prefix.length), 'base64')).catch(() => null) : null
}

function addPicture(
  pages: LetterPages,
  { alt, percent }: Block & { kind: 'picture' },
  picture: PDFImage | null,
) {
  if (!picture) return void pages.row([{ text: alt ? `[Bild: ${alt}]` : '[Bild]' }])
  // A percentage is held between 10 and 100, so 5 counts as 10. Without one, a picture 400 pixels
  // wide becomes 300 points wide.
  const wanted = percent
    ? (PAGE.textWidth * Math.min(Math.max(percent, 10), 100)) / 100
    : picture.width * 0.75
  // Keeps the proportions within both limits: a tall picture ends at half the page height and gets
  // narrower than wanted.
  const size = picture.scaleToFit(Math.min(wanted, PAGE.textWidth), PAGE.height / 2)
  pages.keepTogether(size.height + BELOW_PICTURE)
  pages.picture(picture, size)
}
