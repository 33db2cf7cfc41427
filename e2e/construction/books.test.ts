/*
 * Drives the construction part of a project through the browser: defects, site diary, notices that
 * become letters, securities and the invoice from a measurement. A test signs in with a role,
 * opens a project at its site tab or the inventory, works through the visible German labels and
 * then checks what the page, and at times the API, holds. Several tests open a second device or
 * window before anything is saved, so that one side works from an older state. Others let the
 * answer to a save get lost and repeat it. Order matters throughout: both sides must have loaded
 * before one of them saves, and routes must be in place before the click that they are to catch.
 */
import type { Page } from '@playwright/test'
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { openSection, siteId } from './sitePage'

/**
 * The image is kept in memory, so the upload below needs no file on disk.
 */
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

// The defect is followed through its whole life: refused while empty, recorded, photographed,
// accepted, reopened by undo, accepted again and finally written about. The deadline typed into
// the sheet, 24.12.2030, has to come out again in the letter.
test('a defect gets a photo, its subcontractor a letter, and it is accepted', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  const defects = await openSection(page, 'Mängel')

  await defects.getByRole('button', { name: 'Mangel erfassen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Mangel erfassen' })
  // The button that opens the sheet and the one that saves it share a name, so this one is looked
  // up inside the dialog. It is pressed while the sheet is still empty to get the message that
  // asks for a description.
  await sheet.getByRole('button', { name: 'Mangel erfassen' }).click()
  await expect(page.getByText('Beschreib den Mangel bitte kurz.')).toBeVisible()
  // Without exact, the name would also match a textbox whose name merely contains this word.
  await sheet.getByRole('textbox', { name: 'Mangel', exact: true }).fill('Fliese im Bad gesprungen')
  await sheet.getByLabel('Verantwortlich').fill('Elektro Seidel')
  await sheet.getByLabel('Beseitigen bis').fill('24.12.2030')
  await sheet.getByRole('button', { name: 'Mangel erfassen' }).click()
  // The number depends on the defects that the site already has when the test starts, so a change
  // to that starting data has to be followed here.
  await expect(page.getByText(/^Mangel Nr\. 5 erfasst, Frist 24\.12\.2030\.$/)).toBeVisible()

  const tile = defects.getByRole('listitem').filter({ hasText: 'Fliese im Bad gesprungen' })
  // The wait begins before the click and is awaited after it. A chooser that opened before anyone
  // listened would be missed, and the test would hang until its timeout.
  const choosing = page.waitForEvent('filechooser')
  await tile.getByRole('button', { name: 'Foto' }).click()
  await (await choosing).setFiles({ name: 'fliese.png', mimeType: 'image/png', buffer: PHOTO })
  await expect(tile.getByRole('link', { name: 'Foto 1' })).toBeVisible()

  await tile.getByRole('button', { name: 'Abnehmen' }).click()
  await expect(page.getByText('Abgenommen – die Frist ist erledigt.')).toBeVisible()
  await expect(tile).toBeHidden()
  // Undo brings the tile back. The next click needs no extra wait, because the locator is looked
  // up afresh and Playwright waits until the button is there.
  await page.getByRole('button', { name: 'Rückgängig' }).click()
  await tile.getByRole('button', { name: 'Abnehmen' }).click()
  await expect(tile).toBeHidden()
  // An accepted defect has left the list as it is first shown. With this filter the same tile
  // locator finds it again, which the letter below needs.
  await defects.getByRole('button', { name: 'Alle' }).click()
  await tile.getByRole('button', { name: 'Mängelrüge' }).click()
  await expect(page).toHaveURL(/\/dokumente\//)
  await expect(page.getByText('Bitte beseitigen Sie ihn bis zum 24.12.2030.')).toBeVisible()
})

