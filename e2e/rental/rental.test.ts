/*
 * Covers the landlord's contracts from making one to ending it: rent booked by hand or taken over
 * from the bank, reminders, index adjustments, deadlines and the tax overview. A group of tests
 * changes a contract through the API while its form is open, to check that a stale page neither
 * revives nor overwrites anything. Others break a request and expect a plain message and a second
 * try that works. The loop at the end runs one scenario about unsaved drafts over three different
 * forms.
 */
import { addMonths, formatIsoDate, todayIso } from '@vandrel/shared'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * Goes back from the first of this month, because a day such as the 31st need not exist in the
 * month before. On 14 March 2025 this gives 2025-02-01, and `monthText` becomes 02/2025; in
 * January the year changes too.
 */
const lastMonth = addMonths(`${todayIso().slice(0, 7)}-01`, -1)
const [year, month] = lastMonth.split('-')
const monthText = `${month}/${year}`

test('makes a contract, books part of a rent, shows what is owed, and drafts the reminder', async ({
  page,
  signIn,
}) => {
  await signIn('director', '/vermietung')
  await page.getByRole('button', { name: 'Vertrag anlegen' }).click()
  // Saving the empty form first shows that it is refused with a hint and stays open for the
  // entries that follow.
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('brauche ich mindestens')).toBeVisible()
  for (const [label, text] of [
    ['Haus (Adresse)', 'Bachgasse 5'],
    ['Wohnung', 'EG links'],
    ['Mieter/in', 'Olga Stern'],
    ['Mietbeginn', `01.${month}.${year}`],
    ['Kaltmiete (€)', '1.250'],
    ['Nebenkosten-Vorauszahlung (€)', '180,50'],
  ] as const)
    await page.getByLabel(label, { exact: true }).fill(text)
  await page.getByRole('button', { name: 'Speichern' }).click()

  await expect(page.getByRole('heading', { name: 'EG links · Olga Stern' })).toBeVisible()
  // 1,250 cold rent and 180.50 for running costs make 1,430.50. The lease starts on the first of
  // last month, so a whole month is owed.
  await expect(page.getByText('1.430,50 € im Monat')).toBeVisible()
  await page.getByLabel('Monat', { exact: true }).fill(monthText)
  await page.getByLabel('Betrag (€)').fill('400,25')
  await page.getByRole('button', { name: 'Bar/anders bezahlt' }).click()
  const row = page.getByRole('row', { name: monthText })
  await expect(row).toContainText('400,25 €')
  // 1,430.50 less the 400.25 just paid leaves 1,030.25.
  await expect(row).toContainText('1.030,25 €')

  await page.getByRole('button', { name: 'Zahlungserinnerung' }).click()
  await expect(page.getByText(`${monthText}: 1.030,25 €`)).toBeVisible()
  await page.getByLabel('Betrag (€)').fill('30,25')
  await page.getByRole('button', { name: 'Bar/anders bezahlt' }).click()
  // The draft names a sum that the new payment has made wrong, so it has to vanish until it is
  // asked for again.
  await expect(page.getByText(`${monthText}: 1.030,25 €`)).toBeHidden()
  await page.getByRole('button', { name: 'Zahlungserinnerung' }).click()
  // 1,030.25 less 30.25 is exactly 1,000.00, the sum that then goes into the editor.
  await expect(page.getByText(`${monthText}: 1.000,00 €`)).toBeVisible()
  await page.getByRole('button', { name: 'In den Editor' }).click()
  await expect(page).toHaveURL(/\/dokumente\//)
  await expect(page.getByText('für Ihre Wohnung ist noch Miete offen')).toBeVisible()

  await page.goto('/vermietung?tab=eingaenge')
  await expect(page.getByRole('link', { name: 'Olga Stern' })).toBeVisible()
})

