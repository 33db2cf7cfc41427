/*
 * Takes the server or its scripts away and checks that the page says so and goes on by itself once
 * they are back. The first test only blocks requests; the other two stop the real server and start
 * another on the same data and port.
 */
import { startServer } from '@vandrel/local-server'
import { expect, test } from '../testing/fixtures'
import { runFolders } from '../testing/runFolders'

// The last two tests reload from the service worker's cache, so workers have to be allowed.
test.use({ serviceWorkers: 'allow' })

test('a start page without its scripts says so, and starts as soon as the server answers', async ({
  page,
}) => {
  let isGone = true
  // Matches addresses that end in a slash or lie under assets. The sign-in page itself still
  // comes, but not its scripts.
  await page.route(/\/(assets\/.*)?$/, (route) => (isGone ? route.abort() : route.continue()))
  await page.goto('/login')
  await expect(page.getByRole('status')).toContainText('Der Server ist gerade nicht erreichbar.')
  isGone = false
  await expect(page.getByLabel('Benutzername')).toBeVisible()
})

test('an app that is only partly kept on the device waits for its server', async ({
  page,
  context,
  server,
  data,
}) => {
  await page.goto('/login')
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready
    for (const name of await caches.keys()) {
      const cache = await caches.open(name)
      // Leaves the page in the cache but takes its scripts out. The browser's own cache is emptied
      // below as well, or they would come from there.
      for (const file of await cache.keys()) if (file.url.endsWith('.js')) await cache.delete(file)
    }
  })
  await (await context.newCDPSession(page)).send('Network.clearBrowserCache')
  await server.stop()

  await page.reload()
  await expect(page.getByRole('status')).toContainText('Der Server ist gerade nicht erreichbar.')

  // The open page keeps asking its old address, so the port must be the same.
  const again = await startServer({ data, client: runFolders.client, port: Number(new URL(server.url).port) })
  try {
    await expect(page.getByLabel('Benutzername')).toBeVisible()
  } finally {
    await again.stop()
  }
})

test('the sign-in screen says that the server is gone, and goes on by itself', async ({
  page,
  server,
  data,
}) => {
  await page.goto('/login')
  await expect(page.getByRole('button', { name: 'Anmelden', exact: true })).toBeVisible()
  await page.evaluate(() => navigator.serviceWorker.ready)
  await server.stop()

  await page.reload() // from the worker
  await expect(page.getByText('Der Server antwortet gerade nicht. Ich versuche es weiter.')).toBeVisible()

  const again = await startServer({ data, client: runFolders.client, port: Number(new URL(server.url).port) })
  try {
    await expect(page.getByText('Der Server antwortet gerade nicht.')).toBeHidden()
  } finally {
    await again.stop()
  }
})
