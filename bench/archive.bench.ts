/*
 * Measures the document archive with 10,000 extra documents on a slowed-down page: how soon its
 * first rows show, what selecting a row costs, and whether scrolling stays smooth. Loading is
 * timed on a fresh device per round, once for the frame and once for the rows. Selecting and
 * scrolling share one page, in a fixed order: select with few rows loaded, scroll to load many, go
 * back to the top and select again.
 */
import { chromium, type Page } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'
import { slowDown, slowUser, watchLongTasks } from './slowUser.ts'

const ROUNDS = 5
const LONG_LIST = 1000
const ROW = '.doc-line'
const WHEEL_PX = 400 // a brisk turn of the wheel

/** Milliseconds from the request to the frame that shows `selector`. */
async function timeToShow(page: Page, url: string, selector: string) {
  await slowDown(page)
  // Returns once the navigation is committed, so that the wait below is already looking while the
  // page is still being built.
  await page.goto(url, { waitUntil: 'commit' })
  // Gives false or undefined until the element is visible, which keeps the wait going, and then
  // the page's own clock. That clock starts with the navigation, so the time holds no delay from
  // the test's side.
  const shownAt = await page.waitForFunction(
    (wanted) =>
      document.querySelector(wanted)?.checkVisibility({ visibilityProperty: true }) && performance.now(),
    selector,
  )
  const time = Number(await shownAt.jsonValue())
  await page.close()
  return time
}

/** What a press on a row's box costs while another row is selected already. */
async function selectingCost(page: Page, user: Awaited<ReturnType<typeof slowUser>>) {
  const boxes = page.locator(ROW).getByRole('checkbox', { name: / auswählen$/ })
  // Selects row 0 without timing it. The timed presses on rows 1 to 5 then all meet an existing
  // selection.
  await boxes.first().click()
  const times: number[] = []
  for (let row = 1; row <= ROUNDS; row++) {
    const { down, up } = await user.press(boxes.nth(row))
    times.push(down + up)
  }
  // Clears the selection for the next run, whose first click would otherwise untick row 0 instead
  // of ticking it.
  await page.keyboard.press('Escape')
  return median(times)
}

/** Scrolls down until so many rows have passed, loading them on the way, and gives the tasks above 50 ms. */
async function longTasksOfScrolling(page: Page, rows: number) {
  const rowHeight = (await page.locator(ROW).first().boundingBox())!.height
  const takeLongTasks = await watchLongTasks(page)
  await page.mouse.move(900, 600)
  const scrolled = () => page.evaluate(() => document.getElementById('main')!.scrollTop)
  // With rows 60 px high, for instance, 1000 rows are 60,000 px, or 150 turns of 400 px. If the
  // list no longer grows, that depth is never reached, and the check below ends the loop after as
  // many turns as there are rows wanted.
  for (let turns = 0; (await scrolled()) < rows * rowHeight; turns++) {
    if (turns > rows) throw new Error('The list stopped growing.')
    await page.mouse.wheel(0, WHEEL_PX)
    await page.waitForTimeout(50)
  }
  return takeLongTasks()
}

export default async function measureArchive(): Promise<Measurement[]> {
  const server = await serveClient({ extraDocuments: 10_000 })
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const session = await signIn(server.url)
    const frames: number[] = []
    const firstRows: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      frames.push(await timeToShow(await newDevice(browser, session), `${server.url}/ablage`, '#main'))
      firstRows.push(await timeToShow(await newDevice(browser, session), `${server.url}/ablage`, ROW))
    }

    const page = await newDevice(browser, session)
    await page.goto(`${server.url}/ablage`)
    await page.waitForSelector(ROW)
    const user = await slowUser(page, {})
    const amongFew = await selectingCost(page, user)
    const longTasks = await longTasksOfScrolling(page, LONG_LIST)
    await page.evaluate(() => document.getElementById('main')!.scrollTo({ top: 0 }))
    // Selecting picks rows by their place in the DOM, so the first chunk must be there again for
    // both runs to press the same ones.
    await page.waitForSelector(`[data-chunk="0"] ${ROW}`)
    const amongMany = await selectingCost(page, user)

    // Apart from the long tasks, limits are set on ratios, which depend less on the machine than
    // milliseconds do: rows after 600 ms against a frame after 400 ms give 1.5.
    return [
      { what: 'First rows of 10,000 documents (slow processor)', value: median(firstRows), unit: 'ms' },
      { what: 'The empty frame', value: median(frames), unit: 'ms' },
      {
        what: 'The first against the second',
        value: median(firstRows) / median(frames),
        unit: 'times',
        limit: 1.5,
      },
      { what: 'Selecting a row with 1,000 loaded', value: amongMany, unit: 'ms' },
      { what: 'The same with the first page loaded', value: amongFew, unit: 'ms' },
      { what: 'The first against the second', value: amongMany / amongFew, unit: 'times', limit: 2 },
      {
        what: 'Tasks above 50 ms while scrolling through 1,000 rows',
        value: longTasks.length,
        unit: '',
        limit: 0,
      },
      { what: 'The longest of them', value: Math.max(0, ...longTasks), unit: 'ms' },
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}
