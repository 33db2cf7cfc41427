// Plain JavaScript, because this thread runs without the TypeScript loader: that one would take ten
// times as long over the large PDF library as reading a paper takes.
import { readFile } from 'node:fs/promises'
import { parentPort } from 'node:worker_threads'
import { getDocument, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs'

parentPort.on('message', async ({ id, file }) => {
  try {
    parentPort.postMessage({ id, pages: await readPages(await readFile(file)) })
  } catch (error) {
    parentPort.postMessage({ id, error: String(error) })
  }
})

async function readPages(bytes) {
  const task = getDocument({ data: new Uint8Array(bytes), verbosity: VerbosityLevel.ERRORS })
  try {
    const pdf = await task.promise
    const pages = []
    for (let number = 1; number <= pdf.numPages; number += 1) {
      const page = await pdf.getPage(number)
      const { width, height } = page.getViewport({ scale: 1 })
      const { items } = await page.getTextContent()
      const pieces = items
        .filter(({ str }) => str?.trim())
        .map(({ str, transform: [, , , , x, y], width: w, height: h }) => ({ text: str.trim(), x, y, w, h }))
      pages.push({ width, height, pieces })
      page.cleanup()
    }
    return pages
  } finally {
    await task.destroy()
  }
}
