/*
 * Times pdf.js by itself, from the request for a file to its first page on a canvas.
 */
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'

GlobalWorkerOptions.workerSrc = workerUrl

/** Milliseconds to fetch a file and show its first page, with nothing around it. */
window.showFirstPage = async (address, token, width) => {
  const start = performance.now()
  const response = await fetch(address, { headers: { Authorization: `Bearer ${token}` } })
  const task = getDocument({ data: await response.arrayBuffer() })
  const page = await (await task.promise).getPage(1)
  // A page 600 wide at scale 1 that is to be 900 wide gets scale 1.5, and its height follows.
  const viewport = page.getViewport({ scale: width / page.getViewport({ scale: 1 }).width })
  const canvas = Object.assign(document.createElement('canvas'), { width, height: viewport.height })
  await page.render({ canvas, viewport }).promise
  document.body.replaceChildren(canvas)
  // Waits for the next frame, so that putting the canvas in place is counted too.
  await new Promise(requestAnimationFrame)
  const time = performance.now() - start
  // Cleaning up comes after the clock has stopped.
  await task.destroy()
  return time
}
