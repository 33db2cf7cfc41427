/*
 * Measures how long a select and a combobox of 2,000 options keep the page busy, once on a desktop
 * and once on a phone. useBoth goes through both fields by pointer, key and script and returns its
 * steps in a fixed order. measureSelects repeats that on the same page and takes the median of
 * each step over the runs. The runs are matched by position, so a step must not be left out in
 * some of them.
 */
import { chromium, expect, type Page } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { serveClient } from './serveClient.ts'
import { slowUser } from './slowUser.ts'

/**
 * A screen at 60 Hz shows a new picture every 1000 / 60 = 16.7 ms.
 */
const ONE_FRAME = 16.7 // ms
/**
 * An odd number, so that the median is a time really measured: the sixth of eleven in order.
 */
const RUNS = 11

const DEVICES = {
  desktop: { viewport: { width: 1280, height: 900 }, hasTouch: false },
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
}

/** How long 2,000 options keep the page busy when they open and when a key filters them. */
export default async function measureSelects(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const measurements: Measurement[] = []
    for (const [name, device] of Object.entries(DEVICES)) {
      const page = await browser.newPage(device)
      await page.goto(`${server.url}/__design?family=Selects`)
      const user = await slowUser(page, device)
      const runs: Measurement[][] = []
      while (runs.length < RUNS) runs.push(await useBoth(page, user))
      await page.close()
      // Name, unit and limit come from the first run; only the value is replaced, by the median of
      // the steps at the same index.
      for (const [index, step] of runs[0]!.entries()) {
        const value = median(runs.map((run) => run[index]!.value))
        measurements.push({ ...step, what: `${name}: ${step.what}`, value })
      }
    }
    return measurements
  } finally {
    await browser.close()
    await server.stop()
  }
}

/** Once through the select and the combobox. A step counts only if its result is on the screen. */
async function useBoth(page: Page, user: Awaited<ReturnType<typeof slowUser>>): Promise<Measurement[]> {
  const select = page.getByRole('combobox', { name: '2.000 Artikel' })
  const combobox = page.getByRole('combobox', { name: '2.000 Vorschläge' })
  const steps: Measurement[] = []

  // The value is measured before this is called, so waiting for the option adds nothing to it. If
  // the option does not come into view, the expectation throws and the whole benchmark fails.
  async function note(what: string, value: number, shown: string, limit?: number) {
    await expect(page.getByRole('option', { name: shown })).toBeInViewport()
    steps.push({ what, value, unit: 'ms', limit })
  }

  const { down, up } = await user.press(select)
  await note('ESelect opens by pointer', up, 'Artikel 1201', ONE_FRAME)
  await note('  before that, as the pointer goes down', down, 'Artikel 1201')
  // Happens between two timed steps, so that the next figure is for the key alone.
  await page.locator('.e-select__panel input').focus()
  await note('ESelect filters', await user.key('9'), 'Artikel 0009', ONE_FRAME)
  await user.key('Escape')

  await note('ESelect opens by key', await user.key('Enter'), 'Artikel 1201', ONE_FRAME)
  await user.key('Escape')

  await note('ECombobox opens by pointer', (await user.press(combobox)).up, 'Artikel 0001', ONE_FRAME)
  await note('ECombobox filters', await user.key('9'), 'Artikel 0009', ONE_FRAME)
  await user.key('Escape')
  await user.key('Escape') // empties the field

  await note('ECombobox opens by typing', await user.key('9'), 'Artikel 0009', ONE_FRAME)
  await user.key('Escape')
  await user.key('Escape')

  await note('ESelect opens by script, unprepared', await user.clickByScript(select), 'Artikel 1201')
  await user.key('Escape')
  return steps
}
