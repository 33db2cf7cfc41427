import { chromium } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import { openCold, serveBarePage } from './coldStart.ts'
import type { Measurement } from './measurement.ts'
import { serveClient } from './serveClient.ts'

export default async function measureStart(): Promise<Measurement[]> {
  const server = await serveClient()
  const bare = await serveBarePage()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const empty = await openCold(browser, bare.url)
    const signIn = await openCold(browser, `${server.url}/login`)
    return [
      { what: 'Sign-in screen until it can be used (slow phone)', value: signIn.time, unit: 'ms' },
      { what: 'A bare page of the same stack', value: empty.time, unit: 'ms' },
      { what: 'The first against the second', value: signIn.time / empty.time, unit: 'times', limit: 1.5 },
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
