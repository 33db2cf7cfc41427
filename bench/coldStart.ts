/*
 * Measures how long a slowed-down phone that has nothing stored waits until a screen can be used,
 * and how much code it fetches by then. Each round opens a new context, prepares the page, slows
 * processor and line, and only then navigates. The whole series runs twice, without and with a
 * delay per request, and the limits apply to the delayed one.
 */
import type { Browser, Page } from '@playwright/test'
import { median, type Measurement } from './measurement.ts'
import { slowDown } from './slowUser.ts'

const ROUNDS = 7
/** Milliseconds that each request waits at least, as on a real line. */
const ROUND_TRIP = 100

interface Start {
  url: string
  /** Once it is there, the screen can be used. */
  control: string
  prepare?: (page: Page) => Promise<unknown>
}

/** What a phone that has never seen the app waits for a screen, and what it fetches meanwhile. */
async function openCold(browser: Browser, { url, control, prepare }: Start, latency: number) {
  const times: number[] = []
  let fetched = { files: 0, kilobytes: 0 }
  for (let round = 0; round < ROUNDS; round++) {
    // A new context starts with an empty cache, and blocked service workers cannot answer from a
    // store of their own.
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      serviceWorkers: 'block',
    })
    const page = await context.newPage()
    await prepare?.(page)
    const devTools = await slowDown(page)
    await devTools.send('Network.enable')
    // -1 leaves the throughput unlimited, so a request costs latency but the size of a file hardly
    // matters.
    const line = { offline: false, latency, downloadThroughput: -1, uploadThroughput: -1 }
    await devTools.send('Network.emulateNetworkConditions', line)
    await page.goto(url, { waitUntil: 'commit' })
    await page.waitForSelector(control)
    // The page's clock starts with the navigation, so this is the whole wait, read as soon as the
    // control is there.
    times.push(await page.evaluate(() => performance.now()))
    // Overwritten each round: the last round's counts are given, while the time is a median.
    fetched = await page.evaluate(() => {
      const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
      // Styles count as files but not towards the kilobytes, which are the compressed size of the
      // scripts.
      const scripts = resources.filter(({ name }) => name.endsWith('.js'))
      return {
        files: new Set(resources.map(({ name }) => name).filter((name) => /\.(js|css)$/.test(name))).size,
        kilobytes: scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize / 1024, 0),
      }
    })
    await context.close()
  }
  return { time: median(times), ...fetched }
}

export async function measureColdStart(
  browser: Browser,
  screen: string,
  start: Start,
  limits: { time?: number; files?: number; kilobytes?: number },
): Promise<Measurement[]> {
  const near = await openCold(browser, start, 0)
  const far = await openCold(browser, start, ROUND_TRIP)
  return [
    { what: `${screen}: from nothing until it can be used (slow phone)`, value: near.time, unit: 'ms' },
    { what: `… with a round trip of ${ROUND_TRIP} ms`, value: far.time, unit: 'ms', limit: limits.time },
    { what: '… scripts and styles until then', value: far.files, unit: 'files', limit: limits.files },
    { what: '… JavaScript over the wire', value: far.kilobytes, unit: 'KB', limit: limits.kilobytes },
  ]
}
