import { chromium, type Browser } from '@playwright/test'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { serveClient } from './serveClient.ts'

const ROUNDS = 7
const SLOWER = 4 // a mid-range phone

/** The least that the same stack can show: one button, mounted by the framework. */
async function serveBarePage(): Promise<{ url: string; stop: () => void }> {
  const result = await build({
    configFile: false,
    logLevel: 'silent',
    root: fileURLToPath(new URL('bare', import.meta.url)),
    build: { write: false, target: 'es2022' },
  })
  const { output } = [result].flat()[0] as {
    output: { fileName: string; code?: string; source?: string | Uint8Array }[]
  }
  const files = new Map(output.map(({ fileName, code, source }) => [`/${fileName}`, code ?? source ?? '']))
  const server = createServer((request, response) => {
    const path = request.url === '/' ? '/index.html' : (request.url ?? '')
    response.setHeader('Content-Type', path.endsWith('.js') ? 'text/javascript' : 'text/html')
    response.end(files.get(path))
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, stop: () => server.close() }
}

/** Milliseconds from the request until a button can be pressed, and the JavaScript that came over the wire. */
async function open(browser: Browser, url: string) {
  const times: number[] = []
  let kilobytes = 0
  for (let round = 0; round < ROUNDS; round++) {
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      serviceWorkers: 'block',
    })
    const page = await context.newPage()
    const devTools = await context.newCDPSession(page)
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
    await page.goto(url, { waitUntil: 'commit' })
    await page.waitForSelector('#app button')
    times.push(await page.evaluate(() => performance.now()))
    kilobytes = await page.evaluate(() =>
      (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(({ name }) => name.endsWith('.js'))
        .reduce((sum, { encodedBodySize }) => sum + encodedBodySize / 1024, 0),
    )
    await context.close()
  }
  return { time: median(times), kilobytes }
}

export default async function measureStart(): Promise<Measurement[]> {
  const server = await serveClient()
  const bare = await serveBarePage()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const empty = await open(browser, bare.url)
    const signIn = await open(browser, `${server.url}/login`)
    return [
      { what: 'Sign-in screen until it can be used (slow phone)', value: signIn.time, unit: 'ms' },
      { what: 'A bare page of the same stack', value: empty.time, unit: 'ms' },
      { what: 'The first against the second', value: signIn.time / empty.time, unit: 'times' },
      {
        what: 'JavaScript of the sign-in screen over the wire',
        value: signIn.kilobytes,
        unit: 'KB',
        limit: 200,
      },
    ]
  } finally {
    await browser.close()
    bare.stop()
    await server.stop()
  }
}
