/*
 * Tests the book of legal deadlines with several people at work on it. The signed-in page is what
 * one person sees, while API contexts and a second page act as colleagues, so the tests can change
 * an entry behind an open view. They follow a deadline from entry through the check by a second
 * person to completion with a proof, and cover the check at the end of the day, refreshing,
 * printing and access. Days are reckoned from today, so the expected states hold whenever the
 * tests run.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { DeadlineBookList, LegalDeadlineItem } from '@vandrel/shared/wire/law'
import type { APIRequestContext, Locator } from '@playwright/test'
import { textsOnPaper } from '../editor/printed'
import { expect, test } from '../testing/fixtures'

const day = (iso: string) => formatIsoDate(iso)

async function entriesOf(api: APIRequestContext): Promise<LegalDeadlineItem[]> {
  // Asks for all entries, whatever their state, with the rights of the person the API context
  // belongs to.
  const list: DeadlineBookList = await (await api.get('/api/kanzlei/fristen?view=alle')).json()
  return list.items
}

/** The two days that a second person reads off the paper. */
async function typeDays(sheet: Locator, dueDate: string, triggerDate: string) {
  await sheet.getByLabel('Fristende').fill(day(dueDate))
  await sheet.getByLabel('Zustellung am').fill(day(triggerDate))
  await sheet.getByRole('button', { name: 'Prüfung festhalten' }).click()
}