// Two people have the same defect on screen, and one marks it as mended. The other then asks for a
// letter from a page that was loaded earlier, and has to get an explanation in place of a
// document.
test('no letter asks for what a colleague on the site has just ticked off', async ({
  page,
  openAs,
  signIn,
  apiAs,
}) => {
  const path = `/projekte/${await siteId(await apiAs())}?tab=bau`
  await signIn('owner', path)
  const site = await openAs('member', path)
  const defectIn = async (device: Page) =>
    (await openSection(device, 'Mängel'))
      .getByRole('listitem')
      .filter({ hasText: 'Steckdose hinter dem Tresen' })
  // Both lists are loaded, one after the other, before anything changes. Were the owner's page
  // opened after the click on site, it would show the new state from the start and the test would
  // prove nothing.
  const [shown, onSite] = [await defectIn(page), await defectIn(site)]
  await expect(shown.getByText('offen', { exact: true })).toBeVisible()
  await onSite.getByRole('button', { name: 'Beseitigt' }).click()
  // This message is awaited so that the change has gone through before the letter is asked for.
  await expect(site.getByText('Als beseitigt markiert.')).toBeVisible()

  await shown.getByRole('button', { name: 'Mängelrüge' }).click()
  await expect(
    page.getByText('Der Mangel ist inzwischen beseitigt. Ich habe nichts geschrieben.'),
  ).toBeVisible()
  // The refusal also brings the status on this page up to date, with no reload in between.
  await expect(shown.getByText('beseitigt', { exact: true })).toBeVisible()
  await expect(shown.getByRole('button', { name: 'Mängelrüge', exact: true })).toBeVisible()
})

// A form submission for a day without a diary entry puts that day under the heading for forms.
// Writing the entry through the API then has to take it out of there.
test('the diary names a day that was written on a form only, until it has that day, too', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('member')
  // The day must have no diary entry at the start, or it would not be listed as standing on forms
  // alone.
  const day = addDays(todayIso(), -200)
  const forms: FormRecord[] = await (await api.get('/api/forms')).json()
  // The form is found by its name because its id is not known here. If it is absent, the
  // destructuring throws at once, before anything is submitted.
  const { id } = forms.find(({ name }) => name === 'Bautagebuch-Eintrag')!
  // The form refers to its project by name, while the diary route further down takes the project's
  // id. The name therefore has to be that of the site that siteId returns.
  const data = { project: 'Praxis Lindner', entry_date: day, work_done: 'Tresen gesetzt' }
  await api.post(`/api/forms/${id}/submissions`, { data: { data } })

  const site = await siteId(api)
  await signIn('member', `/projekte/${site}?tab=bau`)
  const sheet = page.getByRole('group', { name: 'Nur auf Formularen' }).getByRole('link', {
    name: formatIsoDate(day),
  })
  await expect(sheet).toBeVisible()
  // The entry is written past the open page, which is why a reload follows.
  await api.put(`/api/bau/projects/${site}/diary/${day}`, {
    data: { staff: [], workDone: data.work_done, deliveries: '', hindrances: '', notes: '', photoIds: [] },
  })
  await page.reload()
  // A page that has not rendered yet also counts as not showing the link. Waiting for this heading
  // first gives the check for absence its meaning.
  await expect(page.getByText('Letzte Einträge')).toBeVisible()
  await expect(sheet).toBeHidden()
})

