/*
 * Takes papers through the tools of the document screen: editing pages, splitting, signing,
 * filling forms, stamping, versions and Word templates. A test usually files a sample through the
 * API, signs in at its address, works in the sheet, and then reads the stored or downloaded file
 * back to see what really became of it. Several tests let a second API client change the paper
 * while the page is open, so the order of page load, foreign change and click is what they are
 * about. The helpers return locators, which are looked up anew at each use and so survive a
 * reload.
 */
import type { APIRequestContext, Locator, Page } from '@playwright/test'
import { pagesIn, sampleForm, sampleLetter, samplePdf } from '@vandrel/local-server/testing/sampleFiles'
import { readFile } from 'node:fs/promises'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

/**
 * With a string the whole name must match, so a longer label that contains it doesn't count. A
 * pattern is matched as it is written.
 */
const button = (scope: Page | Locator, name: string | RegExp) =>
  scope.getByRole('button', { name, exact: true })
/**
 * The neutral type tells the server nothing about the content, which leaves it the name and the
 * bytes to go by.
 */
const fileOf = (name: string, buffer: Buffer) => ({ name, buffer, mimeType: 'application/octet-stream' })
/**
 * Reads the address at the moment of the call. After a tool has opened a new document this gives
 * the new id, so wait for the address to change before calling it.
 */
const shownId = (page: Page) => new URL(page.url()).pathname.split('/').at(-1)!

/**
 * Polls until the status is something other than processing. A paper whose reading failed would
 * end the wait as well.
 */
const whenRead = (api: APIRequestContext, id: string) =>
  expect
    .poll(async () => (await (await api.get(`/api/documents/${id}`)).json()).status)
    .not.toBe('processing')

/** Puts a file into the archive and gives its screen's address. */
async function archived(api: APIRequestContext, name: string, buffer: Buffer) {
  const { document } = await (
    await api.post('/api/documents', { multipart: { file: fileOf(name, buffer) } })
  ).json()
  // Without this wait a test could open a paper whose text, facts or deadlines are not there yet.
  await whenRead(api, document.id)
  return `/dokument/${document.id}`
}

/**
 * The dialog may be named differently from the button that opens it. The locator is returned
 * without waiting, so the caller's first expectation or click does that.
 */
async function openTool(page: Page, name: string, title = name) {
  await button(page, name).click()
  return page.getByRole('dialog', { name: title })
}

async function downloaded(page: Page, trigger: Locator) {
  // Starts listening and clicking together, so that a quick download isn't missed. Asking for the
  // path then waits until the file is complete.
  const [download] = await Promise.all([page.waitForEvent('download'), trigger.click()])
  return { name: download.suggestedFilename(), bytes: await readFile(await download.path()) }
}

/**
 * Fetches the file as the server holds it, so a check on it doesn't depend on what the page
 * displays.
 */
const storedPages = async (api: APIRequestContext, id: string) =>
  pagesIn(await (await api.get(`/api/documents/${id}/file`)).body())

async function chooseFile(page: Page, trigger: Locator, name: string, buffer: Buffer) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), trigger.click()])
  await chooser.setFiles(fileOf(name, buffer))
}

/**
 * Hovering scrolls the thing into view and puts the mouse on its middle, so the box has to be
 * measured after that. The distances count from the middle: a box at x 100 with a width of 80,
 * dragged by 120, ends with the mouse at 260. The steps in between give the page real movement to
 * follow.
 */
async function dragBy(page: Page, thing: Locator, dx: number, dy: number) {
  await thing.hover()
  const { x, y, width, height } = (await thing.boundingBox())!
  await page.mouse.down()
  await page.mouse.move(x + width / 2 + dx, y + height / 2 + dy, { steps: 4 })
  await page.mouse.up()
}

