/*
 * Drives the pages for legal deadlines and case files in a browser and checks what the user gets
 * to read. Two situations recur: an answer gets lost and the user clicks again, or a colleague
 * changes something over the API while a sheet stands open. The order counts in both. loseAnswer
 * is in place before the click it concerns, and where its returned count is read, that happens
 * after the second click. The colleague acts once the sheet is filled, so that the clash comes to
 * light on entering.
 */
import type { Page } from '@playwright/test'
import type { LegalDeadlineItem } from '@vandrel/shared/wire/law'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

// Takes one deadline from the reckoning through refused dates and the entry to its extension. The
// steps build on each other: the extension at the end works on the entry that the middle part has
// made.
test('a deadline is reckoned from the day of service, with every step, and entered', async ({
  page,
  signIn,
}) => {
  await signIn('lawClerk', '/fristenbuch')
  await page.getByRole('button', { name: 'Neue Frist' }).click()
  const sheet = page.getByRole('dialog', { name: 'Frist berechnen' })
  const enter = sheet.getByRole('button', { name: 'Frist eintragen' })
  await sheet.getByLabel('Fristart').click()
  await page.getByRole('option', { name: 'Einspruch gegen Versäumnisurteil' }).click()
  await expect(sheet.getByText('Vom Arbeitsgericht: nur eine Woche')).toBeVisible()
  await sheet.getByLabel('Fristart').click()
  await page.getByRole('option', { name: 'Berufung begründen · § 520 Abs. 2 ZPO' }).click()
  await sheet.getByLabel('Zustellung am').fill('03.03.2026')

  const result = sheet.getByRole('region', { name: 'Ergebnis' })
  // Service on Tuesday 03.03.2026 isn't counted itself, so two months end on 03.05.2026. That is a
  // Sunday, which moves the end to Monday 04.05.2026. The list below has to show these three steps
  // in this order.
  await expect(result).toContainText('Fristende Mo, 04.05.2026')
  await expect(result.getByRole('listitem')).toContainText([
    'Der Tag der Zustellung zählt nicht mit',
    'Zwei Monate enden am So, 03.05.2026',
    'Sonntag: Die Frist endet am nächsten Werktag, Mo, 04.05.2026',
  ])
  // The end is reckoned by now, but no case is chosen yet, and that alone has to keep the button
  // disabled.
  await expect(enter).toBeDisabled()
  await sheet.getByLabel('Akte').click()
  await page.getByRole('option', { name: 'Nagel ./. Hausverwaltung Süd' }).click()

  // Nothing is entered for a day that isn't the one on the screen.
  await sheet.getByLabel('Zustellung am').fill('31.02.2026')
  // February has no 31st, so the end that was reckoned for 03.03.2026 has to vanish. If it stayed,
  // the screen would show an end that doesn't belong to the day in the field.
  await expect(result).not.toContainText('Fristende')
  await expect(enter).toBeDisabled()
  await sheet.getByLabel('Zustellung am').fill('03.03.2026')
  await sheet.getByRole('button', { name: 'Fristende weicht ab' }).click()
  // June has 30 days. A bad day of service disables the button, but a bad deviating end doesn't:
  // click() waits for an enabled button, and the complaint appears in answer to the click.
  await sheet.getByLabel('Abweichendes Fristende').fill('31.06.2026')
  await enter.click()
  await expect(sheet.getByText('Das Datum verstehe ich nicht')).toBeVisible()

  // A corrected day of service closes the section, which still names the day that would be entered.
  await sheet.getByLabel('Abweichendes Fristende').fill('05.06.2026')
  await sheet.getByLabel('Zustellung am').fill('02.03.2026')
  // A name given as a string matches any part of the accessible name, so this still finds the
  // button when the date stands in its text as well.
  const deviation = sheet.getByRole('button', { name: 'Fristende weicht ab' })
  await expect(deviation).toContainText('Fr, 05.06.2026')
  await sheet.getByLabel('Zustellung am').fill('03.03.2026')
  await deviation.click()
  // With the field empty, the deviation to 05.06.2026 is gone before the deadline is entered. The
  // extension further down uses that same date, and finding it there would prove nothing if the
  // entry had carried it from the start.
  await sheet.getByLabel('Abweichendes Fristende').fill('')
  const sent = await loseAnswer(page, '**/api/kanzlei/fristen')
  await enter.click()
  await expect(sheet.getByText('Keine Verbindung zum Server')).toBeVisible()
  await enter.click()
  await expect(page.getByText('Frist eingetragen – jetzt prüft eine zweite Person.')).toBeVisible()
  // The button was clicked twice with the same data, the first time without an answer. A count of
  // 1 shows that the second click didn't lead to a second deadline.
  expect(sent()).toBe(1)

  await page.getByRole('button', { name: 'Frist: Berufung begründen' }).click()
  const entry = page.getByRole('dialog', { name: 'Frist: Berufung begründen' })
  await entry.getByRole('button', { name: 'Verlängern' }).click()
  await entry.getByLabel('Neues Fristende').fill('05.06.2026')
  await entry.getByLabel('Vermerk').fill('Verfügung vom 28.04.2026')
  const extended = await loseAnswer(page, '**/verlaengern')
  const extend = entry.getByRole('button', { name: 'Verlängerung eintragen' })
  await extend.click()
  await expect(entry.getByText('Keine Verbindung zum Server')).toBeVisible()
  await extend.click()
  // The date may stand in the dialog more than once, and an assertion on several matches would
  // fail, hence first().
  await expect(entry.getByText('Fr, 05.06.2026').first()).toBeVisible()
  expect(extended()).toBe(1)
})

