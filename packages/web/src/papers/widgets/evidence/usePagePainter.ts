import type { PDFDocumentProxy } from 'pdfjs-dist'
import { watch, type Ref } from 'vue'
import { debounce } from '@/platform/debounce'
import type { PageSize } from './geometry'
import { createPagePainter } from './pagePainter'

const NEAR_MARGIN = '900px 0px'
const REDRAW_DELAY_MS = 160

interface PageView {
  pdf: Readonly<Ref<PDFDocumentProxy | null>>
  scroller: Readonly<Ref<HTMLElement | null>>
  /** Its children are the page boxes. */
  stack: Readonly<Ref<HTMLElement | null>>
  boxCount: Readonly<Ref<number>>
  pageWidth: Readonly<Ref<number>>
  onPageSize: (n: number, size: PageSize) => void
  /** The first page has had its turn, and is on the screen if it could be drawn. */
  onFirstShown: () => void
}

/** Keeps the pages in and near the view drawn, sharp for the width they have. */
export function usePagePainter({
  pdf,
  scroller,
  stack,
  boxCount,
  pageWidth,
  onPageSize,
  onFirstShown,
}: PageView) {
  let redraw: (() => void) | undefined
  let observeBoxes: (() => void) | undefined
  watch(pageWidth, () => redraw?.())
  watch(boxCount, () => observeBoxes?.(), { flush: 'post' })

  watch(
    [pdf, stack],
    ([opened, pages], _former, onCleanup) => {
      if (!opened || !pages) return
      let isClosed = false
      let frame = 0
      // A timer set within a frame runs after that frame is painted.
      const afterFirstPaint = () =>
        (frame ||= requestAnimationFrame(() => setTimeout(() => isClosed || onFirstShown())))
      const painter = createPagePainter(opened, onPageSize, afterFirstPaint)
      const redrawSoon = (redraw = debounce(painter.redraw, REDRAW_DELAY_MS))
      const nearness = new IntersectionObserver(
        (entries) => {
          for (const { target, isIntersecting } of entries) {
            const box = target as HTMLElement
            const n = Number(box.dataset.page)
            if (isIntersecting) painter.comesNear(n, box)
            else painter.goesAway(n)
          }
        },
        { root: scroller.value, rootMargin: NEAR_MARGIN },
      )
      observeBoxes = () => {
        for (const box of pages.children) nearness.observe(box)
      }
      observeBoxes()

      onCleanup(() => {
        nearness.disconnect()
        redrawSoon.cancel()
        redraw = observeBoxes = undefined
        isClosed = true
        painter.stop()
      })
    },
    { flush: 'post' },
  )
}
