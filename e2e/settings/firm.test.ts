/*
 * Tests the company data, what documents make of them, the trade packs and the import of
 * suppliers. The tests work through the page as the owner and replace single server answers by a
 * 500 where a failure has to be shown. Several reload or move on afterwards, to tell what was
 * stored from what merely stood on the screen. Where a request is held or awaited, the listener is
 * set up before the press that sets it off.
 */
import { expect, test } from '../testing/fixtures'

test('company data that can’t be right are refused at their field, and what is right stands in the letterhead', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/einstellungen/firma')
  const iban = page.getByLabel('IBAN')
  const letterhead = page.getByRole('region', { name: 'Vorschau der Fußzeile' })
  const save = page.getByRole('button', { name: 'Speichern' })

  // Just the last digit differs from the valid number further down, so country and length fit and
  // it is the check digits that give it away.
  await iban.fill('DE89 3704 0044 0532 0130 01')
  // Typing alone marks nothing; the save is what brings the error to the field and scrolls it into
  // view.
  await expect(iban).not.toHaveAttribute('aria-invalid')
  await save.click()
  await expect(iban).toHaveAccessibleDescription('Diese IBAN ist nicht gültig. Bitte prüfe die Eingabe.')
  await expect(iban).toBeInViewport()
  const refused = page.getByText('Bitte prüfe die markierten Felder.')
  await expect(refused).toBeVisible()

  // Small letters are accepted, and the correction takes the mark away without another save. The
  // preview already shows capitals and groups of four, though nothing has been stored yet.
  await iban.fill('de89 3704 0044 0532 0130 00')
  await expect(iban).not.toHaveAttribute('aria-invalid')
  await expect(refused).toBeHidden({ timeout: 1500 }) // by itself it goes much later
  await expect(letterhead).toContainText('IBAN DE89 3704 0044 0532 0130 00')
  await page.getByRole('link', { name: /^Branchen-Pakete/ }).click()
  await page
    .getByRole('dialog', { name: 'Nicht gespeichert' })
    .getByRole('button', { name: 'Hierbleiben' })
    .click()
  await expect(page).toHaveURL('/einstellungen/firma')
  await page.getByRole('combobox', { name: 'Bundesland' }).click()
  await page.getByRole('option', { name: 'Hessen' }).click()
  await save.click()
  await expect(
    page.getByText('Gespeichert. Fristen rechnen jetzt mit den Feiertagen in Hessen.'),
  ).toBeVisible()

  await page.reload()
  // The stored form has no spaces and only capitals, unlike what was typed. Save is disabled
  // because the freshly loaded form holds no change.
  await expect(iban).toHaveValue('DE89370400440532013000')
  await expect(save).toBeDisabled()
})

test('the next offer and invoice keep to the company data: who leads the firm, and that it charges no tax', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/einstellungen/firma')
  await page.getByLabel('Geschäftsführer/in').fill('Miriam Kessler')
  await page.getByRole('switch', { name: /^Kleinunternehmer/ }).click()
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Alles gespeichert.')).toBeVisible()

  const templates = page.getByRole('region', { name: 'Neues Dokument' })
  for (const kind of [/^Angebot/, /^Rechnung/]) {
    await page.goto('/dokumente')
    await templates.getByRole('button', { name: kind }).click()
    await page.getByLabel('Bezeichnung Position 1').fill('Zimmertür')
    await page.getByLabel('Einzelpreis Position 1').fill('100')
    // Filling leaves the focus in the price field, so Tab is needed to leave it as a person would.
    await page.keyboard.press('Tab')
    await expect(page.getByText('Gemäß § 19 UStG wird keine Umsatzsteuer berechnet.')).toBeVisible()
    await expect(page.getByLabel('Fußzeile')).toContainText('Geschäftsführer: Miriam Kessler')
  }

  // From here the settings can't be read, and goto loads the app anew. The invoice must say that
  // the tax question is open instead of silently assuming one of the two answers.
  await page.route('**/api/settings/company', (route) => route.fulfill({ status: 500 }))
  await page.goto('/dokumente')
  await templates.getByRole('button', { name: /^Rechnung/ }).click()
  await expect(page.getByText('Ob Ihr ohne Umsatzsteuer abrechnet, konnte ich')).toBeVisible()
})

test('on a phone a refused save can be pressed again, also after the phone has closed the page', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 390, height: 800 })
  await signIn('owner', '/einstellungen/firma')
  await page.getByLabel('Telefon').fill('07133 96841')
  await page.route('**/api/settings/company', (route) => route.fulfill({ status: 500 }))
  const save = page.getByRole('button', { name: 'Speichern' })
  await save.click()

  const message = (await page.getByRole('alert').filter({ hasText: 'schiefgelaufen' }).boundingBox())!
  // y grows downwards, so the lower edge of the message has to lie above the upper edge of the
  // button. A message at 600 with a height of 60 ends at 660 and clears a button at 700, but would
  // cover one at 650.
  expect(message.y + message.height).toBeLessThan((await save.boundingBox())!.y)

  await page.unroute('**/api/settings/company')
  // Once a listener is there, Playwright leaves the answer to it, so it has to accept for the
  // reload to go on. The phone number must then be back although the server never took it.
  page.on('dialog', (question) => question.accept())
  await page.reload()
  await expect(page.getByLabel('Telefon')).toHaveValue('07133 96841')
  await save.click()
  await expect(page.getByText('Alles gespeichert.')).toBeVisible()
})

