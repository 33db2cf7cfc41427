import type { Browser, Page } from '@playwright/test'
import { setTimeout as sleep } from 'node:timers/promises'
import { reachCaptures } from '../e2e/capture/captureStore.ts'
import { filmCamera } from '../e2e/capture/filmCamera.ts'
import { arrivalsMeasured, connectionsMeasured, handOver, runFaults, SEED } from './faults.ts'
import type { Measurement } from './measurement.ts'
import { signIn } from './pages.ts'

const CAPTURES = 500
const LONGEST_WAIT_MS = 300_000

/** 500 files captured over a line that breaks, before a server that fails, in an app that is loaded anew time and again. */
export default () =>
  runFaults(async ({ url, browser, random, connectBadly }) => {
    const line = await connectBadly(0.035)
    const counts = { reloads: 0 }
    const device = await browser.newContext({ baseURL: line.url, locale: 'de-DE' }) // with the service worker
    const page = await device.newPage()
    await reachCaptures(page)
    const session = await signIn(url)
    await handOver(page, session, '/heute')
    await page.evaluate(() => navigator.serviceWorker.ready)
    line.isBad = true

    const start = performance.now()
    for (let missing = CAPTURES; missing > 0; missing = CAPTURES - (await keptNames(page)).length) {
      const batch = captureSome(page, Math.min(20, missing))
      if (random() < 0.6) {
        await sleep(random() * 1500)
        counts.reloads += 1
        await page.reload()
        await page.waitForFunction(() => window.captures?.ready)
      }
      await batch
    }
    const names = await keptNames(page)
    const left = await waitUntilSent(page)
    const seconds = (performance.now() - start) / 1000

    return [
      { what: `Files captured (seed ${SEED})`, value: names.length, unit: 'files' },
      ...connectionsMeasured([line]),
      { what: 'App loaded anew', value: counts.reloads, unit: 'times' },
      { what: 'Until all had arrived', value: seconds, unit: 's' },
      { what: 'Still on the device', value: left, unit: 'files', limit: 0 },
      ...(await compare(url, session.token, names)),
      ...(await leaveEveryQuestion(browser, url)),
    ]
  })

/** Captures files one after another. Each is noted as soon as the app says that it is safe on the device. */
async function captureSome(page: Page, count: number) {
  const run = page.evaluate(async (count) => {
    for (let made = 0; made < count; made++) {
      const name = `beleg-${crypto.randomUUID()}`
      const isLarge = localStorage.length % 100 === 50 // goes in pieces
      const text = name.repeat(isLarge ? 100_000 : 1 + (name.charCodeAt(8) % 50) * 20)
      const blob = new File([text], `${name}.jpg`, { type: 'image/jpeg' })
      const clientId = await window.captures.enqueue({ blob, reserve: true })
      localStorage.setItem(`kept:${name}`, String(text.length))
      await window.captures.uploadQueued(clientId).catch(() => {})
    }
  }, count)
  await run.catch((error: Error) => {
    if (!/context was destroyed|navigation/i.test(error.message)) throw error // else the app was loaded anew
  })
}

const keptNames = (page: Page) =>
  page.evaluate(() =>
    Object.entries(localStorage)
      .filter(([key]) => key.startsWith('kept:'))
      .map(([key, size]) => ({ name: key.slice('kept:'.length), size: Number(size) })),
  )

/** Presses "try again" on every file, like a user who wants to go home. */
async function waitUntilSent(page: Page): Promise<number> {
  const end = Date.now() + LONGEST_WAIT_MS
  const left = () => page.evaluate(() => window.captures.items.length)
  while ((await left()) > 0 && Date.now() < end) {
    await page.evaluate(async () => {
      for (const { clientId } of window.captures.items) await window.captures.retry(clientId)
    })
    await sleep(1000)
  }
  return left()
}

async function documentsOf(url: string, token: string) {
  const documents: { id: string; title: string }[] = []
  let cursor: string | null = ''
  while (cursor !== null) {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await fetch(`${url}/api/documents?limit=200&cursor=${cursor}`, { headers })
    const page = (await answer.json()) as { items: typeof documents; nextCursor: string | null }
    documents.push(...page.items)
    cursor = page.nextCursor
  }
  return documents
}

async function textOf(url: string, token: string, id: string) {
  const headers = { Authorization: `Bearer ${token}` }
  return (await fetch(`${url}/api/documents/${id}/file`, { headers })).text()
}

