/*
 * Drives a browser through the points where papers enter or leave the archive: the public
 * e-invoice check, a share link with a password, a mailbox link for uploads, and the yearly
 * export. The tests find their way by German labels and roles, and use a signed-in API client
 * where the page under test has no part in the preparation. Steps within a test build on one
 * another, because later expectations count the files, alerts and openings that earlier steps left
 * behind.
 */
import { sampleInvoice } from '@vandrel/local-server/testing/sampleInvoice'
import type { FileChooser, Locator, Page } from '@playwright/test'
import { rm, writeFile } from 'node:fs/promises'
import { expect, test } from '../testing/fixtures'

/**
 * The wait for the chooser starts before the click and is awaited after it, since a listener added
 * later could miss the event. Files can be given as payloads in memory or as a path on disk.
 */
async function choose(page: Page, button: Locator, files: Parameters<FileChooser['setFiles']>[0]) {
  const chooser = page.waitForEvent('filechooser')
  await button.click()
  await (await chooser).setFiles(files)
}

test('a visitor without an account has an e-invoice checked', async ({ page }) => {
  await page.goto('/e-rechnung-pruefen')
  const check = (name: string, text: string) =>
    choose(page, page.getByRole('button', { name: /Datei wählen/ }), [
      { name, mimeType: 'text/xml', buffer: Buffer.from(text) },
    ])

  await check('liste.xml', '<liste/>')
  await expect(page.getByRole('alert').filter({ hasText: 'keine E-Rechnung' })).toBeVisible()

  // Changes the gross total from 119.00 to 191.00 and leaves the other amounts alone, so the sum
  // no longer adds up. The message has to name the stated 191,00 before the computed 119,00.
  await check(
    'falsch.xml',
    sampleInvoice.replace('>119.00</TaxInclusiveAmount', '>191.00</TaxInclusiveAmount'),
  )
  await expect(page.getByRole('list', { name: 'Fehler' })).toContainText(/BR-CO-15.*191,00.*119,00/)
  await expect(page.getByText('keine E-Rechnung')).toBeHidden()

  await check('richtig.xml', sampleInvoice)
  await expect(page.getByText(/^Kein Fehler/)).toBeVisible()
  await page.getByRole('button', { name: /Was wird geprüft\?/ }).click()
  await expect(page.getByText('(nur XRechnung)').first()).toBeVisible()
})

test('a document is shared with a password, opened signed out, and revoked', async ({
  page,
  browser,
  signIn,
  apiAs,
}) => {
  const [paper] = (await (await (await apiAs('owner')).get('/api/documents')).json()).items
  await signIn('owner', `/dokument/${paper.id}`)
  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /Link nach außen/ }).click()

  const sheet = page.getByRole('dialog', { name: 'Link nach außen' })
  await sheet.getByLabel('Für wen?').fill('Elektro Sommer')
  await sheet.getByRole('button', { name: 'Ansehen + herunterladen' }).click()
  await sheet.getByRole('switch', { name: 'Mit Passwort' }).click()
  await sheet.getByLabel('Passwort', { exact: true }).fill('Eiche-massiv')
  await sheet.getByRole('button', { name: 'Link erstellen' }).click()
  const address = await sheet.getByLabel('Adresse des Links').inputValue()

  // A page made by the browser itself gets a context of its own, so the visitor carries none of
  // the owner's cookies.
  const visitor = await browser.newPage()
  // Cuts off the first request for the link's data, and only that one, so the retry gets through.
  // The pattern ends after one path segment and leaves deeper addresses alone.
  await visitor.route(/\/api\/s\/[^/]+$/, (route) => route.abort(), { times: 1 })
  await visitor.goto(address)
  await expect(visitor.getByText('nicht (mehr) gültig')).toBeHidden() // a bad line says nothing about the link
  await visitor.getByRole('button', { name: 'Nochmal versuchen' }).click()
  const password = visitor.getByLabel('Passwort', { exact: true })
  await password.fill('Buche')
  await password.press('Enter')
  await expect(visitor.getByText('Das Passwort stimmt nicht.')).toBeVisible()
  await expect(visitor.getByText(paper.title)).toBeHidden()
  await password.fill('Eiche-massiv')
  await password.press('Enter')
  await expect(visitor.getByRole('heading', { name: paper.title })).toBeVisible()
  await expect(visitor.getByText('Mit Deinem Namen und dem Datum gekennzeichnet.')).toBeVisible()

  const download = visitor.waitForEvent('download', (file) => file.url().includes('download=1'))
  await visitor.getByRole('link', { name: 'Herunterladen' }).click()
  // A PDF begins with its signature, so the first chunk is enough to tell it from an error page.
  const [start] = await (await (await download).createReadStream()).toArray()
  expect(String(start)).toMatch(/^%PDF/)

  const entry = sheet.getByRole('listitem').filter({ hasText: 'Elektro Sommer' })
  await entry.getByRole('button', { name: 'Widerrufen' }).click()
  await entry.getByRole('button', { name: 'Wirklich widerrufen' }).click()
  // One opening is counted, although the visitor also had a broken request, a wrong password and a
  // download.
  await expect(entry).toContainText('widerrufen · mit Passwort · 1× geöffnet')
  await expect(sheet.getByLabel('Adresse des Links')).toBeHidden()
  // The browser saves a refusal as if it were the file, so the page has to tell.
  await visitor.getByRole('link', { name: 'Herunterladen' }).click()
  await expect(visitor.getByRole('heading', { name: 'Dieser Link ist nicht (mehr) gültig' })).toBeVisible()
  await visitor.close()
})

