import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist'
import { renderScale, type PageSize } from './geometry'

const MAX_PIXEL_RATIO = 3
/** All bitmaps of one document together. */
const PIXEL_BUDGET = 48_000_000
/** Small pages of short documents stay drawn out of sight, so that scrolling back shows them at once. */
const KEPT_OUT_OF_SIGHT = { pages: 12, pixels: 4_000_000 }

interface Bitmap {
  canvas: HTMLCanvasElement
  /** The width in device pixels that it was drawn for. */
  drawnFor: number
}

const pixelsOf = ({ canvas }: Bitmap) => canvas.width * canvas.height

/** Safari holds the memory of a removed canvas until it has no size. */
function discard(canvas: HTMLCanvasElement) {
  canvas.width = canvas.height = 0
  canvas.remove()
}

/**
 * Draws the pages of a PDF that are near the visible area into their boxes, one at a time, and lets go of far ones.
 * `onPageSize` learns the true size of every page that is drawn, and `onTried` of every attempt's end.
 */
export function createPagePainter(
  pdf: PDFDocumentProxy,
  onPageSize: (n: number, size: PageSize) => void,
  onTried?: () => void,
) {
  const near = new Map<number, HTMLElement>()
  const queue = new Set<number>()
  /** In the order of their first drawing. */
  const bitmaps = new Map<number, Bitmap>()
  let running: { n: number; task: RenderTask } | null = null
  let isWorking = false

  async function workQueue() {
    if (isWorking) return
    isWorking = true
    for (const n of queue) {
      queue.delete(n)
      // A cancelled or damaged page stays as it is and must not hold up the others.
      await draw(n).catch(() => {})
      onTried?.()
    }
    isWorking = false
  }

  async function draw(n: number) {
    const cssWidth = near.get(n)?.clientWidth
    if (!cssWidth) return
    const pixelRatio = Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO)
    const drawnFor = Math.round(cssWidth * pixelRatio)
    if (bitmaps.get(n)?.drawnFor === drawnFor) return

    const page = await pdf.getPage(n)
    const box = near.get(n)
    if (!box) return
    const { width: w, height: h } = page.getViewport({ scale: 1 })
    onPageSize(n, { w, h })

    // Always a new canvas: the former picture stays until the sharper one is ready, and no two tasks ever share one.
    const viewport = page.getViewport({ scale: renderScale({ w, h }, cssWidth, pixelRatio) })
    const canvas = document.createElement('canvas')
    canvas.width = Math.floor(viewport.width)
    canvas.height = Math.floor(viewport.height)
    try {
      running = { n, task: page.render({ canvas, viewport }) }
      await running.task.promise
      if (near.has(n)) show(n, box, { canvas, drawnFor })
    } finally {
      running = null
      if (bitmaps.get(n)?.canvas !== canvas) discard(canvas)
      page.cleanup()
    }
  }

  function show(n: number, box: HTMLElement, bitmap: Bitmap) {
    const former = bitmaps.get(n)
    if (former) discard(former.canvas)
    bitmaps.set(n, bitmap)
    box.prepend(bitmap.canvas)
    keepBudget(n)
  }

  function keepBudget(justDrawn: number) {
    let pixels = [...bitmaps.values()].reduce((sum, bitmap) => sum + pixelsOf(bitmap), 0)
    const farthestFirst = [...bitmaps]
      .filter(([n]) => !near.has(n))
      .sort(([a], [b]) => Math.abs(b - justDrawn) - Math.abs(a - justDrawn))
    for (const [n, bitmap] of farthestFirst) {
      if (pixels <= PIXEL_BUDGET) return
      pixels -= pixelsOf(bitmap)
      release(n)
    }
  }

  function release(n: number) {
    const bitmap = bitmaps.get(n)
    if (bitmap) discard(bitmap.canvas)
    bitmaps.delete(n)
  }

  return {
    comesNear(n: number, box: HTMLElement) {
      near.set(n, box)
      queue.add(n)
      void workQueue()
    },

    goesAway(n: number) {
      near.delete(n)
      if (running?.n === n) running.task.cancel()
      const bitmap = bitmaps.get(n)
      if (!bitmap) return
      if (pdf.numPages > KEPT_OUT_OF_SIGHT.pages || pixelsOf(bitmap) > KEPT_OUT_OF_SIGHT.pixels) release(n)
    },

    /** Draws the near pages again, as far as their width has changed. */
    redraw() {
      for (const n of near.keys()) queue.add(n)
      void workQueue()
    },

    stop() {
      near.clear()
      queue.clear()
      running?.task.cancel()
      for (const n of bitmaps.keys()) release(n)
    },
  }
}
