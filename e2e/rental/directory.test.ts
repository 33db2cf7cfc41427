/*
 * Walks through the screen for tenants and units: splitting a cost over a house, editing a unit,
 * orders to craftsmen, and a serial letter handed to the chat. Several tests let the page fall
 * behind on purpose, by writing through `apiAs` after it has loaded or by losing an answer, and
 * then check that the next press works with what the server holds. Amounts are compared as the
 * German text on the screen.
 */
import type { CraftsmanOrder, HvUnit } from '@vandrel/shared/wire/rental'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)
/**
 * The name's bytes are put behind the picture, so files made from one picture still differ in
 * content.
 */
const photoNamed = (name: string) => ({
  name,
  mimeType: 'image/png',
  buffer: Buffer.concat([PHOTO, Buffer.from(name)]),
})

test('lists the units of a house, and spreads a cost over them to the cent', async ({ page, signIn }) => {
  await signIn('director', '/mieter')
  const sheet = page.getByRole('dialog')
  // Expects the sheet to be open already, for a new unit or an existing one. Waiting until it
  // closes shows that the unit was accepted, and keeps the next click from landing on the sheet.
  const addUnit = async (flat: string, area: string) => {
    await sheet.getByLabel('Einheit', { exact: true }).fill(flat)
    await sheet.getByLabel('Fläche (m²)').fill(area)
    await sheet.getByRole('button', { name: 'Speichern' }).click()
    await expect(sheet).toBeHidden()
  }
  await page.getByRole('button', { name: 'Einheit', exact: true }).first().click()
  await sheet.getByLabel('Objekt').fill('Ahornweg 2')
  await sheet.getByLabel('Mieter/in').fill('Rosa Blum')
  await addUnit('Laden', '100')
  const house = page.getByRole('region', { name: 'Ahornweg 2' })
  // Opened from within the house, the sheet needs no address. No tenant is entered either, which
  // is why this unit appears as `Leerstand` in the result.
  await house.getByRole('button', { name: 'Einheit', exact: true }).click()
  await addUnit('Lager', '50,5')
  await expect(house.getByRole('listitem').filter({ hasText: 'Lager' })).toContainText('50,5 m²')

  const allocation = page.getByRole('region', { name: 'Umlage rechnen' })
  await allocation.getByRole('combobox', { name: 'Objekt' }).click()
  await page.getByRole('option', { name: 'Ahornweg 2' }).click()
  await allocation.getByLabel('Betrag (€)').fill('1.000')
  await allocation.getByRole('button', { name: 'Rechnen' }).click()

  const result = page.getByRole('region', { name: 'Ergebnis der Umlage' })
  // The areas add up to 150.5 m²: 1,000 × 100 / 150.5 is 664.45 and 1,000 × 50.5 / 150.5 is
  // 335.55, which together give the full 1,000.00 again.
  await expect(result.getByRole('row').filter({ hasText: 'Rosa Blum' })).toContainText('664,45')
  await expect(result.getByRole('row').filter({ hasText: 'Leerstand' })).toContainText('335,55')
  await expect(result.getByRole('row').filter({ hasText: 'Summe' })).toContainText('1.000,00')

  await house.getByRole('button', { name: /Lager/ }).click()
  await addUnit('Lager', '100')
  await expect(result).toBeHidden() // it was reckoned with the former area

  await allocation.getByRole('combobox', { name: 'Umlageschlüssel' }).click()
  await page.getByRole('option', { name: 'Verbrauch' }).click()
  // Only one of the two units gets a figure. The missing one must stop the calculation, because
  // counting it as 0 would put the whole cost on the other tenant.
  await allocation.getByLabel('Verbrauch Laden').fill('30')
  await allocation.getByRole('button', { name: 'Rechnen' }).click()
  await expect(page.getByText('Bitte den Verbrauch jeder Einheit eintragen, notfalls eine 0.')).toBeVisible()
  await expect(result).toBeHidden()
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await expect(allocation.getByLabel('Verbrauch Laden')).toHaveValue('30')
  // Only the missing figure is added after the reload; the house, the key and the amount have to
  // come back by themselves.
  await allocation.getByLabel('Verbrauch Lager').fill('10')
  await allocation.getByRole('button', { name: 'Rechnen' }).click()
  // 30 of 40 units of consumption make three quarters of 1,000, so 750.00.
  await expect(result.getByRole('row').filter({ hasText: 'Rosa Blum' })).toContainText('750,00')
})

