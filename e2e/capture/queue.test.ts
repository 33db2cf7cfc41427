/*
 * Puts the capture queue through lost networks, a crashed browser, a stopped server and two
 * windows at once. The tests drive the app through `window.captures` in the page, then ask the
 * server over a separate connection what really arrived. What is queued has to survive in the
 * browser profile, so a test that restarts the browser opens the same profile again, and only
 * after the previous browser has ended.
 */
import { demoPeople, demoPassword, type RunningServer } from '@vandrel/local-server'
import { chromium, type BrowserContext, type Page } from '@playwright/test'
import { createHash } from 'node:crypto'
import { findChromium } from '../../scripts/chromium.mjs'
import { reachCaptures } from './captureStore'
import { startCuttingProxy } from '../testing/cuttingProxy'
import { expect, test as base } from '../testing/fixtures'
import { enterPassword } from '../testing/signInForm'

/** Every test has a browser profile of its own, so that the browser can be ended and started again. */
const test = base.extend<{ openBrowser: () => Promise<BrowserContext> }>({
  // Each call within a test uses the same profile folder, so a later browser finds the storage of
  // an earlier one. Two browsers can't share that folder at the same time: close the first before
  // calling again. Whatever was opened is closed after the test.
  openBrowser: async ({ locale }, use, testInfo) => {
    const opened: BrowserContext[] = []
    await use(async () => {
      const options = { executablePath: findChromium(), locale }
      const context = await chromium.launchPersistentContext(testInfo.outputPath('profile'), options)
      opened.push(context)
      return context
    })
    for (const context of opened) await context.close()
  },
})

/** Opens the app, with someone signed in and the service worker in charge. */
async function openApp(context: BrowserContext, url: string): Promise<Page> {
  const page = await context.newPage()
  await reachCaptures(page)
  await page.goto(`${url}/login`)
  await enterPassword(page, demoPeople.owner.login)
  await expect(page.locator('#main')).toBeVisible()
  await page.evaluate(() => navigator.serviceWorker.ready)
  return page
}

/**
 * Captures the files one after another and returns the outcome of each in the order of the names.
 * The name is part of the text, so files with different names also differ in content.
 */
const capture = (page: Page, names: string[]) =>
  page.evaluate(async (names) => {
    const outcomes = []
    for (const name of names) {
      const file = new File([`Quittung ${name}`], `${name}.txt`, { type: 'text/plain' })
      outcomes.push((await window.captures.capture(file, { source: 'camera' })).kind)
    }
    return outcomes
  }, names)

/** How many files the app still holds; null until it has looked. */
const waiting = (page: Page) =>
  page.evaluate(() => (window.captures?.ready ? window.captures.items.length : null))

