import type { CameraPlugin, TakePhotoOptions } from '@capacitor/camera'
import { downscalePhoto, PHOTO_MAX_SIDE } from './downscalePhoto'
import { isAndroid, isNative } from './environment'
import { pickFiles } from './files'
import { isCancelError } from './shellListener'

export const PHOTO_ACCEPT = 'image/*,application/pdf'

const SHELL_PHOTO = { quality: 85, correctOrientation: true }
const SHELL_SIZE = { targetWidth: PHOTO_MAX_SIDE, targetHeight: PHOTO_MAX_SIDE }
const MAX_CHOSEN_PHOTOS = 20

interface ShellCamera extends Pick<CameraPlugin, 'chooseFromGallery'> {
  takePhoto: (options: TakePhotoOptions) => Promise<{ webPath?: string; thumbnail?: string }>
}

/**
 * Android may close the app behind the camera. Only a photo taken by this older call is handed over afterwards: see
 * `onShareIntent`.
 */
async function takeOnAndroid({ targetWidth: width, targetHeight: height, ...options }: TakePhotoOptions) {
  const { Camera, CameraResultType, CameraSource } = await import('@capacitor/camera')
  const target = { width, height, resultType: CameraResultType.Uri, source: CameraSource.Camera }
  return Camera.getPhoto({ ...options, ...target })
}

/** The phone shell's camera and gallery; null in browsers and in the desktop app. */
const shellCamera: ShellCamera | null = isNative
  ? {
      takePhoto: async (options) =>
        isAndroid ? takeOnAndroid(options) : (await import('@capacitor/camera')).Camera.takePhoto(options),
      chooseFromGallery: async (options) =>
        (await import('@capacitor/camera')).Camera.chooseFromGallery(options),
    }
  : null

/** The local time for file names: 20260305-140509. */
export function photoStamp(now = new Date()): string {
  const two = (part: number) => String(part).padStart(2, '0')
  const day = `${now.getFullYear()}${two(now.getMonth() + 1)}${two(now.getDate())}`
  return `${day}-${two(now.getHours())}${two(now.getMinutes())}${two(now.getSeconds())}`
}

async function unlessCancelled<T>(work: Promise<T>): Promise<T | null> {
  try {
    return await work
  } catch (error) {
    if (isCancelError(error)) return null
    throw error
  }
}

async function fileFromShellPhoto(webPath: string | undefined, thumbnail: string | undefined, name: string) {
  const source = webPath || (thumbnail && `data:image/jpeg;base64,${thumbnail}`)
  if (!source) return null
  const bytes = await (await fetch(source)).blob()
  return new File([bytes], name, { type: bytes.type || 'image/jpeg' })
}

/** One after another: a phone has no memory for twenty decoded photos at once. */
async function downscaleAll(files: File[]): Promise<File[]> {
  const small: File[] = []
  for (const file of files) small.push(await downscalePhoto(file))
  return small
}

/** One photo from the camera; null when the user cancels. */
export async function takePhoto(): Promise<File | null> {
  if (!shellCamera) {
    const [file] = await pickFiles({ accept: 'image/*', multiple: false, capture: 'environment' })
    return file ? downscalePhoto(file) : null
  }
  const photo = await unlessCancelled(
    shellCamera.takePhoto({ ...SHELL_PHOTO, ...SHELL_SIZE, saveToGallery: false }),
  )
  const file = photo && (await fileFromShellPhoto(photo.webPath, photo.thumbnail, `Scan-${photoStamp()}.jpg`))
  return file && downscalePhoto(file)
}

/** Photos chosen from the gallery; an empty list when the user cancels. */
export async function pickFromGallery(): Promise<File[]> {
  if (!shellCamera) return downscaleAll(await pickFiles({ accept: 'image/*' }))

  const chosen = await unlessCancelled(
    shellCamera.chooseFromGallery({
      ...SHELL_PHOTO, // not its size: the shell would fit a long screenshot by its length
      mediaType: 0, // photos only
      allowMultipleSelection: true,
      limit: MAX_CHOSEN_PHOTOS,
    }),
  )
  const stamp = photoStamp()
  const files: File[] = []
  for (const [index, photo] of (chosen?.results ?? []).entries()) {
    const file = await fileFromShellPhoto(photo.webPath, photo.thumbnail, `Foto-${stamp}-${index + 1}.jpg`)
    if (file) files.push(await downscalePhoto(file))
  }
  return files
}

/** Photos or PDFs from the camera, or from the file chooser where the browser offers that instead. */
export async function capturePhotos(): Promise<File[]> {
  if (!shellCamera) return downscaleAll(await pickFiles({ accept: PHOTO_ACCEPT, capture: 'environment' }))
  const photo = await takePhoto()
  return photo ? [photo] : []
}

export { downscalePhoto, PHOTO_MAX_SIDE, PHOTO_QUALITY } from './downscalePhoto'
