import type { Browser, Page } from '@playwright/test'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { median } from './measurement.ts'
import { slowDown } from './slowUser.ts'

const ROUNDS = 7

/** The least that the same stack can show: one button, mounted by the framework. */
export async function serveBarePage(): Promise<{ url: string; stop: () => void }> {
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

/** Milliseconds from the request until `control` is there, and the JavaScript that came over the wire. */
export async function openCold(
  browser: Browser,
  url: string,
  control = '#app button',
  prepare?: (page: Page) => Promise<unknown>,
) {
  const times: number[] = []
  let kilobytes = 0
  for (let round = 0; round < ROUNDS; round++) {
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      serviceWorkers: 'block',
    })
    const page = await context.newPage()
    await prepare?.(page)
    await slowDown(page)
    await page.goto(url, { waitUntil: 'commit' })
    await page.waitForSelector(control)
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