test('turned and reordered pages come out of the download in that order', async ({ page, signIn, apiAs }) => {
  await signIn('owner', await archived(await apiAs(), 'Plan.pdf', samplePdf('eins', 'zwei', 'drei', 'vier')))
  const sheet = await openTool(page, 'Seiten bearbeiten')
  const toolsOf = (number: number) => sheet.getByRole('group', { name: `Seite ${number}` })
  await expect(sheet.getByRole('img', { name: 'Seite 4' })).toBeVisible()
  await expect(button(sheet, 'Als neue Version speichern')).toBeDisabled()

  // The groups keep their original numbers while they move. 1 2 3 4 becomes 1 3 2 4, then 3 1 2 4,
  // and without page 2 what remains is 3 1 4.
  await button(toolsOf(3), 'Nach oben').click()
  await button(toolsOf(3), 'Nach oben').click()
  await button(toolsOf(3), 'Drehen').click()
  await button(toolsOf(2), 'Seite löschen').click()
  await expect(sheet.getByRole('listitem').first()).toContainText('Seite 3 · 90° gedreht')
  await button(sheet, 'Als neue Version speichern').click()

  await expect(page.getByText('aktuell: Version 2')).toBeVisible()
  const { bytes } = await downloaded(page, button(page, 'Herunterladen').first())
  expect(await pagesIn(bytes)).toMatchObject([
    { text: 'drei', turn: 90 },
    { text: 'eins', turn: 0 },
    { text: 'vier', turn: 0 },
  ])
})

test('a version that a colleague saved meanwhile loses no page, and a lifted lock frees the versions', async ({
  page,
  signIn,
  apiAs,
}) => {
  const colleague = await apiAs('admin')
  await signIn('owner', await archived(await apiAs(), 'Plan.pdf', samplePdf('eins', 'zwei')))
  const sheet = await openTool(page, 'Seiten bearbeiten')
  // Leaves an unsaved turn in the sheet, which was made for the two pages of version 1.
  await button(sheet, 'Drehen').first().click()
  const path = `/api/documents/${shownId(page)}`
  const file = fileOf('Plan.pdf', samplePdf('eins', 'zwei', 'Nachtrag'))
  await colleague.post(`${path}/versions`, { multipart: { file } })
  await whenRead(colleague, shownId(page))
  // Waits until the page has heard about the lock once more, and lets the colleague take it only
  // afterwards. The page then still believes the paper to be free when it saves.
  await Promise.all([page.waitForResponse('**/checkout'), comeBack(page)])
  await colleague.post(`${path}/checkout`, { data: {} })

  await button(sheet, 'Als neue Version speichern').click()
  // Saving must not put two pages in place of the colleague's three. The sheet stays open and
  // shows the added page instead.
  await expect(page.getByText('Inzwischen gibt es eine neue Version.')).toBeVisible()
  await expect(sheet.getByRole('img', { name: 'Seite 3' })).toBeVisible()
  await button(sheet, 'Abbrechen').click()

  await expect(button(page, 'Neue Version')).toHaveCount(0)
  await button(page, 'Sperre aufheben').click()
  await expect(button(page, 'Neue Version')).toBeVisible()
})

test('an approval counts only for what the page shows', async ({ page, signIn, apiAs }) => {
  const colleague = await apiAs('admin')
  const address = await archived(
    await apiAs(),
    'Rechnung.pdf',
    samplePdf('Rechnung Nr. 77', 'Gesamt 476,00 EUR'),
  )
  // Turns the screen's address into that of the API: /dokument/7 becomes /api/documents/7.
  const path = `/api${address.replace('dokument', 'documents')}`
  await colleague.post(`${path}/request-approval`, { data: {} })
  await signIn('owner', address)
  const approve = button(page, 'Freigeben')
  await expect(approve).toBeVisible()
  const refused = page.getByText('Jemand hat dieses Dokument inzwischen geändert.')

  const { facts } = await (await colleague.get(path)).json()
  // The page has already loaded, so it still shows the former value when the approval is clicked.
  await colleague.patch(`/api/facts/${facts[0].id}`, { data: { valueText: '4.760,00' } })
  // Blocks the document itself but not the addresses below it. An approval that can't look up the
  // current state has to report the lost connection and not go through. The colleague's client is
  // not affected, as the route belongs to the page.
  await page.route(`**${path}`, (route) => route.abort())
  await approve.click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await page.unroute(`**${path}`)
  // With the connection back, this click is refused because the paper differs from what was shown.
  // The next one approves the state that the page has loaded since.
  await approve.click()
  await expect(refused).toBeVisible()
  await approve.click()
  await expect(page.getByText('Freigegeben.')).toBeVisible()
})

