import type { PDFDocument } from '@cantoo/pdf-lib'
import { cleanFileName } from '../documents/fileTypes'
import { Refusal } from '../http/refusal'

/** The long side of A4, in points. */
const PAGE_LONG_SIDE = 842
/** A PNG is unpacked to be embedded, and a tiny file can claim any size. */
const PNG_PIXELS_MAX = 25_000_000

const ORIENTATION_TAG = 0x0112
const DEGREES_BY_ORIENTATION: Record<number, number> = { 3: 180, 6: 90, 8: 270 }

/** One page for each JPEG or PNG. The same photos give the same bytes, so a second sending is known as such. */
export async function photosToPdf(photos: readonly File[]): Promise<Uint8Array> {
  const { PDFDocument, degrees } = await import('@cantoo/pdf-lib')
  const pdf = await PDFDocument.create({ updateMetadata: false })
  for (const photo of photos) {
    const bytes = Buffer.from(await photo.arrayBuffer())
    const image = await embedPhoto(pdf, bytes).catch(() => {
      throw new Refusal(
        422,
        'unreadable_photo',
        `Das Foto „${cleanFileName(photo.name)}“ kann ich nicht lesen.`,
      )
    })
    const { width, height } = image.scaleToFit(PAGE_LONG_SIDE, PAGE_LONG_SIDE)
    const page = pdf.addPage([width, height])
    page.drawImage(image, { width, height })
    page.setRotation(degrees(cameraTurn(bytes)))
  }
  return pdf.save()
}

export async function embedPhoto(pdf: PDFDocument, bytes: Buffer) {
  const isPng = bytes.toString('latin1', 1, 4) === 'PNG'
  if (isPng && bytes.readUInt32BE(16) * bytes.readUInt32BE(20) > PNG_PIXELS_MAX)
    throw new RangeError('too many pixels')
  const image = await (isPng ? pdf.embedPng(bytes) : pdf.embedJpg(bytes))
  if (!image.width || !image.height) throw new RangeError('no pixels')
  await image.embed() // lets go of the unpacked pixels before the next photo
  return image
}

/** Phones store a photo as the sensor saw it, and note beside it by how many degrees to turn it. */
function cameraTurn(jpeg: Buffer): number {
  const mark = jpeg.subarray(0, 1024).indexOf('Exif\0\0')
  if (mark < 0) return 0
  const tiff = new DataView(jpeg.buffer, jpeg.byteOffset + mark + 6)
  try {
    const isLittleEndian = tiff.getUint8(0) === 0x49
    const word = (at: number) => tiff.getUint16(at, isLittleEndian)
    const directory = tiff.getUint32(4, isLittleEndian)
    const entries = Array.from({ length: word(directory) }, (_, index) => directory + 2 + index * 12)
    const entry = entries.find((at) => word(at) === ORIENTATION_TAG)
    return entry === undefined ? 0 : (DEGREES_BY_ORIENTATION[word(entry + 8)] ?? 0)
  } catch (error) {
    if (error instanceof RangeError) return 0 // the note is cut off
    throw error
  }
}