test('a deadline that a colleague has entered from the same judgment is entered again only on request', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The second lawyer's API session plays the colleague, while the clerk works in the browser. The
  // list is read before anything is entered, because its length is the base for the count at the
  // end.
  const lawyer = await apiAs('secondLawyer')
  const { items } = await (await lawyer.get('/api/kanzlei/fristen')).json()
  const caseId: string = items[0].case.id
  // The case comes with the address, so nothing has to be chosen under "Akte" here, unlike in the
  // test above.
  await signIn('lawClerk', `/fristenbuch?akte=${caseId}`)
  await page.getByRole('button', { name: 'Neue Frist' }).click()
  const sheet = page.getByRole('dialog', { name: 'Frist berechnen' })
  await sheet.getByLabel('Zustellung am').fill('03.03.2026')
  await expect(sheet.getByRole('region', { name: 'Ergebnis' })).toContainText('Fristende')
  // The same case and day as in the open sheet. It is posted after the sheet has shown its result,
  // so the clash can't have been known when the reckoning was made.
  const data = { caseId, ruleId: 'berufung', triggerKind: 'zustellung', triggerDate: '2026-03-03' }
  await expect(await lawyer.post('/api/kanzlei/fristen', { data })).toBeOK()

  await sheet.getByRole('button', { name: 'Frist eintragen' }).click()
  const question = page.getByRole('dialog', { name: 'Frist noch einmal eintragen?' })
  await expect(question).toContainText('eingetragen von Cem Yilmaz')
  await question.getByRole('button', { name: 'Abbrechen' }).click()

  // The same judgment on paper was served on another day.
  await sheet.getByLabel('Zustellung am').fill('10.03.2026')
  await sheet.getByRole('button', { name: 'Frist eintragen' }).click()
  // The day of service differs now, but the question still comes, and it names the end of the
  // colleague's entry, not that of the new one. From 03.03.2026 one month leads to 03.04.2026,
  // which is Good Friday; past the Easter weekend and Easter Monday, the next working day is
  // Tuesday 07.04.2026.
  await expect(question).toContainText('bis Di, 07.04.2026 steht schon in dieser Akte')
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  // Both questions were answered with "Abbrechen", so the case may have gained just the
  // colleague's entry: the number from the start plus one. The first list covers more than this
  // case and is filtered for it; an entry may have no case, hence the optional access.
  const book = await (await lawyer.get(`/api/kanzlei/fristen?caseId=${caseId}`)).json()
  expect(book.items).toHaveLength(
    items.filter((item: LegalDeadlineItem) => item.case?.id === caseId).length + 1,
  )
})

