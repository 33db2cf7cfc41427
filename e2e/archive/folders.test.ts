/*
 * Drives the archive screen in a browser and checks folders, smart folders, drop zones, filing
 * rules and who may see what. Where a test needs a special starting point, such as a closed folder
 * or a share link, it makes it through the API first and then opens the page. The small helpers at
 * the top return locators, which are resolved anew at each use, so they can be built before the
 * element exists and reused after a reload. Expectations on locators retry, while a plain expect
 * on an API answer reads once, so the tests wait for a visible sign of success before they ask the
 * server.
 */
import type { Locator, Page } from '@playwright/test'
import { demoPeople } from '@vandrel/local-server'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { FilingZone, FolderNode } from '@vandrel/shared/wire/folders'
import { holdFileOver } from '../testing/fileDrag'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * The exact match matters because a plain string would also accept any navigation whose name
 * merely contains the word.
 */
const treeOn = (page: Page) => page.getByRole('navigation', { name: 'Ordner', exact: true })

/** The folder's own button: its name, and then at most a count. */
const folderOn = (page: Page, name: string) =>
  treeOn(page).getByRole('button', { name: new RegExp(`^${name}( \\d.*)?$`) })

/**
 * Takes the first match because a title may occur more than once in the list, and a locator with
 * several matches makes an action or a visibility check fail.
 */
const paper = (page: Page, title: string | RegExp) =>
  page.locator('.archive-documents').getByText(title).first()

/**
 * Opens the select and picks an option. The option is looked up on the whole page and not inside
 * the select's own sheet, so it is found wherever the open list is attached.
 */
async function choose(select: Locator, option: string | RegExp) {
  await select.click()
  await select.page().getByRole('option', { name: option }).click()
}

// The upload link is made before signing in, so it exists by the time the owner deletes the
// folder. Deleting takes a menu entry, a second menu entry and a dialog, and the dialog has to
// name the recipient label given to the link.
test('whoever deletes a folder is told whose upload link ends with it', async ({ page, signIn, apiAs }) => {
  const api = await apiAs()
  const { id } = await (await api.post('/api/folders', { data: { name: 'Belege Hofer' } })).json()
  const link = { resourceType: 'folder', resourceId: id, mode: 'upload', expiresInDays: 30 }
  await api.post('/api/share-links', { data: { ...link, recipientLabel: 'Familie Hofer', watermark: false } })
  await signIn('owner', '/ablage')
  await folderOn(page, 'Belege Hofer').hover()
  await treeOn(page).getByRole('button', { name: 'Ordner „Belege Hofer“: Aktionen' }).click()
  // The anchor keeps this from matching the second step, whose label begins with another word.
  await page.getByRole('menuitem', { name: /^Löschen/ }).click()
  await page.getByRole('menuitem', { name: /^Wirklich löschen/ }).click()
  await expect(page.getByText('Damit endet der Upload-Link für Familie Hofer.')).toBeVisible()
  await page.getByRole('button', { name: 'Ja, löschen' }).click()
  // Counts instead of checking visibility, and retries until the tree has dropped the folder.
  await expect(folderOn(page, 'Belege Hofer')).toHaveCount(0)
})

