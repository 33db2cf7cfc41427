import { chromium, type Page } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import type { Measurement } from './measurement.ts'
import { serveClient } from './serveClient.ts'

const ONE_FRAME = 16.7 // ms
const SLOWED = 4 // a mid-range phone beside this machine
const RUNS = 9

/** How long 2,000 options keep the page busy when they open and when a letter filters them. */
export default async function measureSelects(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 900 } })
    await page.addInitScript('globalThis.__name = (named) => named') // tsx wraps the functions sent to the page
    await page.goto(`${server.url}/__design?family=Selects`)
    await page.getByRole('combobox', { name: '2.000 Artikel' }).waitFor()
    const session = await page.context().newCDPSession(page)
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED })

    const figures = [
      ['ESelect opens', await medianOf(page, 'select', 'open')],
      ['ESelect filters', await medianOf(page, 'select', 'filter')],
      ['ECombobox opens', await medianOf(page, 'combobox', 'open')],
      ['ECombobox filters', await medianOf(page, 'combobox', 'filter')],
    ] as const
    return figures.map(([what, value]) => ({
      what: `${what} 2,000 options`,
      value,
      unit: 'ms',
      limit: ONE_FRAME,
    }))
  } finally {
    await browser.close()
    await server.stop()
  }
}

/** Script, style and layout until the result could be painted; without the wait for the screen. */
async function medianOf(page: Page, control: 'select' | 'combobox', step: 'open' | 'filter') {
  const times: number[] = []
  for (let run = 0; run < RUNS; run += 1) {
    times.push(
      await page.evaluate(
        async ([control, step]) => {
          const label = control === 'select' ? '2.000 Artikel' : '2.000 Vorschläge'
          const field = [...document.querySelectorAll('label')].find(
            (element) => element.textContent === label,
          )!
          const trigger = document.getElementById(field.htmlFor) as HTMLInputElement
          const settled = () => new Promise((resolve) => setTimeout(resolve, 400))
          const options = () => document.querySelectorAll('.e-popover [role=option]').length

          async function busyTime(act: () => void) {
            const start = performance.now()
            act()
            for (let turn = 0; turn < 20; turn += 1) await Promise.resolve() // what the click set off
            document.body.getBoundingClientRect()
            return performance.now() - start
          }
          function write(input: HTMLInputElement, text: string) {
            input.value = text
            input.dispatchEvent(new InputEvent('input', { bubbles: true }))
          }

          trigger.focus()
          let time = await busyTime(() => trigger.click())
          if (options() === 0) throw new Error(`${label}: nothing has opened`)
          await settled()
          if (step === 'filter') {
            const input =
              control === 'select' ? document.querySelector<HTMLInputElement>('.e-popover input')! : trigger
            time = await busyTime(() => write(input, '19'))
            await settled()
            const first = document.querySelector('.e-popover [role=option]')?.textContent
            if (!first?.includes('19')) throw new Error(`${label}: not filtered, but ${first}`)
            write(input, '')
          }
          document.activeElement!.dispatchEvent(
            new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }),
          )
          await settled()
          return time
        },
        [control, step] as const,
      ),
    )
  }
  return times.sort((a, b) => a - b)[Math.floor(RUNS / 2)]!
}