test('a stamp and a lock that could not be loaded are asked for again, not taken for none', async ({
  page,
  signIn,
  apiAs,
}) => {
  const colleague = await apiAs('admin')
  const address = await archived(await apiAs(), 'Plan.pdf', samplePdf('eins'))
  const path = `/api${address.replace('dokument', 'documents')}`
  await colleague.post(`${path}/stamps`, { data: { kind: 'paid' } })
  await colleague.post(`${path}/checkout`, { data: {} })
  // Has to be set before signing in, since that opens the paper and with it the first requests for
  // stamps and lock.
  await page.route(/\/(stamps|checkout)$/, (call) => call.abort())
  await signIn('owner', address)

  const again = button(page, 'Nochmal')
  await expect(again).toHaveCount(2)
  // While the state is unknown, the page may offer neither action, as the paper is in fact already
  // stamped and reserved.
  for (const offer of ['Bezahlt', 'Ich bearbeite das']) await expect(button(page, offer)).toHaveCount(0)
  await page.unroute(/\/(stamps|checkout)$/)
  // The last of the two offers belongs to the stamps. Once they have loaded a single offer is
  // left, so the next click needs no choice.
  await again.last().click()
  await expect(button(page, 'Stempel Bezahlt entfernen')).toBeVisible()
  await again.click()
  await expect(button(page, 'Sperre aufheben')).toBeVisible()
})

test('a stack is split where the cuts were set and dragged', async ({ page, signIn, apiAs }) => {
  const api = await apiAs()
  const stack = await archived(api, 'Stapel.pdf', samplePdf('Brief', 'Anlage', '', 'Mahnung', 'Beleg'))
  await signIn('owner', stack)
  const sheet = await openTool(page, 'Stapel trennen')
  await expect(sheet.getByText('leer – fällt weg')).toBeVisible()
  // Clicking the cut that came from the blank page removes it. One part is then left, and there is
  // nothing to split.
  await sheet.getByTitle('nach Trennblatt').click()
  await expect(button(sheet, 'Ja, in 1 Dokumente trennen')).toBeDisabled()

  await button(sheet, 'Vor Seite 2 trennen').click()
  // The cut moves from page 2 to page 5. The next line matches a single button, so a drag that
  // left the old cut behind would fail there. With another cut before page 4 the parts are Brief
  // and Anlage, Mahnung, and Beleg, while the blank third page drops out.
  await sheet.getByTitle('von Dir').dragTo(button(sheet, 'Vor Seite 5 trennen'))
  await expect(button(sheet, /^Trennung vor/)).toHaveAccessibleName('Trennung vor Seite 5 entfernen')
  await button(sheet, 'Vor Seite 4 trennen').click()
  await button(sheet, 'Ja, in 3 Dokumente trennen').click()

  await expect(page.getByText('3 Dokumente angelegt. Das Original liegt im Papierkorb.')).toBeVisible()
  // The page goes on to the first part. Its id can't be read before the address has changed.
  await expect(page).not.toHaveURL(stack)
  expect(await storedPages(api, shownId(page))).toMatchObject([{ text: 'Brief' }, { text: 'Anlage' }])
})

