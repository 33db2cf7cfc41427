import type * as PdfLibrary from 'pdfjs-dist'
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url'
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url'
import qcms from 'pdfjs-dist/wasm/qcms_bg.wasm?url'

// Scanners pack their pages in ways that only these can read; without them such pages stay white.
const DECODERS = new Map([
  ['jbig2.wasm', jbig2],
  ['openjpeg.wasm', openjpeg],
  ['qcms_bg.wasm', qcms],
])

/** Hands the library its decoders: it asks for them by name, we serve them under addresses of the build. */
class Decoders {
  async fetch({ filename }: { filename: string }) {
    const url = DECODERS.get(filename)
    const response = url ? await fetch(url) : null
    if (!response?.ok) throw new Error(`no decoder ${filename}`)
    return new Uint8Array(await response.arrayBuffer())
  }
}

let library: Promise<typeof PdfLibrary> | null = null

/** Loads the PDF renderer with its first use. A failure holds until the page is loaded again, as it does for the browser. */
export function loadPdfLibrary(): Promise<typeof PdfLibrary> {
  return (library ??= import('pdfjs-dist/legacy/build/pdf.mjs').then((pdf: typeof PdfLibrary) => {
    pdf.GlobalWorkerOptions.workerSrc = workerUrl
    return pdf
  }))
}

/** Opens a PDF. Whoever opens it calls `destroy` of the task in the end, also after a failure. */
export async function openPdf(file: Blob): Promise<PdfLibrary.PDFDocumentLoadingTask> {
  const [{ getDocument }, data] = await Promise.all([loadPdfLibrary(), file.arrayBuffer()])
  return getDocument({ data, BinaryDataFactory: Decoders, useWorkerFetch: false })
}
