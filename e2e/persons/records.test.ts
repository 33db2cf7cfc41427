/*
 * Follows the records of persons from being made or read in from a list to entries, papers,
 * printing, reminders and deadlines, under several roles. Most steps go through the screen, while
 * the API supplies data or shows what the server has really kept. The first test is one long path
 * whose steps build on the record made at its start, so they can't run alone or in another order.
 * Days are counted from today, so that deadlines come out alike whenever the tests run.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import { textsOnPaper } from '../editor/printed'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * Kept in the code and handed to the file chooser as a buffer, so no image has to lie beside the
 * tests.
 */
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('a child gets a record, an observation with a photo, and a paper of the archive', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('staff', '/akten')
  // The search is tried for a name that isn't there yet; that Mila disappears shows that it
  // filters.
  await page.getByRole('searchbox', { name: 'Name oder Pseudonym' }).fill('Nuria')
  await expect(page.getByText('Mila Hartung')).toBeHidden()
  await page.getByRole('button', { name: 'Neue Akte' }).click()
  const create = page.getByRole('dialog', { name: 'Neue Akte' })
  await create.getByRole('combobox', { name: 'Art' }).click()
  await page.getByRole('option', { name: 'Kind / Schüler/in' }).click()
  await create.getByRole('textbox', { name: /^Name/ }).fill('Nuria Castell')
  // Typed in small letters on purpose: the record further down must show "Igelgruppe", the
  // spelling that the group already has.
  await create.getByLabel('Gruppe, Klasse oder Tour').fill('igelgruppe')
  const family = create.getByLabel('Familie (für Schulgeld je Familie)')
  // "hartung" in small letters must still find the two children of that family, and the notice
  // names them. It is then replaced by "Castell", so the new child is not billed together with
  // them.
  await family.fill('hartung')
  // The single l in "castel" is meant. A later step finds this address in the record and corrects
  // it.
  await create.getByLabel('Mail der Eltern').fill('castel@post.example')
  await expect(create.getByText('Rechnet mit Jonte Hartung, Mila Hartung zusammen ab.')).toBeVisible()
  await family.fill('Castell')
  await create.getByRole('button', { name: 'Anlegen' }).click()

  const record = page.getByRole('dialog', { name: 'Nuria Castell' })
  await expect(record).toContainText('Noch nichts eingetragen.')
  await expect(record).toContainText('Igelgruppe') // else its letters would pass the child over
  await record.getByRole('textbox', { name: 'Beobachtung' }).fill('Klettert allein aufs Gerüst.')
  // The wait starts before the press and is awaited after it, since the event could otherwise fire
  // with nobody listening. The downloads and the other file chooser below follow the same order.
  const chooser = page.waitForEvent('filechooser')
  await record.getByRole('button', { name: 'Foto dazu' }).click()
  await (await chooser).setFiles({ name: 'geruest.png', mimeType: 'image/png', buffer: PHOTO })
  await expect(record.getByAltText('Gewähltes Foto')).toBeVisible()

  // A press twice in a row makes one entry.
  await record.getByRole('button', { name: 'Eintragen' }).dblclick()
  await expect(page.getByText('Foto liegt im Portfolio – nur fürs Team sichtbar.')).toBeVisible()
  // The locator is kept for the last step too, where the filed paper has to turn up among the same
  // entries. That the chosen photo is gone after the entry shows that the form was emptied and
  // won't send it again.
  const entries = record.getByRole('list', { name: 'Einträge' }).getByRole('listitem')
  await expect(entries).toHaveCount(1)
  await expect(entries).toContainText('Klettert allein aufs Gerüst.')
  await expect(record.getByAltText('Gewähltes Foto')).toBeHidden()

  const api = await apiAs('staff')
  await test.step('the portfolio names nobody', async () => {
    const download = page.waitForEvent('download')
    await record.getByRole('button', { name: 'Portfolio als PDF (mit Fotos)' }).click()
    // The whole file name is matched, from KIN- and four digits to the ending:
    // "KIN-0001_Portfolio.pdf" would pass, while one with "Castell" in it would not.
    expect((await download).suggestedFilename()).toMatch(/^KIN-\d{4}_Portfolio\.pdf$/)
  })

  await test.step('two quick ticks of the checklist both hold', async () => {
    // Nothing is awaited between the two ticks but the clicks themselves, so the second can go out
    // before the first is answered. If each sent the whole checklist as it was before, one would
    // wipe out the other. The server is asked as well, because the screen could show two ticks
    // where only one was kept.
    await record.getByRole('checkbox', { name: 'Masernschutz' }).click()
    await record.getByRole('checkbox', { name: 'SEPA' }).click()
    await expect(record.getByRole('checkbox', { checked: true })).toHaveCount(2)
    const { items } = await (await api.get('/api/akten?q=Castell')).json()
    const { checklist } = await (await api.get(`/api/akten/${items[0].id}`)).json()
    expect(checklist).toMatchObject({ masernschutz: true, sepa: true, vertrag: false })
  })

  await test.step('a mistyped address of the parents is seen, and corrected', async () => {
    await expect(record).toContainText('castel@post.example')
    await record.getByRole('button', { name: 'Mail der Eltern' }).click()
    const parents = page.getByRole('dialog', { name: 'Mail der Eltern' })
    await parents.getByLabel('Mail der Eltern').fill('castell@post.example')
    // The notice has to name the old address, not the one just typed, since it is about a link
    // that may already have gone there.
    await expect(parents).toContainText(
      'Ging schon ein Eltern-Link an castel@post.example, bleibt er gültig.',
    )
    await parents.getByRole('button', { name: 'Speichern' }).click()
    await expect(record).toContainText('castell@post.example')
    // Saving the address must leave the rest of the record alone, so the two ticks of the step
    // before still have to stand.
    await expect(record.getByRole('checkbox', { checked: true })).toHaveCount(2)
  })

  await test.step('a paper is filed there, once', async () => {
    // Whichever paper the API lists first will do. Its title is read from the answer and used for
    // the checks, so the step depends on no particular document.
    const [paper] = (await (await api.get('/api/documents?limit=1')).json()).items
    await page.goto(`/dokument/${paper.id}`)
    await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
    await page.getByRole('menuitem', { name: 'Zu einer Akte' }).click()
    await expect(page.getByText('Wähle die Akte, zu der das Dokument gehört.')).toBeVisible()
    await page.getByRole('button', { name: 'Nuria Castell' }).click()
    await expect(record.getByText(paper.title)).toBeVisible()
    await record.getByRole('button', { name: 'Dokument hier zuordnen' }).click()
    // The paper must be among the entries before the button is checked. That the button has gone,
    // and the address is plain /akten again, leaves nothing to file the same paper with a second
    // time.
    await expect(entries.getByRole('link', { name: paper.title })).toBeVisible()
    await expect(record.getByRole('button', { name: 'Dokument hier zuordnen' })).toBeHidden()
    await expect(page).toHaveURL(/\/akten$/)
  })
})