test('whoever takes a paper away is told what becomes of all that hangs on it', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const notice = 'Finanzamt Waiblingen\nBescheid vom 05.01.2031\nEinspruch bis 05.02.2031'
  const paper = await archived(api, 'Post.pdf', samplePdf(notice, 'Anderer Brief'))
  await signIn('owner', paper)
  const deadline = /: „.+“ am 05\.02\.2031/
  const link = 'Damit endet der Link für Frau Ott.'
  // Done by a colleague, since the page was opened.
  const resourceId = shownId(page)
  const terms = {
    mode: 'view',
    expiresInDays: 7,
    recipientLabel: 'Frau Ott',
    password: null,
    watermark: false,
  }
  const made = await api.post('/api/share-links', {
    data: { ...terms, resourceType: 'document', resourceId },
  })
  // Passes the server's answer along as the message, so a refused link explains itself in the
  // report.
  expect(made.ok(), await made.text()).toBe(true)
  await api.post('/api/documents/tags', { data: { documentIds: [resourceId], add: ['bezahlt'] } })
  await api.post(`/api/documents/${resourceId}/request-approval`, { data: {} })
  const approval = /^Damit fällt diese Aufgabe weg: „.+ freigeben“/

  // The same deadline, link and approval are followed through three ways of taking the paper away.
  // Link and approval end in the same words, but the deadline is looked for anew in the parts,
  // goes along to the trash, or lapses. The first two sheets are cancelled so that the next one
  // finds the paper unchanged.
  const sheet = await openTool(page, 'Stapel trennen')
  await expect(sheet.getByText(deadline)).toContainText('Diese Frist suche ich in den Teilen neu')
  await expect(sheet.getByText(link)).toBeVisible()
  await expect(sheet.getByText(approval)).toBeVisible()
  await expect(sheet.getByText('Rechnungen daraus stehen danach wieder offen')).toBeVisible()
  // If the original stays, its deadline stays with it, so the notice has to go.
  await sheet.getByRole('switch', { name: 'Original zusätzlich behalten' }).click()
  await expect(sheet.getByText(deadline)).toHaveCount(0)
  await button(sheet, 'Abbrechen').click()
  const trash = await openTool(page, 'In den Papierkorb', 'In den Papierkorb legen?')
  await expect(trash.getByText(deadline)).toContainText('Diese Frist geht mit in den Papierkorb')
  await expect(trash.getByText(link)).toBeVisible()
  await expect(trash.getByText(approval)).toBeVisible()
  await button(trash, 'Abbrechen').click()
  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Ungültig markieren/ }).click()
  const invalid = page.getByRole('dialog', { name: 'Dokument ungültig markieren?' })
  await expect(invalid.getByText(deadline)).toContainText('Diese Frist fällt damit weg')
  await expect(invalid.getByText(link)).toBeVisible()
  await expect(invalid.getByText(approval)).toBeVisible()
})