test('books no rent unless it could see that nobody else has just done so', async ({ page, signIn }) => {
  await signIn('director', '/vermietung')
  await page.getByRole('link', { name: 'Mehmet Aksoy' }).click()
  await page.getByLabel('Monat', { exact: true }).fill(monthText)
  await page.getByLabel('Betrag (€)').fill('12,34')
  // Set after the contract has opened, and for one request only: the first press fails on it, and
  // the second gets through.
  await page.route('**/mietkonto', (route) => route.abort(), { times: 1 })
  await page.getByRole('button', { name: 'Bar/anders bezahlt' }).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  const row = page.getByRole('row', { name: monthText })
  // The failed attempt must leave no trace in the ledger, or the second press would book the rent
  // twice.
  await expect(row).not.toContainText('12,34 €')
  await page.getByRole('button', { name: 'Bar/anders bezahlt' }).click()
  await expect(row).toContainText('12,34 €')
})

test('takes over the rents that the bank tells of, and says no to one', async ({ page, signIn }) => {
  await signIn('director', '/vermietung?tab=eingaenge&von=nav')
  const aksoy = page.getByRole('checkbox', { name: 'Mehmet Aksoy' })
  await expect(aksoy).toBeChecked()
  // Refusing takes two presses, and the refused proposal has to leave the list before the rest is
  // taken over.
  await page.getByRole('button', { name: 'Vorschlag Sabine Kurz ablehnen' }).click()
  await page.getByRole('button', { name: 'Ja, ablehnen' }).click()
  await expect(page.getByRole('checkbox', { name: 'Sabine Kurz' })).toBeHidden()
  // The number on the button counts what is still ticked, so the refused proposal is no longer
  // among them.
  await page.getByRole('button', { name: '2 übernehmen' }).click()
  await expect(page.getByText('2 Mieteingang/-eingänge übernommen.')).toBeVisible()
  await expect(page.getByText('Gerade nichts zu bestätigen.')).toBeVisible()

  await page.getByRole('radio', { name: 'Anlage V' }).click()
  await expect(page).toHaveURL(/tab=steuer/)
  // `von=nav` came with the first address and has to survive the change of tab.
  await expect(page).toHaveURL(/von=nav/)
  await page.getByLabel('Jahr').fill(todayIso().slice(0, 4))
  await page.getByRole('button', { name: 'Zeigen' }).click()
  await expect(page.getByText(/Einnahmen \d/)).toBeVisible()
  // The download may start right with the click, so the wait for it is set up first.
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'PDF' }).click()
  expect((await download).suggestedFilename()).toBe(`Anlage-V-${todayIso().slice(0, 4)}.pdf`)
})

test('adjusts an indexed rent, puts its deadlines into the calendar, and ends the contract', async ({
  page,
  signIn,
}) => {
  await signIn('director', '/vermietung')
  await page.getByRole('link', { name: 'EG rechts · Mehmet Aksoy' }).click()
  // The form for an ordinary increase must not be offered for an indexed rent.
  await expect(page.getByRole('heading', { name: 'Mieterhöhung' })).toBeHidden()
  // One figure has a decimal point and the other a comma, and both have to be understood. 121.2 /
  // 117.4 is about 1.0324, so the rent rises by some 3.2 percent.
  await page.getByLabel('VPI bei letzter Anpassung').fill('117.4')
  await page.getByLabel('VPI heute').fill('121,2')
  await page.getByRole('button', { name: 'Rechnen und entwerfen' }).click()
  await expect(page.getByText(/^712,33/)).toBeVisible()
  await expect(page.getByText('Anpassung der Indexmiete')).toBeVisible()
  // Else the letter that goes into the editor asks for another rent than the one these figures give.
  await page.getByLabel('VPI heute').fill('119,2')
  await expect(page.getByText('Anpassung der Indexmiete')).toBeHidden()

  await page.getByRole('button', { name: 'Fristen vorschlagen' }).click()
  // The first adoption loses its answer, which leaves the page unsure whether the deadlines were
  // entered.
  await loseAnswer(page, '**/fristen')
  const adopt = page.getByRole('button', { name: 'Ausgewählte in den Kalender' })
  await adopt.click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await adopt.click()
  // The pattern wants a number from 1 upwards: the repeated press must not report that 0 deadlines
  // are in the calendar.
  await expect(page.getByText(/^[1-9]\d* Frist\(en\) im Kalender/)).toBeVisible()

  const lastDay = page.getByText(`trage ich beim Beenden den ${formatIsoDate(todayIso())} ein`)
  await expect(lastDay).toBeVisible()
  await page.getByRole('button', { name: 'Vertrag beenden' }).click()
  await page.getByRole('button', { name: 'Wirklich aus der Liste nehmen?' }).click()
  await expect(page).toHaveURL(/\/vermietung$/)
  // Waits for another contract to show that the list has loaded; only then does the missing one
  // mean something.
  await expect(page.getByRole('link', { name: 'Sabine Kurz' })).toBeVisible()
  await expect(page.getByRole('link', { name: 'Mehmet Aksoy' })).toBeHidden()
})