test('a filter becomes a smart folder, which keeps what its editor does not show', async ({
  page,
  signIn,
}) => {
  // The filter comes in through the address. min=1600 has to show up as "ab 1.600,00 €" and
  // from=2020-01-01 as "seit 01.01.2020" in the sheet below.
  await signIn('owner', '/ablage?type=rechnung&min=1600&from=2020-01-01')
  await page.getByRole('button', { name: 'Als intelligenten Ordner speichern' }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer intelligenter Ordner' })
  await expect(sheet).toContainText('Rechnung · ab 1.600,00 € · seit 01.01.2020')

  // Sent without a name on purpose. The message must lie in the visible part of the sheet, since
  // one that is scrolled out of sight would not help.
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  await expect(sheet.getByText('Gib dem Ordner einen Namen.')).toBeInViewport()
  await sheet.getByLabel('Name').fill('Große Rechnungen')
  await page.keyboard.press('Enter')

  // Saving also opens the new folder: the tree marks it as the current page, and its list already
  // follows the conditions.
  await expect(folderOn(page, 'Große Rechnungen')).toHaveAttribute('aria-current', 'page')
  await expect(paper(page, 'Brandner 40-1187')).toBeVisible()

  await folderOn(page, 'Große Rechnungen').hover()
  await treeOn(page).getByRole('button', { name: 'Ordner „Große Rechnungen“: Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Bearbeiten/ }).click()
  // The dot is a German thousands separator, so this means 1700 and not 1.7. The paper checked
  // here was listed from 1600 and must vanish from 1700, so its amount lies between the two.
  await page.getByLabel('Betrag ab').fill('1.700')
  await page.keyboard.press('Enter')
  // Only the amount was edited. Type and start date must still stand in the summary, which fails
  // if saving writes back nothing but the fields of the editor.
  await expect(page.locator('#main')).toContainText('Rechnung · ab 1.700,00 € · seit 01.01.2020')
  await expect(paper(page, 'Brandner 40-1187')).toBeHidden()
})

test('two people who change the conditions of a smart folder at once keep both', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/ablage')
  const colleague = await openAs('admin', '/ablage')
  // Both editors are opened before either is saved, so the colleague's form starts from conditions
  // that do not yet contain the amount. Opening the second one later would hide the conflict this
  // test is about.
  for (const screen of [page, colleague]) {
    await folderOn(screen, 'Unbezahlt').hover()
    await treeOn(screen).getByRole('button', { name: 'Ordner „Unbezahlt“: Aktionen' }).click()
    await screen.getByRole('menuitem', { name: /^Bearbeiten/ }).click()
  }
  await page.getByLabel('Betrag ab').fill('100')
  await page.keyboard.press('Enter')
  // Waiting for this message fixes the order: the owner's change is stored before the colleague
  // saves from the older form.
  await expect(page.getByText('„Unbezahlt“ gespeichert.')).toBeVisible()
  await colleague.getByLabel('Frist in den nächsten … Tagen').fill('14')
  await colleague.keyboard.press('Enter')

  await folderOn(colleague, 'Unbezahlt').click()
  // A regular expression is matched against the raw text, without the whitespace clean-up that
  // plain strings get. The dot before the euro sign therefore accepts a non-breaking space as
  // well.
  await expect(colleague.locator('#main')).toContainText(/ab 100,00.€.*Frist in 14 Tagen/)
})

test('files dropped on a folder or a zone land there, and a folder is moved by dragging', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/ablage')
  const uploads = page.getByRole('region', { name: 'Hochladen' })

  // holdFileOver resolves to a function that lets the file go. Here it is called at once, as
  // nothing needs checking while the file hovers.
  await (
    await holdFileOver(folderOn(page, 'Verträge'), 'Pacht.txt')
  )()
  // With an array, the listed patterns must be found in order among the items, but further items
  // are allowed. So the later check for the second file still passes while this one stays in the
  // list.
  await expect(uploads.getByRole('listitem')).toContainText([/Pacht\.txt.*Verträge.*fertig/])

  const zones = page.getByRole('region', { name: 'Ablagezonen' })
  // The drop is kept back so that the hint can be checked while the file is still held over the
  // zone.
  const drop = await holdFileOver(
    zones.getByRole('button', { name: /^In „Wareneingang“ ablegen/ }),
    'Palette.txt',
  )
  await expect(zones).toContainText('Loslassen zum Ablegen')
  await drop()
  await expect(uploads.getByRole('listitem')).toContainText([/Palette\.txt.*Wareneingang.*fertig/])

  await folderOn(page, 'Verträge').click()
  await expect(paper(page, /Pacht/)).toBeVisible()
  // The zone has another name than the folder it files in: what is dropped on "Wareneingang" turns
  // up in "Lieferscheine".
  await folderOn(page, 'Lieferscheine').click()
  await expect(paper(page, /Palette/)).toBeVisible()

  // The target gains a button for collapsing it, which shows that it now has a child and stands
  // open.
  await folderOn(page, 'Lieferscheine').dragTo(folderOn(page, 'Angebote'))
  await expect(treeOn(page).getByRole('button', { name: 'Angebote zuklappen' })).toBeVisible()
})

test('a folder leaves a closed one only after a yes to who sees it then', async ({ page, signIn, apiAs }) => {
  const api = await apiAs('owner')
  const tree: FolderNode[] = await (await api.get('/api/folders')).json()
  // Relies on a folder of this name being there from the start. If it were missing, the next line
  // would throw when it reads the id.
  const staff = tree.find(({ name }) => name === 'Personal')!
  const data = { name: 'Abmahnungen', icon: 'folder', parentId: staff.id }
  const { id } = await (await api.post('/api/folders', { data })).json()
  // A function and not a value, because the rights have to be fetched afresh after the refused
  // move and again after the accepted one.
  const audience = async () => (await (await api.get(`/api/folders/${id}/rights`)).json()).effective

  await signIn('owner', `/ablage?folder=${id}`)
  const question = page.getByRole('dialog', { name: 'Dort sehen es andere' })
  // Dropping must not move anything yet. It only raises the question, which names where the
  // present limit comes from and who would see the folder afterwards.
  await folderOn(page, 'Abmahnungen').dragTo(folderOn(page, 'Korrespondenz'))
  await expect(question).toContainText('(von „Personal“). Nach dem Verschieben: Ganze Firma.')
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  // The server is read only once below, so the dialog has to be gone first. After a no, the
  // effective audience must still be "admins".
  await expect(question).toBeHidden()
  expect(await audience()).toBe('admins')

  await folderOn(page, 'Abmahnungen').dragTo(folderOn(page, 'Korrespondenz'))
  await question.getByRole('button', { name: 'Trotzdem verschieben' }).click()
  // The message marks the move as done. Without this wait, the single read that follows could
  // still return the old audience.
  await expect(page.getByText('„Abmahnungen“ liegt jetzt in „Korrespondenz“.')).toBeVisible()
  expect(await audience()).toBe('company')
})

// Takes one paper out of the closed folder in three ways: by dragging, by re-filing it and through
// the move dialog. The first two are undone, so that the next way starts inside the closed folder
// again.
test('who takes papers out of a closed folder is told who sees them now', async ({ page, signIn, apiAs }) => {
  const api = await apiAs('owner')
  const tree: FolderNode[] = await (await api.get('/api/folders')).json()
  const staff = tree.find(({ name }) => name === 'Personal')!
  const { items } = await (await api.get('/api/documents')).json()
  // The type is chosen for the re-filing step further down, which must lead this paper out of the
  // closed folder into one that the whole company sees.
  const { id, title } = items.find(({ docType }: DocumentSummary) => docType === 'lieferschein')
  await api.post(`/api/folders/${staff.id}/documents`, { data: { documentIds: [id] } })

  await signIn('owner', `/ablage?folder=${staff.id}`)
  await paper(page, title).dragTo(folderOn(page, 'Korrespondenz'))
  // Used again at the very end, since moving by dialog must give the same notice as dragging. The
  // end anchor makes sure that nobody else is listed after the company.
  const told = page.getByText(/In „Korrespondenz“ verschoben.* Dort sehen es andere: Ganze Firma\.$/)
  await expect(told).toBeVisible()
  await page.getByRole('button', { name: 'Rückgängig' }).click()
  // The paper has to be back before the page is left, or the re-filing below would not begin in
  // the closed folder.
  await expect(paper(page, title)).toBeVisible()

  await page.goto(`/dokument/${id}`)
  const filing = page.getByRole('region', { name: 'Ablage' })
  await filing.getByRole('button', { name: 'Neu einsortieren' }).click()
  await expect(page.getByText(/^Neu einsortiert: .* Dort sehen es andere: Ganze Firma\.$/)).toBeVisible()
  await page.getByRole('button', { name: 'Rückgängig' }).click()
  // Waits until the undo has reached the filing panel. Moving from an open folder would be no
  // change of audience worth a notice, and the last check would lose its meaning.
  await expect(filing.getByRole('link', { name: 'Personal' })).toBeVisible()

  await filing.getByRole('button', { name: 'Verschieben' }).click()
  await page.getByRole('dialog').getByText('Korrespondenz').click()
  await expect(told).toBeVisible()
})

test('who gives a paper of a closed project to an open one is told who sees it now', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  // This project keeps its default rights and is the open one. Only the second project's folder is
  // closed further down.
  await api.post('/api/cases', { data: { name: 'Balkon Seitz' } })
  const { id: caseId } = await (await api.post('/api/cases', { data: { name: 'Umbau Chefbüro' } })).json()
  // Read after the projects are made, because a project brings its own folder into the tree, found
  // here by its caseId.
  const tree: FolderNode[] = await (await api.get('/api/folders')).json()
  const closed = tree.find((folder) => folder.caseId === caseId)!
  await api.put(`/api/folders/${closed.id}/rights`, { data: { mode: 'admins' } })
  const { items } = await (await api.get('/api/documents')).json()
  // Any paper will do, so the first one is taken and then put into the closed folder.
  const [{ id }] = items
  await api.post(`/api/folders/${closed.id}/documents`, { data: { documentIds: [id] } })

  await signIn('owner', `/dokument/${id}`)
  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Einordnung ändern/ }).click()
  const sheet = page.getByRole('dialog')
  await choose(sheet.getByRole('combobox', { name: 'Projekt / Akte' }), /^Balkon Seitz/)
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Gespeichert. Dort sehen es andere: Ganze Firma.')).toBeVisible()

  await test.step('also in the list of all papers, where it can be taken back', async () => {
    // The first part has moved the paper to the open project, so it goes back into the closed
    // folder before the same change is tried from the table.
    await api.post(`/api/folders/${closed.id}/documents`, { data: { documentIds: [id] } })
    await page.goto('/ablage')
    await page.getByRole('radio', { name: 'Tabelle' }).click()
    // The button carries the current project in its name, which leads to the row of the paper just
    // put back.
    await page.getByRole('button', { name: 'Projekt: Umbau Chefbüro – ändern' }).click()
    await page.getByRole('combobox', { name: 'Projekt' }).fill('Balkon Seitz')
    await page.keyboard.press('Enter')
    await expect(page.getByText('Projekt gespeichert. Dort sehen es andere: Ganze Firma.')).toBeVisible()
    await page.getByRole('button', { name: 'Rückgängig' }).click()
    // Only after this message is the undo known to be finished, and the folder is then read from
    // the server just once.
    await expect(page.getByText('Zurückgenommen.')).toBeVisible()
    const { folder } = await (await api.get(`/api/documents/${id}/ablage`)).json()
    expect(folder.id).toBe(closed.id)
  })
})

