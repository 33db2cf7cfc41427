/*
 * Posts files to the app the way a share from the phone arrives, and follows the question whether
 * to upload them. `share` submits a real form, so each call replaces the page; what was shared
 * before must outlast that, a reload, and a change of space.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

test.use({ serviceWorkers: 'allow' })

/** As the phone does for another app. */
async function share(page: Page, name: string) {
  await page.evaluate((fileName) => {
    const form = Object.assign(document.createElement('form'), {
      method: 'POST',
      enctype: 'multipart/form-data',
      action: '/erfassen',
    })
    const input = Object.assign(document.createElement('input'), { type: 'file', name: 'files' })
    const files = new DataTransfer()
    // Script can't build a file list directly; a `DataTransfer` yields one that the input accepts.
    // The file's content is its own name, so no two shares are alike.
    files.items.add(new File([fileName], fileName, { type: 'text/plain' }))
    input.files = files.files
    form.append(input)
    // A browser ignores the submission of a form that isn't part of the document.
    document.body.append(form)
    form.submit()
  }, name)
  await expect(page.getByText(name)).toBeVisible()
}

test('what was shared waits for its answer, also when more is shared or the page closes', async ({
  page,
  signIn,
}) => {
  const question = page.getByRole('heading', { name: /geteilt – hochladen\?$/ })
  await signIn('owner', '/erfassen')
  // The POST is meant for the service worker, so one must be active before anything is shared.
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await share(page, 'Quittung Leim.txt')
  await share(page, 'Quittung Lack.txt')
  await expect(question).toHaveText('2 Dateien geteilt – hochladen?')

  await page.reload()
  // The question comes back after a reload with the same count, so the files are kept outside the
  // page.
  await expect(question).toHaveText('2 Dateien geteilt – hochladen?')
  await page.getByRole('button', { name: 'Hochladen' }).click()
  await expect(page.getByRole('heading', { name: 'Gerade erfasst' })).toBeVisible()
  await expect(question).toBeHidden()
  // Opens the address of a finished share with nothing left to fetch: the uploaded files must not
  // be offered twice.
  await page.goto('/erfassen?shared=1')
  await expect(page.getByText('Es sind keine Dateien angekommen.')).toBeVisible()
  await page.waitForTimeout(1500) // what a closed page has left comes back within a second
  await expect(question).toBeHidden()
})

test('what was shared says where it goes, and goes along to another space', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The second space has to exist before the page loads, or there would be no other place to
  // offer.
  await (await apiAs('owner')).post('/api/spaces/personal', { data: {} })
  await signIn('owner', '/erfassen')
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await share(page, 'Befund Mutter.txt')
  await expect(page.getByText('Es kommt dann in „Tischlerei Kessler“.')).toBeVisible()

  await page.getByRole('button', { name: 'Lieber in „Privat“' }).click()
  await expect(page.getByText('Es kommt dann in „Privat“.')).toBeVisible()
  await expect(page.getByText('Befund Mutter.txt')).toBeVisible()
})
