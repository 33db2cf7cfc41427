/*
 * Drives the scanner page in Chromium with a filmed camera and measures two costs. Under a slowed
 * processor, longTasksDuring collects the tasks that block the main thread, first while the camera
 * searches and then while one page is made. The other 29 pages are taken at full speed, and what
 * the browser then holds is compared with what it held before the first shot.
 */
import { chromium, expect, type Page } from '@playwright/test'
import { filmCamera } from '../e2e/capture/filmCamera.ts'
import { findChromium } from '../scripts/chromium.mjs'
import type { Measurement } from './measurement.ts'
import { heldMegabytes, MEGABYTE, servePage } from './pages.ts'

const SLOWER = 4 // a mid-range phone
const LONG_TASK_MS = 50
const SEARCH_MS = 4000
const PAGES = 30
/** A preview of two megapixels, and stills of twelve. */
const CAMERA = { width: 1200, height: 1600, stillScale: 2.5 }

/**
 * The global that bench/scanner/main.js sets in the page. A page is in the list before it is
 * finished, with null as its result.
 */
declare const scanner: { session: { pages: { value: { original: Blob; result: Blob | null }[] } } }

const expectSlowly = expect.configure({ timeout: 120_000 })

/** The browser reports only tasks from 50 ms on, so 0 says that there was none. */
async function longTasksDuring(
  page: Page,
  what: string,
  work: () => Promise<unknown>,
): Promise<Measurement[]> {
  // The array stays in the page, where the observer goes on filling it, and is copied out only
  // after the work is done.
  const seen = await page.evaluateHandle(() => {
    const durations: number[] = []
    new PerformanceObserver((tasks) =>
      durations.push(...tasks.getEntries().map((task) => task.duration)),
    ).observe({
      type: 'longtask',
    })
    return durations
  })
  await work()
  const durations = await seen.jsonValue()
  return [
    { what: `${what}: tasks above ${LONG_TASK_MS} ms`, value: durations.length, unit: 'tasks', limit: 0 },
    { what: '  the longest of them', value: Math.max(0, ...durations), unit: 'ms' },
  ]
}

/** Whether the scanner leaves the main thread free, and whether it keeps more of a page than its two files. */
export default async function measureScanner(): Promise<Measurement[]> {
  const site = await servePage('scanner')
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
    const devTools = await page.context().newCDPSession(page)
    const film = await filmCamera(page, CAMERA)
    await page.goto(site.url)
    await page.getByRole('button', { name: 'Auto', exact: true }).click()
    await film.photo(1) // drawing the still is the camera's work, not ours
    await expectSlowly(page.getByText('Blatt erkannt')).toBeVisible()
    // Taken once a sheet has been recognised, so that what the page has loaded by then belongs to
    // the start and not to the growth.
    const heldAtFirst = await heldMegabytes(devTools)

    const shutter = page.getByRole('button', { name: 'Foto aufnehmen' })
    // Counts finished pages, not shots. Waiting for each one keeps the pages from being processed
    // side by side.
    const pagesMade = (count: number) =>
      page.waitForFunction(
        (count) => scanner.session.pages.value.filter(({ result }) => result).length === count,
        count,
        { polling: 200, timeout: 240_000 },
      )

    await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
    const searching = await longTasksDuring(page, 'The camera searches', () => page.waitForTimeout(SEARCH_MS))
    // The space key goes to whatever has the focus, so the dialog gets it before the measured part
    // begins.
    await page.getByRole('dialog').focus()
    const processing = await longTasksDuring(page, 'A page of 12 megapixels is made', async () => {
      await page.keyboard.press('Space')
      await pagesMade(1)
    })
    // From here on only memory is measured, which needs many pages but no slow processor.
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 })

    for (let count = 2; count <= PAGES; count++) {
      await shutter.click()
      await pagesMade(count)
    }
    const fileBytes = await page.evaluate(() =>
      scanner.session.pages.value.reduce(
        (sum, { original, result }) => sum + original.size + result!.size,
        0,
      ),
    )
    const grown = (await heldMegabytes(devTools)) - heldAtFirst
    return [
      ...searching,
      ...processing,
      { what: `The files of ${PAGES} pages`, value: fileBytes / MEGABYTE, unit: 'MB' },
      { what: 'Objects and pixels that the page holds beside them', value: grown, unit: 'MB' },
    ]
  } finally {
    await browser.close()
    await site.stop()
  }
}