test('a new zone files by its rule', async ({ page, signIn }) => {
  await signIn('owner', '/ablage')
  await treeOn(page).getByRole('button', { name: 'Neue Ablagezone' }).click()
  const sheet = page.getByRole('dialog', { name: 'Neue Ablagezone' })
  await sheet.getByLabel('Name').fill('Posttisch')
  await choose(sheet.getByRole('combobox', { name: 'Ablegen in' }), 'Korrespondenz')
  await sheet.getByRole('button', { name: 'Regel', exact: true }).click()
  // The rule now has a condition but no target, so the first attempt to create the zone must be
  // turned down with a visible message.
  await sheet.getByLabel('Text im Dokument').fill('Steuernummer')
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  await expect(sheet.getByText('Jede Regel braucht')).toBeInViewport()
  // The rule's target differs from the zone's own folder. Finding the file in "Finanzamt" and not
  // in "Korrespondenz" is what shows that the rule was applied.
  await choose(sheet.getByRole('combobox', { name: 'Dann in' }), 'Finanzamt')
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  await expect(page.getByText('Ablagezone „Posttisch“ gespeichert.')).toBeVisible()

  const zone = treeOn(page).getByRole('button', { name: 'Ablagezone „Posttisch“ bearbeiten' })
  await (
    await holdFileOver(zone, 'Steuernummer.txt')
  )()
  await expect(page.getByRole('link', { name: 'fertig – ich lese es jetzt' })).toBeVisible()
  // The upload is finished before the paper has been read, so its final place can come later. The
  // block reloads and looks again until the paper is there. The short inner timeout ends a vain
  // look early, so that the next reload comes sooner.
  await expect(async () => {
    await page.reload()
    await folderOn(page, 'Finanzamt').click()
    await expect(paper(page, /Steuernummer/)).toBeVisible({ timeout: 2000 })
  }).toPass()
})

