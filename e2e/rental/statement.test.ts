/*
 * Drives the rental pages as a director, in the browser and through the API side by side. The
 * longer test collects a house's costs, edits them, splits them among tenants and sends a letter
 * to the editor; in between it changes a bill behind the wizard's back, to see that the wizard
 * asks for a new collection and keeps the edits. The shorter one feeds the rent calculator a word
 * in place of a number, then a real number.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { expect, test } from '../testing/fixtures'

test('makes a year’s cost statement, from the bills of the house to the letter in the editor', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('director')
  const contract = {
    ...{ objekt: 'Lindenhof 3', einheit: 'Dachgeschoss', mieter: 'Nora Lenz', mieterIban: null },
    ...{ email: null, flaeche: 54, personen: 1, beginn: '2020-01-01', ende: null, letzteErhoehung: null },
    ...{ kaltmiete: 600, vorauszahlung: 10, kaution: null, kautionGetrennt: false, mietart: 'fest' },
  }
  await expect(await api.post('/api/vermieter/vertraege', { data: contract })).toBeOK()
  // The second house has the same contract, deleted again at once; the house list below must offer
  // it all the same.
  const sold = await api.post('/api/vermieter/vertraege', { data: { ...contract, objekt: 'Bachgasse 9' } })
  await expect(await api.delete(`/api/vermieter/vertraege/${(await sold.json()).id}`)).toBeOK()
  await signIn('director', '/vermietung?tab=nebenkosten')

  const wizard = page.getByRole('region', { name: 'Nebenkostenabrechnung' })
  await wizard.getByRole('combobox', { name: 'Haus' }).click()
  await expect(page.getByRole('option', { name: 'Bachgasse 9' })).toBeVisible() // its tenant of last year still waits
  await page.getByRole('option', { name: 'Lindenhof 3' }).click()
  await wizard.getByRole('button', { name: 'Kosten sammeln' }).click()

  await expect(wizard.getByText(/^\d Beleg\(e\) ohne Kostenart/)).toBeVisible()
  // Striking out one collected cost and adding one by hand gives the wizard two kinds of edit to
  // carry over to the next collection.
  await wizard
    .getByRole('button', { name: / entfernen$/ })
    .first()
    .click()
  await wizard.getByRole('button', { name: 'Kostenart' }).click()
  // This locator is looked up anew at each use, so it still finds the added cost after a reload or
  // a new collection, as long as that cost stays last in the list.
  const added = wizard.getByRole('listitem').last()
  await added.getByLabel('Kostenart').fill('Gartenpflege')
  await added.getByLabel('Betrag (€)').fill('1.000')
  await page.waitForTimeout(1000) // the device writes down what was typed
  const bills = await api.get('/api/documents', {
    params: { q: `Haustür richten ${Number(todayIso().slice(0, 4)) - 1}` },
  })
  const { id } = (await bills.json()).items[0]
  // Giving the bill a cost type through the API leaves the open wizard with old figures, which it
  // must notice after the reload.
  const kind = { betrkv: '14 Hauswart' }
  await expect(await api.patch(`/api/documents/${id}/fields`, { data: kind })).toBeOK()
  await page.reload()
  await expect(added.getByLabel('Kostenart')).toHaveValue('Gartenpflege')
  const outdated = wizard.getByText('Sammle die Kosten neu, damit nichts fehlt.')
  await expect(outdated).toBeVisible()
  await wizard.getByRole('button', { name: 'Zurück' }).click()
  await expect(wizard.getByRole('combobox', { name: 'Haus' })).toHaveText('Lindenhof 3')
  await wizard.getByRole('button', { name: 'Kosten sammeln' }).click()
  // The added Gartenpflege stays last, so the newly collected Hauswart is the second from the end.
  await expect(wizard.getByRole('textbox', { name: 'Kostenart' }).nth(-2)).toHaveValue('Hauswart')
  await expect(page.getByText('Was Du daran geändert oder gestrichen hattest')).toBeVisible()
  await expect(added.getByLabel('Kostenart')).toHaveValue('Gartenpflege')
  await wizard.getByRole('button', { name: 'Weiter' }).click()

  await wizard.getByRole('combobox', { name: 'Schlüssel für Gartenpflege' }).click()
  await page.getByRole('option', { name: 'Einheiten (gleich verteilt)' }).click()
  await expect(outdated).toBeHidden()
  // The same bill changes once more after the key is chosen, so the drafts are made while the
  // costs are out of date; they must appear together with the notice.
  const otherKind = { betrkv: '9 Gebäudereinigung und Ungezieferbekämpfung' }
  await expect(await api.patch(`/api/documents/${id}/fields`, { data: otherKind })).toBeOK()
  await wizard.getByRole('button', { name: 'Entwürfe machen' }).click()

  const statement = wizard.getByRole('region', { name: 'Nora Lenz · Dachgeschoss' })
  await expect(statement).toContainText('Nachzahlung')
  await expect(outdated).toBeVisible()
  // 1.000 € shared equally comes to 250 € for one unit, so the house counts four. That share alone
  // is above twelve times the prepayment of 10, which is 120, hence the Nachzahlung. The \s also
  // accepts the no-break space that number formatting puts before the euro sign.
  await expect(statement).toContainText(/Gartenpflege: 1\.000,00\s€ .* Ihr Anteil 250,00\s€/)
  await statement.getByRole('button', { name: 'In den Editor' }).click()
  await expect(page).toHaveURL(/\/dokumente\//)
  await expect(page.getByText('Guten Tag Nora Lenz,')).toBeVisible()

  await page.goBack() // for the next tenant's letter, which needs what was typed for the first
  await expect(statement).toContainText(/Gartenpflege: 1\.000,00\s€ .* Ihr Anteil 250,00\s€/)
  await statement.getByRole('button', { name: 'In den Editor' }).click()
  await expect(page.getByText('liegt schon unter „Dokumente“')).toBeVisible()

  // This moves the clock of the browser only, not the server's.
  await page.clock.install({ time: new Date(`${addDays(todayIso(), 90)}T09:00`) })
  await page.reload() // another statement is due by then
  await expect(wizard.getByLabel('Abrechnungsjahr')).toBeVisible()
})

test('checks a rent increase, and asks again for a rent that it can’t read', async ({ page, signIn }) => {
  await signIn('director', '/vermietung?tab=rechner')
  const calculator = page.getByRole('region', { name: 'Mieterhöhung (Kappungsgrenze)' })
  await calculator.getByLabel('Kaltmiete jetzt (€)').fill('1.000')
  await calculator.getByLabel('Kaltmiete vor 3 Jahren (€)').fill('neunhundert')
  await calculator.getByLabel('Wunschmiete (€)').fill('1.150')
  await calculator.getByRole('textbox', { name: 'Letzte Erhöhung / Beginn' }).fill('01.01.2020')
  await calculator.getByRole('button', { name: 'Rechnen' }).click()
  await expect(page.getByText('Die Kaltmiete vor 3 Jahren bitte als Zahl')).toBeVisible()

  // The limit here is 900 × 1.2 = 1.080, below the 1.150 wished for; measured against today's
  // 1.000 that is +8 %.
  await calculator.getByLabel('Kaltmiete vor 3 Jahren (€)').fill('900')
  await calculator.getByRole('button', { name: 'Rechnen' }).click()
  await expect(calculator.getByText(/Möglich: 1\.080,00\s€ \(\+8 %\)/)).toBeVisible()
})
