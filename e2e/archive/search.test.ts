/*
 * Checks the search screen in three forms: the sentence field with its recognised filters, the
 * mask with separate fields, and the phone layout with and without a network. The tests share the
 * locators of searchOn and otherwise stand alone, each signing in for itself. A recurring pattern
 * is to note where a hit lies, open its paper, go back and compare, so the position has to be
 * taken before leaving the list.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const searchOn = (page: Page) => ({
  field: page.getByRole('combobox', { name: 'Suche' }),
  chips: page.getByRole('list', { name: 'Erkannte Filter' }).getByRole('listitem'),
  hits: page.getByRole('listbox', { name: 'Treffer' }).getByRole('option'),
})

// Holds for the whole file, whatever the shared configuration says about service workers. The
// phone test below goes offline and still expects results.
test.use({ serviceWorkers: 'allow' })

test('a sentence finds a paper; its chips can be removed; back leads to the same hit', async ({
  page,
  signIn,
}) => {
  const { field, chips, hits } = searchOn(page)
  await signIn('owner', '/suche')
  await expect(field).toBeFocused()

  await field.fill('Rechnungen von Brandner über 1.000 €')
  // An array here demands exactly these chips in this order, so an extra or missing filter fails
  // too.
  await expect(chips).toHaveText(['Rechnungen', /^von Brandner/, 'über 1.000 €'])
  await expect(hits.filter({ hasText: '40-1187' })).toBeVisible()
  // Taken once the expected hit is on screen. It is the baseline for the check that removing
  // filters brings more hits.
  const fewer = await hits.count()

  await page.getByRole('button', { name: 'Filter über 1.000 € entfernen' }).click()
  await page.getByRole('button', { name: /^Filter von Brandner/ }).click()
  // Removing a chip also takes its words out of the sentence: without the amount and the supplier,
  // only "Rechnungen" is left.
  await expect(field).toHaveValue('Rechnungen')
  await expect(chips).toHaveText(['Rechnungen'])
  await expect.poll(() => hits.count()).toBeGreaterThan(fewer)

  // The first hit counts as selected before any key is pressed, so 14 presses lead from index 0 to
  // index 14, which is the fifteenth hit.
  for (let step = 0; step < 14; step++) await field.press('ArrowDown')
  const chosen = hits.nth(14)
  await expect(chosen).toHaveAttribute('aria-selected', 'true')
  await expect(chosen).toBeInViewport()
  const place = await chosen.boundingBox()
  const row = await chosen.innerText()
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/\/dokument\//)
  // The first line of the row's text is the title, and the opened paper must carry it as its
  // heading.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(row.split('\n')[0]!)

  await page.goBack()
  await expect(field).toHaveValue('Rechnungen')
  await expect(chosen).toHaveAttribute('aria-selected', 'true')
  // Compares position and size exactly, so both the selection and the scroll offset have to be
  // restored. Polling gives the list time to settle.
  await expect.poll(() => chosen.boundingBox()).toEqual(place)

  await page.keyboard.press('Escape')
  await expect(page.getByText('Finde jedes Dokument in Sekunden')).toBeVisible()
  await expect(page).toHaveURL(/\/suche$/)
})

test('the mask finds by fields and becomes a smart folder', async ({ page, signIn }) => {
  await signIn('owner', '/suche')
  await page.getByRole('button', { name: 'Suchmaske' }).click()
  const mask = page.getByRole('dialog', { name: 'Suchmaske' })

  await mask.getByLabel('Lieferant', { exact: true }).fill('Brandner')
  // Not a number on purpose. The mask must name the field at fault instead of searching without
  // it.
  await mask.getByLabel('Brutto ab').fill('viel')
  await page.keyboard.press('Enter')
  await expect(mask.getByRole('alert')).toHaveText('Bitte prüfen: Brutto.')

  await mask.getByLabel('Brutto ab').fill('1.600')
  await mask.getByRole('button', { name: 'Treffer zeigen' }).click()
  const hit = mask.getByRole('button', { name: /40-1187/ })
  await hit.click()
  await expect(page.getByRole('heading', { level: 1, name: '40-1187' })).toBeVisible()
  await page.goBack()
  await expect(hit).toBeInViewport() // the next hit may be the right one
  await mask.getByRole('button', { name: 'Als intelligenten Ordner speichern' }).click()
  // No name was typed: the folder's name is put together from the fields that were filled in.
  await expect(
    page.getByText('„Rechnungen · Lieferant Brandner · Brutto ab 1.600“ ist gespeichert.'),
  ).toBeVisible()
  await expect(page).toHaveURL(/\/ablage\?folder=/)
})

test('a hit opens its paper; a guest finds only what is shared, and saves no search', async ({
  page,
  signIn,
}) => {
  const { field, hits } = searchOn(page)
  await signIn('guest', '/suche?q=Lohnabrechnungen')
  await expect(page.getByText('Dazu habe ich nichts gefunden')).toBeVisible()

  await page.getByRole('button', { name: 'Suchmaske' }).click()
  const mask = page.getByRole('dialog', { name: 'Suchmaske' })
  await mask.getByRole('button', { name: 'Treffer zeigen' }).click()
  // Waits for the result first, because the check after it passes at once for anything not yet
  // rendered. Only with the result in place does a missing name field mean that a guest cannot
  // save.
  await expect(mask.getByRole('heading', { name: /\d Treffer/ })).toBeVisible()
  await expect(mask.getByLabel('Name des Ordners')).toBeHidden()
  await page.keyboard.press('Escape')

  await field.fill('Rechnungsnummer 40-1187 Eiche')
  // The document screen takes the page out of the address as soon as it has read it.
  const openedAtPage = page.waitForURL(/\/dokument\/.*\?page=1$/, { waitUntil: 'commit' })
  // The wait above is already running at this point. Started after the click, it could miss the
  // short moment in which the address holds the page.
  await hits.first().click()
  await openedAtPage
  await expect(page.getByRole('heading', { level: 1, name: '40-1187' })).toBeVisible()
})

test.describe('on a phone', () => {
  // Touch has to be switched on, since tap fails in a context without it.
  test.use({ viewport: { width: 390, height: 800 }, hasTouch: true })

  test('back keeps the place, and without network what was seen is found', async ({
    page,
    context,
    signIn,
  }) => {
    const { field, hits } = searchOn(page)
    await signIn('owner', '/suche?q=Rechnungen')
    const chosen = hits.nth(14)
    await chosen.scrollIntoViewIfNeeded()
    const place = await chosen.boundingBox()
    await chosen.tap()
    await expect(page).toHaveURL(/\/dokument\//)
    await page.goBack()
    await expect.poll(() => chosen.boundingBox()).toEqual(place)
    // On a wide screen the field takes the focus when the page opens. Here it must stay without it
    // after going back.
    await expect(field).not.toBeFocused()

    // Answers one search with a web page and a success status, as a guest network's login page
    // would. The screen must report the server as unreachable and not trip over the body. After
    // that one time, requests go through again.
    await page.route('**/api/search?*', (route) => route.fulfill({ body: '<html>Gäste-WLAN</html>' }), {
      times: 1,
    })
    await field.fill('Eiche')
    await expect(page.getByRole('alert').filter({ hasText: 'nicht erreichbar' })).toBeVisible()

    await context.setOffline(true)
    await field.fill('Brandner')
    // A list of its own, apart from the usual hits, and its entries must be real links to the
    // papers.
    const seen = page.getByRole('list', { name: 'Treffer auf dem Gerät' })
    await expect(seen.getByRole('link', { name: /40-1187/ })).toHaveAttribute('href', /\/dokument\//)

    await context.setOffline(false)
    // Nothing is typed after the network returns. The text still in the field has to be searched
    // again by itself.
    await expect(hits.filter({ hasText: '40-1187' })).toBeVisible()
  })
})