test('a zone and a column whose answer got lost keep what was typed, and come once', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/ablage')
  await treeOn(page).getByRole('button', { name: 'Neue Ablagezone' }).click()
  const zone = page.getByRole('dialog', { name: 'Neue Ablagezone' })
  await zone.getByLabel('Name').fill('Posttisch')
  // Has to be set up before the click, or the request would be gone before it could be caught.
  await loseAnswer(page, '**/api/dropzones')
  await zone.getByRole('button', { name: 'Anlegen' }).click()
  await expect(zone.getByText('Keine Verbindung zum Server')).toBeVisible()
  // The name is changed between the attempts, so the second request is not a plain copy of the
  // first.
  await zone.getByLabel('Name').fill('Posttisch am Empfang')
  await zone.getByRole('button', { name: 'Anlegen' }).click()
  await expect(page.getByText('Ablagezone „Posttisch am Empfang“ gespeichert.')).toBeVisible()
  await page.reload()
  // The pattern stops after "Posttisch" and so matches both the first name and the longer one. A
  // zone left over from the first attempt would make the count 2. The reload before it makes the
  // tree load afresh.
  await expect(treeOn(page).getByRole('button', { name: /^Ablagezone „Posttisch/ })).toHaveCount(1)

  await folderOn(page, 'Lieferscheine').click()
  await page.getByRole('button', { name: 'Spalten', exact: true }).click()
  const columns = page.getByRole('dialog', { name: 'Spalten' })
  const name = columns.getByLabel('Name', { exact: true })
  await name.fill('Kennzeichen')
  // Anchored at the end and limited to one path segment for the folder, so that requests to other
  // folder addresses pass untouched.
  await loseAnswer(page, /\/api\/folders\/[^/]+\/fields$/)
  await columns.getByRole('button', { name: 'Feld anlegen' }).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await expect(name).toHaveValue('Kennzeichen')
  await columns.getByRole('button', { name: 'Feld anlegen' }).click()
  // The emptied field is the sign that the second attempt went through. Until then the typed name
  // must stay, as checked above.
  await expect(name).toHaveValue('')
  await expect(columns.getByRole('checkbox', { name: /Kennzeichen/ })).toHaveCount(1)
})