// The sheet announces the deadline before anything is saved. The first save then loses its answer,
// and pressing the button again has to lead to the one letter with the amounts and words that were
// typed.
test('a notice shows what it will enter, and becomes a letter', async ({ page, signIn, apiAs }) => {
  await signIn('owner', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  const notices = await openSection(page, 'VOB/B-Schreiben')
  await notices.getByRole('button', { name: 'Mehrkosten' }).click()

  const sheet = page.getByRole('dialog', { name: 'Mehrkosten (§ 2 Abs. 5/6 VOB/B)' })
  await sheet.getByLabel('Worum geht es?').fill('Zusätzliche Schränke im Labor')
  await sheet.getByLabel('Geplanter Beginn').fill('24.12.2030')
  await sheet.getByLabel('Geschätzte Mehrkosten').fill('1.250 €')
  // This line comes from the date typed above and stands in the sheet before the draft exists.
  await expect(sheet.getByText('24.12.2030 – Mehrkosten vereinbaren')).toBeVisible()
  // The loss is set up just before the first save. The function that comes back is read at the
  // end, where it has to give 1 although the button was pressed twice.
  const sent = await loseAnswer(page, '**/notices')
  await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()

  await expect(
    page.getByText('Entwurf „Mehrkosten Praxis Lindner“ angelegt – eine Frist im Projekt.'),
  ).toBeVisible()
  expect(sent()).toBe(1)
  await expect(page).toHaveURL(/\/dokumente\//)
  await expect(page.getByText('Zusätzliche Schränke im Labor')).toBeVisible()
  // The typed 1.250 € is read with the dot as thousands separator and comes back as 1.250,00 €.
  // The \s accepts an ordinary as well as a no-break space before the euro sign.
  await expect(page.getByText(/Mehrkosten schätzen wir auf 1\.250,00\s€ netto/)).toBeVisible()
})

// The first half turns a hindrance in yesterday's diary into a letter. The second makes a daywork
// slip from hours whose save has failed, so they must come from what the device still keeps.
test('a hindrance is announced since its day in the diary, and the daywork slip has the hours that still wait', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  await page.getByRole('button', { name: 'Tag davor' }).click()
  const yesterday = addDays(todayIso(), -1)
  // The change of day has to be finished before the field is filled, or the text could land in the
  // day that was open before.
  await expect(page.getByRole('button', { name: 'Tag wählen' })).toContainText(formatIsoDate(yesterday))
  await page.getByLabel('Behinderungen').fill('Strom fehlt')
  await page.getByRole('button', { name: 'Behinderung schriftlich anzeigen' }).click()
  await page.getByRole('button', { name: 'Entwurf anlegen' }).click()
  // The letter has to count from the day of the diary entry and not from the day on which it is
  // written.
  await expect(page.getByText(`seit dem ${formatIsoDate(yesterday)}`)).toBeVisible()

  await page.goBack()
  await page.getByRole('button', { name: 'Eigene Leute' }).click()
  // The day may already list other people, so the last row is the one to fill.
  await page.getByLabel('Name', { exact: true }).last().fill('Trupp Jonas')
  await page.getByLabel('Stunden je Person').last().fill('7,5')
  // One request to a diary day is cut off, and later ones pass because of times. The single star
  // stands for one path segment, here the date.
  await page.route('**/diary/*', (route) => route.abort(), { times: 1 })
  // Names match as parts and regardless of case, so this finds the save button whether it speaks
  // of an entry or of changes.
  await page.getByRole('button', { name: 'speichern' }).click()
  await expect(page.getByText('Ohne Netz gespeichert')).toBeVisible()
  const notices = await openSection(page, 'VOB/B-Schreiben')
  await notices.getByRole('button', { name: 'Stundenlohnzettel' }).first().click()
  await page.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await expect(page.getByRole('row').filter({ hasText: 'Trupp Jonas' })).toContainText('7,5')
})

// Both devices have typed the same notice before either saves. The second one to save must be told
// of the first letter, may turn back without losing its text, and gets another letter after saying
// yes.
test('a letter that a colleague has just written is made once more only after a question', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  const path = `/projekte/${await siteId(await apiAs())}?tab=bau`
  await signIn('owner', path)
  const colleague = await openAs('admin', path)
  for (const device of [page, colleague]) {
    const notices = await openSection(device, 'VOB/B-Schreiben')
    await notices.getByRole('button', { name: 'Bedenken' }).click()
    await device.getByLabel('Worum geht es?').fill('Estrich zu feucht')
  }
  await colleague.getByRole('button', { name: 'Entwurf anlegen' }).click()
  // Arriving at the document shows that the colleague's letter exists. Without this wait the two
  // saves could overtake each other and the question might appear on the other device.
  await expect(colleague).toHaveURL(/\/dokumente\//)

  await page.getByRole('button', { name: 'Entwurf anlegen' }).click()
  const question = page.getByRole('dialog', { name: 'Noch ein Schreiben?' })
  await expect(question).toContainText('„Bedenken Praxis Lindner“ hat inzwischen schon jemand angelegt')
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  // Turning down the question has to leave the sheet open with its text, since the next click
  // saves from there.
  await expect(page.getByLabel('Worum geht es?')).toHaveValue('Estrich zu feucht')
  await page.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await question.getByRole('button', { name: 'Ja, noch eines' }).click()
  await expect(page).toHaveURL(/\/dokumente\//)
})

// The text changes between the two attempts, so the second is no mere repetition of the first.
// Because the first was stored although its answer got lost, the page has to say that both exist.
test('a notice with a word added after its answer got lost tells that there are two', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  const notices = await openSection(page, 'VOB/B-Schreiben')
  await notices.getByRole('button', { name: 'Bedenken' }).click()
  const sheet = page.getByRole('dialog')
  await loseAnswer(page, '**/notices')
  for (const text of ['Estrich zu feucht', 'Estrich zu feucht, 4,2 CM-%']) {
    await sheet.getByLabel('Worum geht es?').fill(text)
    await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
    await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  }
  await expect(page.getByText('Auch Dein erster Versuch wurde gespeichert')).toBeVisible()
})

// Two sheets for the same defect are open at once, and each person changes a different field. A
// save that sent the whole older record would wipe out the colleague's invoice; the later clicks
// try the same with the status.
test('a colleague’s invoice and acceptance stay when an older list adds a retention and calls the defect mended', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  const api = await apiAs()
  const id = await siteId(api)
  await signIn('member', `/projekte/${id}?tab=bau`)
  const office = await openAs('owner', `/projekte/${id}?tab=bau`)
  const defectOn = (device: Page) =>
    device.getByRole('listitem').filter({ hasText: 'Steckdose hinter dem Tresen' })
  const openSheet = async (device: Page) => {
    await openSection(device, 'Mängel')
    await defectOn(device).getByRole('button', { name: 'Rechnung' }).click()
    return device.getByRole('dialog', { name: 'Rechnung des Nachunternehmers' })
  }
  // Both sheets are open before either is saved, so the member's sheet still lacks the invoice
  // that the owner is about to choose.
  const [mine, theirs] = [await openSheet(page), await openSheet(office)]
  await theirs.getByLabel('Rechnung', { exact: true }).click()
  // The option is looked up on the page and not in the sheet, so it is found wherever the open
  // list is attached.
  await office.getByRole('option', { name: 'Glas Mayr 2291' }).click()
  await theirs.getByRole('button', { name: 'Speichern' }).click()
  // The closed sheet is the sign that the colleague's save is done, and the older one follows it.
  await expect(theirs).toBeHidden()

  await mine.getByLabel('Einbehalt').fill('300 €')
  await mine.getByRole('button', { name: 'Speichern' }).click()
  // Both parts in one line prove the merge: the invoice from the colleague and the retention typed
  // here as 300 €.
  await expect(page.getByText(/Glas Mayr 2291 · Einbehalt 300,00\s€/)).toBeVisible()

  await defectOn(office).getByRole('button', { name: 'Abnehmen' }).click()
  await expect(defectOn(office)).toBeHidden()
  // This click comes from a list loaded before the acceptance. The defect has to stay accepted, so
  // the message speaks of that and the tile disappears, as it did for the colleague.
  await defectOn(page).getByRole('button', { name: 'Beseitigt' }).click()
  await expect(page.getByText('Abgenommen – die Frist ist erledigt.')).toBeVisible()
  await expect(defectOn(page)).toBeHidden()
})

