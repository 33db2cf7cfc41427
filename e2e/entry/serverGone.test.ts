import { startServer } from '@vandrel/local-server'
import { expect, test } from '../testing/fixtures'
import { runFolders } from '../testing/runFolders'

test.use({ serviceWorkers: 'allow' })

test('a start page without its scripts says so, and starts as soon as the server answers', async ({
  page,
}) => {
  let isGone = true
  await page.route(/\/(assets\/.*)?$/, (route) => (isGone ? route.abort() : route.continue()))
  await page.goto('/login')
  await expect(page.getByRole('status')).toContainText('Der Server ist gerade nicht erreichbar.')
  isGone = false
  await expect(page.getByLabel('Benutzername')).toBeVisible()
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