test('whoever corrects the day of a deadline after its answer got lost is told that there are two', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { items } = await (await (await apiAs('lawClerk')).get('/api/kanzlei/fristen')).json()
  await signIn('lawClerk', `/fristenbuch?akte=${items[0].case.id}`)
  await page.getByRole('button', { name: 'Neue Frist' }).click()
  const sheet = page.getByRole('dialog', { name: 'Frist berechnen' })
  const enter = sheet.getByRole('button', { name: 'Frist eintragen' })
  await sheet.getByLabel('Zustellung am').fill('03.03.2026')
  await loseAnswer(page, '**/api/kanzlei/fristen')
  await enter.click()
  await expect(sheet.getByText('Keine Verbindung zum Server')).toBeVisible()
  // The first attempt was made with 03.03.2026 and was stored although no answer came. With
  // another day the second click is no repetition, so a second deadline comes into being, and the
  // user has to learn of the first one.
  await sheet.getByLabel('Zustellung am').fill('04.03.2026')
  await enter.click()
  await expect(page.getByText('Auch Dein erster Versuch wurde gespeichert')).toBeVisible()
})

test('a deadline whose answer got lost is not offered again once the page was closed', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { items } = await (await (await apiAs('lawClerk')).get('/api/kanzlei/fristen')).json()
  await signIn('lawClerk', `/fristenbuch?akte=${items[0].case.id}`)
  const open = page.getByRole('button', { name: 'Neue Frist' })
  await open.click()
  const sheet = page.getByRole('dialog', { name: 'Frist berechnen' })
  const served = sheet.getByLabel('Zustellung am')
  await served.fill('03.03.2026')
  await sheet.getByLabel('Titel').fill('Berufung Haug')
  // The first half is the counterpart to the second: what was typed and never sent has to come
  // back after a reload, with a hint that it is left over.
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await open.click()
  await expect(sheet.getByLabel('Titel')).toHaveValue('Berufung Haug')
  const isLeftOver = sheet.getByText('Diese Angaben hast Du vorhin begonnen')
  await expect(isLeftOver).toBeVisible()

  await loseAnswer(page, '**/api/kanzlei/fristen')
  await sheet.getByRole('button', { name: 'Frist eintragen' }).click()
  await expect(sheet.getByText('Keine Verbindung zum Server')).toBeVisible()
  // Without this pause the reload could come before anything was written down, and the empty sheet
  // below would prove nothing.
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await open.click()
  // This text is awaited first, because toHaveCount(0) would also pass while the sheet isn't drawn
  // yet.
  await expect(sheet.getByText('Wähl Fristart und Datum')).toBeVisible()
  await expect(served).toHaveValue('')
  await expect(isLeftOver).toHaveCount(0)
})

test('a name that is typed on the button between two fields takes no other one out', async ({
  page,
  signIn,
}) => {
  await signIn('lawClerk', '/fristenbuch')
  await page.getByRole('button', { name: 'Akte anlegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Akte anlegen' })
  const client = sheet.getByRole('textbox', { name: 'Name 1' })
  await client.fill('Gertrud Häberle')
  await client.press('Tab')
  await page.keyboard.press('Tab')
  const remove = sheet.getByRole('button', { name: 'Gertrud Häberle entfernen' })
  await expect(remove).toBeFocused()
  // The focus is on the button that removes the first name. The typed text holds two spaces and
  // ends with Enter, and these are the keys that normally press a focused button. Neither may do
  // so here.
  await page.keyboard.type('Karl Heinz Maier\n')
  await expect(client).toHaveValue('Gertrud Häberle')
  await expect(remove).toBeFocused()
})

