import { demoPassword, demoPeople, startServer, type RunningServer } from '@vandrel/local-server'
import type { AuthSession } from '@vandrel/shared/wire/session'
import {
  expect,
  test as base,
  type APIRequestContext,
  type BrowserContext,
  type Page,
} from '@playwright/test'
import { cp, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runFolders } from './runFolders'

export { expect }

export type Person = keyof typeof demoPeople

interface Fixtures {
  /** A copy of the demo firm's data, for this test alone. */
  data: string
  /** The server on that copy; relative addresses lead to it. */
  server: RunningServer
  /** Signs in without the form, opens the address and waits for the frame. */
  signIn(person?: Person, path?: string): Promise<AuthSession>
  /** Somebody else at a device of their own. */
  openAs(person: Person, path: string): Promise<Page>
  /** Calls the server as someone, to prepare a scene or to look at what came of it. */
  apiAs(person?: Person): Promise<APIRequestContext>
}

/** What a page still loads when its test ends is of no interest to anybody, played answers included. */
const endRoutes = async (page: Page) => {
  if (!page.isClosed()) await page.unrouteAll({ behavior: 'ignoreErrors' })
}

/** Faces blink all day, and each makes a browser without a graphics card draw sixty times a second: a sixth of a run. */
function keepFacesStill() {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('.e-face * { animation: none !important }')
  document.adoptedStyleSheets = [sheet]
}

async function sessionOf(request: APIRequestContext, person: Person): Promise<AuthSession> {
  const data = { email: demoPeople[person].login, password: demoPassword }
  const answer = await request.post('/api/auth/login', { data })
  await expect(answer).toBeOK()
  return answer.json()
}

export const test = base.extend<Fixtures>({
  // eslint-disable-next-line no-empty-pattern -- the test runner reads the pattern
  data: async ({}, use) => {
    const data = await mkdtemp(join(tmpdir(), 'vandrel-'))
    await cp(runFolders.demoData, data, { recursive: true })
    await use(data)
    await rm(data, { recursive: true, force: true, maxRetries: 3 })
  },

  server: async ({ data }, use) => {
    const server = await startServer({ data, client: runFolders.client })
    await use(server)
    await server.stop()
  },

  baseURL: ({ server }, use) => use(server.url),

  page: async ({ page }, use) => {
    await page.addInitScript(keepFacesStill)
    await use(page)
    await endRoutes(page)
  },

  signIn: ({ page, request }, use) =>
    use(async (person = 'owner', path = '/') => {
      const session = await sessionOf(request, person)
      // Written once from a page of our origin: a start script would sign in again after every logout.
      await page.goto('/api/health')
      await page.evaluate(({ token, user, tenant }) => {
        localStorage.setItem('zandro.token', token)
        localStorage.setItem('zandro.session', JSON.stringify({ user, tenant }))
      }, session)
      await page.goto(path)
      await expect(page.locator('#main')).toBeVisible()
      return session
    }),

  openAs: async ({ browser, baseURL, request }, use) => {
    const devices: BrowserContext[] = []
    await use(async (person, path) => {
      const { token, user, tenant } = await sessionOf(request, person)
      const localStorage = [
        { name: 'zandro.token', value: token },
        { name: 'zandro.session', value: JSON.stringify({ user, tenant }) },
      ]
      const storageState = { cookies: [], origins: [{ origin: baseURL!, localStorage }] }
      const device = await browser.newContext({ baseURL, storageState })
      devices.push(device)
      const page = await device.newPage()
      await page.goto(path)
      return page
    })
    await Promise.all(devices.flatMap((device) => device.pages()).map(endRoutes))
    await Promise.all(devices.map((device) => device.close()))
  },

  apiAs: async ({ playwright, request, baseURL }, use) => {
    const opened: APIRequestContext[] = []
    await use(async (person = 'owner') => {
      const { token } = await sessionOf(request, person)
      const extraHTTPHeaders = { Authorization: `Bearer ${token}` }
      const api = await playwright.request.newContext({ baseURL, extraHTTPHeaders })
      opened.push(api)
      return api
    })
    await Promise.all(opened.map((api) => api.dispose()))
  },
})
