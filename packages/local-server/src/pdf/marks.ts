/*
 * Draws stamps, a watermark or a signature into a PDF and gives back the bytes of the result.
 * Every drawing goes through `drawUpright`, which shifts and turns the coordinates, so the code
 * inside it can reckon from the bottom left of the page as shown. Stamps and signatures are placed
 * by fractions that count from the top left, so their y is flipped on the way. Pictures are
 * embedded before the drawing starts, because embedding has to be awaited and `drawUpright`
 * doesn't wait.
 */
import {
  concatTransformationMatrix,
  degrees,
  PDFDocument,
  popGraphicsState,
  pushGraphicsState,
  rgb,
  StandardFonts,
  type PDFFont,
  type PDFPage,
} from '@cantoo/pdf-lib'
import { formatIsoDate } from '@vandrel/shared'
import type { DocumentStamp, SignRequest } from '@vandrel/shared/wire/documentTools'
import { invalid, Refusal } from '../http/refusal'
import { pageAt, shownSize, turnOf } from './pages'
import { PNG_URL_START } from './requests'
import { bytesOf, isPrintable, nearestPrintable, printableAnyway, withPdf } from './withPdf'

const STAMP_INK = rgb(0x23 / 255, 0x40 / 255, 0x9a / 255)
const PEN_INK = rgb(0x16 / 255, 0x18 / 255, 0x1d / 255)
/**
 * In points. The height of a photo's page follows from the photo, so such a page is seldom A4.
 */
const A4_WIDTH = 595

/** Draws on a page as the reader shows it, however it is turned or cropped: upright, from its bottom left corner. */
function drawUpright(page: PDFPage, draw: (size: { width: number; height: number }) => void) {
  const { x, y, width, height } = page.getCropBox()
  // At 90° a point (u, v) lands on (x + width - v, y + u). So the shown bottom left is the bottom
  // right corner of the unturned crop box, and going right on the screen means going up in the
  // file.
  const matrices: Record<number, Parameters<typeof concatTransformationMatrix>> = {
    90: [0, 1, -1, 0, x + width, y],
    180: [-1, 0, 0, -1, x + width, y + height],
    270: [0, -1, 1, 0, x, y + height],
  }
  page.pushOperators(
    pushGraphicsState(),
    concatTransformationMatrix(...(matrices[turnOf(page)] ?? [1, 0, 0, 1, x, y])),
  )
  // Must finish its drawing before it returns: anything drawn after an await would come after the
  // state is restored and miss the matrix.
  draw(shownSize(page))
  page.pushOperators(popGraphicsState())
}

/** Decodes a picture and writes it anew: upright, and fit for a PDF. */
async function cleanPicture(bytes: Uint8Array, format: 'png' | 'jpeg') {
  const { createCanvas, loadImage } = await import('@napi-rs/canvas')
  const picture = await loadImage(Buffer.from(bytes)).catch(() => {
    throw new Refusal(422, 'picture_damaged', 'Dieses Bild kann ich nicht lesen.')
  })
  const canvas = createCanvas(picture.width, picture.height)
  canvas.getContext('2d').drawImage(picture, 0, 0)
  return new Uint8Array(await (format === 'png' ? canvas.encode('png') : canvas.encode('jpeg', 92)))
}

async function photoAsPdf(bytes: Uint8Array, mime: string) {
  const pdf = await PDFDocument.create()
  // Whatever isn't a PNG is written as JPEG, so other formats work as far as the canvas can decode
  // them.
  const photo =
    mime === 'image/png'
      ? await pdf.embedPng(await cleanPicture(bytes, 'png'))
      : await pdf.embedJpg(await cleanPicture(bytes, 'jpeg'))
  // A photo of 40 by 60 pixels gives a page of 595 by 892.5 points, filled to its edges.
  const size = photo.scale(A4_WIDTH / photo.width)
  pdf.addPage([size.width, size.height]).drawImage(photo, size)
  return bytesOf(pdf)
}

/** A PDF of the file with the stamps drawn in. */
export const burnStamps = async (bytes: Uint8Array, mime: string, stamps: DocumentStamp[]) =>
  withPdf(mime === 'application/pdf' ? bytes : await photoAsPdf(bytes, mime), (pdf) => {
    const plain = pdf.embedStandardFont(StandardFonts.Helvetica)
    const bold = pdf.embedStandardFont(StandardFonts.HelveticaBold)
    // A stamp for page 5 of a document with 3 pages lands on page 3; a number below 1 is still
    // refused by `pageAt`.
    for (const stamp of stamps)
      drawStamp(pageAt(pdf, Math.min(stamp.page, pdf.getPageCount())), stamp, plain, bold)
    return bytesOf(pdf)
  })

