/*
 * Measures the cold start of two screens of the built client: the sign-in, and "Heute" for
 * somebody already signed in. Both run in one browser against one local server. Each screen names
 * its address and the control to look for, and has limits of its own.
 */
import { chromium, type Page } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import { measureColdStart } from './coldStart.ts'
import type { Measurement } from './measurement.ts'
import { keepSignedIn, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'

export default async function measureStart(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const session = await signIn(server.url)
    const signInScreen = { url: `${server.url}/login`, control: '#app button' }
    const today = {
      url: `${server.url}/heute`,
      control: '#main h2',
      // Gives the page the session from the sign-in above, so that signing in is no part of this
      // start.
      prepare: (page: Page) => keepSignedIn(page, session),
    }
    return [
      ...(await measureColdStart(browser, 'Sign-in', signInScreen, { kilobytes: 150 })),
      ...(await measureColdStart(browser, 'Heute', today, { time: 1500, files: 40 })),
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}
