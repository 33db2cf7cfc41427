import { chromium, type CDPSession, type Page } from '@playwright/test'
import type { Router } from 'vue-router'
import { findChromium } from '../scripts/chromium.mjs'
import type { Measurement } from './measurement.ts'
import { heldMegabytes, newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'

/** One address for each room, and records where a room has a screen for them. */
const ROUND = [
  '/',
  '/notizen',
  '/aufgaben',
  '/kalender',
  '/postfach',
  '/team',
  '/ablage',
  '/dokument/:/api/documents',
  '/erfassen',
  '/suche',
  '/projekte',
  '/projekte/:/api/cases',
  '/formulare/:/api/forms',
  '/automationen',
  '/aktionen',
  '/dokumente/:/api/editor-docs',
  '/bank',
  '/inventar',
  '/einstellungen/team',
  '/heute',
]
const ROUNDS = 10
/** By then, stores and caches hold what the screens have asked for. */
const FIRST_ROUNDS = 3
const REST_MS = 3000 // for what a screen still ends after it has gone
const BUSY = '.e-skeleton, .e-spinner, .e-loader, [aria-busy=true]'

declare global {
  interface Window {
    runningTimers: Set<number>
  }
}

/** Whether anything that a screen began goes on after it has gone. */
export default async function measureNavigation(): Promise<Measurement[]> {
  const server = await serveClient()
  // Without compiled machine code, which the engine adds for as long as it learns.
  const args = ['--js-flags=--jitless']
  const browser = await chromium.launch({ executablePath: findChromium(), args })
  try {
    const session = await signIn(server.url)
    const headers = { Authorization: `Bearer ${session.token}` }
    const addresses = await Promise.all(
      ROUND.map(async (address) => {
        const [stem, list] = address.split(/:/)
        if (!list) return address
        const answer = (await (await fetch(server.url + list, { headers })).json()) as Records
        return `${stem}${('items' in answer ? answer.items : answer)[0]!.id}`
      }),
    )
    const page = await newDevice(browser, session)
    await page.addInitScript(countTimers)
    // Else the app loads the code of all screens in idle time, and that would look like a leak.
    await page.addInitScript(() =>
      Object.defineProperty(navigator, 'connection', { value: { saveData: true } }),
    )
    const devTools = await page.context().newCDPSession(page)
    await devTools.send('Performance.enable')
    await page.goto(`${server.url}/heute`)
    await page.locator('#main').waitFor()

    for (let round = 0; round < FIRST_ROUNDS; round++) await goRound(page, addresses)
    const early = await held(page, devTools)
    for (let round = FIRST_ROUNDS; round < ROUNDS; round++) await goRound(page, addresses)
    const late = await held(page, devTools)

    const [first, last] = [FIRST_ROUNDS, ROUNDS].map((rounds) => rounds * ROUND.length)
    return [
      {
        what: `Memory after ${last} navigations, against ${first}`,
        value: late.memory / early.memory,
        unit: 'times',
        limit: 1.1,
      },
      { what: `Memory after ${last}`, value: late.memory, unit: 'MB' },
      { what: `Listeners after ${last}`, value: late.listeners, unit: '', limit: early.listeners },
      { what: `Nodes after ${last}`, value: late.nodes, unit: '', limit: early.nodes },
      { what: `Timers after ${last}`, value: late.timers, unit: '', limit: early.timers },
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}

type Records = { id: string }[] | { items: { id: string }[] }

async function goRound(page: Page, addresses: readonly string[]) {
  for (const address of addresses) {
    await page.evaluate((path) => {
      const { __vue_app__: app } = document.querySelector('#app') as unknown as {
        __vue_app__: { config: { globalProperties: { $router: Router } } }
      }
      return app.config.globalProperties.$router.push(path)
    }, address)
    await page.waitForFunction((busy) => !document.querySelector(`main :is(${busy})`), BUSY)
  }
}

async function held(page: Page, devTools: CDPSession) {
  await page.waitForTimeout(REST_MS)
  await heldMegabytes(devTools) // what one collection sets free, the next one takes away
  const memory = await heldMegabytes(devTools)
  const { metrics } = await devTools.send('Performance.getMetrics')
  const metric = (wanted: string) => metrics.find(({ name }) => name === wanted)!.value
  const timers = await page.evaluate(() => window.runningTimers.size)
  return { memory, timers, listeners: metric('JSEventListeners'), nodes: metric('Nodes') }
}

/** Runs in the page before the app. */
function countTimers() {
  const running = (window.runningTimers = new Set<number>())
  const { setTimeout, setInterval, clearTimeout } = window
  window.setInterval = ((...given: Parameters<typeof setInterval>) => {
    const id = setInterval(...given)
    running.add(id)
    return id
  }) as typeof window.setInterval
  window.setTimeout = ((action: TimerHandler, delay?: number, ...given: unknown[]) => {
    const run = () => {
      running.delete(id)
      if (typeof action === 'function') action(...given)
    }
    const id = setTimeout(run, delay)
    running.add(id)
    return id
  }) as typeof window.setTimeout
  window.clearTimeout = window.clearInterval = ((id: number) => {
    running.delete(id)
    clearTimeout(id) // ends intervals, too
  }) as typeof window.clearTimeout
}
