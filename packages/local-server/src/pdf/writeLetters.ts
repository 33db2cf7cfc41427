import { degrees, grayscale, PDFDocument, type PDFImage } from '@cantoo/pdf-lib'
import { embedPhoto, photosToPdf } from '../combine/photosToPdf'
import { LetterPages, PAGE } from './LetterPages'
import { bytesOf } from './withPdf'

export type Block =
  | { kind: 'text'; text: string; level?: number; indent?: number; align?: string; marker?: string }
  | { kind: 'table'; rows: string[][]; hasHead: boolean; shares?: number[]; figures?: number[] }
  | { kind: 'sums'; lines: { label: string; amount: string; isTotal?: boolean }[] }
  | { kind: 'picture'; src: string; alt: string; percent: number | null }
  | { kind: 'rule' }

export interface Letter {
  title: string
  firm: { name: string; address: string; contact: string }
  window: { recipient: string; details: [string, string][] } | null
  dateLine: string
  subject: string
  blocks: Block[]
  footer: string
  watermark: string | null
}

export interface WrittenPdf {
  bytes: Uint8Array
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

const HEADING_SIZES = [10.5, 15, 13, 11]
const INDENT = 22
const MOST_INDENTS = 10

/** Sets letters in plain type, each from a new page on, with the address where an envelope has its window. */
export async function writeLetters(letters: readonly Letter[]): Promise<WrittenPdf> {
  const pdf = await PDFDocument.create()
  const texts: string[] = []
  for (const letter of letters) texts.push(...(await addLetter(pdf, letter)))
  return written(pdf, letters[0]?.title ?? '', texts)
}

/** The letter with a list of its enclosures, and then these. One that can't be read is left out, also of the list. */
export async function writeLetterWith(letter: Letter, enclosures: readonly Enclosure[]) {
  const attached: (Enclosure & { pdf: PDFDocument })[] = []
  for (const enclosure of enclosures) {
    const pdf = await pagesOf(enclosure).catch(() => null) // a damaged file fails in any way
    if (pdf) attached.push({ ...enclosure, pdf })
  }
  const list: Block[] = [
    { kind: 'text', text: 'Anlagenverzeichnis', level: 3 },
    ...attached.map(({ title }, at): Block => ({
      kind: 'text',
      text: title,
      indent: 1,
      marker: `${at + 1}.`,
    })),
  ]
  const pdf = await PDFDocument.create()
  const texts = await addLetter(pdf, { ...letter, blocks: [...letter.blocks, ...list] })
  for (const enclosure of attached)
    for (const page of await pdf.copyPages(enclosure.pdf, enclosure.pdf.getPageIndices())) pdf.addPage(page)
  return { ...(await written(pdf, letter.title, texts)), attachedIds: attached.map(({ id }) => id) }
}

async function pagesOf({ mime, bytes }: Enclosure) {
  if (mime !== 'application/pdf')
    return PDFDocument.load(await photosToPdf([new File([bytes as Uint8Array<ArrayBuffer>], '')]))
  const pdf = await PDFDocument.load(bytes)
  return pdf.getPages().length > 0 ? pdf : null
}

async function written(pdf: PDFDocument, title: string, texts: string[]): Promise<WrittenPdf> {
  pdf.setTitle(title)
  return { bytes: await bytesOf(pdf), pages: pdf.getPages().map((page) => page.getSize()), texts }
}

async function addLetter(pdf: PDFDocument, letter: Letter) {
  const pages = new LetterPages(pdf)
  addHead(pages, letter)
  for (const block of letter.blocks) {
    if (block.kind === 'text') addText(pages, block)
    else if (block.kind === 'table') addTable(pages, block)
    else if (block.kind === 'sums') addSums(pages, block)
    else if (block.kind === 'picture') addPicture(pages, block, await pictureOf(pdf, block.src))
    else pages.rule()
    pages.skip(7)
  }
  pages.onEveryPage((page, number, count) => {
    pages.y = PAGE.height - 52
    pages.place([
      { text: letter.footer, size: 7.5, width: PAGE.textWidth - 50 },
      { text: `${number} / ${count}`, size: 7.5, align: 'right' },
    ])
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

function addHead(pages: LetterPages, { firm, window, dateLine, subject }: Letter) {
  pages.row([{ text: firm.name, size: 15, bold: true }])
  pages.row([
    { text: firm.address, size: 8.5 },
    { text: firm.contact, size: 8.5, align: 'right' },
  ])
  if (window) {
    pages.y = 156 // 55 mm from the top
    pages.row([{ text: [firm.name, firm.address].filter(Boolean).join(' · '), size: 7, width: 240 }])
    const top = pages.y + 6
    pages.y = top
    const belowAddress = top + pages.place([{ text: window.recipient, width: 230 }])
    for (const [label, value] of window.details)
      pages.row([
        { text: label, size: 9, left: 285, width: 75 },
        { text: value, size: 9, left: 362 },
      ])
    pages.y = Math.max(pages.y, belowAddress, 265)
  }
  pages.skip(14)
  pages.row([{ text: dateLine, align: 'right' }])
  pages.skip(10)
  pages.row([{ text: subject, size: 12, bold: true }])
  pages.skip(12)
}

function addText(
  pages: LetterPages,
  { text, level = 0, indent = 0, align, marker }: Block & { kind: 'text' },
) {
  const left = Math.min(Math.max(0, indent), MOST_INDENTS) * INDENT
  if (level) pages.skip(6)
  pages.row([
    { text: marker ?? '', left: left - INDENT },
    { text, left, align, size: HEADING_SIZES[level], bold: level > 0 },
  ])
  if (marker) pages.skip(-4)
}

function addTable(pages: LetterPages, { rows, hasHead, shares, figures = [] }: Block & { kind: 'table' }) {
  for (const [line, cells] of rows.entries()) {
    let left = 0
    pages.row(
      cells.map((text, column) => {
        const width = (PAGE.textWidth * (shares?.[column] ?? 100 / cells.length)) / 100
        const isFigure = figures.includes(column)
        const inset = column > 0 ? 8 : 0
        const place = { left: left + inset, width: width - inset, align: isFigure ? 'right' : 'left' }
        left += width
        return { text, size: 9.5, bold: hasHead && line === 0, ...place }
      }),
    )
    pages.rule()
  }
}

function addSums(pages: LetterPages, { lines }: Block & { kind: 'sums' }) {
  for (const { label, amount, isTotal: bold } of lines)
    pages.row([
      { text: label, bold, size: 9.5, width: PAGE.textWidth - 90, align: 'right' },
      { text: amount, bold, size: 9.5, align: 'right' },
    ])
}

/** Only a PNG or JPEG that the text itself holds: the server fetches no address. */
async function pictureOf(pdf: PDFDocument, src: string) {
  const [prefix] = /^data:image\/(png|jpeg);base64,/.exec(src) ?? []
  return prefix ? embedPhoto(pdf, Buffer.from(src.slice(prefix.length), 'base64')).catch(() => null) : null
}

function addPicture(
  pages: LetterPages,
  { alt, percent }: Block & { kind: 'picture' },
  picture: PDFImage | null,
) {
  if (!picture) return void pages.row([{ text: alt ? `[Bild: ${alt}]` : '[Bild]' }])
  const wanted = percent
    ? (PAGE.textWidth * Math.min(Math.max(percent, 10), 100)) / 100
    : picture.width * 0.75
  pages.picture(picture, picture.scaleToFit(Math.min(wanted, PAGE.textWidth), PAGE.height / 2))
}
