/*
 * Checks that the web app names an unreachable server and recovers without a reload, once by
 * blocking requests in the browser and once by stopping a real server.
 */
import { startServer } from '@vandrel/local-server'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'

test('a start page without its scripts says so, and starts as soon as the server answers', async ({
  page,
}) => {
  let isGone = true
  // The address /login doesn't match, so the page itself arrives while its assets fail. The flag
  // is read at each request, so flipping it is enough.
  await page.route(/\/(assets\/.*)?$/, (route) => (isGone ? route.abort() : route.continue()))
  await page.goto('/login')
  await expect(page.getByRole('status')).toContainText('Der Server ist gerade nicht erreichbar.')
  isGone = false
  await expect(page.getByLabel('Benutzername')).toBeVisible({ timeout: 10_000 })
})

test('the sign-in screen says that the server is gone, and goes on by itself', async ({ page }) => {
  const data = await mkdtemp(join(tmpdir(), 'vandrel-'))
  const options = { data, client: 'packages/web/dist', port: 0 }
  let server = await startServer(options)
  // Port 0 let the system choose; the restart needs the same port, as page and worker belong to
  // one origin.
  const port = Number(new URL(server.url).port)
  try {
    await page.goto(`${server.url}/login`)
    await expect(page.getByRole('button', { name: 'Anmelden', exact: true })).toBeVisible()
    // Without a ready worker, the reload below would find nothing to load.
    await page.evaluate(() => navigator.serviceWorker.ready)
    await server.stop()

    await page.reload() // from the worker
    await expect(page.getByText('Der Server antwortet gerade nicht. Ich versuche es weiter.')).toBeVisible()

    server = await startServer({ ...options, port })
    await expect(page.getByText('Der Server antwortet gerade nicht.')).toBeHidden({ timeout: 10_000 })
  } finally {
    await server.stop()
    await rm(data, { recursive: true, force: true })
  }
})