/** In the proportions of the stamp on the screen. */
function drawStamp(page: PDFPage, stamp: DocumentStamp, plain: PDFFont, bold: PDFFont) {
  drawUpright(page, ({ width, height }) => {
    // All measures hang on the shown width: on 595 points an em is about 10.1, and the box is 5.3
    // em or 53.6 points high.
    const em = width * 0.017
    const lines = [
      { text: stamp.label, font: bold, size: 1.25 * em, baseline: 1.8 * em },
      { text: formatIsoDate(stamp.date), font: plain, size: em, baseline: 3.15 * em },
      { text: nearestPrintable(plain, stamp.byName), font: plain, size: em, baseline: 4.4 * em },
    ].map((line) => ({ ...line, length: line.font.widthOfTextAtSize(line.text, line.size) }))
    // The longest line sets the width, with 0.95 em left free on either side of it.
    const box = { width: Math.max(...lines.map(({ length }) => length)) + 1.9 * em, height: 5.3 * em }
    // A stamp that hangs over the edge on the screen would be cut off on paper.
    const left = Math.min(stamp.x * width, width - box.width)
    // On a page 842 points high, y = 0.2 puts the top at 673.6. At y = 0.99 it would be 8.4, so it
    // is raised to the height of the box.
    const top = Math.max((1 - stamp.y) * height, box.height)

    const frame = { color: rgb(1, 1, 1), opacity: 0.8, borderColor: STAMP_INK, borderWidth: 0.16 * em }
    // Drawn before the lines, which would otherwise lie under the white.
    page.drawRectangle({ x: left, y: top - box.height, ...box, ...frame })
    for (const { text, font, size, baseline, length } of lines) {
      page.drawText(text, {
        x: left + (box.width - length) / 2,
        y: top - baseline,
        font,
        size,
        color: STAMP_INK,
      })
    }
  })
}

/** Writes a text faintly across every page. */
export const watermarkPdf = (bytes: Uint8Array, words: string) =>
  withPdf(bytes, (pdf) => {
    const font = pdf.embedStandardFont(StandardFonts.HelveticaBold)
    const text = printableAnyway(font, words)
    for (const page of pdf.getPages()) {
      drawUpright(page, ({ width, height }) => {
        const diagonal = Math.hypot(width, height)
        // The text takes at most 70 % of the diagonal, and its size at most a twentieth: on 595 by
        // 842 points that is a size of 51.5 at the most.
        const size = Math.min(diagonal / 20, (0.7 * diagonal) / font.widthOfTextAtSize(text, 1))
        // The share of the diagonal left free at each end. With a text that takes 70 %, it starts
        // 15 % along both width and height, which is a point on the diagonal itself.
        const margin = (1 - font.widthOfTextAtSize(text, size) / diagonal) / 2
        const rotate = degrees((Math.atan2(height, width) * 180) / Math.PI)
        page.drawText(text, {
          x: margin * width,
          y: margin * height,
          font,
          size,
          rotate,
          color: PEN_INK,
          opacity: 0.14,
        })
      })
    }
    return bytesOf(pdf)
  })

/** Draws the signature in; a typed name gets `caption` (who and when) beneath it. */
export const signPdf = (bytes: Uint8Array, place: SignRequest, signature: string, caption: string) =>
  withPdf(bytes, async (pdf) => {
    const page = pageAt(pdf, place.page)
    const drawing = signature.startsWith(PNG_URL_START)
      ? await pdf.embedPng(
          await cleanPicture(Buffer.from(signature.slice(PNG_URL_START.length), 'base64'), 'png'),
        )
      : null

    drawUpright(page, (size) => {
      const width = place.width * size.width
      // A drawing keeps its proportions; a typed name gets a box four times as wide as it is high.
      const height = drawing ? (width * drawing.height) / drawing.width : width / 4
      // `place.y` is the upper edge of the signature, while a PDF wants the lower one. Near the
      // foot of the page it is moved up so that it doesn't hang over.
      const corner = { x: place.x * size.width, y: Math.max(0, (1 - place.y) * size.height - height) }
      if (drawing) page.drawImage(drawing, { ...corner, width, height })
      else drawTypedName(page, { ...corner, width, height }, signature, caption)
    })
    return bytesOf(pdf)
  })

function drawTypedName(
  page: PDFPage,
  box: Record<'x' | 'y' | 'width' | 'height', number>,
  name: string,
  caption: string,
) {
  // `largest` and `baseline` are shares of the height of the box, the baseline counted from its
  // bottom. In a box 44 points high the name is at most 24.6 points large.
  const lines = [
    { words: name, fontName: StandardFonts.TimesRomanItalic, largest: 0.56, baseline: 0.4 },
    { words: caption, fontName: StandardFonts.Helvetica, largest: 0.16, baseline: 0.08 },
  ]
  for (const { words, fontName, largest, baseline } of lines) {
    const font = page.doc.embedStandardFont(fontName)
    const text = nearestPrintable(font, words)
    // Letters may remain for which no printable one is near. Throwing here comes before the bytes
    // are written, so no PDF with half a signature is made.
    if (!isPrintable(font, text)) {
      throw invalid(
        'image',
        'Diesen Namen kann ich nicht in das PDF schreiben. Zeichne bitte Deine Unterschrift.',
      )
    }
    // The width at size 1 tells how large the text may be before it leaves the box; a long name
    // shrinks instead of running over.
    const size = Math.min(largest * box.height, box.width / font.widthOfTextAtSize(text, 1))
    page.drawText(text, { x: box.x, y: box.y + baseline * box.height, font, size, color: PEN_INK })
  }
}