test('a drawn signature is kept for next time, and a typed one lands where it was put', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', await archived(api, 'Vertrag.pdf', samplePdf('Vertrag', 'Schluss')))
  const sheet = await openTool(page, 'Unterschreiben')
  await expect(button(sheet, 'Unterschreiben')).toBeDisabled()
  // A mere click counts as a stroke and enables the button, and taking it back disables it again.
  await sheet.getByRole('img', { name: 'Hier unterschreiben' }).click()
  await expect(button(sheet, 'Unterschreiben')).toBeEnabled()
  await button(sheet, 'Letzten Strich zurücknehmen').click()
  await expect(button(sheet, 'Unterschreiben')).toBeDisabled()
  await dragBy(page, sheet.getByRole('img', { name: 'Hier unterschreiben' }), 120, 20)
  await sheet.getByLabel('Für später merken').click()
  await page.waitForTimeout(1000) // the device writes down what was drawn
  await page.reload()
  await openTool(page, 'Unterschreiben')
  // Nothing is drawn after the reload, so this can succeed only if the kept signature has come
  // back.
  await button(sheet, 'Unterschreiben').click()
  await expect(page.getByText('aktuell: Version 2')).toBeVisible()
  // Looks through the raw bytes of the PDF for an image object, since a drawn signature can't be
  // found as text.
  expect((await (await api.get(`/api/documents/${shownId(page)}/file`)).body()).includes('/Image')).toBe(true)
  await whenRead(api, shownId(page))

  await openTool(page, 'Unterschreiben')
  await expect(sheet.getByRole('switch', { name: 'Gespeicherte Unterschrift nehmen' })).toBeChecked()
  await sheet.getByLabel('Gespeicherte Unterschrift nehmen').click()
  await button(sheet, 'Name tippen').click()
  await sheet.getByPlaceholder('Vor- und Nachname').fill('M. Kessler')
  // The typed name belongs on the second page, which has to be there before the name can be
  // dragged across it.
  await expect(sheet.getByRole('img', { name: 'Seite 2' })).toBeVisible()
  await dragBy(page, button(sheet, /^Unterschrift verschieben/), -300, 0)
  // A letter that a colleague files anew leaves this one behind.
  await api.patch(`/api/documents/${shownId(page)}`, { data: { title: 'Vertrag (frühere Fassung)' } })
  // The title changed while the sheet was open, so the first click only reports the new one. The
  // second click signs.
  await button(sheet, 'Unterschreiben').click()
  await expect(page.getByText('heißt inzwischen „Vertrag (frühere Fassung)“')).toBeVisible()
  await button(sheet, 'Unterschreiben').click()

  await expect(page.getByText('aktuell: Version 3')).toBeVisible()
  const [, last] = await storedPages(api, shownId(page))
  // With one digit, 0.81 accepts anything less than 0.05 away. The horizontal place uses the
  // default of two digits and must lie within 0.005 of 0, where the long drag to the left ends.
  expect(last?.words).toContainEqual({ text: 'M. Kessler', x: expect.closeTo(0), y: expect.closeTo(0.81, 1) })
  // The note carries the full name of the account, not the shortened one that was typed.
  expect(last?.text).toMatch(/Getippt von Miriam Kessler am \d\d\.\d\d\.\d{4}/)
  // A customer's name, signed on this device, is not her own from now on.
  expect((await (await api.get('/api/me/signature')).json()).image).toMatch(/^data:image\/png/)
})

test('a form is filed as a filled copy', async ({ page, signIn, apiAs }) => {
  const api = await apiAs()
  const form = await archived(api, 'Antrag.pdf', await sampleForm())
  const { tenant } = await signIn('owner', form)
  const sheet = await openTool(page, 'Formular ausfüllen')
  await expect(sheet.getByLabel('Firma')).toHaveValue(tenant.name)
  await expect(sheet.getByLabel('Aktenzeichen')).toHaveCount(0)

  // These 18 characters exceed the 12 allowed, so filing is refused and the sheet stays open for a
  // shorter value.
  await sheet.getByLabel('Kennzeichen').fill('viel zu lang dafür')
  await sheet.getByLabel('Eilig').click()
  await sheet.getByRole('combobox', { name: 'Dauer' }).click()
  await page.getByRole('option', { name: 'Ein Jahr' }).click()
  await sheet.getByLabel('Fest einbrennen').click()
  await button(sheet, 'Ausgefüllt ablegen').click()
  await expect(page.getByText('Höchstens 12 Zeichen sind erlaubt')).toBeVisible()
  await sheet.getByLabel('Kennzeichen').fill('HN-TK 12')
  await button(sheet, 'Ausgefüllt ablegen').click()

  // The company that was filled in beforehand counts too: with Kennzeichen, Eilig and Dauer that
  // makes four.
  await expect(page.getByText('Ausgefüllt (4 Felder) und abgelegt. Das Original bleibt.')).toBeVisible()
  await expect(page).not.toHaveURL(form)
  const [front] = await storedPages(api, shownId(page))
  expect(front?.text).toContain(`${tenant.name} HN-TK 12 Ein Jahr`)
})

