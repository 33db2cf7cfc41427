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
  pageCount: Readonly<Ref<number>>
  pageWidth: Readonly<Ref<number>>
  onPageSize: (n: number, size: PageSize) => void
}

/** Keeps the pages in and near the view drawn, sharp for the width they have. */
export function usePagePainter({ pdf, scroller, stack, pageCount, pageWidth, onPageSize }: PageView) {
  let redraw: (() => void) | undefined
  watch(pageWidth, () => redraw?.())

  watch(
    [pdf, stack, pageCount],
    ([opened, pages], _former, onCleanup) => {
      if (!opened || !pages) return
      const painter = createPagePainter(opened, onPageSize)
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
      for (const box of pages.children) nearness.observe(box)

      onCleanup(() => {
        nearness.disconnect()
        redrawSoon.cancel()
        redraw = undefined
        painter.stop()
      })
    },
    { flush: 'post' },
  )
}
