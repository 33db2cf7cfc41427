/*
 * Measures the longest task that the action library causes in a slowed-down browser, for opening
 * it, searching, and filtering. The server's answer is replaced by one with the built-in actions,
 * and the app is first loaded on another screen so that its own start is not counted. The steps
 * run in order in one page, since each begins with what the one before left on screen.
 */
import { chromium } from '@playwright/test'
import { ALL_BUILT_IN_ACTIONS } from '@vandrel/shared/actions'
import type { ActionLibrary } from '@vandrel/shared/wire/actions'
import { findChromium } from '../scripts/chromium.mjs'
import type { Measurement } from './measurement.ts'
import { newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'
import { slowDown, watchLongTasks } from './slowUser.ts'

const REST_MS = 1500

/** The demo's library with every action that there is. */
function wholeLibrary({ items: [first], branches }: ActionLibrary): ActionLibrary {
  // The demo's first item fills in the fields that a built-in action lacks. Where both have a
  // field, the action's own wins, because it is spread later.
  const items = ALL_BUILT_IN_ACTIONS.map(({ prompt: _prompt, ...action }) => ({
    ...first!,
    ...action,
    custom: false,
  }))
  return { items, branches }
}

export default async function measureActions(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const page = await newDevice(browser, await signIn(server.url))
    await page.route('**/api/actions/library?*', async (route) =>
      route.fulfill({ json: wholeLibrary(await (await route.fetch()).json()) }),
    )
    await page.goto(`${server.url}/einstellungen`) // the frame stands, the library is not loaded yet
    await page.waitForTimeout(REST_MS)
    await slowDown(page)
    const takeLongTasks = await watchLongTasks(page)
    const search = page.getByRole('searchbox', { name: 'Aktion suchen' })

    const steps: [what: string, act: () => Promise<unknown>][] = [
      [
        'opening the library',
        async () => {
          // Going there with `goto` would load the app anew and count its start as well.
          // `pushState` changes the address but fires no event, so the popstate below is sent by
          // hand to tell the app's router.
          await page.evaluate(() => history.pushState(history.state, '', '/aktionen'))
          await page.evaluate(() => dispatchEvent(new PopStateEvent('popstate', { state: history.state })))
          await search.waitFor()
        },
      ],
      ['typing a search', () => search.pressSequentially('rechnung', { delay: 120 })],
      ['emptying it', () => search.press('Escape')],
      [
        'choosing a category',
        () => page.getByRole('group', { name: 'Kategorien' }).getByText('Mail').click(),
      ],
      ['showing all again', () => page.getByRole('button', { name: 'Filter zurücksetzen' }).click()],
    ]
    const measurements: Measurement[] = []
    for (const [what, act] of steps) {
      await act()
      await page.waitForTimeout(REST_MS)
      // Read after the rest, so that late work still counts for the step that caused it. The 0
      // stands in when there was no long task, as `Math.max()` of nothing is -Infinity.
      const longest = Math.max(0, ...(await takeLongTasks()))
      measurements.push({
        what: `The longest task above 50 ms while ${what}`,
        value: longest,
        unit: 'ms',
        limit: 50,
      })
    }
    return measurements
  } finally {
    await browser.close()
    await server.stop()
  }
}
