/*
 * Measures the processor time one keystroke costs in the middle of a long letter, in the app and
 * on a bare editor page with the same content. The letter is created through the API and opened in
 * the app, while the bare page gets it straight through `showText`. For each page, `typistAt` sets
 * the caret once and hands back a function that types one sentence and returns the cost per key.
 * The rounds alternate between the two pages, and the medians give one absolute figure and one
 * ratio.
 */
import { chromium, type Page } from '@playwright/test'
import { heading, makeNode, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { newDevice, servePage, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'

const PAGES = 30
const PARAGRAPHS_PER_PAGE = 9
const ROUNDS = 5
const TYPED = ' Die Fronten liefern wir geölt und fertig beschlagen.'
const KEY_MS = 90 // a quick typist
const REST_MS = 2500 // until the text is saved

declare function showText(content: RichTextNode): void

function longLetter(): RichTextNode {
  const words = 'Die Theke wird aus massiver Eiche gefertigt und vor Ort eingepasst. '.repeat(6).trim()
  const pageOf = (page: number) => [
    heading(2, makeText(`Abschnitt ${page}`)),
    ...Array.from({ length: PARAGRAPHS_PER_PAGE }, (_, at) =>
      paragraph(makeText(`(${page}.${at + 1}) ${words}`)),
    ),
  ]
  // `flat` joins the 30 lists, one heading and nine paragraphs each, into one run of 300 blocks.
  return makeNode('doc', Array.from({ length: PAGES }, (_, at) => pageOf(at + 1)).flat())
}

/** Types in the middle of the letter. Tells the processor time per key, with all that the page does between two. */
async function typistAt(page: Page) {
  // With 30 pages this is the paragraph `(15.1)`. The click happens once, so later rounds go on
  // typing where the last one stopped.
  await page.getByText(`(${PAGES / 2}.1)`).click()
  const devTools = await page.context().newCDPSession(page)
  // `threadTicks` counts the time the thread really ran, so the pauses between keys and the work
  // of other processes stay out.
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })

  async function busyMs() {
    const { metrics } = await devTools.send('Performance.getMetrics')
    // `TaskDuration` is a running total in seconds, hence the factor; only the difference of two
    // readings says anything.
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }

  return async () => {
    await page.waitForTimeout(REST_MS)
    const before = await busyMs()
    await page.keyboard.type(TYPED, { delay: KEY_MS })
    const perKey = ((await busyMs()) - before) / TYPED.length
    await page.getByText(TYPED.trim()).waitFor() // keys that went nowhere would be cheap
    return perKey
  }
}

export default async function measureEditorKeys(): Promise<Measurement[]> {
  const [client, bare] = await Promise.all([serveClient(), servePage('bareEditor')])
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const content = longLetter()
    const session = await signIn(client.url)
    const app = await newDevice(browser, session)
    const created = await app.request.post(`${client.url}/api/editor-docs`, {
      headers: { Authorization: `Bearer ${session.token}` },
      data: { title: 'Langer Brief', kind: 'letter', content, meta: {}, version: 0 },
    })
    await app.goto(`${client.url}/dokumente/${((await created.json()) as EditorDoc).id}`)

    const alone = await browser.newPage({ viewport: app.viewportSize() })
    await alone.goto(bare.url)
    await alone.evaluate((text) => showText(text), content)

    const [typeInApp, typeAlone] = [await typistAt(app), await typistAt(alone)]
    const times = { app: [] as number[], alone: [] as number[] }
    for (let round = 0; round < ROUNDS; round++) {
      times.app.push(await typeInApp())
      times.alone.push(await typeAlone())
    }
    return [
      { what: `A key in a letter of ${PAGES} pages`, value: median(times.app), unit: 'ms' },
      {
        what: '  against the framework alone',
        value: median(times.app) / median(times.alone),
        unit: '×',
        limit: 1.5,
      },
    ]
  } finally {
    await browser.close()
    await Promise.all([client.stop(), bare.stop()])
  }
}
