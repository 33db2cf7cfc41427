import type { Page } from '@playwright/test'
import { getDocument, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs'

const MM_PER_POINT = 25.4 / 72

/** Asks the page to print, and makes a PDF of what it hands to the print dialog. */
export async function printToPdf(page: Page, askToPrint: () => Promise<void>) {
  const handed = await page.evaluateHandle(() => ({
    html: new Promise<string>((resolve) => {
      new MutationObserver(() => {
        const view = document.querySelector<HTMLIFrameElement>('body > iframe')?.contentWindow
        if (view) view.print = () => resolve(`<!doctype html>${view.document.documentElement.outerHTML}`)
      }).observe(document.body, { childList: true })
    }),
  }))
  await askToPrint()
  const html = await handed.evaluate(({ html }) => html)

  const paper = await page.context().newPage()
  await paper.setContent(html)
  const pdf = await paper.pdf({ preferCSSPageSize: true })
  await paper.close()
  return pdf
}

/** The texts on the first page, with the millimetres from its upper left corner to where they begin. */
export async function textsOnPaper(pdf: Buffer) {
  const file = await getDocument({ data: new Uint8Array(pdf), verbosity: VerbosityLevel.ERRORS }).promise
  const sheet = await file.getPage(1)
  const { height } = sheet.getViewport({ scale: 1 })
  const { items } = await sheet.getTextContent()
  await file.destroy()
  return items
    .filter((item) => 'str' in item)
    .map(({ str, transform: [, , , , x, y] }) => ({
      text: str,
      left: x * MM_PER_POINT,
      top: (height - y) * MM_PER_POINT,
    }))
}
