/*
 * Measures how smoothly the calendar's team timeline scrolls with many people in it. The server's
 * real answer about absences is fetched and widened to a large team on its way to the browser, so
 * the range stays genuine while people and entries are made up. After loading, the page is slowed
 * down, the wheel goes down and up twice, and the long tasks noted meanwhile become the result.
 */
import { chromium } from '@playwright/test'
import { addDays } from '@vandrel/shared'
import type { TeamAbsenceRange } from '@vandrel/shared/wire/absences'
import { findChromium } from '../scripts/chromium.mjs'
import type { Measurement } from './measurement.ts'
import { newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'
import { slowDown, watchLongTasks } from './slowUser.ts'

const PEOPLE = 50
const ENTRIES_EACH = 3
const WHEEL_PX = 100
const TURNS = 14

/** The demo's range, with many people who are all away as often as its first entry. */
function largeTeam(range: TeamAbsenceRange): TeamAbsenceRange {
  const people = Array.from({ length: PEOPLE }, (_, n) => ({
    userId: `u${n}`,
    name: `Person ${n + 1}`,
    isMe: n === 0,
    nonWorkdays: [],
  }))
  const items = people.flatMap(({ userId }, n) =>
    Array.from({ length: ENTRIES_EACH }, (_, entry) => {
      // Start days repeat after seven people. One person's entries start 9 days apart and last at
      // most 5 days (n % 5 adds 0 to 4), so they never overlap.
      const start = addDays(range.from, (n % 7) + entry * 9)
      return { ...range.items[0]!, id: `${userId}:${entry}`, userId, start, end: addDays(start, n % 5) }
    }),
  )
  return { ...range, people, items }
}

export default async function measureAbsences(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const page = await newDevice(browser, await signIn(server.url))
    await page.route('**/api/absences/team?*', async (route) =>
      route.fulfill({ json: largeTeam(await (await route.fetch()).json()) }),
    )
    await page.goto(`${server.url}/kalender?ansicht=team`)
    const timeline = page.getByRole('grid')
    await page.getByText(`Person ${PEOPLE}`).waitFor()
    // The wheel acts on what lies under the mouse.
    await timeline.hover()
    await page.waitForTimeout(1000) // until the screen has settled

    await slowDown(page)
    const takeLongTasks = await watchLongTasks(page)
    let deepest = 0
    for (const direction of [1, -1, 1, -1]) {
      for (let turn = 0; turn < TURNS; turn++) {
        await page.mouse.wheel(0, direction * WHEEL_PX)
        await page.waitForTimeout(50)
      }
      deepest = Math.max(
        deepest,
        await page.evaluate(() => document.querySelector('[role="grid"]')!.scrollTop),
      )
    }
    // Guards against a false pass, since a timeline that stands still has no long tasks either. 14
    // turns of 100 px are 1400, so at least 700 must have been reached.
    if (deepest < (TURNS * WHEEL_PX) / 2) throw new Error('The timeline did not scroll.')

    const tasks = await takeLongTasks()
    return [
      {
        what: `Tasks above 50 ms while scrolling the timeline of ${PEOPLE} people`,
        value: tasks.length,
        unit: '',
        limit: 0,
      },
      { what: 'The longest of them', value: Math.max(0, ...tasks), unit: 'ms' },
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}
