import { onSessionEnd } from '@/api/session'
import { openBlob } from '@/platform/openBlob'

let endPrinting = () => {}
onSessionEnd(() => endPrinting())

/**
 * Opens the print dialog for a PDF. Where the browser shows none inside a page, as on phones, the file opens by itself,
 * or is saved.
 */
export function printPdf(pdf: Blob, fileName: string): 'printing' | 'opened' | 'saved' {
  endPrinting()
  if (!navigator.pdfViewerEnabled || !matchMedia('(hover: hover)').matches) {
    return openBlob(pdf, fileName)
  }
  const url = URL.createObjectURL(new Blob([pdf], { type: 'application/pdf' }))
  const frame = document.createElement('iframe')
  frame.setAttribute('aria-hidden', 'true')
  frame.style.cssText = 'position: fixed; right: 0; bottom: 0; width: 0; height: 0; border: 0'
  // The dialog goes on reading the frame, and doesn't tell when it has closed: it stays until the next one.
  endPrinting = () => {
    frame.remove()
    URL.revokeObjectURL(url)
  }
  frame.addEventListener(
    'load',
    () => {
      try {
        frame.contentWindow!.focus()
        frame.contentWindow!.print()
      } catch (error) {
        if (!(error instanceof DOMException)) throw error
        openBlob(pdf, fileName) // this browser's viewer prints only by its own button
      }
    },
    { once: true },
  )
  frame.src = url
  document.body.append(frame)
  return 'printing'
}