/**
 * Opens the sheet for a new case file and stops where the conflict check has found an opponent.
 * The typed name has a hyphen and no legal form, the one found has a space and "GmbH", and the two
 * still have to match. The create button is looked up inside the sheet, because the button that
 * opens the sheet has the same name.
 */
async function checkLenz(page: Page) {
  await page.getByRole('button', { name: 'Akte anlegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Akte anlegen' })
  await sheet.getByRole('textbox', { name: 'Name 1' }).fill('Lenz-Logistik')
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  await expect(sheet.getByText('„Lenz Logistik GmbH“ ist Gegner in Akte')).toBeVisible()
  await sheet.getByLabel('Aktenzeichen (intern)').fill('300/26')
  return { sheet, create: sheet.getByRole('button', { name: 'Akte anlegen' }) }
}

test('another client’s opponent becomes a client only once a lawyer has cleared it', async ({
  page,
  signIn,
  openAs,
}) => {
  // The clerk gets a page of their own through openAs, so the lawyer can go through the same check
  // afterwards on the test's main page.
  const clerks = await checkLenz(await openAs('lawClerk', '/fristenbuch'))
  await expect(clerks.sheet.getByText('Entscheiden dürfen nur Berufsträger.')).toBeVisible()
  await expect(clerks.create).toBeDisabled()

  await signIn('secondLawyer', '/fristenbuch')
  const { sheet, create } = await checkLenz(page)
  // Being a lawyer isn't enough: the button stays disabled until the conflict is cleared with a
  // reason.
  await expect(create).toBeDisabled()
  await sheet.getByRole('button', { name: 'Entscheiden' }).click()
  await sheet.getByLabel('Entscheidung begründen').fill('Anderer Sachverhalt, beide haben zugestimmt.')
  await sheet.getByRole('button', { name: 'Freigeben' }).click()
  await expect(sheet.getByText('Freigegeben von Cem Yilmaz')).toBeVisible()
  const sent = await loseAnswer(page, '**/api/kanzlei/akten')
  await create.click()
  await expect(sheet.getByText('Keine Verbindung zum Server')).toBeVisible()
  await create.click()
  await expect(page).toHaveURL(/\/projekte\/.+tab=kanzlei/)
  expect(sent()).toBe(1)
  await expect(page.getByRole('heading', { name: 'Lenz-Logistik' })).toBeVisible()

  await page.goto('/fristenbuch')
  // The same name and file number are entered again, now that the case file exists, and both have
  // to be reported as taken. The sheet from above can be used again, since a locator looks for its
  // element anew at every use.
  await checkLenz(page)
  await expect(sheet.getByText('Dieses Aktenzeichen hat schon „Lenz-Logistik“.')).toBeVisible()
  await expect(sheet.getByText('„Lenz-Logistik“ gibt es schon.')).toBeVisible()
})

test('a case file whose answer got lost takes what was changed since, and is not offered again', async ({
  page,
  signIn,
}) => {
  await signIn('lawClerk', '/fristenbuch')
  const sheet = page.getByRole('dialog', { name: 'Akte anlegen' })
  const client = sheet.getByRole('textbox', { name: 'Name 1' })
  const number = sheet.getByLabel('Aktenzeichen (intern)')
  const open = () => page.getByRole('button', { name: 'Akte anlegen' }).click()
  const create = () => sheet.getByRole('button', { name: 'Akte anlegen' }).click()
  async function createUnheard(name: string, fileNumber: string) {
    await open()
    await client.fill(name)
    await sheet.getByRole('button', { name: 'Prüfen' }).click()
    await number.fill(fileNumber)
    const sent = await loseAnswer(page, '**/api/kanzlei/akten')
    // The wait starts before the click, so that the response can't slip by unnoticed. Once the
    // list of cases has been fetched again, it can hold the file whose answer got lost, and only
    // then does it mean something that the sheet doesn't report its own number as taken.
    const listed = page.waitForResponse(/\/api\/cases\?/)
    await create()
    await expect(sheet.getByText('Keine Verbindung zum Server')).toBeVisible()
    await listed
    return sent
  }

  const sent = await createUnheard('Saskia Wünsche', '303/26')
  await expect(sheet.getByText('Dieses Aktenzeichen hat schon')).toHaveCount(0)
  await number.fill('304/26')
  await create()
  await expect(page).toHaveURL(/\/projekte\/.+tab=kanzlei/)
  await expect(page.getByText('304/26').first()).toBeVisible()
  // The number was changed from 303/26 to 304/26 between the two clicks. The page shows the new
  // number and the count is still 1, so the change went into the file that was already there.
  expect(sent()).toBe(1)

  await page.goto('/fristenbuch')
  await createUnheard('Ida Kranz', '305/26')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await open()
  await expect(sheet.getByText('Diese Angaben hast Du vorhin begonnen')).toHaveCount(0)
  await expect(client).toHaveValue('')
})

