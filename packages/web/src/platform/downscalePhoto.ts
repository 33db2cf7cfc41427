import { fitInto } from './fitInto'
import { whiteCanvas } from './thumbCanvas'

/** An A4 page photographed at this size is still read without loss: about 240 dots per inch. */
export const PHOTO_MAX_SIDE = 2800
export const PHOTO_QUALITY = 0.85

/** Photos that browsers can decode. Not among them: drawings and animations, which would lose what makes them. */
const PHOTO_TYPES = /^image\/(jpe?g|png|webp|avif|heic|heif|bmp)$/i
const DECODE_TIMEOUT_MS = 15_000

/** The name of the JPEG made of a file: "Beleg.png" becomes "Beleg.jpg". */
export const jpegName = (name: string) => `${name.replace(/\.[a-z\d]{2,5}$/i, '') || 'Foto'}.jpg`

export async function decodeImage(file: Blob): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(file)
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    return await new Promise((resolve, reject) => {
      const image = new Image()
      image.onload = () => resolve(image)
      image.onerror = () => reject(new Error('image cannot be decoded'))
      timer = setTimeout(() => reject(new Error('image took too long to decode')), DECODE_TIMEOUT_MS)
      image.src = url
    })
  } finally {
    clearTimeout(timer)
    URL.revokeObjectURL(url)
  }
}

const canvasToJpeg = (canvas: HTMLCanvasElement, quality: number) =>
  new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality))

async function drawAsJpeg(image: HTMLImageElement, size: { width: number; height: number }, quality: number) {
  const canvas = whiteCanvas(size.width, size.height) // what was transparent would turn black
  const context = canvas?.getContext('2d')
  if (!canvas || !context) return null
  try {
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0, size.width, size.height)
    return await canvasToJpeg(canvas, quality)
  } finally {
    canvas.width = canvas.height = 0 // phones free the memory only then
  }
}

/** A smaller JPEG of a large photo. Everything else, and every photo that this would not help, comes back unchanged. */
export async function downscalePhoto(
  file: File,
  maxSide = PHOTO_MAX_SIDE,
  quality = PHOTO_QUALITY,
): Promise<File> {
  if (!PHOTO_TYPES.test(file.type) || typeof document === 'undefined') return file
  try {
    const image = await decodeImage(file)
    const size = fitInto(image.naturalWidth, image.naturalHeight, maxSide)
    const jpeg = size && (await drawAsJpeg(image, size, quality))
    if (!jpeg || jpeg.size >= file.size) return file
    return new File([jpeg], jpegName(file.name), { type: 'image/jpeg', lastModified: file.lastModified })
  } catch {
    return file
  }
}