/** Asks the server itself, past the browser. */
async function askServer({ url }: RunningServer) {
  // This fetch runs in Node, not in the page. Setting the browser context offline doesn't touch
  // it, and neither does the service worker.
  const signedIn = await fetch(`${url}/api/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ email: demoPeople.owner.login, password: demoPassword }),
  })
  const { token } = (await signedIn.json()) as { token: string }
  const get = (path: string) => fetch(url + path, { headers: { Authorization: `Bearer ${token}` } })
  return {
    async documents(like: RegExp) {
      const { items } = (await (await get('/api/documents?limit=200')).json()) as {
        items: { id: string; title: string }[]
      }
      return items.filter(({ title }) => like.test(title))
    },
    file: async (id: string) => Buffer.from(await (await get(`/api/documents/${id}/file`)).arrayBuffer()),
  }
}

/**
 * Uploads may finish in another order than they were captured, so titles are compared sorted.
 * Expected names must be written in sorted order, too.
 */
const titlesOf = (documents: { title: string }[]) => documents.map(({ title }) => title).sort()

test.use({ serviceWorkers: 'allow' })

test('what was captured without network arrives after the phone has died, each file once', async ({
  server,
  openBrowser,
}) => {
  const names = ['keller-1', 'keller-2', 'keller-3']
  const atHome = await openBrowser()
  await openApp(atHome, server.url)
  await atHome.close() // the sign-in is older than the accident

  const cellar = await openBrowser()
  const phone = await cellar.newPage()
  await reachCaptures(phone)
  await phone.goto(server.url)
  // Zero, unlike null, says that the queue has been read and is empty. The page has to get this
  // far before the network goes, as the captures need a running app.
  await expect.poll(() => waiting(phone)).toBe(0)
  await cellar.setOffline(true)
  expect(await capture(phone, names)).toEqual(['queued', 'queued', 'queued'])
  // The wait for the end is set up before the crash. The command may fail because the browser dies
  // before it can answer, so its error is swallowed, and `died` tells when the profile is free
  // again.
  const died = cellar.waitForEvent('close')
  const devTools = await cellar.newCDPSession(phone)
  await devTools.send('Browser.crash').catch(() => {})
  await died

  const office = await openBrowser()
  const page = await office.newPage()
  await reachCaptures(page)
  await page.goto(server.url)
  const asked = await askServer(server)
  // The whole list is compared, so a file that arrived twice would fail here just as a missing one
  // would.
  await expect.poll(async () => titlesOf(await asked.documents(/keller/))).toEqual(names)
  await expect.poll(() => waiting(page)).toBe(0)
})

test('a large file goes on where its connection broke, three times, and arrives byte for byte', async ({
  server,
  openBrowser,
}) => {
  const MEGABYTE = 2 ** 20
  // Totals of bytes sent, not distances: the line breaks once more than 4, 9 and 15 MB have gone
  // up since the count was last reset.
  const breaks = [4, 9, 15].map((megabytes) => megabytes * MEGABYTE)
  let sent = 0
  let isDown = false
  // Once a mark is passed it is taken off the list, and the line stays cut in both directions
  // until the test sets `isDown` back. With the list empty `breaks[0]` is undefined, and nothing
  // is cut any more.
  const line = await startCuttingProxy(server.url, (direction, bytes) => {
    if (direction === 'up') sent += bytes
    if (breaks[0] && sent > breaks[0]) {
      breaks.shift()
      isDown = true
    }
    return isDown ? 'cut' : null
  })
  const context = await openBrowser()
  const page = await openApp(context, line.url)
  // Loading the app and signing in have sent bytes as well; the marks are meant for the upload
  // alone.
  sent = 0
  const sha256 = await page.evaluate(async (megabytes) => {
    // 65,536 bytes is the most that `getRandomValues` fills in one call. With 20 megabytes that
    // makes 20 * 16 = 320 pieces, or 20,971,520 bytes.
    const piece = () => crypto.getRandomValues(new Uint8Array(65_536))
    const plan = new File(Array.from({ length: megabytes * 16 }, piece), 'plan.jpg', { type: 'image/jpeg' })
    // Not awaited, as the upload is to run while the test cuts the line. Only the digest goes back
    // to Node, not the 20 MB.
    void window.captures.capture(plan)
    const digest = await crypto.subtle.digest('SHA-256', await plan.arrayBuffer())
    return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('')
  }, 20)
  // The item must be pending again before the line is restored, which shows that the app has
  // noticed the break. Going offline and online then gives the browser a change of network to
  // react to, instead of leaving the retry to chance.
  for (const left of [2, 1, 0]) {
    await expect.poll(() => breaks.length).toBe(left)
    await expect.poll(() => page.evaluate(() => window.captures.items[0]?.status)).toBe('pending')
    isDown = false
    await context.setOffline(true)
    await context.setOffline(false)
  }
  await expect.poll(() => waiting(page)).toBe(0)

  const asked = await askServer(server)
  // A second document with this title would end up in `others`, so a repeated upload can't hide
  // behind a correct first one.
  const [plan, ...others] = await asked.documents(/plan/)
  expect(others).toEqual([])
  const arrived = createHash('sha256').update(await asked.file(plan!.id))
  expect(arrived.digest('hex')).toBe(sha256)
  // The file has 20 MB, which leaves 3 MB for repeated pieces and overhead. Starting over after
  // the first break alone would cost 4 + 20 = 24 MB.
  expect(sent).toBeLessThan(23 * MEGABYTE) // it went on, it didn't start over
  await line.stop()
})

test('two windows of the app send each file once', async ({ server, openBrowser }) => {
  const names = Array.from({ length: 8 }, (_, index) => `fenster-${index}`)
  const context = await openBrowser()
  const one = await openApp(context, server.url)
  const other = await context.newPage()
  await reachCaptures(other)
  await other.goto(server.url)
  await expect(other.locator('#main')).toBeVisible()

  // Offline applies to the whole context, so both windows lose the network and get it back
  // together.
  await context.setOffline(true)
  await capture(one, names)
  // Listening on the context catches the requests of both windows. Eight names must give eight
  // uploads: the titles on the server alone wouldn't show a second upload that the server had
  // merged.
  const uploads: string[] = []
  context.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/api/documents')) uploads.push(request.url())
  })
  await context.setOffline(false)
  await expect.poll(async () => [await waiting(one), await waiting(other)]).toEqual([0, 0])
  expect(uploads).toHaveLength(names.length)
  expect(titlesOf(await (await askServer(server)).documents(/fenster/))).toEqual(names)
})

test('the app starts without its server, with the lists it had', async ({ server, openBrowser }) => {
  const page = await openApp(await openBrowser(), server.url)
  // Asks from inside the page, so that the service worker can answer in place of the server. The
  // same function is used before and after the stop.
  const askForCases = () =>
    page.evaluate(async () => {
      const headers = { Authorization: `Bearer ${localStorage.getItem('zandro.token')}` }
      return (await fetch('/api/cases', { headers })).json()
    })
  // Loads the app and its cases once more while the server still runs, with the service worker
  // already active. What is fetched here is the yardstick for the answer without a server.
  await page.reload()
  const cases = await askForCases()
  await server.stop()

  await page.reload()
  await expect(page.locator('#main')).toBeVisible()
  await page.goto(`${server.url}/ablage`)
  await expect(page.locator('#main')).toBeVisible()
  // Two empty lists would be equal as well and prove nothing.
  expect(cases).not.toEqual([])
  expect(await askForCases()).toEqual(cases)
  expect(await capture(page, ['ohne-server'])).toEqual(['queued'])
})

test('what another app shares waits for the capture screen', async ({ server, openBrowser }) => {
  const page = await openApp(await openBrowser(), server.url)
  await page.reload()
  // Imitates a share from another app with a real multipart form. A submitted form is a
  // navigation, which `fetch` from the page would not be.
  await page.evaluate(() => {
    const form = document.createElement('form')
    form.innerHTML =
      '<input name="title" value="Baustelle"><input name="files" type="file" id="shared" multiple>'
    Object.assign(form, { method: 'post', action: '/erfassen', enctype: 'multipart/form-data' })
    document.body.append(form)
  })
  // The bytes of each photo are its own name, so the text read from the cache tells which file it
  // is and in which order it was stored.
  const photos = ['eins.jpg', 'zwei.jpg'].map((name) => ({
    name,
    mimeType: 'image/jpeg',
    buffer: Buffer.from(name),
  }))
  await page.setInputFiles('#shared', photos)
  await page.evaluate(() => document.querySelector<HTMLInputElement>('#shared')!.form!.submit())
  await page.waitForURL(/\/erfassen/)

  const shared = await page.evaluate(async () => {
    // Reads the entries in the order of the cache's keys: the two files first, then a JSON text
    // with the title and a count of 2.
    const cache = await caches.open('zandro-share-target')
    const texts = (await cache.keys()).map(async (key) => (await cache.match(key))!.text())
    return Promise.all(texts)
  })
  expect(shared.slice(0, 2)).toEqual(['eins.jpg', 'zwei.jpg'])
  expect(JSON.parse(shared[2]!)).toMatchObject({ title: 'Baustelle', count: 2 })
})