test('a zone keeps the value that a colleague has preset while its sheet was open', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/ablage')
  await treeOn(page).getByRole('button', { name: 'Ablagezone „Tankbelege“ bearbeiten' }).click()
  const sheet = page.getByRole('dialog', { name: 'Ablagezone' })
  // Typed but not saved yet: the sheet stays open with its older view of the presets while the
  // colleague changes the zone.
  await sheet.getByRole('textbox', { name: 'Wert' }).fill('Tanken und Laden')

  const colleague = await apiAs('admin')
  const zones: FilingZone[] = await (await colleague.get('/api/dropzones')).json()
  const { id, presets } = zones.find(({ name }) => name === 'Tankbelege')!
  // Spreading the stored presets keeps what is there and adds only the sender, as a colleague's
  // own edit would.
  const data = { presets: { ...presets, sender: 'Aral' } }
  await expect(await colleague.patch(`/api/dropzones/${id}`, { data })).toBeOK()
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Ablagezone „Tankbelege“ gespeichert.')).toBeVisible()
  const saved: FilingZone = await (await colleague.get(`/api/dropzones/${id}`)).json()
  // The comparison covers the whole object: category comes from the open sheet, sender from the
  // colleague. A save that sent all presets as the sheet first knew them would lose the sender.
  expect(saved.presets).toEqual({ category: 'Tanken und Laden', sender: 'Aral' })
})

