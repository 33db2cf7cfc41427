/*
 * Sets a title, a subtitle and sections as running text in two weights of Helvetica. The inner
 * `write` shares `page` and `y` with the function around it and opens a new page when a line no
 * longer fits. The calls must therefore come in reading order, from the top down.
 */
import { breakTextIntoLines, PageSizes, PDFDocument, StandardFonts, type PDFFont } from '@cantoo/pdf-lib'
import { bytesOf, printableAnyway } from './withPdf'

export interface Report {
  title: string
  subtitle: string
  sections: { heading: string; paragraphs: string[] }[]
}

const [WIDTH, HEIGHT] = PageSizes.A4
const MARGIN = 64

/** Sets headings and paragraphs on as many A4 pages as they need. */
export async function writeReport({ title, subtitle, sections }: Report) {
  const pdf = await PDFDocument.create()
  pdf.setTitle(title)
  const plain = pdf.embedStandardFont(StandardFonts.Helvetica)
  const bold = pdf.embedStandardFont(StandardFonts.HelveticaBold)
  let page = pdf.addPage(PageSizes.A4)
  let y = HEIGHT - MARGIN

  function write(text: string, font: PDFFont, size: number, spaceAbove: number) {
    const widthOf = (words: string) => font.widthOfTextAtSize(words, size)
    y -= spaceAbove
    // Signs are replaced before the text is measured, as a standard font throws on those it can't
    // encode. A heading of 12 points moves on when `y` is below 64 + 48 = 112.
    for (const line of breakTextIntoLines(printableAnyway(font, text), [' '], WIDTH - 2 * MARGIN, widthOf)) {
      // A heading needs room for the lines that it heads.
      if (y < MARGIN + (font === bold ? 4 * size : 0)) {
        page = pdf.addPage(PageSizes.A4)
        y = HEIGHT - MARGIN
      }
      // PDF counts `y` from the bottom, and text stands on it, so it is lowered before the line is
      // drawn.
      y -= 1.5 * size
      page.drawText(line, { x: MARGIN, y, font, size })
    }
  }

  write(title, bold, 20, 0)
  write(subtitle, plain, 10, 4)
  for (const { heading, paragraphs } of sections) {
    write(heading, bold, 12, 16)
    for (const paragraph of paragraphs) write(paragraph, plain, 10, 6)
  }
  return bytesOf(pdf)
}