test('leaves a contract ended that was ended while its form stood open', async ({ page, signIn, apiAs }) => {
  const api = await apiAs('director')
  await signIn('director', '/vermietung')
  await page.getByRole('link', { name: 'Sabine Kurz' }).click()
  await page.getByRole('button', { name: 'Ändern' }).click()
  await page.getByLabel('IBAN der Mieter/in').fill('DE89 3704 0044 0532 0130 00')
  // The contract's id is the last part of the page's address: `/vermietung/abc` gives `abc`.
  const contract = `/api/vermieter/vertraege/${page.url().split('/').at(-1)}`
  // Deleting ends a contract but keeps its record: the ledger can still be read below and then
  // carries today as the end.
  await expect(await api.delete(contract)).toBeOK()

  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Dieser Vertrag ist beendet')).toBeVisible()
  const { vertrag } = await (await api.get(`${contract}/mietkonto`)).json()
  // The IBAN typed into the stale form is saved, without its spaces, while the end date set
  // meanwhile stays. The form must not write back its own older, open end.
  expect(vertrag).toMatchObject({ ende: todayIso(), mieterIban: 'DE89370400440532013000' })
})

test('enters nothing meant for the former tenant with another whom a colleague has just entered', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('director')
  await signIn('director', '/vermietung')
  // The form is opened and filled before the colleague's change, so it still stands for the former
  // tenant.
  await page.getByRole('link', { name: 'Sabine Kurz' }).click()
  await page.getByRole('button', { name: 'Ändern' }).click()
  await page.getByLabel('IBAN der Mieter/in').fill('DE89 3704 0044 0532 0130 00')
  const address = `/api/vermieter/vertraege/${page.url().split('/').at(-1)}`
  const { vertrag } = await (await api.get(`${address}/mietkonto`)).json()
  // Built from the contract as the server holds it, so that only tenant, IBAN and start change.
  const data = { ...vertrag, mieter: 'Jana Petersen', mieterIban: null, beginn: '2027-02-01' }
  await expect(await api.put(address, { data })).toBeOK()

  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Hier steht inzwischen „Jana Petersen“.')).toBeVisible()
  await page.getByRole('button', { name: 'Abbrechen' }).click()
  await expect(page.getByRole('heading', { name: 'Jana Petersen' })).toBeVisible()
  await page.getByRole('button', { name: 'Ändern' }).click()
  // An empty field shows that the IBAN typed for the former tenant hasn't followed into the new
  // tenant's form.
  await expect(page.getByLabel('IBAN der Mieter/in')).toHaveValue('')
  // A form opened afresh knows the current tenant, so the same contract can be saved again.
  await page.getByLabel('Kaution (€)').fill('900')
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Vertrag gespeichert.')).toBeVisible()
})

