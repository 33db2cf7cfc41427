import { isCoarsePointer, isNative } from './environment'

/** Browsers read the blob only some time after the click. */
const DOWNLOAD_GRACE_MS = 10_000

/** A phone shell's web view can neither save nor share a file. The phone's own sheet does both. */
const shareByShell = async (file: File, title?: string) => (await import('./shellShare')).share(file, title)

/** Saves a blob as a file of this name. */
export function downloadBlob(blob: Blob, fileName: string): void {
  if (isNative) return void shareByShell(new File([blob], fileName))
  if (typeof URL.createObjectURL !== 'function') return
  const href = URL.createObjectURL(blob)
  const link = Object.assign(document.createElement('a'), { href, download: fileName, hidden: true })
  document.body.append(link)
  link.click()
  link.remove()
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_GRACE_MS)
}

export const canSystemShare = () => isNative || typeof navigator.share === 'function'

/**
 * Hands a file to the device's share sheet, or saves it where there is none. Call it in the tap itself, with the file
 * fetched before: after an `await`, browsers refuse to open the sheet.
 */
export async function shareFile(
  file: File,
  options: Omit<ShareData, 'files'> = {},
): Promise<'shared' | 'cancelled' | 'downloaded'> {
  if (isNative) return shareByShell(file, options.title)
  if (!canSystemShare() || !navigator.canShare?.({ files: [file] })) {
    downloadBlob(file, file.name)
    return 'downloaded'
  }
  try {
    await navigator.share({ ...options, files: [file] })
    return 'shared'
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return 'cancelled'
    throw error
  }
}

/**
 * Saves what may exist only on this device. A phone has its places for it in the share sheet, which tells whether it was
 * only closed; a computer's has none.
 */
export async function saveFile(file: File) {
  if (isNative || isCoarsePointer()) return shareFile(file)
  downloadBlob(file, file.name)
  return 'downloaded'
}