test('what is filled into a form outlasts a colleague who trashes the paper', async ({
  page,
  signIn,
  apiAs,
}) => {
  const colleague = await apiAs()
  const form = await archived(colleague, 'Antrag.pdf', await sampleForm())
  await signIn('member', form)
  const sheet = await openTool(page, 'Formular ausfüllen')
  await sheet.getByLabel('Kennzeichen').fill('HN-TK 12')
  const paper = `/api/documents/${shownId(page)}`
  await expect(await colleague.post(`${paper}/trash`)).toBeOK()

  // Filing is refused while the paper lies in the trash, but the sheet keeps what was typed. After
  // the restore the same sheet is filed without typing anything again.
  await button(sheet, 'Ausgefüllt ablegen').click()
  await expect(page.getByText('Dieses Dokument liegt im Papierkorb.')).toBeVisible()
  await expect(page.getByText('Ändern geht erst wieder, wenn es zurückgeholt ist.')).toBeAttached()
  await expect(sheet.getByLabel('Kennzeichen')).toHaveValue('HN-TK 12')

  await expect(await colleague.post(`${paper}/restore`)).toBeOK()
  await button(sheet, 'Ausgefüllt ablegen').click()
  await expect(page.getByText('Ausgefüllt (2 Felder) und abgelegt.')).toBeVisible()
})

test('a stamp is dragged to its place and burnt only into the stamped copy', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', await archived(api, 'Beleg.pdf', samplePdf('Quittung')))
  const paid = button(page.getByRole('group', { name: 'Stempel' }), 'Bezahlt')
  // Makes sure that the page has loaded before the colleague marks the paper as paid. Otherwise it
  // might already know, and the message below would not come.
  await expect(paid).toBeVisible()
  const colleague = await apiAs('admin')
  await expect(
    await colleague.patch(`/api/documents/${shownId(page)}/fields`, { data: { paid: true } }),
  ).toBeOK()
  await paid.click()
  await expect(page.getByText('Als bezahlt war es inzwischen schon markiert.')).toBeVisible()
  const stamp = page.getByTitle('Zum Verschieben ziehen')
  await expect(stamp).toContainText('Bezahlt')
  // The listener is set before the drag, because the answer to it holds the place that was saved.
  const moved = page.waitForResponse((answer) => answer.request().method() === 'PATCH')
  await dragBy(page, stamp, -250, 150)
  const { x, y } = await (await moved).json()
  expect(x).toBeLessThan(0.5)

  const { name, bytes } = await downloaded(page, button(page, 'Mit Stempeln herunterladen'))
  expect(name).toBe('Beleg (mit Stempeln).pdf')
  // Allows the word to be less than 0.05 away from the saved place plus 0.03: for an x of 0.20
  // that is 0.18 to 0.28.
  const near = (value: number) => expect.closeTo(value + 0.03, 1)
  expect((await pagesIn(bytes))[0]?.words).toContainEqual({ text: 'Bezahlt', x: near(x), y: near(y) })
  // The stored file still has its one word, so the stamp went into the downloaded copy alone.
  expect(await storedPages(api, shownId(page))).toMatchObject([{ text: 'Quittung' }])

  await button(page, 'Stempel Bezahlt entfernen').click()
  const question = page.getByRole('dialog', { name: 'Stempel entfernen?' })
  await expect(question).toContainText('wieder als offen gelten')
  // The stamp must stay in place until the question is answered.
  await expect(stamp).toHaveCount(1)
  await question.getByRole('button', { name: 'Ja, entfernen' }).click()
  await expect(stamp).toHaveCount(0)
})