/** Looks at what the server really has, past the bad line. */
async function compare(
  url: string,
  token: string,
  kept: { name: string; size: number }[],
): Promise<Measurement[]> {
  const arrived = new Map<string, string[]>()
  for (const { id, title } of await documentsOf(url, token))
    arrived.set(title, [...(arrived.get(title) ?? []), id])

  let damaged = 0
  for (const { name, size } of kept) {
    for (const id of arrived.get(name) ?? [])
      if ((await textOf(url, token, id)) !== name.repeat(size / name.length)) damaged += 1
  }
  const copies = kept.map(({ name }) => arrived.get(name)?.length ?? 0)
  return [...arrivalsMeasured(copies, 'files'), { what: 'Damaged', value: damaged, unit: 'files', limit: 0 }]
}

const PAGES_AT_ONCE = 10
const SCANNER_HOLDS = 30
const ENDS = ['left', 'reloaded', 'killed'] as const

/**
 * 500 scanned pages whose user never gets to an answer: the app is left, loaded anew or killed while the scanner is
 * open, and again at the question whether they are one document.
 */
async function leaveEveryQuestion(browser: Browser, url: string): Promise<Measurement[]> {
  const session = await signIn(url)
  const device = await browser.newContext({
    baseURL: url,
    locale: 'de-DE',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    serviceWorkers: 'block',
  })
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

  async function openPage(path: string) {
    const opened = await device.newPage()
    await reachCaptures(opened)
    await filmCamera(opened, { refused: true })
    await handOver(opened, session, path)
    return opened
  }
  /** Gives how many pages it has kept from before. */
  async function openScanner() {
    await button('Mehrere Seiten').click()
    await page.getByText('Kamera-Vorschau geht hier nicht').waitFor()
    return button(/^Seite \d+ bearbeiten/).count()
  }
  async function end(how: (typeof ENDS)[number]) {
    if (how === 'reloaded') await page.reload()
    if (how === 'left') {
      await page.evaluate(goTo, '/heute')
      await page.waitForURL('**/heute')
      await page.evaluate(goTo, '/erfassen')
    }
    if (how === 'killed') {
      await page.goto('chrome://crash').catch(() => {})
      await page.close()
      page = await openPage('/erfassen')
    }
  }

  let page = await openPage('/erfassen')
  const scanned: string[] = []
  for (let round = 0; scanned.length < CAPTURES; round++) {
    const kept = await openScanner() // killed right at the question, the scanner still has some that are safe
    const length = Math.min(PAGES_AT_ONCE, SCANNER_HOLDS - kept)
    const names = Array.from({ length }, () => `scan-${crypto.randomUUID()}`)
    const lastPage = () => button(new RegExp(`^Seite ${kept + length} bearbeiten`))
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      button('Aus der Galerie').first().click(),
    ])
    await chooser.setFiles(
      names.map((name) => ({ name: `${name}.jpg`, mimeType: 'image/jpeg', buffer: Buffer.from(name) })),
    )
    await lastPage().waitFor()
    scanned.push(...names)
    await end(ENDS[round % 3]!)
    await openScanner()
    await lastPage().waitFor()
    await button('Übernehmen').click()
    await page.getByText('Fotos – gehören sie zusammen?').waitFor()
    await end(ENDS[(round + Math.floor(round / 3)) % 3]!) // not killed twice in a row: the scanner would fill up
  }
  await page.waitForFunction(() => window.captures?.ready)
  await waitUntilSent(page)
  await device.close()

  const scans = (await documentsOf(url, session.token)).filter(({ title }) => title.startsWith('Scan'))
  const arrived = await Promise.all(scans.map(({ id }) => textOf(url, session.token, id)))
  const copies = scanned.map((name) => arrived.filter((text) => text === name).length)
  return arrivalsMeasured(copies, 'pages').map(({ what, ...measured }) => ({
    what: `${what} of ${scanned.length} pages at an open scanner or question`,
    ...measured,
  }))
}

/** Runs in the page: a way inside the app, as its links and the phone's back key take it. */
function goTo(path: string) {
  const app = document.querySelector('#app') as unknown as {
    __vue_app__: { config: { globalProperties: { $router: { push: (path: string) => void } } } }
  }
  app.__vue_app__.config.globalProperties.$router.push(path)
}