// Three sheets that keep drafts go through the same test. An empty tab stands for the inventory,
// which is a page of its own and needs no project. For the security, the opening and the saving
// button have the same label.
for (const { name, tab, begin, field, save } of [
  {
    name: 'a security',
    tab: 'Bürgschaften',
    begin: 'Bürgschaft erfassen',
    field: 'Bürge',
    save: 'Bürgschaft erfassen',
  },
  {
    name: 'a letter',
    tab: 'VOB/B-Schreiben',
    begin: 'Bedenken',
    field: 'Worum geht es?',
    save: 'Entwurf anlegen',
  },
  { name: 'a tool', tab: '', begin: 'Gegenstand', field: 'Name', save: 'Anlegen' },
])
  test(`${name} outlasts a closed page until it is saved, and is made once`, async ({
    page,
    signIn,
    apiAs,
  }) => {
    // Locators are looked up again at each use, so these two stay valid across the reloads below.
    const sheet = page.getByRole('dialog')
    const entry = sheet.getByLabel(field)
    // After a reload the sheet is closed and has to be opened again, by way of the tab where there
    // is one.
    async function open() {
      if (tab) await page.getByRole('tab', { name: tab }).click()
      await page.getByRole('button', { name: begin }).first().click()
    }
    await signIn('owner', tab ? `/projekte/${await siteId(await apiAs())}?tab=bau` : '/inventar')
    await open()
    await entry.fill('Wand im Labor')
    await page.waitForTimeout(1000) // the writer pauses
    await page.reload()
    await open()
    await expect(entry).toHaveValue('Wand im Labor')

    // One pattern covers the three cases and is anchored at the end, so it matches /api/inventory
    // or a path ending in /notices, but not a longer path to a single item.
    const sent = await loseAnswer(page, /\/api\/(inventory|.*\/securities|.*\/notices)$/)
    await sheet.getByRole('button', { name: save }).click()
    await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
    await page.reload()
    // The lost answer belonged to a save that did go through, so its text must not return as a
    // draft. The field is checked after a pause, because it would also be empty just before a
    // draft came back.
    await open()
    await page.waitForTimeout(1000) // what a closed page has left comes back within a second
    await expect(entry).toHaveValue('')
    await entry.fill('Wand im Labor')
    await sheet.getByRole('button', { name: save }).click()
    await expect(sheet).toBeHidden()
    // The same text was saved once before the reload and once after it, and the count still has to
    // be 1.
    expect(sent()).toBe(1)
  })

