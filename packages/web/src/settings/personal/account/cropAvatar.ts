import { whiteCanvas } from '@/platform/thumbCanvas'

/** How the picture lies behind the square frame; `x` and `y` move its centre, in pixels of the screen. */
export interface CropView {
  zoom: number
  x: number
  y: number
}

export interface PictureSize {
  w: number
  h: number
}

export const CROP_FRAME = 240
const OUTPUT_SIDE = 160
const JPEG_QUALITY = 0.85

/** Pixels of the screen for one of the picture: at zoom 1 its shorter side fills the frame. */
export const cropScale = ({ zoom }: CropView, { w, h }: PictureSize, frame: number) =>
  (frame / Math.min(w, h)) * zoom

/** The square of the picture, in its own pixels, that the frame shows. */
export function cropSourceSquare(view: CropView, size: PictureSize, frame: number) {
  const scale = cropScale(view, size, frame)
  const side = frame / scale
  return { sx: size.w / 2 - view.x / scale - side / 2, sy: size.h / 2 - view.y / scale - side / 2, side }
}

/** The nearest view in which the picture covers the whole frame. */
export function clampCropView(view: CropView, size: PictureSize, frame: number): CropView {
  const scale = cropScale(view, size, frame)
  const within = (offset: number, length: number) => {
    const most = Math.max(0, (length * scale - frame) / 2)
    return Math.min(most, Math.max(-most, offset))
  }
  return { zoom: view.zoom, x: within(view.x, size.w), y: within(view.y, size.h) }
}

/** What the frame shows, as the data address of a small JPEG. */
export function cropAvatar(
  picture: HTMLImageElement,
  view: CropView,
  frame: number,
  output = OUTPUT_SIDE,
): string {
  const size = { w: picture.naturalWidth || picture.width, h: picture.naturalHeight || picture.height }
  const { sx, sy, side } = cropSourceSquare(clampCropView(view, size, frame), size, frame)
  const canvas = whiteCanvas(output, output) // what is transparent would turn black
  const context = canvas?.getContext('2d')
  if (!canvas || !context) throw new Error('Das Foto ließ sich nicht zuschneiden.')
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, sx, sy, side, side, 0, 0, output, output)
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY)
}
