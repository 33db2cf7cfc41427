import { takeStill } from '@/platform/camera'
import { encodeJpeg, grabVideoFrame } from '../image/conversions'
import type { Size } from '../image/pixels'
import type { PhotoWork } from '../worker/photoWork'

export interface CameraPhoto extends Size {
  blob: Blob
  /** A still photo of the camera, or a frame of the preview. */
  via: 'photo' | 'frame'
}

const FRAME_MAX_SIDE = 4096
const FRAME_QUALITY = 0.92
const CHECK_SIDE = 1000
const SHARP_FROM = 80

async function stillPhoto(track: MediaStreamTrack): Promise<CameraPhoto | null> {
  const blob = await takeStill(track)
  if (!blob?.size) return null
  const bitmap = await createImageBitmap(blob, { imageOrientation: 'from-image' })
  const { width, height } = bitmap
  bitmap.close()
  return { blob, width, height, via: 'photo' }
}

/** The best picture that the camera gives; null while it gives none. */
export async function grabCameraPhoto(
  video: HTMLVideoElement,
  track?: MediaStreamTrack | null,
): Promise<CameraPhoto | null> {
  // Many cameras offer stills and then fail to take one.
  const still = track && (await stillPhoto(track).catch(() => null))
  if (still) return still
  const frame = grabVideoFrame(video, FRAME_MAX_SIDE)
  if (!frame) return null
  return {
    blob: await encodeJpeg(frame, FRAME_QUALITY),
    width: frame.width,
    height: frame.height,
    via: 'frame',
  }
}

/** Null for a photo that can't be looked at. */
export async function checkPhoto(photo: Blob, { inspect }: PhotoWork) {
  const found = await inspect(photo, CHECK_SIDE).catch(() => null)
  return found && { sharp: found.sharpness >= SHARP_FROM, hints: found.quality.hints, quad: found.quad }
}

/** Only then does an outline found in the one picture fit the other. */
export function sameAspect(a: Partial<Size> | null, b: Partial<Size> | null, tolerance = 0.02): boolean {
  if (!a?.width || !a.height || !b?.width || !b.height) return false
  const aspect = a.width / a.height
  return Math.abs(aspect - b.width / b.height) <= tolerance * aspect
}