test('a new folder gets a column and is shown to one colleague only', async ({ page, signIn, apiAs }) => {
  await signIn('owner', '/ablage')
  await treeOn(page).getByRole('button', { name: 'Neuer Ordner' }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer Ordner' })
  await sheet.getByLabel('Name').fill('Fuhrpark')
  await sheet.getByRole('radio', { name: 'Blau' }).check()
  // Needs the exact name, because "car" could also be part of another icon's name.
  await sheet.getByRole('radio', { name: 'car', exact: true }).check()
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  await expect(folderOn(page, 'Fuhrpark')).toHaveAttribute('aria-current', 'page')
  // The id is taken from the address only after the tree marks the folder as current, so the
  // address already points to it. The rights check at the end needs it.
  const folderId = new URL(page.url()).searchParams.get('folder')

  const content = page.locator('.archive-documents')
  const drop = await holdFileOver(content, 'Fahrzeugschein.txt')
  await expect(content).toContainText('In „Fuhrpark“ ablegen')
  await drop()
  await expect(paper(page, /Fahrzeugschein/)).toBeVisible()

  await page.getByRole('button', { name: 'Spalten', exact: true }).click()
  const columns = page.getByRole('dialog', { name: 'Spalten' })
  await columns.getByLabel('Name', { exact: true }).fill('Kilometerstand')
  await columns.getByRole('combobox', { name: 'Art' }).click()
  await page.getByRole('option', { name: 'Zahl' }).click()
  await columns.getByRole('button', { name: 'Feld anlegen' }).click()
  await expect(columns.getByRole('checkbox', { name: /Kilometerstand/ })).toBeChecked()
  await page.keyboard.press('Escape') // asks nothing: all is saved
  await expect(page.getByRole('columnheader', { name: /Kilometerstand/ })).toBeVisible()

  // Opened once while the whole company may see the folder, so that its disappearance after the
  // rights are narrowed is a real change.
  const letterbox = page.getByRole('button', { name: /^Briefkasten-Link/ })
  await letterbox.click()
  const link = page.getByRole('dialog', { name: 'Link nach außen' })
  await link.getByRole('button', { name: 'Schließen' }).click()

  await page.getByRole('button', { name: 'Wer darf das sehen? Ganze Firma' }).click()
  const rights = page.getByRole('dialog', { name: 'Wer darf das sehen?' })
  await rights.getByRole('radio', { name: 'Bestimmte Personen' }).check()
  // Saved with nobody ticked, which must be refused with a message instead of leaving the folder
  // open to no one.
  await rights.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Bitte wähle mindestens eine Person oder Gruppe aus.')).toBeVisible()
  await rights.getByRole('checkbox', { name: demoPeople.guest.name }).check()
  await rights.getByRole('button', { name: 'Speichern' }).click()
  // Only the guest was ticked, yet the owner is named too: whoever limits the folder here stays
  // among those who see it.
  await expect(
    page.getByText(`Gespeichert: ${demoPeople.guest.name}, ${demoPeople.owner.name}.`),
  ).toBeVisible()
  await expect(letterbox).toBeHidden()

  // Asks the server as the person in question, because a folder missing from the screen would not
  // prove that access is denied.
  const opens = async (person: 'guest' | 'member') =>
    (await (await apiAs(person)).get(`/api/folders/${folderId}`)).ok()
  expect([await opens('guest'), await opens('member')]).toEqual([true, false])
})

test('the inbox is re-filed only after a yes to the dry run, and that can be undone', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/ablage')
  await folderOn(page, 'Eingang').click()
  const count = page.getByRole('search').getByText(/^\d+ Dok\.$/)
  // Serves as the exact text of the counter and, after applying, as a text that must be gone from
  // the main area. That second check also holds if the counter itself is no longer shown.
  const before = '3 Dok.'
  await expect(count).toHaveText(before)
  const sheet = page.getByRole('dialog', { name: 'Eingang neu einsortieren' })
  const refile = page.getByRole('button', { name: /einsortieren/i })

  await refile.click()
  // The wording tells the dry run from the real one: "würde" here, "habe" after the yes. After a
  // no, the counter must be unchanged.
  await expect(sheet).toContainText(/Ich würde \d+ Dokumente? ändern/)
  await sheet.getByRole('button', { name: 'Nein, lassen' }).click()
  await expect(sheet).toBeHidden()
  await expect(count).toHaveText(before)

  await refile.click()
  await sheet.getByRole('button', { name: 'Ja, anwenden' }).click()
  await expect(sheet).toContainText(/Ich habe \d+ Dokumente? geändert/)
  await expect(page.locator('#main')).not.toContainText(before)

  await sheet.getByRole('button', { name: 'Rückgängig', exact: true }).click()
  await expect(sheet).toContainText('rückgängig gemacht')
  // The sheet can offer more than one button of this name, so the last one is picked to keep the
  // click unambiguous.
  await sheet.getByRole('button', { name: 'Schließen' }).last().click()
  await expect(count).toHaveText(before)
})

