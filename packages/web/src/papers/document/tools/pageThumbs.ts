import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { PDFPageProxy } from 'pdfjs-dist'
import type { TextContent } from 'pdfjs-dist/types/src/display/api'
import { shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { loadDocumentFile } from '@/offline/documentFiles'
import { loadPdfLibrary, openPdf } from '@/platform/pdfLibrary'
import { whiteCanvas } from '@/platform/thumbCanvas'

export interface PageThumb {
  /** From 1. */
  n: number
  /** A JPEG data URL. */
  url: string
  /** The page's size in points. */
  w: number
  h: number
}

interface RenderOptions {
  /** Stops after the page in hand. */
  signal?: AbortSignal
  onOpened?: (pageCount: number) => void
  onDrawn?: (thumb: PageThumb) => void
}

const MOST_PICTURES = 80
const JPEG_QUALITY = 0.7

/** Small pictures of the first pages of a document's PDF, drawn one after the other. */
export async function renderPageThumbs(
  docId: string,
  sha256: string | null,
  width = 140,
  { signal, onOpened, onDrawn }: RenderOptions = {},
): Promise<PageThumb[]> {
  const [file] = await Promise.all([loadDocumentFile(docId, sha256), loadPdfLibrary()])
  const opening = await openPdf(file)
  try {
    const pdf = await opening.promise
    onOpened?.(pdf.numPages)
    const thumbs: PageThumb[] = []
    for (let n = 1; n <= Math.min(pdf.numPages, MOST_PICTURES) && !signal?.aborted; n += 1) {
      const thumb = await drawPage(await pdf.getPage(n), width)
      thumbs.push(thumb)
      onDrawn?.(thumb)
    }
    return thumbs
  } finally {
    await opening.destroy()
  }
}

async function drawPage(page: PDFPageProxy, width: number): Promise<PageThumb> {
  const { width: w, height: h } = page.getViewport({ scale: 1 })
  const viewport = page.getViewport({ scale: width / w })
  const canvas = whiteCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height))
  if (!canvas) throw new Error('no canvas to draw on')
  await page.render({ canvas, viewport }).promise
  const url = canvas.toDataURL('image/jpeg', JPEG_QUALITY)
  canvas.width = canvas.height = 0 // phones count a canvas's memory until it is collected
  page.cleanup()
  return { n: page.pageNumber, url, w, h }
}

/** The page on which a letter ends: there it lists its enclosures, and they follow. Null when it has none. */
export async function findLetterEnd({ id, sha256, source }: DocumentDetail, signal: AbortSignal) {
  if (source !== 'editor') return null
  const opening = await openPdf(await loadDocumentFile(id, sha256))
  try {
    const pdf = await opening.promise
    for (let n = 1; n <= pdf.numPages && !signal.aborted; n += 1) {
      // Part by part: to give the whole text at once, the library needs what Safari lacks.
      const page = await pdf.getPage(n)
      const parts: ReadableStreamDefaultReader<TextContent> = page.streamTextContent().getReader()
      for (let part = await parts.read(); !part.done; part = await parts.read())
        if (part.value.items.some((item) => 'str' in item && item.str.trim() === 'Anlagenverzeichnis'))
          return n
    }
    return null
  } finally {
    await opening.destroy()
  }
}

type PagedDocument = Pick<DocumentDetail, 'id' | 'sha256' | 'pages' | 'pageCount'>

/** What the record knows; its list of pages may be shorter than the file. 0 when it knows nothing. */
export const recordedPageCount = ({ pageCount, pages }: PagedDocument) =>
  Math.max(pageCount ?? 0, pages.length)

/** For a sheet that works on a document's pages. The pictures come one after the other, the first page first. */
export function usePagePictures(width: number) {
  const thumbs = shallowRef<readonly PageThumb[]>([])

  /**
   * Gives the number of pages as soon as the file is open: 0 for a damaged or locked one, null when it couldn't be
   * fetched. The tools also work without pictures.
   */
  function look({ id, sha256 }: PagedDocument, signal: AbortSignal): Promise<number | null> {
    thumbs.value = []
    const onDrawn = (thumb: PageThumb) => void (signal.aborted || (thumbs.value = [...thumbs.value, thumb]))
    return new Promise((resolve) => {
      renderPageThumbs(id, sha256, width, { signal, onDrawn, onOpened: resolve }).catch((failure) =>
        resolve(isApiError(failure) ? null : 0),
      )
    })
  }

  return { thumbs, look }
}
