/*
 * Measures how smoothly the calendar steps from month to month when each has 500 entries. Requests
 * for a range never reach the server: the route answers them with entries made up for just the
 * days asked for. After the first month is shown the page is slowed down, and the long tasks are
 * then collected step by step, so that the result is a median over the steps.
 */
import { chromium } from '@playwright/test'
import { addDays } from '@vandrel/shared'
import type { CalendarItem, CalendarRange } from '@vandrel/shared/wire/calendar'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'
import { slowDown, watchLongTasks } from './slowUser.ts'

const ENTRIES = 500
const STEPS = 9
const REST_MS = 500 // until the month has slid in

/** A full month: every fifth entry a deadline, the others an hour long. */
function busyMonth(from: string, to: string): CalendarRange {
  const items = Array.from({ length: ENTRIES }, (_, index): CalendarItem => {
    // Spreads the entries over 42 days, six weeks: 500 entries make 12 on each of the first 38
    // days and 11 on the last four.
    const day = addDays(from, index % 42)
    // Hours run from 10 to 18 (10 + 7 + 1), so they have two digits without padding.
    const at = (hour: number) => `${day}T${10 + (index % 8) + hour}:00:00Z`
    // The id holds the start of the range, so entries of two months differ even where their days
    // overlap.
    const entry = {
      id: `${from}:${index}`,
      refId: '',
      source: 'zandro',
      overdue: false,
      tone: 'info',
    } as const
    return index % 5 === 0
      ? { ...entry, kind: 'deadline', title: `Frist ${index}`, allDay: true, start: day }
      : { ...entry, kind: 'event', title: `Termin ${index}`, allDay: false, start: at(0), end: at(1) }
  })
  return { from, to, items, sources: [] }
}

export default async function measureCalendar(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const page = await newDevice(browser, await signIn(server.url))
    await page.route('**/api/calendar?*', (route) => {
      const query = new URL(route.request().url()).searchParams
      return route.fulfill({ json: busyMonth(query.get('from')!, query.get('to')!) })
    })
    await page.goto(`${server.url}/kalender?ansicht=monat`)
    await page.waitForSelector('.month__more')
    // Looked up once, before the slowdown. The steps click at this spot without searching again,
    // which relies on the button staying where it is.
    const next = (await page.getByRole('button', { name: 'Weiter', exact: true }).boundingBox())!

    await slowDown(page)
    const takeLongTasks = await watchLongTasks(page)

    const steps: number[][] = []
    for (let step = 0; step < STEPS; step++) {
      // Starts listening before the click, as an answer that came at once would otherwise be
      // missed.
      const answered = page.waitForResponse('**/api/calendar?*')
      await page.mouse.click(next.x + next.width / 2, next.y + next.height / 2)
      await answered
      await page.waitForTimeout(REST_MS)
      steps.push(await takeLongTasks())
    }

    return [
      {
        what: 'Tasks above 50 ms per step through months of 500 entries',
        value: median(steps.map((durations) => durations.length)),
        unit: '',
        limit: 0,
      },
      {
        what: 'The longest of them',
        value: median(steps.map((durations) => Math.max(0, ...durations))),
        unit: 'ms',
      },
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}
