import type { Browser, CDPSession, Page } from '@playwright/test'
import { demoPassword, demoPeople } from '@vandrel/local-server'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, preview } from 'vite'

export const MEGABYTE = 1024 * 1024

export async function signIn(url: string, login: string = demoPeople.owner.login): Promise<AuthSession> {
  const answer = await fetch(`${url}/api/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ email: login, password: demoPassword }),
  })
  return (await answer.json()) as AuthSession
}

/** Whatever the page opens from now on is signed in, and shows the archive as a table. */
export async function keepSignedIn(page: Page, session: AuthSession) {
  await page.addInitScript(({ token, user, tenant }) => {
    Reflect.deleteProperty(Navigator.prototype, 'serviceWorker') // it would fetch the whole app meanwhile
    localStorage.setItem('zandro.token', token)
    localStorage.setItem('zandro.session', JSON.stringify({ user, tenant }))
    localStorage.setItem('zandro.ablage.view', 'table')
  }, session)
}

/** A device that has never seen the app, but is signed in. */
export async function newDevice(browser: Browser, session: AuthSession) {
  const page = await browser.newPage({ viewport: { width: 1440, height: 920 } })
  // Benches are compiled with a helper that keeps the names of functions; the page has none.
  await page.addInitScript('globalThis.__name = (named) => named')
  await keepSignedIn(page, session)
  return page
}

/** Builds and serves the small page in a folder beside this file. */
export async function servePage(folder: string) {
  const outDir = await mkdtemp(join(tmpdir(), 'vandrel-bench-'))
  const root = fileURLToPath(new URL(folder, import.meta.url))
  const config = { logLevel: 'silent', root, build: { outDir } } as const
  await build(config)
  const server = await preview({ ...config, preview: { host: '127.0.0.1', port: 0 } })
  return {
    url: server.resolvedUrls!.local[0]!,
    async stop() {
      await server.close()
      await rm(outDir, { recursive: true, force: true })
    },
  }
}

/** Objects and pixel buffers of the page. Files are not among them: the browser keeps those elsewhere. */
export async function heldMegabytes(devTools: CDPSession) {
  await devTools.send('HeapProfiler.collectGarbage')
  const { usedSize, backingStorageSize } = await devTools.send('Runtime.getHeapUsage')
  return (usedSize + backingStorageSize) / MEGABYTE
}