test('what was typed for one person waits for that one, and never ends up with another', async ({
  page,
  signIn,
}) => {
  await signIn('staff', '/akten')
  const open = (name: string) => page.getByRole('button', { name }).click()
  // Looks only inside the dialog that bears the person's name, so a text that turned up in someone
  // else's dialog would not be taken for the right one.
  const note = (name: string) =>
    page.getByRole('dialog', { name }).getByRole('textbox', { name: 'Beobachtung' })

  await open('Mila Hartung')
  await note('Mila Hartung').fill('Nur für Mila')
  await page.keyboard.press('Escape')
  // Mila is opened again straight away, then once more after Ben. The first shows that closing
  // keeps the text, the second that a visit to another record neither takes it along nor clears
  // it.
  await open('Mila Hartung')
  await expect(note('Mila Hartung')).toHaveValue('Nur für Mila')
  await page.keyboard.press('Escape')
  await open('Ben Kurz')
  await expect(note('Ben Kurz')).toHaveValue('')
  await page.keyboard.press('Escape')
  await open('Mila Hartung')
  await expect(note('Mila Hartung')).toHaveValue('Nur für Mila')
})

test('an open record is printed without the names of others', async ({ page, signIn }) => {
  await signIn('director', '/akten')
  await page.getByText('Elif Aksoy').click()
  // The entry has to be on the screen before the page is printed, as page.pdf takes the page as it
  // stands and waits for no data.
  await expect(page.getByRole('dialog').getByText('Erzählt vom Wochenende')).toBeVisible()
  const texts = (await textsOnPaper(await page.pdf({ format: 'A4' }))).map(({ text }) => text)
  // The texts form an array, so toContain asks for one piece that equals the whole string.
  expect(texts).toContain('Erzählt vom Wochenende')
  expect(texts).not.toContain('Ben Kurz')
})

test('a list from a school program is looked at, then taken over', async ({ page, signIn }) => {
  await signIn('director', '/akten')
  await page.getByRole('button', { name: 'Einlesen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Liste einlesen' })
  await sheet.getByRole('combobox', { name: 'Als' }).click()
  await page.getByRole('option', { name: 'Kinder & Schüler' }).click()

  const chooser = page.waitForEvent('filechooser')
  await sheet.getByRole('button', { name: 'Datei wählen' }).click()
  // Written as latin1, "ü" and "ö" are one byte each, which is not valid UTF-8. The preview must
  // still read "Jörn Grünwald", so the encoding has to be recognised. Mila Hartung already has a
  // record, which makes one of the two lines known and leaves one to be made.
  const list =
    'Name;Vorname;Geburtsdatum;Klasse\r\nHartung;Mila;14.03.2021;1a\r\nGrünwald;Jörn;02.05.2020;1a\r\n'
  await (
    await chooser
  ).setFiles({ name: 'schild.csv', mimeType: 'text/csv', buffer: Buffer.from(list, 'latin1') })
  await sheet.getByRole('button', { name: 'Vorschau' }).click()
  await expect(sheet).toContainText('2 Zeilen · 1 schon vorhanden')
  await expect(sheet).toContainText('Vorhandene Akten ändere ich nicht')
  await expect(sheet).toContainText('Jörn Grünwald · 02.05.2020 · 1a')
  await sheet.getByLabel('oder einfügen').fill(list.trim()) // whatever changes is shown again before it is entered
  // The pasted text is the same list without its last line break, so the preview must again come
  // to one new record. Only after this second preview is the button to make it pressed.
  await sheet.getByRole('button', { name: 'Vorschau' }).click()
  await sheet.getByRole('button', { name: '1 anlegen' }).click()
  await expect(page.getByText('1 angelegt, 1 schon vorhanden.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Jörn Grünwald' })).toBeVisible()
})

