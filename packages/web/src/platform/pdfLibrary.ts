import type * as PdfLibrary from 'pdfjs-dist'
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'
import dingbats from 'pdfjs-dist/standard_fonts/FoxitDingbats.pfb?url'
import symbols from 'pdfjs-dist/standard_fonts/FoxitSymbol.pfb?url'
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url'
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url'
import qcms from 'pdfjs-dist/wasm/qcms_bg.wasm?url'

const HELPER_FILES = new Map([
  // Scanners pack their pages in ways that only these can read; without them such pages stay white.
  ['jbig2.wasm', jbig2],
  ['openjpeg.wasm', openjpeg],
  ['qcms_bg.wasm', qcms],
  // Forms tick their boxes with these fonts, which neither the file nor the device brings.
  ['FoxitDingbats.pfb', dingbats],
  ['FoxitSymbol.pfb', symbols],
])

/** Hands the library its helper files: it asks for them by name, we serve them under addresses of the build. */
class HelperFiles {
  async fetch({ filename }: { filename: string }) {
    const url = HELPER_FILES.get(filename)
    const response = url ? await fetch(url) : null
    if (!response?.ok) throw new Error(`no helper file ${filename}`)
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

/** Starting a worker takes longer than reading most files, and whoever closes one file often opens the next. */
const SPARE_WAITS_MS = 60_000
let spare: { worker: PdfLibrary.PDFWorker; timer: ReturnType<typeof setTimeout> } | null = null

function takeSpare() {
  const worker = spare?.worker
  clearTimeout(spare?.timer)
  spare = null
  return worker
}

function startSpare({ PDFWorker }: typeof PdfLibrary) {
  if (spare) return
  spare = { worker: new PDFWorker(), timer: setTimeout(() => takeSpare()?.destroy(), SPARE_WAITS_MS) }
  spare.worker.promise.catch(() => {}) // the file that takes this worker is told
}

/**
 * Opens a PDF in a worker of its own, so that a damaged file holds up no other. Whoever opens it calls `destroy` of the
 * task in the end, also after a failure.
 */
export async function openPdf(file: Blob): Promise<PdfLibrary.PDFDocumentLoadingTask> {
  const [pdf, data] = await Promise.all([loadPdfLibrary(), file.arrayBuffer()])
  const worker = takeSpare() ?? new pdf.PDFWorker()
  const task = pdf.getDocument({ data, worker, BinaryDataFactory: HelperFiles, useWorkerFetch: false })
  const closeFile = task.destroy.bind(task)
  task.destroy = () => {
    startSpare(pdf)
    return closeFile().finally(() => worker.destroy())
  }
  return task
}