test('a deadline is checked by a second person, extended, and finished with a proof', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  const clerk = await apiAs('lawClerk')
  const file = (await entriesOf(clerk)).find(({ case: found }) => found?.name.startsWith('Weidner'))!.case!
  const triggerDate = addDays(todayIso(), -3)
  // Entered through the API as the clerk, which makes the clerk the one person who may not check
  // it.
  const answer = await clerk.post('/api/kanzlei/fristen', {
    data: {
      ...{ ruleId: 'berufung_begruendung', triggerKind: 'zustellung', triggerDate, customOffset: null },
      ...{ verkuendungDate: null, abroad: false, caseId: file.id, title: 'Berufung Weidner begründen' },
      ...{ dueDateOverride: null, overrideReason: null },
    },
  })
  await expect(answer).toBeOK()
  // The server works out the due date. The test takes it from the answer and reckons from it,
  // without repeating the legal rules.
  const { dueDate } = ((await answer.json()) as LegalDeadlineItem).deadline

  // Who entered it can't check it.
  const clerksPage = await openAs('lawClerk', '/fristenbuch')
  await clerksPage.getByRole('button', { name: 'Berufung Weidner begründen' }).click()
  const clerksSheet = clerksPage.getByRole('dialog', { name: 'Berufung Weidner begründen' })
  await expect(clerksSheet.getByText('prüfen muss jemand anderes')).toBeVisible()
  await expect(clerksSheet.getByRole('button', { name: 'Erledigungsvermerk' })).toBeVisible()
  // Comes after the checks for visible parts of the sheet, because toBeHidden would also pass
  // while the sheet is still empty.
  await expect(clerksSheet.getByRole('button', { name: 'Prüfen' })).toBeHidden()
  await expect(clerksSheet.getByText('Steht hier ein falscher Tag?')).toBeVisible()

  // The second person is stopped at another day than the one entered.
  await signIn('lawyer', '/fristenbuch')
  const row = page.getByRole('button', { name: 'Berufung Weidner begründen' })
  await row.click()
  const sheet = page.getByRole('dialog', { name: 'Berufung Weidner begründen' })
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  // The field does not offer the entered day: the second person has to read it off the paper, or
  // the check would only confirm what is already there.
  await expect(sheet.getByLabel('Fristende')).toHaveValue('')
  // One day too late, with the right day of service: a single wrong day is enough to refuse the
  // check.
  await typeDays(sheet, addDays(dueDate, 1), triggerDate)
  await expect(sheet.getByRole('alert')).toContainText('passt nicht zum Eintrag')
  await typeDays(sheet, dueDate, triggerDate)
  await expect(sheet.getByText('Geprüft von Helene Brandt')).toBeVisible()

  // Closed and opened again, the clerk's sheet must show the check made on the other page.
  await clerksSheet.getByRole('button', { name: 'Schließen' }).click()
  await clerksPage.getByRole('button', { name: 'Berufung Weidner begründen' }).click()
  await expect(clerksSheet.getByText('Geprüft von Helene Brandt')).toBeVisible()

  const extended = addDays(dueDate, 14)
  await sheet.getByRole('button', { name: 'Verlängern' }).click()
  await sheet.getByLabel('Neues Fristende').fill(day(extended))
  await sheet.getByLabel('Vermerk').fill('Verfügung des Vorsitzenden')
  await sheet.getByRole('button', { name: 'Verlängerung eintragen' }).click()
  await expect(sheet.getByText(`verlängert, vorher ${day(dueDate)}`)).toBeVisible()
  // The check was for the old day, so the extension makes the deadline unchecked again.
  await expect(sheet.getByText('Eingetragen · Prüfung offen')).toBeVisible()
  // The entry in the history starts with a day and a time, as in "12.03. 16:42 Verlängert".
  await expect(sheet.getByRole('listitem').filter({ hasText: /^\S+ \d\d:\d\d Verlängert/ })).toBeVisible()

  await sheet.getByRole('button', { name: 'Erledigungsvermerk' }).click()
  const completion = page.getByRole('dialog', { name: 'Erledigungsvermerk' })
  await expect(completion).toContainText('Weidner ./. Autohaus Remstal')
  // An unchecked deadline may be finished all the same, but the dialog warns of it and the list of
  // finished ones says so later.
  await expect(completion.getByText('Diese Frist ist noch nicht geprüft.')).toBeVisible()
  // The note stays locked at first. fill() below waits until the steps before it have unlocked the
  // field.
  await expect(completion.getByRole('textbox', { name: 'Vermerk' })).toBeDisabled()
  await completion.getByRole('switch', { name: 'Schriftsatz ist versandt' }).click()
  await completion.getByRole('radio', { name: 'beA-Eingangsbestätigung' }).press(' ')
  await completion.getByRole('textbox', { name: 'Vermerk' }).fill('Begründung per beA an das OLG Stuttgart')
  await completion.getByRole('button', { name: 'Erledigungsvermerk setzen' }).click()
  await expect(completion).toBeHidden()
  // The open view no longer lists it. The same locator finds it again under the finished ones.
  await expect(row).toBeHidden()

  await page.getByRole('button', { name: 'Erledigt', exact: true }).click()
  await expect(page).toHaveURL(/ansicht=erledigt/)
  await expect(row).toContainText('Ungeprüft erledigt')

  await clerksPage.goto('/fristenbuch?ansicht=erledigt')
  await clerksPage.getByRole('button', { name: 'Berufung Weidner begründen' }).click()
  // The clerk gets only the hint that a lawyer can open the deadline again.
  await expect(clerksSheet.getByText('Dann öffnet ein Berufsträger die Frist wieder.')).toBeVisible()
})

test('a deadline proposed from court mail waits for the day of service', async ({ page, signIn }) => {
  await signIn('secondLawyer', '/fristenbuch')
  // The pattern asks for title, party and state in this order within one button name, so another
  // deadline with the same title does not match.
  await page.getByRole('button', { name: /Berufung einlegen.*Pohl.*Vorschlag/ }).click()
  const sheet = page.getByRole('dialog', { name: 'Berufung einlegen' })
  await expect(sheet.getByText('nur Dokumentdatum, bitte bestätigen')).toBeVisible()
  await sheet.getByRole('button', { name: 'Zustellung bestätigen' }).click()
  await expect(sheet.getByText('Gib das Datum vom Eingangsstempel')).toBeVisible()
  // Yesterday stands in for the day on the receipt stamp. It replaces the mere date of the
  // document, and confirming it makes the proposal an entry in the confirming person's name.
  await sheet.getByRole('textbox', { name: 'Datum' }).fill(day(addDays(todayIso(), -1)))
  await sheet.getByRole('button', { name: 'Bestätigen und eintragen' }).click()
  await expect(sheet.getByText('Eingetragen von Cem Yilmaz')).toBeVisible()
  await expect(sheet.getByText('nur Dokumentdatum')).toBeHidden()
})

