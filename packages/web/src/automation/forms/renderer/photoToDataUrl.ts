/*
 * Turns an image file into a data URL, redrawn as a JPEG that is fitted to a longest side. The
 * untouched file is read first and serves as the answer whenever decoding or drawing fails, so
 * only a failed read rejects.
 */
import { decodeImage } from '@/platform/downscalePhoto'
import { fitWithin } from '@/platform/fitInto'
import { whiteCanvas } from '@/platform/thumbCanvas'

const MAX_SIDE = 1280
const QUALITY = 0.82

function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error ?? new Error('Datei konnte nicht gelesen werden.'))
    reader.readAsDataURL(file)
  })
}

/** A photo as a small JPEG, for it travels inside a form and may wait in the device's storage. */
export async function photoToDataUrl(file: Blob, maxSide = MAX_SIDE, quality = QUALITY): Promise<string> {
  const original = await readAsDataUrl(file)
  try {
    const image = await decodeImage(file)
    const natural = { width: image.naturalWidth || image.width, height: image.naturalHeight || image.height }
    const { width, height } = fitWithin(natural.width, natural.height, maxSide)
    // A very narrow picture could round down to a side of 0, and an empty canvas gives no image.
    const canvas = whiteCanvas(Math.max(1, width), Math.max(1, height))
    const context = canvas?.getContext('2d')
    if (!canvas || !context) return original
    context.drawImage(image, 0, 0, canvas.width, canvas.height)
    const small = canvas.toDataURL('image/jpeg', quality)
    // A canvas that can't encode JPEG answers with another type, so the prefix is checked.
    return small.startsWith('data:image/jpeg') ? small : original
  } catch {
    return original // no picture that this browser knows
  }
}