test('ends no tenancy that a colleague has just entered', async ({ page, signIn, apiAs }) => {
  const api = await apiAs('director')
  await signIn('director', '/mieter')
  await page.getByRole('button', { name: /EG links/ }).click()
  const sheet = page.getByRole('dialog', { name: 'Einheit bearbeiten' })
  // Makes sure that the sheet holds the former tenant before the colleague replaces her. The other
  // way round, the form would start with the new name and there would be no conflict.
  await expect(sheet.getByLabel('Mieter/in')).toHaveValue('Sabine Kurz')
  const { items }: { items: HvUnit[] } = await (await api.get('/api/hv/units')).json()
  // The id goes into the address and the other fields go back unchanged, so that the colleague's
  // save replaces just the tenant and the date of moving in.
  const { id, ...unit } = items.find(({ einheit }) => einheit === 'EG links')!
  const data = { ...unit, mieter: 'Jana Petersen', einzug: '2027-02-01' }
  await expect(await api.put(`/api/hv/units/${id}`, { data })).toBeOK()

  // The edit concerns the number of persons alone, yet the form still carries the former tenant's
  // name, and saving it would overwrite the new one.
  await sheet.getByLabel('Personen').fill('1')
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Hier steht inzwischen „Jana Petersen“.')).toBeVisible()
  // The new tenancy must still run until today, so the refused save has not given it an end.
  await expect(page.getByText('Jana Petersen · 01.02.2027 – heute')).toBeVisible()
})

test('an order to a craftsman keeps photos of the damage, and finds its invoice by its number', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('staff', '/mieter')
  const card = page.getByRole('region', { name: 'Handwerkeraufträge' })
  await card.getByRole('button', { name: 'Auftrag', exact: true }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer Handwerkerauftrag' })
  await sheet.getByLabel('Objekt').fill('Lindenhof 3')
  await sheet.getByLabel('Handwerker').fill('Dachdecker Stolz')
  // Typed with a point and expected with a comma below: 250.00 has to be read as 250 euros, not as
  // 25,000.
  await sheet.getByLabel('Schätzung').fill('250.00')
  await sheet.getByRole('button', { name: 'Auftrag anlegen' }).click()
  await expect(sheet).toBeHidden()

  const order = card.getByRole('listitem').filter({ hasText: 'Dachdecker Stolz' })
  await expect(order).toContainText('Schätzung 250,00')
  // The wait starts before the click, as the file dialog opens right with it.
  const chooser = page.waitForEvent('filechooser')
  await order.getByRole('button', { name: 'Fotos' }).click()
  // Eleven files cover three outcomes at once: `dach-1.png` is empty and gets refused, nine are
  // added, and the last, `dach-10.png`, has to be picked again.
  const photos = Array.from({ length: 11 }, (_, at) => photoNamed(`dach-${at}.png`))
  photos[1]!.buffer = Buffer.alloc(0)
  await (await chooser).setFiles(photos)
  await expect(page.getByText('dach-1.png: Die Datei ist leer.')).toBeVisible()
  await expect(page.getByText('9 Fotos hinzugefügt.')).toBeVisible()
  await expect(page.getByText('Wähl das letzte bitte noch einmal aus.')).toBeVisible()
  await expect(order.getByRole('link', { name: /Foto: / })).toHaveCount(9)

  const api = await apiAs('staff')
  const { items }: { items: CraftsmanOrder[] } = await (await api.get('/api/hv/auftraege')).json()
  // The server gives out the order number, so it is read back after the order was made on the
  // screen.
  const { nummer } = items.find(({ handwerker }) => handwerker === 'Dachdecker Stolz')!
  // The order number stands beside an unrelated invoice number; the match has to come from the
  // former.
  const invoice = `Rechnung\nRechnungsnummer: 4711\nBestellnummer: ${nummer}\nRechnungsbetrag: 300,00 €`
  const uploaded = await api.post('/api/documents', {
    multipart: {
      docType: 'rechnung',
      file: { name: 'stolz.txt', mimeType: 'text/plain', buffer: Buffer.from(invoice) },
    },
  })
  const { document } = await uploaded.json()
  // The upload returns before the document has been read. Searching earlier could miss the
  // invoice.
  await expect
    .poll(async () => (await (await api.get(`/api/documents/${document.id}`)).json()).status)
    .not.toBe('processing')

  await order.getByRole('button', { name: 'Rechnung suchen' }).click()
  await order.getByRole('button', { name: 'Ja, zuordnen' }).click()
  await expect(order).toContainText('Abgerechnet')
  // An invoice of 300 against an estimate of 250 gives +50.00. `\s` also matches the no-break
  // space that number formatting puts before the euro sign.
  await expect(order).toContainText(/Rechnung 300,00\s€ \(\+50,00\s€ zur Schätzung\)/)
})