test('files sent through a mailbox link arrive, and what is open stays named until it has, too', async ({
  page,
  apiAs,
}, testInfo) => {
  const api = await apiAs('owner')
  const folders: { id: string; name: string }[] = await (await api.get('/api/folders')).json()
  const resource = { resourceType: 'folder', resourceId: folders.find(({ name }) => name === 'Angebote')!.id }
  const terms = {
    mode: 'upload',
    expiresInDays: 7,
    recipientLabel: 'Hofer',
    password: null,
    watermark: false,
  }
  const { path } = await (await api.post('/api/share-links', { data: { ...resource, ...terms } })).json()

  await page.goto(path)
  // dispatchEvent returns false when a listener has cancelled the event, so the negation is true
  // when the page would ask before leaving.
  const wouldAsk = () => page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })))
  let isAskedOnTheWay = false
  // Samples the question while an upload is held back here. Once it was true it stays true,
  // whatever later uploads find.
  await page.route('**/upload', async (route) => {
    isAskedOnTheWay ||= await wouldAsk()
    await route.continue()
  })
  const note = (name: string, text: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })
  await choose(page, page.getByRole('button', { name: 'Dateien auswählen' }), [
    note('Maße.txt', '240 × 60'),
    note('Leer.txt', ''),
    note('Farbe.txt', 'Salbei'),
  ])
  const left = page.getByRole('alert')
  await expect(left).toHaveText('Die Datei ist leer. Noch offen: Leer.txt')
  const arrived = (...names: string[]) =>
    expect(page.getByRole('listitem')).toHaveText(names.map((name) => `${name}.txt ist angekommen.`))
  await arrived('Farbe', 'Maße')
  // The page asks during the upload but not afterwards, even though the empty file is still named
  // as open.
  expect([isAskedOnTheWay, await wouldAsk()]).toEqual([true, false])

  const chooseButton = page.getByRole('button', { name: 'Dateien auswählen' })
  const addPhoto = (text: string) => choose(page, chooseButton, [note('image.txt', text)])
  // Offline, the first photo has to wait. The second has the same name but another content, and
  // both must arrive as entries of their own.
  await page.context().setOffline(true)
  await addPhoto('Vollmacht')
  await expect(left).toContainText('Noch offen: Leer.txt, image.txt')
  await page.context().setOffline(false)
  await addPhoto('Kaufvertrag')
  await arrived('image', 'image', 'Farbe', 'Maße')
  await expect(left).toHaveText('Die Datei ist leer. Noch offen: Leer.txt')

  // This file lies on disk because it has to vanish between being chosen and being sent. Being
  // offline keeps it from leaving before it is deleted.
  const deleted = testInfo.outputPath('Plan.txt')
  await writeFile(deleted, 'Grundriss')
  await page.context().setOffline(true)
  await choose(page, chooseButton, deleted)
  await expect(left).toContainText('Noch offen: Leer.txt, Plan.txt')
  await rm(deleted)
  await page.context().setOffline(false)
  // A filled file named Leer.txt takes the empty one off the open list, which leaves Plan.txt with
  // its own reason.
  await choose(page, chooseButton, [note('Leer.txt', 'Grundbuch')])
  await arrived('Leer', 'image', 'image', 'Farbe', 'Maße')
  await expect(left).toHaveText(
    'Die Datei lässt sich nicht mehr lesen. Lade sie auf dieses Gerät und wähle sie noch einmal aus. Noch offen: Plan.txt',
  )
  await choose(page, chooseButton, { ...note('Kasse.zip', 'PK'), mimeType: 'application/zip' })
  // An array demands exactly these alerts in this order, so files that failed for different
  // reasons may not share one.
  await expect(left).toHaveText([
    'Die Datei lässt sich nicht mehr lesen. Lade sie auf dieses Gerät und wähle sie noch einmal aus. Noch offen: Plan.txt',
    'Hier gehen nur PDF, Bilder oder Text. Noch offen: Kasse.zip',
  ])
  // Leer.txt was the last to arrive, so the photo sent before it stands at index 1, titled without
  // its extension.
  const { items } = await (await api.get('/api/documents')).json()
  expect(items[1].title).toBe('image')
})

test('an administrator defines a kind of document and takes a year out for the auditor', async ({
  page,
  signIn,
}) => {
  await signIn('admin', '/einstellungen/dokumentarten')
  await page.getByLabel('Name', { exact: true }).fill('Pachtvertrag')
  await page.getByLabel('Felder (optional, mit Komma)').fill('Pächter, Beginn (Datum)')
  await page.getByRole('button', { name: 'Anlegen' }).click()
  const kind = page.getByRole('listitem').filter({ hasText: 'Felder: Pächter, Beginn' })
  await kind.getByRole('textbox').fill('Pacht; Pachtzins')
  await kind.getByRole('button', { name: 'Speichern' }).click()
  // Keywords typed with a semicolon come back from saving separated by commas.
  await expect(kind.getByRole('textbox')).toHaveValue('Pacht, Pachtzins')
  await kind.getByRole('button', { name: 'Pachtvertrag entfernen' }).click()
  await kind.getByRole('button', { name: 'Ja, entfernen' }).click()
  await expect(kind).toBeHidden()

  await page.getByRole('link', { name: /Archiv & Prüfung/ }).click()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Prüfer-Export' }).click()
  // The export covers the year before the current one, so the expected name is worked out when the
  // test runs.
  expect((await download).suggestedFilename()).toBe(`GoBD-Export_${new Date().getFullYear() - 1}.zip`)
})