test('the day ends with a look at what has gone out', async ({ page, signIn }) => {
  await signIn('lawyer', '/fristenbuch')
  await page.getByRole('button', { name: 'Ausgangskontrolle' }).click()
  const control = page.getByRole('region', { name: 'Ausgangskontrolle' })
  const confirm = control.getByRole('button', { name: 'Ausgangskontrolle für heute bestätigen' })
  await expect(control.getByText('2 Fristen sind heute noch offen oder ohne Nachweis.')).toBeVisible()
  // With deadlines still open, the day can only be confirmed once a note explains them.
  await expect(confirm).toBeDisabled()
  await control.getByLabel('Vermerk zu den offenen Fristen').fill('Geht heute Abend per beA raus')
  await confirm.click()
  // The record keeps who confirmed and when, the number still open and the note.
  await expect(control.getByText(/Helene Brandt, \d\d:\d\d Uhr · 2 offen – „Geht heute Abend/)).toBeVisible()
})

test('a deadline that a colleague opens again does not pass for done at the end of the day', async ({
  page,
  signIn,
  apiAs,
}) => {
  const colleague = await apiAs('secondLawyer')
  // Fetched once, before anything is finished, so the list still holds the entries that are closed
  // and opened again below.
  const today = (await entriesOf(colleague)).filter(({ deadline }) => deadline.dueDate === todayIso())
  const act = async ({ deadline }: LegalDeadlineItem, action: string, data: object) =>
    expect(await colleague.post(`/api/kanzlei/fristen/${deadline.id}/${action}`, { data })).toBeOK()
  for (const entry of today)
    await act(entry, 'erledigen', { proofKind: 'bea', proofDocumentId: null, note: 'Eingang 16:42' })

  await signIn('lawyer', '/fristenbuch')
  await page.getByRole('button', { name: 'Ausgangskontrolle' }).click()
  const control = page.getByRole('region', { name: 'Ausgangskontrolle' })
  await expect(control.getByText('Für heute ist alles mit Nachweis erledigt.')).toBeVisible()
  const missed = today.find(({ legal }) => legal?.notfrist)!
  // Opened again only after the page has said that all is done, so the page now shows an outdated
  // state.
  await act(missed, 'wiederoeffnen', { reason: 'Der Versand ist gescheitert' })
  // The confirmation must not go through on that outdated state: instead the page reports the open
  // deadline and asks for a note.
  await control.getByRole('button', { name: 'Ausgangskontrolle für heute bestätigen' }).click()
  await expect(control.getByText('Eine Frist ist heute noch offen oder ohne Nachweis.')).toBeVisible()
  await expect(control.getByLabel('Vermerk zu den offenen Fristen')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Notfristen heute/ })).toContainText('1')
})