test('ends no tenancy that a colleague has entered between the two presses', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('director')
  await signIn('director', '/vermietung')
  await page.getByRole('link', { name: 'Sabine Kurz' }).click()
  // The first press only arms the button. The colleague's change falls between this one and the
  // confirming press.
  await page.getByRole('button', { name: 'Vertrag beenden' }).click()
  const address = `/api/vermieter/vertraege/${page.url().split('/').at(-1)}`
  const { vertrag } = await (await api.get(`${address}/mietkonto`)).json()
  const data = { ...vertrag, mieter: 'Jana Petersen', mieterIban: null, beginn: '2027-02-01' }
  await expect(await api.put(address, { data })).toBeOK()

  await page.getByRole('button', { name: 'Wirklich aus der Liste nehmen?' }).click()
  await expect(page.getByText('Hier steht inzwischen „Jana Petersen“.')).toBeVisible()
  // The button is back at its first wording, so ending the new tenancy would take two presses
  // again.
  await expect(page.getByRole('button', { name: 'Vertrag beenden' })).toBeVisible()
  // `toBeFalsy` accepts a missing end date as well as null.
  expect((await (await api.get(`${address}/mietkonto`)).json()).vertrag.ende).toBeFalsy()
})

test('tells those who may not see it', async ({ page, signIn }) => {
  await signIn('staff', '/vermietung')
  await expect(page.getByText('Das sehen nur Inhaber und Verwaltung')).toBeVisible()
  // The notice has to be there first, as the tabs would also count as hidden on a page still
  // loading.
  await expect(page.getByRole('radiogroup', { name: 'Bereich' })).toBeHidden()
})

test('says that nothing is let only when the server says so', async ({ page, signIn }) => {
  // The route handler reads this at each request, so changing it brings the server back without
  // removing the route.
  let isDown = true
  await page.route('**/api/vermieter/vertraege', (route) =>
    isDown ? route.fulfill({ status: 503 }) : route.continue(),
  )
  await signIn('director', '/vermietung')
  const retry = page.getByRole('button', { name: 'Nochmal versuchen' })
  await expect(retry).toBeVisible()
  // A failed request must not look like an empty list, which would tell a landlord that the
  // contracts are gone.
  await expect(page.getByText('Noch keine Mietverträge')).toBeHidden()
  isDown = false
  await retry.click()
  await expect(page.getByRole('link', { name: 'Mehmet Aksoy' })).toBeVisible()
})

// Makes one test per entry. `opener` is the button that opens the form, and the keys of `typed`
// are the labels of the fields to fill, to check and finally to find empty.
for (const { what, at, opener, typed } of [
  {
    what: 'contract',
    at: '/vermietung',
    opener: 'Vertrag anlegen',
    typed: { 'Haus (Adresse)': 'Bachgasse 5', 'Kaltmiete (€)': '1.234,50' },
  },
  { what: 'flat', at: '/mieter', opener: 'Einheit', typed: { Objekt: 'Bachgasse 5', 'Fläche (m²)': '72,5' } },
  { what: 'client', at: '/mandanten', opener: 'Mandant', typed: { Name: 'Olga Stern' } },
])
  test(`a new ${what} that is being typed outlasts a closed page, and goes only when it is given up`, async ({
    page,
    signIn,
  }) => {
    await signIn('director', at)
    const open = () => page.getByRole('button', { name: opener, exact: true }).first().click()
    // Narrowed to inputs, since a label can also name other elements, such as a group or a button.
    const field = (name: string) => page.locator('input').and(page.getByLabel(name, { exact: true }))
    await open()
    for (const [label, text] of Object.entries(typed)) await field(label).fill(text)
    await page.waitForTimeout(1000) // the device writes down what was typed

    await page.reload()
    // The form doesn't open by itself after the reload; the draft comes back when it is opened
    // again.
    await open()
    for (const [label, text] of Object.entries(typed)) await expect(field(label)).toHaveValue(text)

    // In the two forms other than the contract's, Escape asks before it discards anything, and
    // choosing to stay must keep the form open for the next step.
    if (what !== 'contract') {
      await page.keyboard.press('Escape')
      await page.getByRole('button', { name: 'Hierbleiben' }).click()
    }
    await page
      .getByRole('button', { name: /^(Abbrechen|Schließen)$/ })
      .first()
      .click()
    await open()
    // Giving up has to remove the stored draft too, not just close the form, or the old text would
    // return here.
    for (const label of Object.keys(typed)) await expect(field(label)).toHaveValue('')
  })