test('a file number that a colleague has just given is not given again unseen', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('lawClerk', '/fristenbuch')
  await page.getByRole('button', { name: 'Akte anlegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Akte anlegen' })
  await sheet.getByRole('textbox', { name: 'Name 1' }).fill('Marta Quell')
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  const colleague = await apiAs('lawyer')
  const parties = [{ name: 'Jens Ruhland', role: 'mandant' }]
  // The colleague's file needs the id of a conflict check, so the check is posted first. All this
  // happens after the clerk's own check, whose sheet therefore can't have seen 306/26 yet.
  const check = await colleague.post('/api/kanzlei/kollision', { data: { names: parties, caseId: null } })
  const { id: conflictCheckId } = await check.json()
  const data = { name: 'Ruhland', details: { aktenzeichen_intern: '306/26' }, parties, conflictCheckId }
  await expect(await colleague.post('/api/kanzlei/akten', { data })).toBeOK()

  await sheet.getByLabel('Aktenzeichen (intern)').fill('306/26')
  const create = sheet.getByRole('button', { name: 'Akte anlegen' })
  // The first click is held up by the notice about the number. The second click, with the notice
  // in view, creates the file all the same.
  await create.click()
  await expect(sheet.getByText('Dieses Aktenzeichen hat schon „Ruhland“.').first()).toBeVisible()
  await create.click() // it may be meant
  await expect(page).toHaveURL(/\/projekte\/.+tab=kanzlei/)
})

test('who enters a deadline is told when the holidays have moved it since it was reckoned', async ({
  page,
  signIn,
  apiAs,
}) => {
  const lawyer = await apiAs('lawyer')
  await signIn('lawClerk', '/fristenbuch')
  await page.getByRole('button', { name: 'Neue Frist' }).click()
  const sheet = page.getByRole('dialog', { name: 'Frist berechnen' })
  await sheet.getByLabel('Zustellung am').fill('06.12.2025')
  // One month from 06.12.2025 ends on 06.01.2026, Epiphany, a public holiday in Baden-Württemberg,
  // so the end moves to Wednesday 07.01.2026. Hesse doesn't have this holiday: once the company's
  // state is HE, the end is Tuesday 06.01.2026, and the entry has to name both days.
  await expect(sheet.getByText('Fristende Mi, 07.01.2026')).toBeVisible()
  await sheet.getByLabel('Akte').click()
  await page.getByRole('option', { name: 'Nagel ./. Hausverwaltung Süd' }).click()
  await expect(await lawyer.patch('/api/settings/company', { data: { state: 'HE' } })).toBeOK()
  await sheet.getByRole('button', { name: 'Frist eintragen' }).click()
  await expect(page.getByText('Das Fristende ist jetzt Di, 06.01.2026, nicht Mi, 07.01.2026.')).toBeVisible()
  // The state belongs to the company and not to this page, so it is set back to the one that the
  // first reckoning fits.
  await expect(await lawyer.patch('/api/settings/company', { data: { state: 'BW' } })).toBeOK()
})