// The progress shown in the measurement has to reappear in the message, and the amount that
// results from it in the draft.
test('a measurement becomes the draft of an invoice', async ({ page, signIn, apiAs }) => {
  await signIn('owner', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  const billing = await openSection(page, 'Aufmaß & Abrechnung', 'Aufmaß und Abrechnung')
  await expect(billing.getByText('54,62 %')).toBeVisible()
  // The two quantities stand in neighbouring cells, whose texts may follow each other with or
  // without a space; \s* allows for both.
  await expect(billing.getByRole('row', { name: /Innentür/ })).toContainText(/6 Stk\s*8 Stk/)

  await billing.getByRole('button', { name: 'Abschlag nach Aufmaß' }).click()
  await expect(
    page.getByText('Abschlag nach Aufmaß angelegt (54,62 % Leistungsstand) – bitte prüfen.'),
  ).toBeVisible()
  await expect(page).toHaveURL(/\/dokumente\//)
  // The amount can stand in more than one place of the document, and the first is enough.
  await expect(page.getByText(/4\.891,60\s€/).first()).toBeVisible()
})

// Two devices write the same empty day with different words. The second save must neither
// overwrite the first nor fail, but join the two texts.
test('a day that two people write keeps the words of both', async ({ page, signIn, openAs, apiAs }) => {
  const site = `/projekte/${await siteId(await apiAs())}?tab=bau`
  const work = 'Ausgeführte Leistungen'
  await signIn('member', site)
  const office = await openAs('owner', site)
  await page.getByLabel(work).fill('Sockelleisten gesetzt')
  // Both texts are typed before either is saved, so the later save starts from a day that did not
  // yet have the other's words.
  await office.getByLabel(work).fill('Türen geliefert')
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(page.getByText('gespeichert', { exact: true })).toBeVisible()
  await office.getByRole('button', { name: 'Eintrag speichern' }).click()

  await expect(office.getByText('Jemand hat diesen Tag inzwischen auch geändert.')).toBeVisible()
  // The writer's own words come first, and those already saved follow on a new line.
  await expect(office.getByLabel(work)).toHaveValue('Türen geliefert\nSockelleisten gesetzt')
  // The first device sees the joined text after loading the day again, so it is stored and not
  // just displayed at the office.
  await page.reload()
  await expect(page.getByLabel(work)).toHaveValue('Türen geliefert\nSockelleisten gesetzt')
})

// The server has stored a save that the page believes failed. When the writer goes on, the older
// text must count as their own: joining it as if from a colleague would give the field a second
// line with Sockelleisten.
test('a day whose answer gets lost is written on, without its older text beside it', async ({
  page,
  signIn,
  apiAs,
}) => {
  const work = page.getByLabel('Ausgeführte Leistungen')
  const waiting = page.getByText('Ein Eintrag wartet auf Netz.')
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  // A window of the same context shares its storage, so it has to show the waiting entry and later
  // its disappearance as well.
  const otherWindow = await page.context().newPage()
  await otherWindow.goto(page.url())
  const waitingThere = otherWindow.getByText('Ein Eintrag wartet auf Netz.')
  await expect(otherWindow.getByLabel('Ausgeführte Leistungen')).toBeVisible()
  await work.fill('Sockelleisten')
  let isLost = false
  await page.route('**/diary/*', async (route) => {
    if (isLost || route.request().method() !== 'PUT') return route.fallback()
    // The flag is set before the first await, so a second save that arrives meanwhile is let
    // through. The fetch delivers the request to the server, and the abort then withholds the
    // answer from the page.
    isLost = true
    await route.fetch()
    await route.abort()
  })
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(waiting).toBeVisible()
  await expect(waitingThere).toBeVisible()

  await work.fill('Sockelleisten gesetzt')
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(page.getByText('gespeichert', { exact: true })).toBeVisible()
  await expect(work).toHaveValue('Sockelleisten gesetzt')
  await expect(waiting).toBeHidden()
  await expect(waitingThere).toBeHidden()
})

/**
 * Moves the page's clock to the given moment and reports a change of visibility, as when a phone
 * is taken up again. The event is sent by hand because the tab stays in front throughout; setting
 * the clock alone would not send it.
 */
async function sleepUntil(page: Page, moment: string) {
  await page.clock.setFixedTime(new Date(moment))
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
}

// The link to the camera is followed straight after typing, without saving, first online and then
// offline. The second round adds to the first, so Zarge gesetzt becomes Zarge gesetzt, Tür fehlt.
test('a photo taken while the day is written keeps its words, also without network', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const id = await siteId(api)
  const work = page.getByLabel('Ausgeführte Leistungen')
  await signIn('member', `/projekte/${id}?tab=bau`)
  await expect(work).toHaveValue('')
  for (const isOffline of [false, true]) {
    await context.setOffline(isOffline)
    // The caret goes to the end first, or the second round's words could land before those of the
    // first.
    await work.press('End')
    await work.pressSequentially(isOffline ? ', Tür fehlt' : 'Zarge gesetzt')
    const written = await work.inputValue()
    await page.getByRole('link', { name: 'Foto aufnehmen' }).click()
    await expect(page).toHaveURL(/\/erfassen/)
    await page.goBack()
    await expect(work).toHaveValue(written)
  }
  await context.setOffline(false)
  // The words go out some time after the network is back, so the API is asked repeatedly until it
  // has both parts.
  await expect
    .poll(
      async () =>
        (await (await api.get(`/api/bau/projects/${id}/diary/${todayIso()}`)).json()).entry.workDone,
    )
    .toBe('Zarge gesetzt, Tür fehlt')
})

// The camera takes over the day of the diary that led to it. That must hold on the same evening,
// even after going back and forth, but lapse by the next morning, whether the app stayed open or
// was loaded anew.
test('photos taken the next morning are no longer those of the day whose diary led to the camera', async ({
  page,
  signIn,
  apiAs,
}) => {
  const site = `/projekte/${await siteId(await apiAs())}?tab=bau`
  const camera = page.getByRole('link', { name: 'Foto aufnehmen' })
  const earlierDay = page.getByText('Was Du hier erfasst, kommt zum 11.03.2026.')
  // The clock is installed before the page is opened, so the app starts on 12.03.2026 and one step
  // back gives the 11.03.2026 of the hint.
  await page.clock.install({ time: new Date('2026-03-12T16:30:00+01:00') })
  await signIn('member', site)
  await page.getByRole('button', { name: 'Tag davor' }).click()
  await camera.click()
  await expect(earlierDay).toBeVisible()
  await page.goBack() // to write on where one was
  await expect(page.getByRole('button', { name: 'Tag wählen' })).toHaveText('11.03.2026')
  await camera.click()
  await expect(earlierDay).toBeVisible()
  await sleepUntil(page, '2026-03-13T07:00:00+01:00')
  await expect(earlierDay).toBeHidden()

  // The clock now stands on the 13th, and the camera is opened from that current day. By the
  // reload on the 14th it is a past day and must not be taken up again.
  await page.goto(site)
  await camera.click()
  await expect(page).toHaveURL(/\/erfassen/)
  await sleepUntil(page, '2026-03-14T07:00:00+01:00')
  await page.reload() // the phone has closed the app meanwhile
  // The heading proves that the page is there before the hint is found missing.
  await expect(page.getByRole('heading', { name: 'Erfassen' })).toBeVisible()
  await expect(page.getByText(/^Was Du hier erfasst, kommt zum/)).toBeHidden()
})

// Two nights pass with the app open. After the first nothing has been typed, so the diary moves on
// to the 13th; after the second there is unsaved text, so it stays on the 13th.
test('an app left open overnight puts the next day’s work into the next day', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const id = await siteId(api)
  const work = page.getByLabel('Ausgeführte Leistungen')
  const day = page.getByRole('button', { name: 'Tag wählen' })
  async function save(text: string) {
    await work.fill(text)
    await page.getByRole('button', { name: 'Eintrag speichern' }).click()
    await expect(page.getByText('gespeichert', { exact: true })).toBeVisible()
  }
  await page.clock.install({ time: new Date('2026-03-12T16:30:00+01:00') })
  await signIn('member', `/projekte/${id}?tab=bau`)
  await expect(work).toHaveValue('')

  await sleepUntil(page, '2026-03-13T07:00:00+01:00')
  await save('Türen gehängt')
  await work.fill('Türen gehängt, Klinken fehlen')
  await sleepUntil(page, '2026-03-14T07:00:00+01:00')
  await expect(day).toHaveText('13.03.2026') // what was typed in the evening belongs to it

  const { items } = await (await api.get(`/api/bau/projects/${id}/diary?month=2026-03`)).json()
  // The list must have exactly this one entry: none for the 12th, on which the app was opened, and
  // without the words that were typed but not saved.
  expect(items).toMatchObject([{ date: '2026-03-13', workDone: 'Türen gehängt' }])
})
