/**
 * Builds a PDF by hand from JPEG files, without decoding them. Each file's header is read for size
 * and colour components, the page is fitted to A4, and the JPEG bytes go into an image object as
 * they are. Objects refer to each other by number and the closing table finds them by byte offset,
 * so their order in the list and the count of bytes written must agree. Input that is no JPEG
 * throws before any byte is collected.
 */
export interface JpegFrameInfo {
  width: number
  height: number
  components: number
}

export const A4_POINTS = { width: 595.28, height: 841.89 } as const

/** The letters outside ASCII tell programs that pass the file on that it is binary. */
const PDF_HEADER = '%PDF-1.4\n%âãÏÓ\n'
/**
 * Keyed by the number of components; a count that is not listed, such as 3, becomes /DeviceRGB.
 */
const COLOUR_SPACES: Record<number, string> = { 1: '/DeviceGray', 4: '/DeviceCMYK' }

/**
 * These markers stand alone, with no length after them, so readJpegFrame must test for them before
 * it reads one.
 */
const hasNoSegment = (marker: number) => marker === 0x01 || (marker >= 0xd0 && marker <= 0xd8)
/**
 * 0xc4, 0xc8 and 0xcc lie in the same range but do not start a frame, so no size can be read from
 * them.
 */
const startsFrame = (marker: number) =>
  marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)

/** What the header of a JPEG says about its picture; null for anything else. */
export function readJpegFrame(bytes: Uint8Array): JpegFrameInfo | null {
  // Two bytes, high one first. Beyond the end it yields 0, so an empty file simply fails the test
  // for 0xffd8.
  const word = (at: number) => (bytes[at]! << 8) | bytes[at + 1]!
  if (word(0) !== 0xffd8) return null

  let at = 2
  // The component count at + 9 is the farthest byte read, so a file cut off before it gives null.
  while (at + 9 < bytes.length) {
    const marker = bytes[at + 1]!
    // A length counts its own two bytes but not the marker's two: with a length of 16 the next
    // marker is 18 bytes on. Each branch moves forward or returns, so the loop ends.
    if (bytes[at] !== 0xff) at += 1
    else if (hasNoSegment(marker)) at += 2
    else if (!startsFrame(marker)) at += 2 + word(at + 2)
    else return { height: word(at + 5), width: word(at + 7), components: bytes[at + 9]! }
  }
  return null
}

/** The page, in points, that has the picture's proportions and fills A4 in one direction. */
export function fitToA4(width: number, height: number): { w: number; h: number } {
  const isLandscape = width > height
  const boxWidth = isLandscape ? A4_POINTS.height : A4_POINTS.width
  const boxHeight = isLandscape ? A4_POINTS.width : A4_POINTS.height
  // The smaller ratio keeps both sides inside the box: 1200 × 1600 gives 0.496 by width and 0.526
  // by height, hence 595.28 × 793.71.
  const scale = Math.min(boxWidth / width, boxHeight / height)
  const inPoints = (pixels: number) => Math.round(pixels * scale * 100) / 100
  return { w: inPoints(width), h: inPoints(height) }
}

type Piece = string | Uint8Array

/** Every page takes three objects; 1 is the catalogue and 2 the list of pages. */
const pageObjectNumber = (index: number) => 3 + 3 * index

function pageObjects(jpeg: Uint8Array, index: number): Piece[][] {
  const frame = readJpegFrame(jpeg)
  if (!frame) throw new Error(`Seite ${index + 1} ist kein JPEG`)
  const { w, h } = fitToA4(frame.width, frame.height)
  const number = pageObjectNumber(index)
  // PDF draws an image into a unit square, which this matrix stretches over the whole page.
  const drawing = `q ${w} 0 0 ${h} 0 0 cm /Im0 Do Q`
  // Page, image, drawing: this order must match number, number + 1 and number + 2 in the
  // references.
  return [
    [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${w} ${h}] `,
      `/Resources << /XObject << /Im0 ${number + 1} 0 R >> >> /Contents ${number + 2} 0 R >>`,
    ],
    [
      `<< /Type /XObject /Subtype /Image /Width ${frame.width} /Height ${frame.height} `,
      `/ColorSpace ${COLOUR_SPACES[frame.components] ?? '/DeviceRGB'} /BitsPerComponent 8 `,
      `/Filter /DCTDecode /Length ${jpeg.length} >>\nstream\n`,
      jpeg,
      '\nendstream',
    ],
    [`<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`],
  ]
}

/** One PDF with every JPEG, unchanged, on a page of its own. */
export function jpegPagesToPdf(jpegs: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  if (jpegs.length === 0) throw new Error('Keine Seiten')
  const kids = jpegs.map((_jpeg, index) => `${pageObjectNumber(index)} 0 R`).join(' ')
  // The place in this list decides the object number, index + 1, so the catalogue and the page
  // list must stay in front.
  const objects: Piece[][] = [
    ['<< /Type /Catalog /Pages 2 0 R >>'],
    [`<< /Type /Pages /Kids [${kids}] /Count ${jpegs.length} >>`],
    ...jpegs.flatMap(pageObjects),
  ]

  const file = byteCollector()
  file.write(PDF_HEADER)
  const entries = objects.map((body, index) => {
    // Taken before the object is written, since the table needs the place where it begins.
    const offset = file.length()
    file.write(`${index + 1} 0 obj\n`, ...body, '\nendobj\n')
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  const tableOffset = file.length()
  // Counts the free entry 0 too: one page makes 5 objects and a size of 6.
  const size = objects.length + 1
  file.write(`xref\n0 ${size}\n0000000000 65535 f \n`, ...entries)
  file.write(`trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${tableOffset}\n%%EOF\n`)
  return file.join()
}

/** Counts bytes as they come, and copies them only once, at the end. */
function byteCollector() {
  const encoder = new TextEncoder()
  const placed: { bytes: Uint8Array; offset: number }[] = []
  let length = 0
  return {
    // A function, because a plain property would stay at the 0 it was created with.
    length: () => length,
    write(...pieces: Piece[]) {
      for (const piece of pieces) {
        // Encoded before it is counted: the header has 15 characters but 19 bytes.
        const bytes = typeof piece === 'string' ? encoder.encode(piece) : piece
        placed.push({ bytes, offset: length })
        length += bytes.length
      }
    },
    join() {
      const whole = new Uint8Array(length)
      for (const { bytes, offset } of placed) whole.set(bytes, offset)
      return whole
    },
  }
}

/**
 * The check for length matters, since `every` is true for an empty list.
 */
export const allJpeg = (files: readonly Blob[]) =>
  files.length > 0 && files.every((file) => file.type === 'image/jpeg')

/** "Scan-20260305-1405-1.jpg" becomes "Scan-20260305-1405.pdf". */
export const pdfNameFor = (pageName: string) => `${pageName.replace(/(-\d+)?\.jpe?g$/i, '')}.pdf`

export async function combinePagesToPdf(pages: readonly File[]): Promise<File> {
  // Promise.all keeps the page order, whichever file is read first.
  const jpegs = await Promise.all(pages.map(async (page) => new Uint8Array(await page.arrayBuffer())))
  const name = pdfNameFor(pages[0]?.name || 'Scan.jpg')
  return new File([jpegPagesToPdf(jpegs)], name, { type: 'application/pdf' })
}
