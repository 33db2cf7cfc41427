/*
 * Drives the document start page in a browser, first as a member who starts, leaves and searches
 * documents, then as a guest. Both tests read the region "Zuletzt bearbeitet" to learn what the
 * server holds. The guest's letter is prepared over the API before signing in, so the page finds
 * it on its first successful load.
 */
import { expect, test } from '../testing/fixtures'
import { addLetter, fileForGuest } from './openLetter'

test('starts documents from a template and from a sentence, and finds them again', async ({
  page,
  signIn,
}) => {
  // Collects the address of each request, not just scripts. The listener must be in place before
  // signing in, or the first loads would be missed.
  const scripts: string[] = []
  page.on('request', (request) => scripts.push(request.url()))
  await signIn('member', '/dokumente')
  const recent = page.getByRole('region', { name: 'Zuletzt bearbeitet' })
  await expect(recent.getByRole('link').first()).toBeVisible()
  expect(scripts.filter((address) => address.includes('tiptap'))).toEqual([])

  // A double click must start one document, not two; the count of 1 after going back proves it.
  await page
    .getByRole('region', { name: 'Neues Dokument' })
    .getByRole('button', { name: /^Protokoll/ })
    .dblclick()
  await expect(page).toHaveURL(/\/dokumente\/[\w-]+$/)
  await page.goBack()
  await expect(recent.getByRole('link', { name: /Protokoll vom .*Teilnehmer Ergebnisse/ })).toHaveCount(1)

  const request = page.getByRole('textbox', { name: 'Auftrag an die Schreibhilfe' })
  await request.fill('kostenvoranschlag für den Zaun')
  await page.getByRole('link', { name: 'Kalender' }).click()
  await expect(page).toHaveURL(/\/kalender/)
  await page.goBack()
  // The unsent request survives a visit to another page, but is empty once it has been sent.
  await expect(request).toHaveValue('kostenvoranschlag für den Zaun')
  await request.press('Enter')
  await expect(page).toHaveURL(/\/dokumente\/[\w-]+/)
  await page.goBack()
  await expect(request).toHaveValue('')

  await recent.getByRole('searchbox', { name: 'Dokumente durchsuchen' }).fill('ZAUN')
  // The array form also demands exactly one hit.
  await expect(recent.getByRole('link')).toHaveText([/^Kostenvoranschlag für den Zaun.*Leer.*Angebot/])
  await recent.getByRole('button', { name: 'Briefe' }).click()
  await expect(recent.getByText('Nichts gefunden')).toBeVisible()
})

test('shows a guest only what was filed for them, once it can be loaded', async ({ page, signIn, apiAs }) => {
  const api = await apiAs()
  await fileForGuest(api, await addLetter(api, 'Theke aus Eiche'))
  // This pattern matches the list's address but not that of a single document.
  await page.route('**/api/editor-docs', (route) => route.abort())
  await signIn('guest', '/dokumente')
  const retry = page.getByRole('button', { name: 'Noch einmal versuchen' })
  await expect(retry).toBeVisible()
  await page.unroute('**/api/editor-docs')
  await retry.click()

  await expect(page.getByRole('region', { name: 'Zuletzt bearbeitet' }).getByRole('link')).toHaveText([
    /Brief an Hofer/,
  ])
  // A count of 0 would pass on a page still loading, so these checks follow the list.
  await expect(page.getByRole('form', { name: 'Mit der Schreibhilfe anfangen' })).toHaveCount(0)
  await expect(page.getByRole('region', { name: 'Neues Dokument' })).toHaveCount(0)
})
