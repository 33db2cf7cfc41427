/*
 * Exercises the table of positions in an offer: typing and pricing, undo, the read-only state,
 * changes by a colleague, and touch. The first and last tests create the offer through the page,
 * while the others prepare or look it up over the API and open it by its id. Sums are read as
 * three values: net, tax and total. Where a colleague is needed, a second API session changes the
 * same document while the owner has it open.
 */
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { expect, test } from '../testing/fixtures'

test('prices an offer with the keyboard, and keeps its positions when the text is wiped', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/dokumente')
  await page
    .getByRole('region', { name: 'Neues Dokument' })
    .getByRole('button', { name: /^Angebot/ })
    .click()
  const block = page.locator('.positions')
  const sums = block.getByRole('definition')

  // The row has a price but no description yet, so it must not count and no sums may appear.
  await block.getByLabel('Einzelpreis Position 1').fill('19,99')
  await expect(block).toContainText('Zeilen ohne Bezeichnung zählen nicht mit.')
  await expect(block).toContainText('Summen erscheinen, sobald eine Position Menge und Preis hat.')
  await block.getByLabel('Bezeichnung Position 1').fill('Leim')
  await block.getByLabel('Menge Position 1').click()
  await page.keyboard.type('3') // in place of the 1
  // 3 × 19.99 = 59.97, and 19 % of that is 11.39, which makes 71.36.
  await expect(sums).toHaveText(['59,97 €', '11,39 €', '71,36 €'])

  // A unit that is picked adds no row; Enter in the price does.
  await block.getByLabel('Einheit Position 1').click()
  await page.getByRole('option', { name: 'kg' }).click()
  await expect(block.getByLabel('Einheit Position 1')).toHaveValue('kg')
  await expect(block.getByLabel('Bezeichnung Position 2')).toHaveCount(0)
  await block.getByLabel('Einzelpreis Position 1').press('Enter')
  await expect(block.getByLabel('Bezeichnung Position 2')).toBeFocused()
  await page.keyboard.type('Montage')
  await block.getByLabel('Einheit Position 2').fill('Std')
  const units = page.getByRole('listbox', { name: 'Einheit Position 2' }) // the first row's may still be leaving
  await expect(units.getByRole('option', { name: 'kg' })).toBeVisible()
  // Leaving the field with the list still open must keep the typed "Std" and not take a unit from
  // the list.
  await page.keyboard.press('Tab')
  await expect(block.getByLabel('Einheit Position 2')).toHaveValue('Std')
  // The dot separates thousands: 1.500 means 1500. Together with the glue the net becomes 1559.97.
  await block.getByLabel('Einzelpreis Position 2').fill('1.500')
  await page.keyboard.press('Tab') // past the buttons: a blank typed on the last one would delete the row
  // Tab from the last price adds a row just as Enter does. The empty row is deleted again, then
  // the second moves up.
  await expect(block.getByLabel('Bezeichnung Position 3')).toBeFocused()
  await block.getByRole('button', { name: 'Position 3 löschen' }).click()
  await block.getByRole('button', { name: 'Position 2 nach oben' }).click()
  await expect(block.getByLabel('Bezeichnung Position 1')).toHaveValue('Montage')

  await block.getByRole('combobox', { name: 'Umsatzsteuersatz' }).click()
  await page.getByRole('option', { name: '0 %' }).click()
  await expect(sums).toHaveText(['1.559,97 €', '0,00 €', '1.559,97 €'])

  // Waits for a save whose body no longer has the greeting, as an earlier save may still be under
  // way. The wait begins before the deletion, so a quick answer is not missed.
  const saved = page.waitForResponse(
    (answer) => answer.request().method() === 'PUT' && !answer.request().postData()?.includes('Sehr geehrte'),
  )
  await page.getByText('Sehr geehrte Damen und Herren,').click()
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.press('Delete')
  await saved
  // After the reload the sums come from what was saved, which shows that wiping the text left the
  // positions alone there too.
  await page.reload()
  await expect(sums).toHaveText(['1.559,97 €', '0,00 €', '1.559,97 €'])

  // Only the table's own button takes it out.
  await block.getByRole('button', { name: 'Tabelle entfernen' }).click()
  await expect(block).toHaveCount(0)
})

test('undoes half a date in its field, and goes on in the table when a new row is undone', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const meta = {
    recipient: 'Anna Hofer',
    validUntil: '2027-01-30',
    positions: [{ description: 'Leim', quantity: 1, unitPrice: 5 }],
  }
  const { id } = await (await api.post('/api/editor-docs', { data: { kind: 'offer', meta } })).json()
  await signIn('owner', `/dokumente/${id}`)
  const price = page.getByLabel('Einzelpreis Position 1')
  const validUntil = page.getByRole('textbox', { name: 'Angebot gültig bis' })
  const undo = page.getByRole('button', { name: 'Rückgängig' })
  // The price is changed first, so that an undo reaching past the date field would show up as a
  // lost 50.
  await price.fill('50')

  // The keyboard and the button must both take back just the half-typed date, restoring 30.01.2027
  // from the ISO value.
  for (const takeBack of [() => page.keyboard.press('ControlOrMeta+z'), () => undo.click()]) {
    await validUntil.click()
    await page.keyboard.type('15.2')
    await takeBack()
    await expect(validUntil).toHaveValue('30.01.2027')
    await expect(price).toHaveValue('50')
  }

  await price.press('Enter')
  await expect(page.getByLabel('Bezeichnung Position 2')).toBeFocused()
  // The first undo removes the new row and has to leave the focus in the remaining one. The second
  // is pressed there and takes the price back to 5,00.
  await page.keyboard.press('ControlOrMeta+z')
  await expect(page.getByLabel('Bezeichnung Position 1')).toBeFocused()
  await page.keyboard.press('ControlOrMeta+z')
  await expect(price).toHaveValue('5,00')
})

