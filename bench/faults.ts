import { chromium, type Browser, type BrowserContext, type Page, type Route } from '@playwright/test'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { startCuttingProxy } from '../e2e/testing/cuttingProxy.ts'
import { findChromium } from '../scripts/chromium.mjs'
import { seededRandom, type Measurement } from './measurement.ts'
import { signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'

/** The same bad day at every run; `SEED=…` makes it another one. */
export const SEED = Number(process.env.SEED ?? 20260504)

export interface FaultRun {
  url: string
  browser: Browser
  random: () => number
  /** Looks at what the server really has, past the bad line. */
  ask<Answer>(path: string): Promise<Answer>
  /** A connection to the server that breaks in the middle of whatever it carries, as long as it is bad. */
  connectBadly(likelihood: number): Promise<BadConnection>
  /** A device of its own; with the address of a bad connection, behind that. */
  openDevice(url?: string): Promise<BrowserContext>
}

/** Gives a server and a browser to a run that tries to lose what people write, and ends both with it. */
export async function runFaults(measure: (run: FaultRun) => Promise<Measurement[]>) {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  const random = seededRandom(SEED)
  const connections: BadConnection[] = []
  try {
    const headers = { Authorization: `Bearer ${(await signIn(server.url)).token}` }
    return await measure({
      url: server.url,
      browser,
      random,
      ask: async <Answer>(path: string) =>
        (await (await fetch(server.url + path, { headers })).json()) as Answer,
      async connectBadly(likelihood) {
        const connection = await openBadConnection(server.url, random, likelihood)
        connections.push(connection)
        return connection
      },
      openDevice: (url = server.url) =>
        browser.newContext({ baseURL: url, locale: 'de-DE', serviceWorkers: 'block' }),
    })
  } finally {
    await browser.close()
    await Promise.all(connections.map((connection) => connection.stop()))
    await server.stop()
  }
}

/** Gives the device to this person, and opens the address. */
export async function handOver(page: Page, { token, user, tenant }: AuthSession, path: string) {
  await page.goto('/api/health') // nothing of the app runs while the session changes
  await page.evaluate(
    ([key, session]) => {
      localStorage.setItem('zandro.token', key!)
      localStorage.setItem('zandro.session', session!)
    },
    [token, JSON.stringify({ user, tenant })],
  )
  await page.goto(path)
}

/**
 * Spoils half of the requests that a page hands to it, as long as it is bad. A lost answer is the nasty one: the
 * server has the change, and the app doesn't know. `failureStatus` may spare a method.
 */
export function badLine(random: () => number, failureStatus: (method: string) => number | null = () => 503) {
  const counts = { cut: 0, lostAnswers: 0, failed: 0 }
  const line = {
    isBad: true,
    async pass(route: Route) {
      const fate = line.isBad ? random() : 1
      if (fate < 0.2) {
        counts.cut += 1
        return route.abort()
      }
      if (fate < 0.4) {
        counts.lostAnswers += 1
        await route.fetch()
        return route.abort()
      }
      const method = route.request().method()
      const status = fate < 0.5 && method !== 'GET' ? failureStatus(method) : null
      if (status === null) return route.fallback()
      counts.failed += 1
      return route.fulfill({ status, json: {} })
    },
    measured: (): Measurement[] => [
      { what: 'Connections cut before the server got it', value: counts.cut, unit: 'times' },
      { what: 'Answers lost on the way back', value: counts.lostAnswers, unit: 'times' },
      { what: 'Answered with an error', value: counts.failed, unit: 'times' },
    ],
  }
  return line
}

type BadConnection = Awaited<ReturnType<typeof openBadConnection>>

async function openBadConnection(url: string, random: () => number, likelihood: number) {
  const counts = { cut: 0, unavailable: 0 }
  const state = { isBad: false, counts }
  const line = await startCuttingProxy(url, (direction) => {
    const fate = state.isBad ? random() / likelihood : Infinity
    const fault = fate < 1 ? 'cut' : direction === 'down' && fate < 2 ? 'unavailable' : null
    if (fault) counts[fault] += 1
    return fault
  })
  return Object.assign(state, line)
}

export function connectionsMeasured(connections: readonly BadConnection[]): Measurement[] {
  const sum = (fault: 'cut' | 'unavailable') =>
    connections.reduce((all, { counts }) => all + counts[fault], 0)
  return [
    { what: 'Connections cut', value: sum('cut'), unit: 'times' },
    { what: 'Answers replaced by a server failure', value: sum('unavailable'), unit: 'times' },
  ]
}

/** How often each thing that the app called safe has arrived: once is right. */
export const arrivalsMeasured = (copies: readonly number[], unit: string): Measurement[] => [
  { what: 'Lost', value: copies.filter((count) => count === 0).length, unit, limit: 0 },
  { what: 'Doubled', value: copies.filter((count) => count > 1).length, unit, limit: 0 },
]
