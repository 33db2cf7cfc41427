import { fitWithin } from '@/platform/fitInto'
import type { RgbaImage, Size } from './pixels'

const PAGE_JPEG_QUALITY = 0.86

const hasOffscreenCanvas = () => typeof OffscreenCanvas !== 'undefined'

export const canProcessImages = () =>
  typeof createImageBitmap === 'function' &&
  (hasOffscreenCanvas() || typeof document !== 'undefined') &&
  typeof ImageData !== 'undefined'

function drawingSurface({ width, height }: Size) {
  const settings: CanvasRenderingContext2DSettings = { willReadFrequently: true }
  const context = hasOffscreenCanvas()
    ? new OffscreenCanvas(width, height).getContext('2d', settings)
    : Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', settings)
  if (!context) throw new Error('Canvas wird nicht unterstützt')
  return context
}

/** Phones give the memory of a canvas back only when it has no size. */
function release(canvas: Size) {
  canvas.width = canvas.height = 0
}

function readPixels(source: CanvasImageSource, size: Size): RgbaImage {
  const context = drawingSurface(size)
  try {
    // What is transparent in a picked picture would turn black in the page's JPEG, and its black writing with it.
    context.fillStyle = 'white'
    context.fillRect(0, 0, size.width, size.height)
    context.drawImage(source, 0, 0, size.width, size.height)
    return { data: context.getImageData(0, 0, size.width, size.height).data, ...size }
  } finally {
    release(context.canvas)
  }
}

/** What the preview shows now; null before its first frame. */
export function grabVideoFrame(video: HTMLVideoElement, maxSide: number): RgbaImage | null {
  if (!video.videoWidth || !video.videoHeight) return null
  return readPixels(video, fitWithin(video.videoWidth, video.videoHeight, maxSide))
}

/**
 * A hold on what the preview shows now, which copies no pixel and can be handed to a worker. Null where the platform
 * has none, or gives it turned otherwise than it is shown.
 */
export function holdVideoFrame(video: HTMLVideoElement): VideoFrame | null {
  if (typeof VideoFrame === 'undefined' || video.readyState < video.HAVE_CURRENT_DATA) return null
  const frame = new VideoFrame(video)
  if (frame.displayWidth === video.videoWidth && frame.displayHeight === video.videoHeight) return frame
  frame.close()
  return null
}

/** Also lets go of the frame: the camera has only a few, and stalls when they are all held. */
export function readHeldFrame(frame: VideoFrame, maxSide: number): RgbaImage {
  try {
    return readPixels(frame, fitWithin(frame.displayWidth, frame.displayHeight, maxSide))
  } finally {
    frame.close()
  }
}

/** Upright, as the camera noted it in the file. Fails for what is no picture. */
export async function decodeImage(file: Blob, maxSide: number): Promise<RgbaImage> {
  const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' })
  try {
    return readPixels(bitmap, fitWithin(bitmap.width, bitmap.height, maxSide))
  } finally {
    bitmap.close()
  }
}

export async function encodeJpeg(image: RgbaImage, quality = PAGE_JPEG_QUALITY): Promise<Blob> {
  const context = drawingSurface(image)
  const { canvas } = context
  try {
    context.putImageData(new ImageData(image.data, image.width, image.height), 0, 0)
    const jpeg =
      'convertToBlob' in canvas
        ? await canvas.convertToBlob({ type: 'image/jpeg', quality })
        : await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality))
    if (!jpeg) throw new Error('JPEG konnte nicht erzeugt werden')
    return jpeg
  } finally {
    release(canvas)
  }
}
