import { openPdf } from './pdfLibrary'
import { thumbSize, whiteCanvas } from './thumbCanvas'

/** The first page of a PDF at the size of a thumbnail; `null` where the platform doesn't draw. */
export async function renderPdfFirstPage(file: Blob): Promise<HTMLCanvasElement | null> {
  const pdf = await openPdf(file)
  try {
    const page = await (await pdf.promise).getPage(1)
    const { width, height } = page.getViewport({ scale: 1 })
    const viewport = page.getViewport({ scale: thumbSize(width, height).w / width })
    const canvas = whiteCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height))
    if (canvas) await page.render({ canvas, viewport }).promise
    return canvas
  } finally {
    await pdf.destroy()
  }
}
