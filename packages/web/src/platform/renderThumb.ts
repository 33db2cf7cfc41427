import { thumbSize, type ThumbSize, whiteCanvas } from './thumbCanvas'

export interface RenderedThumb extends ThumbSize {
  blob: Blob
}

export const THUMB_IMAGE_TYPES: readonly string[] = [
  'image/jpeg',
  'image/png',
  'image/webp',
  'image/gif',
  'image/bmp',
]
const PDF = 'application/pdf'

/** Tried in this order: the best quality that stays small, else a plainer one that is still bearable. */
const ENCODINGS = [
  { quality: 0.72, maxBytes: 18_432 },
  { quality: 0.5, maxBytes: 112_640 },
]

const plainType = (type: string) => (type.toLowerCase().split(';')[0] ?? '').trim()

/** Whether this device can draw a thumbnail of such a file. */
export const canThumb = (type: string) =>
  plainType(type) === PDF || THUMB_IMAGE_TYPES.includes(plainType(type))

/** Draws the thumbnail of an image or of the first page of a PDF; `null` when that doesn't work out. */
export async function renderThumb(file: Blob, type = file.type): Promise<RenderedThumb | null> {
  if (!canThumb(type) || typeof document === 'undefined') return null
  try {
    const canvas = plainType(type) === PDF ? await drawPdf(file) : await drawImage(file)
    const blob = canvas && (await encodeThumb(canvas))
    return blob && { blob, w: canvas.width, h: canvas.height }
  } catch {
    return null
  }
}

const drawPdf = async (file: Blob) => (await import('./renderPdfFirstPage')).renderPdfFirstPage(file)

async function drawImage(file: Blob) {
  const image = await createImageBitmap(file)
  try {
    const { w, h } = thumbSize(image.width, image.height)
    const canvas = whiteCanvas(w, h)
    const context = canvas?.getContext('2d')
    if (!context) return null
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0, w, h)
    return canvas
  } finally {
    image.close()
  }
}

async function encodeThumb(canvas: HTMLCanvasElement): Promise<Blob | null> {
  for (const { quality, maxBytes } of ENCODINGS) {
    const blob =
      (await encodeAs(canvas, 'image/webp', quality)) ?? (await encodeAs(canvas, 'image/jpeg', quality))
    if (!blob) return null
    if (blob.size <= maxBytes) return blob
  }
  return null
}

/** Platforms that don't know a format give another one instead: that counts as none. */
const encodeAs = (canvas: HTMLCanvasElement, type: string, quality: number) =>
  new Promise<Blob | null>((resolve) =>
    canvas.toBlob((blob) => resolve(blob?.type === type ? blob : null), type, quality),
  )
