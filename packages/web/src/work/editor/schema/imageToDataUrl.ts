import { decodeImage } from '@/platform/downscalePhoto'
import { fileToBase64 } from '@/platform/fileToBase64'
import { fitInto } from '@/platform/fitInto'
import { whiteCanvas } from '@/platform/thumbCanvas'

export const IMAGE_MAX_SIDE = 1600
const LARGEST_FILE_BYTES = 25 * 1024 * 1024
const KEPT_TYPES = ['image/png', 'image/jpeg']
const JPEG_QUALITY = 0.82

/** Its message is for the user. */
export class ImageError extends Error {}

function unreadable(cause: unknown): never {
  throw new ImageError('Das Bild konnte nicht gelesen werden.', { cause })
}

/** A picture as it is stored in a document. PNG and JPEG that fit stay as they are; all else becomes a JPEG on white. */
export async function imageToDataUrl(file: Blob, maxSide = IMAGE_MAX_SIDE): Promise<string> {
  if (file.size > LARGEST_FILE_BYTES) throw new ImageError('Das Bild ist zu groß (höchstens 25 MB).')
  if (!file.type.startsWith('image/')) throw new ImageError('Das ist kein Bild.')

  const picture = await decodeImage(file).catch(unreadable)
  const size = { width: picture.naturalWidth || 1, height: picture.naturalHeight || 1 }
  const smaller = fitInto(size.width, size.height, maxSide)
  if (!smaller && KEPT_TYPES.includes(file.type)) {
    return `data:${file.type};base64,${await fileToBase64(file).catch(unreadable)}`
  }

  const { width, height } = smaller ?? size
  const canvas = whiteCanvas(width, height)
  const context = canvas?.getContext('2d')
  if (!canvas || !context) throw new ImageError('Das Bild konnte nicht verkleinert werden.')
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, width, height)
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY)
}