test('shows the positions of a draft that has its own names for them, read-only once it is final', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // The fields carry German names, the amount is text with a decimal comma, and there is no
  // quantity. It still has to be read as 100 net, with 7 % tax giving 107.
  const meta = { recipient: 'Anna Hofer', positionen: [{ bezeichnung: 'Chronik', gp: '100,00' }], ustSatz: 7 }
  const { id } = await (await api.post('/api/editor-docs', { data: { kind: 'offer', meta } })).json()
  await expect(await api.post(`/api/invoices/${id}/finalize`)).toBeOK()

  await signIn('owner', `/dokumente/${id}`)
  const block = page.locator('.positions')
  await expect(block.getByRole('definition')).toHaveText(['100,00 €', '7,00 €', '107,00 €'])
  await expect(block.getByLabel('Bezeichnung Position 1')).not.toBeEditable()
  // Checked after the sums, since a table not yet drawn has no buttons either.
  await expect(block.getByRole('button')).toHaveCount(0)
})

test('leaves the cursor in its row when a colleague has priced another', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // Both versions of the table differ only in the first row's price, while the cursor stays in the
  // second row.
  const rows = (unitPrice: number) => ({
    positions: [
      { description: 'Leim', quantity: 1, unitPrice },
      { description: 'Montage', quantity: 1, unitPrice: 80 },
    ],
  })
  const made = await api.post('/api/editor-docs', { data: { kind: 'offer', meta: rows(5) } })
  const { id, version, content } = await made.json()
  await signIn('owner', `/dokumente/${id}`)
  // Puts the cursor behind the 1 without changing anything, so the page has no edit of its own.
  await page.getByLabel('Menge Position 2').press('End')

  // Sends the unchanged content with the version from creation, so only the price is new.
  const change = { data: { content, meta: rows(6), version } }
  await expect(await api.put(`/api/editor-docs/${id}`, change)).toBeOK()
  // The connection drops and returns without a reload or a click, either of which would move the
  // cursor by itself.
  await context.setOffline(true)
  await context.setOffline(false)
  await expect(page.getByLabel('Einzelpreis Position 1')).toHaveValue('6,00')
  // 12 proves that the cursor is still behind the 1; a lost focus would leave 1, and a selected
  // field would give 2.
  await page.keyboard.type('2')
  await expect(page.getByLabel('Menge Position 2')).toHaveValue('12')
})

test('an offer that is read out shows what a colleague beside it has just priced', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('admin')
  const docs: EditorDoc[] = await (await api.get('/api/editor-docs')).json()
  // Relies on this offer being among the documents the server starts with; the test does not
  // create it.
  const { id } = docs.find(({ title }) => title === 'Angebot Einbauschrank Hofer')!
  const { content, meta, version } = await (await api.get(`/api/editor-docs/${id}`)).json()
  await signIn('owner', `/dokumente/${id}`)
  const price = page.getByLabel('Einzelpreis Position 1')
  await expect(price).toHaveValue('3480,00')

  // Announces the admin's session as present in the document, which the owner's page must then
  // show by name.
  const heartbeat = () => api.post(`/api/collab/editor:${id}/heartbeat`, { data: {} })
  await expect(await heartbeat()).toBeOK()
  await expect(page.getByText('Leyla bearbeitet gerade mit')).toBeVisible({ timeout: 20_000 })
  meta.positions[0].unitPrice = 3280
  await expect(await api.put(`/api/editor-docs/${id}`, { data: { content, meta, version } })).toBeOK()
  // The owner has typed nothing and the test does nothing to the page, so the new price has to
  // arrive by itself; hence the longer wait.
  await expect(price).toHaveValue('3280,00', { timeout: 20_000 })
})

test.describe('on a phone', () => {
  // High enough for the whole page: at the end of a scrolled one, nothing below the rows moves.
  test.use({ viewport: { width: 390, height: 1800 }, hasTouch: true })

  test('a tap adds the next position while the price is still being typed', async ({ page, signIn }) => {
    await signIn('owner', '/dokumente')
    await page.getByRole('button', { name: /^Angebot.*Positionen/ }).tap()
    await page.getByLabel('Einzelpreis Position 1').fill('19,99')
    // The price field still has the focus, so the tap ends that entry and must also press the
    // button. The name is exact because the buttons of each row contain "Position" too.
    await page.getByRole('button', { name: 'Position', exact: true }).tap()
    await expect(page.getByLabel('Bezeichnung Position 2')).toBeFocused()
  })
})
