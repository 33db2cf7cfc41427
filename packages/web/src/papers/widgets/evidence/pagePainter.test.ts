/*
 * Runs the painter against a fake PDF and counts what it renders and which boxes hold a canvas.
 * The fake pages measure 100 by 100 units, so a box's width alone sets the size of its bitmap. A
 * test moves the view with `lookAt`, which reports leaving and arriving pages and then waits for
 * the queue, and reads the result from `renders` and `drawn`.
 */
import { flushPromises } from '@vue/test-utils'
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { expect, it } from 'vitest'
import { createPagePainter } from './pagePainter'

/** Square pages shown `width` pixels wide. `held` pages draw until they are cancelled; `damaged` ones fail. */
function scene(numPages: number, width: number, { held = 0, damaged = 0 } = {}) {
  const view = { width }
  const renders: number[] = []
  const page = (n: number) => ({
    getViewport: ({ scale }: { scale: number }) => ({ width: 100 * scale, height: 100 * scale }),
    cleanup() {},
    render() {
      renders.push(n)
      let cancel = () => {}
      // A held page settles only through `cancel`; for a page that has already resolved, a later
      // cancel changes nothing.
      const promise = new Promise<void>((resolve, reject) => {
        cancel = () => reject(new Error('cancelled'))
        if (n === damaged) reject(new Error('damaged'))
        else if (n !== held) resolve()
      })
      return { promise, cancel }
    },
  })
  const painter = createPagePainter(
    { numPages, getPage: async (n: number) => page(n) } as unknown as PDFDocumentProxy,
    () => {},
  )
  // The width is a getter, so a test can resize all boxes after they were made.
  const boxes = Array.from({ length: numPages }, () =>
    Object.defineProperty(document.createElement('div'), 'clientWidth', { get: () => view.width }),
  )
  let near: number[] = []
  async function lookAt(...pages: number[]) {
    for (const n of near) if (!pages.includes(n)) painter.goesAway(n)
    for (const n of (near = pages)) painter.comesNear(n, boxes[n - 1]!)
    await flushPromises()
  }
  const drawn = () => boxes.flatMap((box, at) => [...box.children].map(() => at + 1))
  return { painter, view, renders, boxes, lookAt, drawn }
}

it.each([
  ['lets go of passed pages of a long document', 40, 1000, [3]],
  ['keeps small pages of a short document', 12, 2000, [1, 2, 3]],
  ['lets go of large pages of a short document', 12, 2001, [3]],
])('%s', async (_case, pages, width, kept) => {
  // At 2000 pixels a bitmap has exactly the 4,000,000 that may stay out of sight; at 2001 it is
  // just above.
  const { lookAt, drawn } = scene(pages, width)
  for (const n of [1, 2, 3]) await lookAt(n)
  expect(drawn()).toEqual(kept)
})

it('draws a page again only for another width', async () => {
  const { painter, view, renders, lookAt, drawn } = scene(3, 500)
  await lookAt(1)
  // Page 1 is queued again here, but its bitmap already fits 500 pixels and is not rendered anew.
  await lookAt(1, 2)
  view.width = 625
  painter.redraw()
  await flushPromises()
  expect(renders).toEqual([1, 2, 1, 2])
  expect(drawn()).toEqual([1, 2])
})

it('pays for large pages with the farthest ones, but never with a near one', async () => {
  const { view, boxes, lookAt, drawn } = scene(12, 2000)
  await lookAt(1, 2, 3, 4, 5, 6)
  view.width = 9000
  // Six bitmaps of 4 million pixels and two of 16 make 56 million. Dropping pages 1 and 2, the
  // farthest from page 8, brings that down to the allowed 48.
  await lookAt(7, 8)
  expect(boxes[6]?.firstChild).toMatchObject({ width: 4000, height: 4000 })
  expect(drawn()).toEqual([3, 4, 5, 6, 7, 8])
  await lookAt(7, 8, 9, 10)
  // Four near pages take 64 million pixels, yet none of them is dropped.
  expect(drawn()).toEqual([7, 8, 9, 10])
})

it('is not held up by a page that was passed or is damaged, and leaves nothing when stopped', async () => {
  const { painter, renders, lookAt, drawn } = scene(40, 500, { held: 1, damaged: 9 })
  await lookAt(1, 2)
  await lookAt(9, 10)
  // Page 2 was still waiting behind page 1 when it went away, so it never gets rendered.
  expect([renders, drawn()]).toEqual([[1, 9, 10], [10]])
  painter.stop()
  expect(drawn()).toEqual([])
})