test('money owed is drafted as a reminder, and an application moves on to its objection', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('director', '/akten?reiter=geld')
  const family = page.getByRole('listitem').filter({ hasText: 'Jonte Hartung' })
  await expect(family).toContainText('68,00 €')
  await family.getByRole('button', { name: 'Erinnerung entwerfen' }).click()
  await expect(page.getByRole('dialog', { name: 'Erinnerung (Entwurf)' })).toContainText('68,00 €')
  await page.keyboard.press('Escape')

  await page.getByRole('tab', { name: 'Akten' }).click()
  // The address loses its reiter part when the tab changes, so a reload would not lead back to the
  // money.
  await expect(page).toHaveURL(/\/akten$/)
  await page.getByRole('button', { name: 'Karl-Heinz Brüning' }).click()
  const record = page.getByRole('dialog', { name: 'Karl-Heinz Brüning' })
  await record.getByRole('button', { name: 'Bescheid da' }).click()
  const decision = page.getByRole('dialog', { name: 'Bescheid da' })
  // Set just before the press, and for PATCH only. The press ends in a message and leaves the
  // dialog open, so the day can be changed and entered once more on top of the failed try.
  await loseAnswer(page, '**/api/akten/eintraege/*', 'PATCH')
  await decision.getByRole('button', { name: 'Bescheid eintragen' }).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await decision.getByLabel('Angekommen am').fill(formatIsoDate(addDays(todayIso(), -20)))
  await decision.getByRole('button', { name: 'Bescheid eintragen' }).click()
  await expect(decision).toBeHidden()
  await record.getByRole('button', { name: 'Widerspruch' }).click() // a slip that would end the time to object
  await page.getByRole('button', { name: 'Ja, abgeschickt' }).click()
  await page.getByRole('button', { name: 'Rückgängig' }).click()
  // Taking back the slip must bring the button for the objection back; otherwise the deadline
  // checked at the end could no longer be open.
  await expect(record.getByRole('button', { name: 'Widerspruch' })).toBeVisible()
  await record.getByRole('button', { name: 'Bescheid-Tag ändern' }).click()
  await expect(decision.getByLabel('Angekommen am')).toHaveValue('') // today would put the time to object off
  await decision.getByLabel('Angekommen am').fill(formatIsoDate(addDays(todayIso(), -28)))
  await decision.getByRole('button', { name: 'Bescheid eintragen' }).click()
  await expect(decision).toBeHidden()
  await page.goto('/heute')
  await expect(page.getByText(/KLI-\d{4}: Höherer Pflegegrad: Widerspruch/)).toBeVisible()
  const deadlines = await (await (await apiAs('director')).get('/api/deadlines')).json()
  // ISO dates compare correctly as strings. With arrival 28 days ago, a month later is 0 to 3 days
  // ahead and so before today + 8: on 15 June, arrival on 18 May gives 18 June, before 23 June.
  // The first day entered, 20 days ago, would give 8 to 11 days ahead and so false, as would
  // counting from the press. The list must hold exactly one value, so no second open deadline may
  // remain from the earlier entry.
  const objections = deadlines
    .filter(
      (one: { title: string; status: string }) => one.title.includes('Widerspruch') && one.status === 'open',
    )
    .map(({ dueDate }: { dueDate: string }) => dueDate < addDays(todayIso(), 8))
  expect(objections).toEqual([true]) // a month after it came, not after the press
})

test('guests see nobody, and a firm without the packs is told where they are', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('auditor', '/akten')
  // The notice is awaited first, because toBeHidden also passes while the page is still blank.
  // Only once the page has answered does the absence of names and buttons say anything.
  await expect(page.getByText('Mit einem Gastzugang siehst Du keine Akten.')).toBeVisible()
  for (const name of ['Mila Hartung', 'Neue Akte', 'Einlesen'])
    await expect(page.getByRole('button', { name })).toBeHidden()

  // A second page with its own sign-in, so that the guest's session plays no part in what the
  // owner of the other firm sees.
  const carpenter = await openAs('owner', '/akten')
  await expect(
    carpenter.getByText('Akten gibt es mit den Paketen Praxis, Pflege oder Schule & Kita'),
  ).toBeVisible()
})
