import { startServer } from '@vandrel/local-server'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { runFolders } from '../testing/runFolders'
import { cp, readFile, writeFile } from 'node:fs/promises'

const shells = (page: Page) =>
  page.evaluate(async () => (await caches.keys()).filter((name) => name.startsWith('zandro-shell-')))

test.use({ serviceWorkers: 'allow' })

test('a new version waits for the user, then takes over and clears the old one away', async ({
  page,
}, testInfo) => {
  const client = testInfo.outputPath('client')
  await cp(runFolders.client, client, { recursive: true })
  const server = await startServer({ data: testInfo.outputPath('data'), client })
  try {
    await page.goto(`${server.url}/login`)
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    const [first] = await shells(page)

    const worker = await readFile(`${client}/sw.js`, 'utf8')
    await writeFile(`${client}/sw.js`, worker.replace(/"version":"\w+"/, '"version":"0000new1"'))
    await page.evaluate(async () => (await navigator.serviceWorker.ready).update())
    await expect(page.getByText('Neue Version verfügbar')).toBeVisible({ timeout: 15_000 })
    expect(await shells(page)).toEqual([first, 'zandro-shell-0000new1'])

    const reloaded = page.waitForEvent('load')
    await page.getByRole('button', { name: 'Neu laden' }).click()
    await reloaded
    await expect.poll(() => shells(page)).toEqual(['zandro-shell-0000new1'])
    await expect(page.getByText('Neue Version verfügbar')).toBeHidden()
  } finally {
    await server.stop()
  }
})

test('the design page stays in reach once the service worker runs', async ({ page }) => {
  await page.goto('/login')
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await page.goto('/__design?family=Buttons')
  await expect(page.getByRole('link', { name: 'Gesperrter Link' })).toBeVisible()
})
