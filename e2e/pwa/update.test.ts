/*
 * Plays the release of a new version against two open tabs. The test serves its own copy of the
 * client, alters the worker's version there, and watches the offer to reload, the caches and the
 * typed text in both tabs. The order matters: both fields are filled before the update is found,
 * and the first tab reloads while the second still holds its text.
 */
import { startServer } from '@vandrel/local-server'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { runFolders } from '../testing/runFolders'
import { cp, readFile, writeFile } from 'node:fs/promises'

/**
 * Caches belong to the origin, not to a tab, so asking either tab gives the same list.
 */
const shells = (page: Page) =>
  page.evaluate(async () => (await caches.keys()).filter((name) => name.startsWith('zandro-shell-')))

test.use({ serviceWorkers: 'allow' })

test('a new version waits until the user agrees, and costs no word in any tab', async ({
  page,
  context,
}, testInfo) => {
  test.slow() // it installs the app twice
  const client = testInfo.outputPath('client')
  // `sw.js` gets rewritten below, and other tests run at the same time from the common folder.
  await cp(runFolders.client, client, { recursive: true })
  const server = await startServer({ data: testInfo.outputPath('data'), client })
  try {
    await page.goto(`${server.url}/login`)
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    const [first] = await shells(page)
    const otherTab = await context.newPage()
    await otherTab.goto(`${server.url}/login`)
    const unsent = [page, otherTab].map((tab) => tab.getByLabel('Benutzername'))
    for (const field of unsent) await field.fill('miriam')

    const worker = await readFile(`${client}/sw.js`, 'utf8')
    // A browser takes a worker script for a new one as soon as its bytes differ, so another
    // version text is enough.
    await writeFile(`${client}/sw.js`, worker.replace(/"version":"\w+"/, '"version":"0000new1"'))
    // Asks for the check at once instead of waiting until the browser makes one by itself.
    await page.evaluate(async () => (await navigator.serviceWorker.ready).update())
    for (const tab of [page, otherTab])
      await expect(tab.getByText('Neue Version verfügbar')).toBeVisible({ timeout: 90_000 })
    for (const field of unsent) await expect(field).toHaveValue('miriam')
    // The former shell has to stay beside the new one as long as tabs still run on it.
    expect(await shells(page)).toEqual([first, 'zandro-shell-0000new1'])

    const press = (name: string) => page.getByRole('button', { name }).click()
    await press('Neu laden')
    await press('Hierbleiben')
    await expect(unsent[0]!).toHaveValue('miriam')
    await expect(page.getByRole('button', { name: 'Neu laden' })).toHaveCount(1) // the former offer fades out
    await press('Neu laden')
    // Listens before the press, since the load could be over before a later listener is in place.
    const reloaded = page.waitForEvent('load')
    await press('Trotzdem verlassen')
    await reloaded
    // Polled, because the former cache may go only some time after the reload.
    await expect.poll(() => shells(page)).toEqual(['zandro-shell-0000new1'])
    await expect(unsent[0]!).toHaveValue('')
    await expect(page.getByText('Neue Version verfügbar')).toBeHidden()

    await expect(unsent[1]!).toHaveValue('miriam')
    // With the field empty there is nothing to lose, so this reload goes through without the
    // question.
    await unsent[1]!.fill('')
    await otherTab.getByRole('button', { name: 'Neu laden' }).click()
    await expect(otherTab.getByText('Neue Version verfügbar')).toBeHidden()
  } finally {
    // Also runs when an expectation fails; the server would otherwise keep running after the test.
    await server.stop()
  }
})

test('the design page stays in reach once the service worker runs', async ({ page }) => {
  await page.goto('/login')
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await page.goto('/__design?family=Buttons')
  await expect(page.getByRole('link', { name: 'Gesperrter Link' })).toBeVisible()
})