test('a pack brings its views and folders, and a rule that the server keeps on stays on', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/ablage')
  await expect(page.getByText('Baustellen').first()).toBeVisible() // from now on the app keeps the folders
  // Moves on by links alone. A goto would load the app anew, and the last check, that the folders
  // it already keeps take in those of the pack, would prove nothing.
  await page.getByRole('button', { name: /^Miriam Kessler/ }).click()
  await page.getByRole('menuitem', { name: 'Einstellungen' }).click()
  await page.getByRole('link', { name: /^Branchen-Pakete/ }).click()
  const nav = page.getByRole('navigation', { name: 'Ansichten' })
  const pack = page
    .getByRole('listitem')
    .filter({ has: page.getByRole('heading', { name: 'Anwaltskanzlei' }) })
  await expect(pack).toBeVisible()
  await expect(nav.getByRole('link', { name: 'Fristenbuch' })).toBeHidden()

  await pack.getByRole('button', { name: 'Einrichten' }).click()
  await page.getByRole('button', { name: 'Ja, einrichten' }).click()
  await expect(page.getByText(/^Anwaltskanzlei: Neu: \d+ Ordner/)).toBeVisible()
  await expect(pack).toContainText('eingerichtet')
  await expect(nav.getByRole('link', { name: 'Fristenbuch' })).toBeVisible()

  await pack.getByRole('button', { name: 'Regeln des Pakets' }).click()
  const rules = pack.getByRole('region', { name: 'Fristen-Regeln von Anwaltskanzlei' }).getByRole('switch')
  // Set up before the switch is pressed, so a quick answer isn't missed. The failing route comes
  // after this first save is through, otherwise it could hit the wrong one.
  const saved = page.waitForResponse('**/api/packs/*/items')
  await rules.first().uncheck()
  await saved
  await expect(pack.getByRole('button', { name: 'Regeln des Pakets · 1 aus' })).toBeVisible()
  await expect(rules.last()).toBeEnabled()
  await page.route('**/api/packs/*/items', (route) => route.fulfill({ status: 500 }))
  // A plain click, because uncheck would itself fail when the switch ends up on again, and going
  // back to on is what is expected here.
  await rules.last().click()
  await expect(page.getByText('Auf dem Server ist etwas schiefgelaufen.')).toBeVisible()
  await expect(rules.last()).toBeChecked()

  await page.getByRole('link', { name: 'Ablage', exact: true }).click()
  await expect(page.getByText('Akten & Mandate').first()).toBeVisible()
})

test('a list of suppliers comes from a German spreadsheet, and never lands among the cost centres', async ({
  page,
  signIn,
}) => {
  // One byte for each umlaut, semicolons, quotes: as older spreadsheets save it.
  const table =
    'Konto;Firma;IBAN\r\n70100;"Möbel ""Süd"" GmbH; Köln";DE89 3704 0044 0532 0130 00\r\n70101;;\r\n'
  const file = { name: 'lieferanten.csv', mimeType: 'text/csv', buffer: Buffer.from(table, 'latin1') }
  await signIn('owner', '/stammdaten')
  const box = page.getByRole('region', { name: 'Import' })
  const takeOver = box.getByRole('button', { name: 'Übernehmen' })
  const choose = () => box.locator('input[type=file]').setInputFiles(file)

  await choose()
  await expect(box).toContainText('Vorschau: 1 neu · 1 ungültig')
  await expect(box).toContainText('Zeile 2: Möbel "Süd" GmbH; Köln · 70100')
  await takeOver.click()
  await expect(page.getByText('Übernommen: 1 neu, 0 geändert, 1 übersprungen.')).toBeVisible()
  const search = page.getByPlaceholder('Name, IBAN, Kreditor …')
  await search.fill('DE893704')
  await expect(page.getByText('IBAN DE89 3704 0044 0532 0130 00 · vorgeschlagen')).toBeVisible()

  // The same file again finds its supplier unchanged, so one unchanged and one invalid line leave
  // nothing to take over.
  await choose()
  await expect(box).toContainText('Vorschau: 1 unverändert · 1 ungültig')
  await expect(takeOver).toBeDisabled()
  await box.getByRole('button', { name: 'Verwerfen' }).click()
  await search.clear()

  let release = () => {}
  // The promise runs its function at once, so release is already the real one when the route is
  // set up. It holds the preview back until the page has been switched to cost centres.
  const isReleased = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/import/preview', async (route) => {
    await isReleased
    await route.continue()
  })
  await choose()
  await page.getByRole('radio', { name: 'Kostenstellen' }).click()
  const answered = page.waitForResponse('**/import/preview')
  release()
  // Waits until the late answer has arrived in full; checked earlier, the missing preview would
  // prove nothing.
  await (await answered).finished()
  await expect(page.getByText('Werkstatt')).toBeVisible()
  await expect(box).not.toContainText('Vorschau')
  await expect(box.getByRole('button', { name: 'CSV-Datei wählen' })).toBeVisible()
})