test('a photo taken as a new version is filed when the phone closes the page', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', await archived(api, 'Plan.pdf', samplePdf('eins')))
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Neue Version').click()
  // A screenshot serves as the photo, which gives a real PNG without a sample file.
  const photo = { name: 'Baustelle.png', mimeType: 'image/png', buffer: await page.screenshot() }
  await (await chooser).setFiles(photo)
  await expect(page.getByRole('dialog', { name: 'Neue Version hochladen' })).toBeVisible()
  // The dialog was never confirmed. Reloading stands for the phone closing the page, and the photo
  // has to turn up as a document of its own, which may take a moment and is therefore polled.
  await page.reload()
  const newest = async () => (await (await api.get('/api/documents?limit=1')).json()).items[0].title
  await expect.poll(newest).toBe('Baustelle')
})

test('a new version is compared with the former, which can be brought back', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // The versions differ in the line with the rent alone. The comparison keeps two equal lines
  // before the change and folds the three above them, Mietvertrag, A and B.
  const lease = (rent: number) => samplePdf(`Mietvertrag\nA\nB\nC\nD\nMiete ${rent} Euro\nEnde`)
  await signIn('owner', await archived(api, 'Miete.pdf', lease(800)))
  await chooseFile(page, button(page, 'Neue Version'), 'Miete neu.pdf', lease(850))
  await page.getByLabel('Was ist neu? (freiwillig)').fill('Erhöhung')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('list', { name: 'Versionen' }).getByRole('listitem').first()).toContainText(
    'Erhöhung',
  )
  await whenRead(api, shownId(page))

  const sheet = await openTool(page, 'Vergleichen', 'Version 1 → Version 2')
  await expect(sheet.getByRole('listitem')).toHaveText([
    '… 3 gleiche Zeilen …',
    'C',
    'D',
    /weg: Miete 800 Euro/,
    /neu: Miete 850 Euro/,
    'Ende',
  ])
  await page.keyboard.press('Escape')
  await button(page, 'Wiederherstellen').click()
  await expect(page.getByText('Version 1 ist wieder die aktuelle.')).toBeVisible()
  // Bringing version 1 back has to change the stored file, not just the list of versions.
  expect((await storedPages(api, shownId(page)))[0]?.text).toContain('800 Euro')
})

test('a new version takes the place of one that a colleague has uploaded meanwhile only after a question', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', await archived(api, 'Angebot.pdf', samplePdf('eins')))
  // The file is chosen while version 1 is the newest. The colleague's upload then comes in between
  // choosing and sending.
  await chooseFile(page, button(page, 'Neue Version'), 'Von Miriam.pdf', samplePdf('drei'))
  const file = { name: 'Von Leyla.pdf', mimeType: 'application/pdf', buffer: samplePdf('zwei') }
  const theirs = (await apiAs('admin')).post(`/api/documents/${shownId(page)}/versions`, {
    multipart: { file },
  })
  await expect(await theirs).toBeOK()
  await whenRead(api, shownId(page))

  await button(page, 'Hochladen').click()
  const question = page.getByRole('dialog', { name: 'Neuere Version ablösen?' })
  await expect(question).toContainText('Version 2')
  await question.getByRole('button', { name: 'Trotzdem ablösen' }).click()
  // The confirmed file becomes a third version, so the colleague's keeps its own number.
  await expect(page.getByRole('list', { name: 'Versionen' })).toContainText('V3')
})

test('a file edited in Word replaces a version that came after its download only after a question', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', await archived(api, 'Angebot.docx', sampleLetter()))
  const panel = page.getByRole('region', { name: 'In Word bearbeiten' })
  await downloaded(page, button(panel, 'Herunterladen'))
  await expect(page.getByText(/Du bearbeitest das/)).toBeVisible()
  // Downloading reserved the paper. Giving it back lets the colleague add a version in the
  // meantime.
  await expect(await api.post(`/api/documents/${shownId(page)}/checkin`, { data: {} })).toBeOK()
  const theirs = (await apiAs('admin')).post(`/api/documents/${shownId(page)}/versions`, {
    multipart: { file: fileOf('Von Leyla.docx', sampleLetter()) },
  })
  await expect(await theirs).toBeOK()
  await whenRead(api, shownId(page))
  await page.reload() // the browser has closed the page while the user was writing in Word

  // The reloaded page already shows version 2, yet the upload must still ask. It has to go by the
  // version that was downloaded, not by the newest one on display.
  await expect(page.getByRole('list', { name: 'Versionen' })).toContainText('V2')
  await chooseFile(page, button(panel, 'Bearbeitete Datei hochladen'), 'Angebot.docx', sampleLetter())
  const question = page.getByRole('dialog', { name: 'Neuere Version ablösen?' })
  await question.getByRole('button', { name: 'Trotzdem ablösen' }).click()
  await expect(page.getByText('Gespeichert als Fassung 3.')).toBeVisible()
})