test('on a phone, the folders lead to what lies in the trash', async ({ page, signIn, apiAs }) => {
  const owner = await apiAs('owner')
  // Within this test the name stands for a document from the API and hides the locator helper of
  // the same name.
  const [paper] = (await (await owner.get('/api/documents?limit=1&q=Tankbeleg')).json()).items
  await owner.post(`/api/documents/${paper.id}/trash`, { data: {} })
  // Set before signing in, so that the page is laid out for a phone from its first rendering.
  await page.setViewportSize({ width: 390, height: 844 })
  await signIn('owner', '/ablage')
  await page.getByRole('button', { name: 'Alle Ordner' }).click()
  await page.getByRole('link', { name: 'Papierkorb' }).click()
  // Following the link must also close the folder sheet, or it would cover the trash list.
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.getByRole('link', { name: paper.title }).click()
  await page.getByRole('button', { name: 'Zurückholen' }).first().click()
  await expect(page.getByText('Zurückgeholt.')).toBeVisible()
})

test('a wide table keeps the titles in sight, and paper takes all its columns', async ({ page, signIn }) => {
  await signIn('owner', '/ablage')
  await folderOn(page, 'Rechnungen').click()
  const lastColumn = page.getByRole('columnheader', { name: /^Projekt/ })
  const title = page.getByRole('button', { name: /^Lackwerk Süd 77120 / })
  await expect(title).toBeInViewport()
  // With ratio 1 this means "not entirely visible". It makes sure that the table is wider than the
  // window, without which the scrolling below would prove nothing.
  await expect(lastColumn).not.toBeInViewport({ ratio: 1 })
  await lastColumn.scrollIntoViewIfNeeded()
  // After scrolling to the far right the title must still be in view. The ratio allows up to a
  // tenth of it to be cut off.
  await expect(title).toBeInViewport({ ratio: 0.9 })

  // Emulating print media switches the styles but starts no print job, so the event that a browser
  // sends before printing is dispatched by hand.
  await page.evaluate(() => window.dispatchEvent(new Event('beforeprint')))
  await page.emulateMedia({ media: 'print' })
  await page.setViewportSize({ width: 718, height: 1040 }) // upright A4
  await expect(title).toBeInViewport({ ratio: 1 })
  await expect(lastColumn).toBeInViewport({ ratio: 1 })
})