test('a book narrowed to one file says so for a new deadline, and not at the end of the day', async ({
  page,
  signIn,
  apiAs,
}) => {
  const entries = await entriesOf(await apiAs('lawClerk'))
  const file = entries.find(({ case: found }) => found?.name.startsWith('Schreinerei Haug'))!.case!
  await signIn('lawClerk', `/fristenbuch?akte=${file.id}`)
  const early = page.getByRole('button', { name: /^Vorfristen heute/ })
  await expect(early).toContainText('1') // in another file
  await page.getByRole('button', { name: 'Neue Frist' }).click()
  const sheet = page.getByRole('dialog', { name: 'Frist berechnen' })
  // The narrowed book passes its file on to the new deadline, so nobody has to choose it.
  await expect(sheet.getByText(`Akte ${file.aktenzeichen} · ${file.name}`)).toBeVisible()
  await sheet.getByRole('button', { name: 'Abbrechen' }).click()

  await early.click()
  // The pattern ends right after the view, so it also proves that the file has gone from the
  // address. The tile counts over all files and must therefore open all of them.
  await expect(page).toHaveURL(/fristenbuch\?ansicht=heute$/)
  await page.getByRole('button', { name: 'Ausgangskontrolle' }).click()
  await page.getByRole('button', { name: 'Neue Frist' }).click()
  await sheet.getByLabel('Zustellung am').fill('03.03.2026')
  // Without a narrowed book the sheet has no file to take over and lets one choose it.
  await expect(sheet.getByRole('combobox', { name: 'Akte' })).toBeVisible()
})

test('a book that stays in view shows what a colleague changes, so that no old one goes onto paper', async ({
  page,
  signIn,
  apiAs,
}) => {
  const colleague = await apiAs('secondLawyer')
  const { deadline } = (await entriesOf(colleague)).find(({ deadline }) =>
    deadline.title.startsWith('Stellungnahme'),
  )!
  // Installed before the page loads, so that the timers of the book run on this clock from the
  // start and minutes pass at once.
  await page.clock.install()
  await signIn('lawyer', '/fristenbuch')
  const row = page.getByRole('main').getByText(deadline.title)
  await expect(row).toBeVisible()
  const data = { reason: 'Rechtsmittel nicht gewollt' }
  expect(await colleague.post(`/api/kanzlei/fristen/${deadline.id}/streichen`, { data })).toBeOK()
  // Nobody touches the page: within a minute it has to fetch the book by itself and drop the
  // cancelled deadline.
  await page.clock.runFor(60_000)
  await expect(row).toHaveCount(0)

  // From here on each request to the book fails. The page must then say from when its state is,
  // and not pass an old one off as current.
  await page.route('**/api/kanzlei/**', (route) => route.abort())
  await page.clock.runFor(5 * 60_000)
  await expect(page.getByText(/^Konnte nicht aktualisieren – Du siehst den Stand von/)).toBeVisible()
})

test('the book can be printed', async ({ page, signIn }) => {
  await signIn('lawyer', '/fristenbuch')
  // Waits for the loaded book, since pdf() prints whatever is there at that moment.
  await expect(page.getByRole('heading', { name: 'Überfällig' })).toBeVisible()
  await page.getByText('Stellungnahme zum Gutachten').click()
  await expect(page.getByRole('dialog')).toBeVisible() // the book is printed all the same
  // The texts found on the paper are joined into one string, so the checks below also work across
  // lines and pages.
  const texts = (await textsOnPaper(await page.pdf({ format: 'A4' }))).map(({ text }) => text).join(' ')
  expect(texts).toContain(`Fristenbuch · Stand ${day(todayIso())} · Offen`)
  // The order counts: the overdue entry comes before the others.
  expect(texts).toMatch(/Stellungnahme zum Gutachten.*Berufung einlegen.*Kündigungsschutzklage erheben/)
  // Buttons, counters and navigation belong to the screen and must not appear on paper.
  expect(texts).not.toMatch(/Neue Frist|Notfristen heute|Akte anlegen|Neuer Pendro/)
})

test('a firm without the pack is told where to get it', async ({ page, signIn }) => {
  await signIn('owner', '/fristenbuch')
  await expect(
    page.getByRole('heading', { name: 'Fristenbuch gibt es mit dem Paket „Anwaltskanzlei“' }),
  ).toBeVisible()
  // Checked after the heading has appeared, as a page still loading has no such button either.
  await expect(page.getByRole('button', { name: 'Neue Frist' })).toBeHidden()
})
