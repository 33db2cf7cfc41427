import { isAppShell } from './environment'
import { downloadBlob } from './share'

/** A blob's address has our origin, so only types that can't carry a script may open: no HTML, SVG or XML. */
const HARMLESS_TYPE = /^(application\/pdf|image\/(png|jpeg|gif|webp|avif|bmp))$/

/** The new window has read the blob by then. */
const OPEN_GRACE_MS = 60_000

/** Shows a PDF or a raster image in a new window. Any other file is saved, as is one whose window was blocked. */
export function openBlob(blob: Blob, fileName: string): 'opened' | 'saved' {
  const type = blob.type.split(';')[0]!.trim()
  if (!isAppShell && HARMLESS_TYPE.test(type)) {
    // Only the type that was checked goes along: browsers would take the last one of "image/png;,text/html".
    const url = URL.createObjectURL(new Blob([blob], { type }))
    const opened = window.open(url, '_blank')
    setTimeout(() => URL.revokeObjectURL(url), OPEN_GRACE_MS)
    if (opened) {
      opened.opener = null
      return 'opened'
    }
  }
  downloadBlob(blob, fileName)
  return 'saved'
}
