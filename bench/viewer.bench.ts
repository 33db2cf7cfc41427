import { PDFDocument } from '@cantoo/pdf-lib'
import { chromium, expect, type Page } from '@playwright/test'
import type { DocumentDetail, DocumentListPage, UploadAnswer } from '@vandrel/shared/wire/documents'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { heldMegabytes, newDevice, servePage, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'

const ROUNDS = 5
const FEW = 20
const MANY = 200
const FIRST_PAGE = '.evidence-page[data-page="1"] canvas'

declare function showFirstPage(address: string, token: string, width: number): Promise<number>

type Ask = <Answer>(path: string, body?: FormData) => Promise<Answer>

/** Uploads a PDF of so many pages of text, and gives its id once it is read. */
async function addPdf(ask: Ask, pageCount: number, name: string) {
  const pdf = await PDFDocument.create()
  for (let n = 1; n <= pageCount; n++) {
    const lines = Array.from(
      { length: 40 },
      (_, at) => `${name}, Seite ${n}, Zeile ${at + 1}: Eiche, geölt, 27 mm`,
    )
    pdf.addPage().drawText(lines.join('\n'), { x: 60, y: 780, size: 11, lineHeight: 17 })
  }
  const form = new FormData()
  form.append(
    'file',
    new File([new Uint8Array(await pdf.save())], `${name}.pdf`, { type: 'application/pdf' }),
  )
  const { id } = (await ask<UploadAnswer>('/documents', form)).document
  await expect
    .poll(async () => (await ask<DocumentDetail>(`/documents/${id}`)).status, { timeout: 120_000 })
    .not.toBe('processing')
  return id
}

/** Goes to an address within the running app. Gives the milliseconds until a new `selector` shows, and its width. */
const goWithin = (page: Page, path: string, selector: string) =>
  page.evaluate(
    async ([path, selector]) => {
      type AppRoot = {
        __vue_app__: { config: { globalProperties: { $router: { push(path: string): unknown } } } }
      }
      const former = document.querySelector(selector)
      const start = performance.now()
      ;(
        document.querySelector('#app') as unknown as AppRoot
      ).__vue_app__.config.globalProperties.$router.push(path)
      for (;;) {
        await new Promise(requestAnimationFrame)
        const shown = document.querySelector(selector)
        if (shown && shown !== former) return { time: performance.now() - start, width: shown.clientWidth }
        if (performance.now() - start > 60_000) throw new Error(`${path} shows no ${selector}`)
      }
    },
    [path, selector] as const,
  )

async function heldBy(page: Page) {
  // A closed file's worker ends a moment later. The network never rests: the bell listens for events.
  await page.waitForTimeout(3000)
  const devTools = await page.context().newCDPSession(page)
  const megabytes = await heldMegabytes(devTools)
  // Also canvases that have left the page but are still held by somebody.
  const { result } = await devTools.send('Runtime.evaluate', { expression: 'HTMLCanvasElement.prototype' })
  const { objects } = await devTools.send('Runtime.queryObjects', { prototypeObjectId: result.objectId! })
  await devTools.detach()
  return {
    megabytes,
    canvases: Number(/\d+/.exec(objects.description ?? '')),
    workers: page.workers().length,
  }
}

/** How soon a document's first page shows, against the PDF library alone, and what opening many leaves behind. */
export default async function measureViewer(): Promise<Measurement[]> {
  const [client, bare] = await Promise.all([serveClient({ extraDocuments: MANY }), servePage('barePdf')])
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const session = await signIn(client.url)
    const headers = { Authorization: `Bearer ${session.token}` }
    const ask: Ask = async (path, body) =>
      (await fetch(`${client.url}/api${path}`, { method: body ? 'POST' : 'GET', headers, body })).json()
    const { items } = await ask<DocumentListPage>(`/documents?limit=${MANY}`)

    const app = await newDevice(browser, session)
    await app.goto(`${client.url}/ablage`)
    await app.locator('.doc-line').first().waitFor()
    const alone = await browser.newPage()
    await alone.goto(bare.url)

    const figures: Measurement[] = []
    for (const pageCount of [1, 300]) {
      const times = { app: [] as number[], alone: [] as number[] }
      // Every round has a file that neither page has seen. The first round fetches their code, and doesn't count.
      for (let round = 0; round <= ROUNDS; round++) {
        const id = await addPdf(ask, pageCount, `Probe ${pageCount}-${round}`)
        const { time, width } = await goWithin(app, `/dokument/${id}`, FIRST_PAGE)
        await goWithin(app, '/ablage', '.doc-line')
        await app.waitForTimeout(500) // the archive comes to rest
        const file = [`${client.url}/api/documents/${id}/file`, session.token, width] as const
        const timeAlone = await alone.evaluate((given) => showFirstPage(...given), file)
        if (round === 0) continue
        times.app.push(time)
        times.alone.push(timeAlone)
      }
      figures.push(
        { what: `First page of ${pageCount}, from the archive`, value: median(times.app), unit: 'ms' },
        {
          what: '  against the library alone',
          value: median(times.app) / median(times.alone),
          unit: '×',
          limit: 1.3,
        },
      )
    }

    await app.reload()
    await app.locator('.doc-line').first().waitFor()
    async function heldAfter(from: number, to: number) {
      for (const { id } of items.slice(from, to)) await goWithin(app, `/dokument/${id}`, FIRST_PAGE)
      await goWithin(app, `/dokument/${items[0]!.id}`, FIRST_PAGE) // the same paper is shown at both counts
      return heldBy(app)
    }
    const few = await heldAfter(0, FEW)
    const many = await heldAfter(FEW, MANY)
    return [
      ...figures,
      { what: `Memory after ${FEW} documents`, value: few.megabytes, unit: 'MB' },
      {
        what: `  after ${items.length}, against that`,
        value: many.megabytes / few.megabytes,
        unit: '×',
        limit: 1,
      },
      { what: `Canvases after ${items.length}`, value: many.canvases, unit: '', limit: few.canvases },
      { what: `Workers after ${items.length}`, value: many.workers, unit: '', limit: few.workers },
    ]
  } finally {
    await browser.close()
    await Promise.all([client.stop(), bare.stop()])
  }
}