test('an order that got no answer is cancelled for what was written since', async ({ page, signIn }) => {
  await signIn('staff', '/mieter')
  const card = page.getByRole('region', { name: 'Handwerkeraufträge' })
  await card.getByRole('button', { name: 'Auftrag', exact: true }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer Handwerkerauftrag' })
  await sheet.getByLabel('Objekt').fill('Lindenhof 3')
  await sheet.getByLabel('Handwerker').fill('Sanitär Beck')
  // Set up before the first press, so that the order's first answer is the one that gets lost.
  await loseAnswer(page, '**/api/hv/auftraege')
  for (const task of ['Siphon undicht', 'Siphon undicht, bitte bis Freitag']) {
    await sheet.getByLabel('Was ist zu tun?').fill(task)
    await sheet.getByRole('button', { name: 'Auftrag anlegen' }).click()
    // The first message must be seen before the text changes; otherwise the second round might
    // type into a form that is still being sent.
    if (task === 'Siphon undicht') await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  }
  await expect(sheet).toBeHidden()

  const orders = card.getByRole('listitem').filter({ hasText: 'Sanitär Beck' })
  // The order of the texts counts: the newer order is expected above the older one, and the next
  // line ties `Beauftragt` to the newer and `Storniert` to the older. So the first attempt did
  // reach the server, though the page never heard of it.
  await expect(orders).toContainText(['bitte bis Freitag', 'Siphon undicht'])
  await expect(orders).toContainText(['Beauftragt', 'Storniert'])
})

test('a letter to all who live there by now is asked for in the chat, also after another conversation', async ({
  page,
  signIn,
  apiAs,
}) => {
  // Begins with a conversation on another subject, so that the letter's request can't lean on an
  // empty chat.
  await signIn('staff', '/')
  await page.getByRole('textbox', { name: /^Frag/ }).fill('Was ist diese Woche fällig?')
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/\/c\//)

  await page.getByRole('link', { name: 'Mieter & Umlage' }).click()
  const house = page.getByRole('region', { name: 'Gartenweg 8' })
  // Once the button is enabled the page has its list of units, and the tenant added next is not in
  // it.
  await expect(house.getByRole('button', { name: 'Serienbrief' })).toBeEnabled()
  const movedIn = { objekt: 'Gartenweg 8', einheit: 'Dachstudio', mieter: 'Nora Lenz' }
  await expect(await (await apiAs('director')).post('/api/hv/units', { data: movedIn })).toBeOK()
  // Waits for the request before the click that causes it. `postData()` is null for requests
  // without a body, hence the `?.` and the `!!`.
  const asked = page.waitForRequest((request) => !!request.postData()?.includes('Entwirf einen Serienbrief'))
  await house.getByRole('button', { name: 'Serienbrief' }).click()
  // Nora Lenz moved in after the list was loaded, so her name here shows that the letter isn't
  // built from that older list.
  expect((await asked).postData()).toContain('Nora Lenz (Dachstudio)')
  await expect(page.getByRole('main')).toContainText('Serienbrief Gartenweg 8')
})