test('a Word file is reserved, comes back edited, and serves as a template', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', await archived(api, 'Angebot.docx', sampleLetter()))
  const panel = page.getByRole('region', { name: 'In Word bearbeiten' })
  expect((await downloaded(page, button(panel, 'Herunterladen'))).name).toBe('Angebot.docx')
  await expect(page.getByText(/Du bearbeitest das \(bis \w\w\., \d\d:\d\d\)/)).toBeVisible()
  await chooseFile(page, button(panel, 'Bearbeitete Datei hochladen'), 'Angebot.docx', sampleLetter())
  await expect(page.getByText('Gespeichert als Fassung 2.')).toBeVisible()
  // The upload also ended the reservation, so the page offers it afresh.
  await expect(button(page, 'Ich bearbeite das')).toBeVisible()

  const sheet = await openTool(page, 'Als Vorlage ausfüllen', 'Vorlage ausfüllen')
  await sheet.getByLabel('Kontakt (optional)').fill('Brandner')
  // Waits until the search has narrowed the list to one contact, as the label below is clicked
  // without naming it.
  await expect(sheet.getByRole('radio')).toHaveCount(1)
  const contact = sheet.getByRole('radiogroup').locator('label')
  // Clicking the same contact chooses it, drops it and chooses it again. The contact fills one of
  // the three gaps, so the count goes 2, 3, 2.
  for (const empty of [2, 3, 2]) {
    await contact.click()
    await expect(sheet.getByText(`${empty} noch leer`)).toBeVisible()
  }
  await sheet.getByLabel('Wert für leistung').fill('Regal')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await button(page, 'Als Vorlage ausfüllen').click()
  await expect(sheet.getByLabel('Wert für leistung')).toHaveValue('Regal')
  await expect(sheet.getByText('1 noch leer')).toBeVisible() // the contact has come back, too
  await sheet.getByLabel('Kontakt (optional)').fill('Brandner')
  await expect(sheet.getByRole('radio')).toHaveCount(1)
  // The contact was still chosen, so this click drops it and the count rises from 1 to 2.
  await contact.click()
  await expect(sheet.getByText('2 noch leer')).toBeVisible()
  // Lets one request for the contact's data fail. The contact must then not look chosen while its
  // gap is still empty, and the next click has to work.
  await page.route('**/template?partyId=*', (route) => route.abort(), { times: 1 })
  await contact.click()
  await expect(page.getByText('Keine Verbindung zum Server.')).toBeVisible()
  await expect(sheet.getByRole('radio')).not.toBeChecked()
  await contact.click()
  await expect(sheet.getByText('1 noch leer')).toBeVisible()
  await button(sheet, 'Ausfüllen und ablegen').click()
  await expect(sheet.getByText('Noch leer (steht als [Platzhalter] im Dokument): preis')).toBeVisible()
  await sheet.getByRole('link', { name: 'Neues Dokument öffnen' }).click()

  await expect(page.getByRole('heading', { level: 1 })).toContainText('Angebot (ausgefüllt)')
  await button(panel, 'Vorschau').click()
  await expect(panel.getByText('Guten Tag Brandner Holzhandel GmbH')).toBeVisible()
  // The filled gap shows its value, while the one left blank keeps its name in brackets.
  await expect(panel.getByRole('cell')).toHaveText(['Regal', '[preis]'])
})
