/*
 * Tests the page of a single paper in the browser: its values, filing, notes, approvals,
 * retention, offline copy, printing and its form on a phone. The tests mostly fetch or upload a
 * paper through the API, open it by its id and then work on the screen. A second API client or a
 * blocked connection plays the colleague, the other device or the lost answer in the middle of
 * that. Where an end state matters beyond the screen, it is read back from the API or from the
 * bytes of the file.
 */
import { readFile } from 'node:fs/promises'
import { PDFDocument } from '@cantoo/pdf-lib'
import type { APIRequestContext, Locator, Route } from '@playwright/test'
import { pagesIn, samplePdf } from '@vandrel/local-server/testing/sampleFiles'
import type { DocumentDetail, DocumentListPage } from '@vandrel/shared/wire/documents'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { Task } from '@vandrel/shared/wire/tasks'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * Finds the button of the gross sum whatever the sum is, since the tests change it.
 */
const GROSS = /^Brutto /

/**
 * Looks a paper up by title among the first 200 and then loads it singly, for the facts and pages
 * that the tests compare with. A title that matches nothing ends in a type error, so the patterns
 * must fit the sample data.
 */
async function paper(api: APIRequestContext, title: RegExp): Promise<DocumentDetail> {
  const { items }: DocumentListPage = await (await api.get('/api/documents?limit=200')).json()
  return (await api.get(`/api/documents/${items.find((one) => title.test(one.title))!.id}`)).json()
}

/**
 * Anchored at both ends, so a longer title that contains this one does not count.
 */
const unconfirmedInvoice = (api: APIRequestContext) => paper(api, /^Brandner 40-1187$/)

/** Gives the id once the server has read it. */
async function upload(
  api: APIRequestContext,
  file: { name: string; mimeType: string; buffer: Buffer },
): Promise<string> {
  const { id } = (await (await api.post('/api/documents', { multipart: { file } })).json()).document
  // Reading goes on after the upload has been answered, and the values are not to be relied on
  // before it ends. Any status other than "processing" ends the wait.
  await expect
    .poll(async () => (await (await api.get(`/api/documents/${id}`)).json()).status)
    .not.toBe('processing')
  return id
}

/**
 * Sender and sum are the same for each call; just the number and the account differ. Two calls
 * with different accounts thus look like one supplier whose bank details have changed.
 */
function uploadInvoice(api: APIRequestContext, number: number, iban: string) {
  const text = `Glaserei Winter GmbH\nRechnung\nRechnungsnummer: ${number}\nGesamtbetrag: 119,00 €\nIBAN: ${iban}`
  return upload(api, { name: `${number}.txt`, mimeType: 'text/plain', buffer: Buffer.from(text) })
}

/**
 * Gives the middle of `part` as a share of `whole`, from 0 to 1, so that zoom and scrolling do not
 * matter. A part at x 300 and 100 wide, in a whole at x 100 and 500 wide, gives (300 + 50 - 100) /
 * 500 = 0.5.
 */
async function centreOf(part: Locator, whole: Locator) {
  const [inner, outer] = [(await part.boundingBox())!, (await whole.boundingBox())!]
  return {
    x: (inner.x + inner.width / 2 - outer.x) / outer.width,
    y: (inner.y + inner.height / 2 - outer.y) / outer.height,
  }
}

// Holds for the whole file; the offline test below cannot do without a service worker.
test.use({ serviceWorkers: 'allow' })

test('a pressed value shows its place on the paper, is corrected, and the paper is filed', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  // Read before the page changes anything: the ids, the box of the gross sum and the number of
  // facts serve as the yardstick later.
  const { id, facts, pages } = await unconfirmedInvoice(api)
  await signIn('owner', `/dokument/${id}`)
  const read = page.getByRole('region', { name: 'Automatisch erkannt' })
  const sheet = page.getByRole('region', { name: 'Beleg' }).locator('[data-page="1"]')
  await expect(sheet.locator('canvas')).toBeVisible()

  await page.getByRole('button', { name: 'Werte warten auf Dich' }).click()
  await expect(read.getByRole('heading')).toBeInViewport()
  await read.getByRole('button', { name: GROSS }).click()
  const box = sheet.locator('.evidence-page__frame')
  await expect(box).toBeInViewport()
  // The box is in the same units as the page's width and height, with y counted from the top, so
  // dividing gives shares that compare with `centreOf`. A box at x 400 and 100 wide on a page 600
  // wide has its middle at 0.75.
  const { x, y, w, h } = facts.find(({ key }) => key === 'total_gross')!.bbox!
  // Asked repeatedly, because the sheet may still be scrolling or growing. Two digits allow a
  // difference of less than 0.005, half a percent of the page.
  await expect
    .poll(() => centreOf(box, sheet))
    .toEqual({
      x: expect.closeTo((x + w / 2) / pages[0]!.width, 2),
      y: expect.closeTo((y + h / 2) / pages[0]!.height, 2),
    })

  await read.locator('.fact', { hasText: 'Brutto' }).getByRole('button', { name: 'Wert ändern' }).click()
  // A word is no sum: the alert comes and the field stays open for the next try.
  await read.getByLabel('Brutto', { exact: true }).fill('zwölf')
  await page.keyboard.press('Enter')
  await expect(read.getByRole('alert')).toContainText('Bitte gib eine Zahl ein')
  const { id: grossId } = facts.find(({ key }) => key === 'total_gross')!
  await api.patch(`/api/facts/${grossId}`, { data: { valueText: '1.300,00' } }) // a colleague
  // The page still knows the old value, so the first Enter saves nothing and names what stands
  // there by now. Pressing Enter again, below, is the user's decision to replace it.
  await read.getByLabel('Brutto', { exact: true }).fill('1.284,60')
  await page.keyboard.press('Enter')
  await expect(read.getByRole('alert')).toContainText('Inzwischen steht hier „1.300,00“')
  // The request reaches the server and is carried out, then the browser is told that the
  // connection failed. This holds for one call, so the next one gets its answer.
  const answerLost = async (route: Route) => void (await route.fetch(), await route.abort())
  await page.route('**/api/facts/*', answerLost, { times: 1 })
  await page.keyboard.press('Enter')
  await expect(read.getByRole('alert')).toContainText('Keine Verbindung')
  await read.getByLabel('Brutto', { exact: true }).fill('1284,60 €') // what stands there by now is the user's own
  await page.keyboard.press('Enter')
  await expect(read.getByRole('button', { name: GROSS })).toContainText('1.284,60')

  const bar = page.getByRole('region', { name: 'Ablegen' })
  // The corrected sum counts as confirmed and drops out: with 8 facts, 7 would still wait. This
  // needs a paper on which no fact was confirmed at the start.
  await expect(bar).toContainText(`${facts.length - 1} Werte warten auf Dich`)
  await read
    .locator('.fact', { hasText: 'Rechnungsnummer' })
    .getByRole('button', { name: 'Wert ändern' })
    .click()
  // No Enter follows. The number stays a draft through the question about leaving, and filing has
  // to take it along, as the last check of this test shows.
  await read.getByLabel('Rechnungsnummer', { exact: true }).fill('1187-B')
  await page.getByRole('link', { name: 'Heute' }).first().click()
  await page.getByRole('button', { name: 'Hierbleiben' }).click()
  const fields = page.getByRole('region', { name: 'Ablage', exact: true })
  await fields.getByRole('button', { name: /^Betrag: .*ändern/ }).click()
  await fields.getByRole('textbox').fill('zwölf')
  await bar.getByRole('button', { name: 'Ablegen' }).click()
  // Filing stops at the sum that cannot be read and puts the cursor there. The Escape below goes
  // to this field and drops the entry, which clears the way.
  await expect(fields.getByRole('textbox')).toBeFocused()
  await expect(bar).toBeVisible() // it waits for a sum that can be read
  await page.keyboard.press('Escape')
  await bar.getByRole('button', { name: 'Ablegen' }).click()
  await expect(page.getByText('Abgelegt.', { exact: true })).toBeVisible()
  await expect(bar).toBeHidden()
  const filed = (await (await api.get(`/api/documents/${id}`)).json()) as DocumentDetail
  // The typed 1.284,60 has become the number 1284.6 on the paper itself, not just in the fact.
  expect(filed).toMatchObject({ status: 'filed', amountGross: 1284.6 })
  expect(filed.facts.filter(({ status }) => status === 'confirmed')).toContainEqual(
    expect.objectContaining({ key: 'invoice_number', valueText: '1187-B' }),
  )
})

test('a corrected value is right in all that the page says of the paper', async ({ page, signIn, apiAs }) => {
  // Sum, invoice date and due date each turn up in other parts of the page, which is what this
  // test follows. The date in March gives the booking period.
  const text =
    'Glaserei Winter GmbH\nRechnung\nRechnungsnummer: 81\nRechnungsdatum: 02.03.2026\nGesamtbetrag: 119,00 €\nZahlbar bis 02.04.2026'
  const file = { name: '81.txt', mimeType: 'text/plain', buffer: Buffer.from(text) }
  await signIn('owner', `/dokument/${await upload(await apiAs('owner'), file)}`)
  const booking = page.getByRole('region', { name: 'Buchung' })
  await expect(booking).toContainText('März 2026')

  // The second date is typed without leading zeros and lies in the month before, so the booking
  // has to move from March to February.
  for (const [label, value] of [
    ['Brutto', '191,00'],
    ['Rechnungsdatum', '28.2.2026'],
  ] as const) {
    const fact = page.locator('.fact', { hasText: label })
    await fact.getByRole('button', { name: 'Wert ändern' }).click()
    await page.getByLabel(label, { exact: true }).fill(value)
    await page.keyboard.press('Enter')
  }
  // These sections repeat the value outside the list of facts and have to follow without a reload.
  await expect(page.getByRole('region', { name: 'Ablage', exact: true })).toContainText('191,00 €')
  await expect(page.getByRole('region', { name: 'Was ich gemacht habe' })).toContainText('191,00 €')
  await expect(booking).toContainText('Februar 2026')

  const chips = page.getByRole('group', { name: 'Einordnung' })
  // The due date goes away when the paper is done and must come back with the undo.
  await expect(chips).toContainText('bis 02.04.')
  await page.getByRole('button', { name: 'Als erledigt markieren' }).click()
  await expect(chips).not.toContainText('bis 02.04.')
  // Picked by its text, because messages from the corrections may still be on the screen.
  const finished = page.locator('.e-toast', { hasText: 'Erledigt.' })
  await finished.getByRole('button', { name: 'Rückgängig' }).click()
  await expect(chips).toContainText('bis 02.04.')
})

test('a contract that goes on is watched again once its next day is entered, and whoever ends its deadline reads so', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { id } = await paper(await apiAs('owner'), /^Mietvertrag Werkstatt$/)
  await signIn('owner', `/dokument/${id}`)
  const finish = page.getByRole('button', { name: 'Als erledigt markieren' })
  await finish.click()
  // Ending the deadline of a running contract leads to the question for the next one. Until that
  // is entered there is nothing to mark as done.
  await expect(page.getByText('Läuft der Vertrag weiter? Trag die nächste Frist ein.')).toBeVisible()
  await expect(finish).toHaveCount(0)

  const fact = page.locator('.fact', { hasText: 'Kündigen bis' })
  await fact.getByRole('button', { name: 'Wert ändern' }).click()
  // Far enough ahead to count as a coming deadline. The button's return is the sign that the
  // contract is watched again.
  await page.getByLabel('Kündigen bis', { exact: true }).fill('30.09.2035')
  await page.keyboard.press('Enter')
  await expect(finish).toBeVisible()
})

test('a paper under a hold stays; released, it goes into the trash and comes back', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { id } = await paper(await apiAs('owner'), /^Vogt 61204$/)
  await signIn('owner', `/dokument/${id}`)
  const panel = page.getByRole('region', { name: 'Aufbewahrung & Versionen' })
  const dialog = page.getByRole('dialog')
  // Opens the dialog behind a button of the panel, gives the reason and sends it with Enter. It
  // does not wait for the dialog to close, since a refused reason keeps it open.
  async function answer(button: string, text: string) {
    await panel.getByRole('button', { name: button }).click()
    await dialog.getByRole('textbox').fill(text)
    await page.keyboard.press('Enter')
  }

  // Blanks are no reason. The dialog stays, so the next lines fill in the same one instead of
  // opening it again.
  await answer('Sperre setzen', '  ')
  await expect(dialog).toContainText('Bitte nenne kurz den Grund.')
  await dialog.getByRole('textbox').fill('Betriebsprüfung')
  await dialog.getByRole('button', { name: 'Sperre setzen' }).click()
  await expect(panel).toContainText('„Betriebsprüfung“')
  // As long as the hold stands, the way into the trash is not offered.
  await expect(panel.getByRole('button', { name: 'In den Papierkorb' })).toBeHidden()

  await answer('Lösen', 'Prüfung vorbei')
  // The next `answer` fills whatever dialog is open, so the old one has to be gone first.
  await expect(dialog).toBeHidden()
  await answer('In den Papierkorb', 'doppelt')
  await expect(panel).toContainText(/Im Papierkorb.*„doppelt“/)

  await page.goto('/ablage')
  // A neighbouring paper shows that the list has loaded; just then does the absence of the other
  // one mean something.
  await expect(page.getByText('Beschlagzentrum Vogt 4410').first()).toBeVisible()
  await expect(page.getByText('Vogt 61204')).toHaveCount(0)

  await page.goto(`/dokument/${id}`)
  await panel.getByRole('button', { name: 'Zurückholen' }).click()
  await expect(panel).not.toContainText('Im Papierkorb')
  await page.getByRole('button', { name: /^Protokoll/ }).click()
  // The return is also on record in the log, not merely visible in the panel.
  await expect(page.getByText('Aus dem Papierkorb zurückgeholt')).toBeVisible()
})

test('a paper kept offline opens, with the page of its new version, when no server answers', async ({
  page,
  server,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const { id, title } = await unconfirmedInvoice(api)
  await signIn('owner', `/dokument/${id}`)
  await page.getByRole('button', { name: 'Offline behalten' }).click()
  await expect(page.getByText('Offline auf diesem Gerät')).toBeVisible()
  // The new version arrives after the paper was kept. The reload while the server still runs gives
  // the device the chance to fetch it.
  const file = { name: 'neu.pdf', mimeType: 'application/pdf', buffer: samplePdf('Index B') }
  await api.post(`/api/documents/${id}/versions`, { multipart: { file } })
  await page.reload()
  await expect(page.getByText('Offline auf diesem Gerät')).toBeVisible()
  // The stop must wait until a service worker controls the page. Without one, the reload below
  // would find nobody to answer it.
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await server.stop()

  await page.reload()
  await expect(page.getByRole('heading', { name: title, level: 1 })).toBeVisible()
  // The time is left open in the pattern, since it depends on when the copy was made.
  await expect(
    page.getByText(/Kein Netz – Du siehst Deinen Offline-Stand vom \d\d\.\d\d\., \d\d:\d\d\./),
  ).toBeVisible()
  // The sheet is drawn as well, so the file itself must lie on the device and not just the paper's
  // data.
  await expect(page.getByRole('region', { name: 'Beleg' }).locator('canvas')).toBeVisible()
})

test('a download brings the version that a colleague has signed since', async ({ page, signIn, apiAs }) => {
  const api = await apiAs('owner')
  const { id } = await unconfirmedInvoice(api)
  await signIn('owner', `/dokument/${id}`)
  // The page has the old version loaded before the new one is posted, and it is not reloaded
  // afterwards.
  await expect(page.getByRole('region', { name: 'Beleg' }).locator('canvas')).toBeVisible()
  const signed = samplePdf('Unterschrieben')
  const file = { name: 'neu.pdf', mimeType: 'application/pdf', buffer: signed }
  await expect(await api.post(`/api/documents/${id}/versions`, { multipart: { file } })).toBeOK()

  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Herunterladen' }).first().click()
  // Compares the bytes, which tells the new version from the old one where a file name could not.
  expect(await readFile(await (await download).path())).toEqual(signed)
})

test('Ctrl+P prints the paper itself with its stamps, but an open sheet as it stands', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const { id } = await unconfirmedInvoice(api)
  await expect(await api.post(`/api/documents/${id}/stamps`, { data: { kind: 'checked' } })).toBeOK()
  // Must be in place before the page's own scripts run, hence before signing in. The test browser
  // then counts as one that can show a PDF in a frame.
  await page.addInitScript(() =>
    Object.defineProperty(Navigator.prototype, 'pdfViewerEnabled', { get: () => true }),
  )
  await signIn('owner', `/dokument/${id}`)
  await expect(page.getByRole('region', { name: 'Beleg' }).locator('canvas').first()).toBeVisible()
  await expect(page.getByTitle('Zum Verschieben ziehen')).toContainText('Sachlich geprüft')
  // A frame with a blob address is the sign that the paper itself is being printed.
  const printed = page.locator('iframe[src^="blob:"]')

  await page.getByRole('button', { name: 'Verschieben' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  // With a dialog open the same keys must not create that frame. The check for it waits until the
  // dialog has closed.
  await page.keyboard.press('Control+p')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(printed).toHaveCount(0)

  await page.keyboard.press('Control+p')
  await expect(printed).toHaveCount(1)
  // A blob address is valid inside the page that made it, so the bytes are fetched there and
  // handed out as plain numbers.
  const bytes = await printed.evaluate(async (frame: HTMLIFrameElement) =>
    Array.from(new Uint8Array(await (await fetch(frame.src)).arrayBuffer())),
  )
  // The stamp has to be in the printed file, not just laid over the sheet on the screen.
  expect((await pagesIn(Buffer.from(bytes)))[0]?.words).toContainEqual(
    expect.objectContaining({ text: 'Sachlich geprüft' }),
  )
})

test('a note says whom it does not reach: the paper is closed to them', async ({ page, signIn, apiAs }) => {
  const papersOf = async (role: 'owner' | 'guest'): Promise<{ id: string }[]> =>
    (await (await (await apiAs(role)).get('/api/documents?limit=100')).json()).items
  // What the owner sees and the guest does not is by definition closed to the guest, so no title
  // has to be known here.
  const guestSees = (await papersOf('guest')).map(({ id }) => id)
  const hidden = (await papersOf('owner')).find(({ id }) => !guestSees.includes(id))!
  await signIn('owner', `/dokument/${hidden.id}`)
  const notes = page.getByRole('region', { name: 'Notizen' })
  // Typed key by key, as the list of names opens while someone types after the @.
  await notes.getByLabel('Neue Notiz').pressSequentially('Fehlt das? @Sab')
  await page.getByRole('option', { name: /^Sabine/ }).click()
  await notes.getByRole('button', { name: 'Notiz speichern' }).click()
  // The note is saved all the same; the message says who did not hear of it, and why.
  await expect(page.getByText(/ohne Nachricht an Sabine .* kein Zugriff/)).toBeVisible()
})

test('a note outlasts a closed page, reaches the colleague it names, and nothing typed follows to the next paper', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { id } = await unconfirmedInvoice(await apiAs('owner'))
  await signIn('owner', `/dokument/${id}`)
  const notes = page.getByRole('region', { name: 'Notizen' })
  const field = notes.getByLabel('Neue Notiz')

  // Nothing is saved here: the draft, with the name chosen from the list, has to survive the
  // reload.
  await field.pressSequentially('Bitte @Jon')
  await page.getByRole('option', { name: /^Jonas/ }).click()
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await expect(field).toHaveValue(/^Bitte .*Jonas/)
  await notes.getByRole('button', { name: 'Notiz speichern' }).click()
  await expect(page.getByText(/Notiz gespeichert – Jonas .* weiß Bescheid\./)).toBeVisible()
  await expect(notes.getByRole('listitem')).toContainText(/Bitte .*Jonas/)
  await field.fill('@Leyla ruf bitte an') // typed out, as in the chat
  await notes.getByRole('button', { name: 'Notiz speichern' }).click()
  await expect(page.getByText('Notiz gespeichert – Leyla Demir weiß Bescheid.')).toBeVisible()

  await field.fill('nur für die Rechnung')
  // A link within the page changes the paper without a full load, which is where a typed text
  // could be carried over.
  const nextPaper = page.getByRole('list', { name: 'Vorgang' }).getByRole('link', { name: /^Lieferschein/ })
  await nextPaper.click()
  await page.getByRole('button', { name: 'Hierbleiben' }).click()
  // Staying keeps the draft, while leaving after all must give the next paper an empty field.
  await expect(field).toHaveValue('nur für die Rechnung')
  await nextPaper.click()
  await page.getByRole('button', { name: 'Trotzdem verlassen' }).click()
  await expect(notes).toContainText('Noch keine Notiz.')
  await expect(field).toHaveValue('')

  await field.fill('Zwei Platten fehlen')
  const colleague = await apiAs('admin')
  // The paper was reached by a click, so its id comes from the address: `/dokument/42` becomes
  // `/api/documents/42/trash`.
  await expect(
    await colleague.post(`/api${new URL(page.url()).pathname.replace('dokument', 'documents')}/trash`),
  ).toBeOK()
  await notes.getByRole('button', { name: 'Notiz speichern' }).click()
  await expect(page.getByText('Im Papierkorb', { exact: true }).first()).toBeVisible()
  // The trashed paper takes no note, but what was typed is not lost.
  await expect(field).toHaveValue('Zwei Platten fehlen')
})

test('a note and a request for approval whose answers got lost stand there once after the second try', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { id } = await unconfirmedInvoice(await apiAs('owner'))
  await signIn('owner', `/dokument/${id}`)
  const section = (name: string) => page.getByRole('region', { name, exact: true })

  // What `loseAnswer` gives back is called at the very end, where each of the three must report 1.
  const sentNotes = await loseAnswer(page, `**/documents/${id}/notes`)
  const saveNote = section('Notizen').getByRole('button', { name: 'Notiz speichern' })
  // Waits for the empty list, so that the later count of one starts from a known state.
  await expect(section('Notizen')).toContainText('Noch keine Notiz.')
  await section('Notizen').getByLabel('Neue Notiz').fill('Ware war feucht')
  await expect(section('Notizen')).toContainText('Gäste lesen mit: Sabine Ott.')
  await saveNote.click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  await saveNote.click()
  // The first try had reached the server. The second must be recognised as the same note and not
  // add another.
  await expect(section('Notizen').getByRole('listitem')).toHaveCount(1)

  const sentReviews = await loseAnswer(page, `**/documents/${id}/reviews`)
  const send = page.getByRole('dialog').getByRole('button', { name: 'Schicken' })
  await section('Freigabe').getByRole('button', { name: 'Zur Freigabe schicken' }).click()
  await page.getByRole('combobox', { name: 'An wen?' }).click()
  await page.getByRole('option', { name: /^Jonas/ }).click()
  await expect(page.getByLabel('Kommentar (optional)')).toHaveAccessibleDescription(
    'Gäste lesen mit: Sabine Ott.',
  )
  // Set up before sending, so that the answer cannot slip by between the steps below.
  const isLoadedAnew = page.waitForResponse((answer) => answer.url().endsWith(`/documents/${id}/reviews`))
  await send.click()
  // The button can be pressed again once the failed try is over.
  await expect(send).toBeEnabled()
  // Losing and regaining the network makes the page load its requests again. The second press then
  // happens with the first request already in the list, the harder case for sending it once.
  await page.context().setOffline(true)
  await page.context().setOffline(false)
  await isLoadedAnew // with the request that has arrived
  await send.click()
  await expect(section('Freigabe')).toContainText('Jonas Brand · wartet')

  // The way through the menu uses another address than the section does, so it loses an answer of
  // its own.
  const sentToAll = await loseAnswer(page, `**/documents/${id}/request-approval`)
  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Zur Freigabe schicken/ }).click()
  await send.click()
  await expect(send).toBeEnabled()
  await send.click()
  await expect(page.getByText('Zur Freigabe geschickt.', { exact: true })).toBeVisible()

  // Now the loading fails, not the sending: the section has to offer another try and recover with
  // it.
  await page.route(`**/documents/${id}/reviews`, (call) => call.abort())
  await page.reload()
  const again = section('Freigabe').getByRole('button', { name: 'Nochmal' })
  await expect(again).toBeVisible()
  await page.unroute(`**/documents/${id}/reviews`)
  await again.click()
  // Two requests, one from the section and one from the menu. A repeated try that counted twice
  // would make three or more.
  await expect(section('Freigabe').getByRole('listitem')).toHaveCount(2)
  await expect(section('Notizen').getByRole('listitem')).toHaveCount(1)
  expect([sentNotes(), sentReviews(), sentToAll()]).toEqual([1, 1, 1])
})

test('who has handed in a form sees what comes of it, and is offered nothing that only the office may do', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('member')
  const forms: FormRecord[] = await (await api.get('/api/forms')).json()
  const { id } = forms.find(({ name }) => name === 'Urlaubsantrag')!
  const data = { mitarbeiter: 'Jonas Brand', zeitraum: { from: '2027-01-04', to: '2027-01-08' } }
  // Handing in a form creates a paper, whose id comes with the answer. The same member then opens
  // it.
  const { document } = await (await api.post(`/api/forms/${id}/submissions`, { data: { data } })).json()
  await signIn('member', `/dokument/${document.id}`)

  await expect(page.getByText('Das liegt jetzt im Büro.')).toBeVisible()
  await expect(page.getByRole('region', { name: 'Freigabe' })).toContainText('wartet')
  const main = page.getByRole('main')
  // Neither a hint meant for the office nor a failed load may show where the member lacks the
  // right to a part of the page.
  await expect(main).not.toContainText(/Noch in keinem Ordner|Das konnte ich gerade nicht laden/)
  // Anchored at both ends, so a longer button name that merely contains one of these words is not
  // counted.
  const offers =
    /^(Verschieben|Ändern|Bezahlt|Ich bearbeite das|Zur Freigabe schicken|Notiz speichern|Eingangsdatum ändern)$/
  await expect(main.getByRole('button', { name: offers })).toHaveCount(0)
})

test('a paper that stays open shows what a colleague has done to it: when the bell rings, and when the app comes back', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { id, facts } = await unconfirmedInvoice(await apiAs('owner'))
  // The stream opens along with the page, so the wait for it starts before signing in. It ends
  // with the start of the answer, which is why it works for a stream that stays open.
  const isListening = page.waitForResponse('**/api/notifications/stream')
  const { user } = await signIn('owner', `/dokument/${id}`)
  const notes = page.getByRole('region', { name: 'Notizen' })
  await expect(notes).toContainText('Noch keine Notiz.')
  // Left unsaved on purpose: the refreshes below must not wipe it out.
  await notes.getByLabel('Neue Notiz').fill('Skonto ziehen')
  // A notice sent before the page listens would not reach it, so the colleague waits for this.
  await isListening

  const colleague = await apiAs('admin')
  const gross = facts.find(({ key }) => key === 'total_gross')!
  const correct = async (valueText: string) =>
    expect(await colleague.patch(`/api/facts/${gross.id}`, { data: { valueText } })).toBeOK()
  // The correction comes first and the request to the owner second, so the fresh sum is already
  // there when the notice arrives.
  await correct('1.200,00')
  const target = { kind: 'user', id: user.id }
  await expect(await colleague.post(`/api/documents/${id}/reviews`, { data: { target } })).toBeOK()
  await expect(page.getByRole('button', { name: GROSS })).toContainText('1.200,00')

  // This time nobody is asked for anything. The page catches up when the app comes back to the
  // front.
  await correct('1.300,00')
  await expect(
    await colleague.post(`/api/documents/${id}/notes`, { data: { body: 'Betrag berichtigt' } }),
  ).toBeOK()
  await comeBack(page)
  await expect(page.getByRole('button', { name: GROSS })).toContainText('1.300,00')
  await expect(notes.getByRole('listitem')).toContainText('Betrag berichtigt')
  await expect(notes.getByLabel('Neue Notiz')).toHaveValue('Skonto ziehen')
})

test('an invoice with another account is held back until its check is noted, and can be voided', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  // The first invoice makes the account known; the second, from the same sender, is then the one
  // that differs. The order matters, and the first must be read before the second is sent.
  await uploadInvoice(api, 1001, 'DE89 3704 0044 0532 0130 00')
  await signIn('owner', `/dokument/${await uploadInvoice(api, 1002, 'DE02 1203 0000 0000 2020 51')}`)
  const card = page.getByRole('alert', { name: 'Bankverbindung prüfen' })
  const dialog = page.getByRole('dialog')
  // Old and new account stand side by side, in that order.
  await expect(card).toContainText(/bisher\s*DE89 3704.*jetzt\s*DE02 1203/)
  await expect(page.getByRole('region', { name: 'Aufgaben' })).toBeHidden()

  await card.getByRole('button', { name: 'Bestätigen (mit Notiz)' }).click()
  await dialog.getByLabel('Wie hast Du es geprüft?').fill('Rückruf bei Herrn Winter')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  // The reload has closed the dialog, but the typed note comes back when it is opened again.
  await card.getByRole('button', { name: 'Bestätigen (mit Notiz)' }).click()
  await expect(dialog.getByLabel('Wie hast Du es geprüft?')).toHaveValue('Rückruf bei Herrn Winter')
  await page.keyboard.press('Enter')
  await expect(card).toBeHidden()

  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Ungültig markieren/ }).click()
  await dialog.getByLabel('Grund').fill('falscher Empfänger')
  // Set up right before the button is pressed. The server voids the paper at the first try, and
  // the second has to end well although it is void by then.
  await loseAnswer(page, '**/void')
  const markVoid = dialog.getByRole('button', { name: 'Ungültig markieren' })
  await markVoid.click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  await markVoid.click()
  await expect(dialog).toBeHidden()
  await expect(page.getByText('steht aber nicht mehr in der Ablage')).toBeVisible()
  // A void paper can neither be filed nor corrected.
  await expect(page.getByRole('button', { name: /^(Ablegen|Wert ändern)$/ })).toHaveCount(0)
})

test('a paper gets another title and project, its dates are set by hand, and it goes to a colleague', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const { id } = await paper(api, /^Beschlagzentrum Vogt 4410$/)
  await signIn('owner', `/dokument/${id}`)
  const dialog = page.getByRole('dialog')
  // Exact names, because by default a name also matches as part of a longer one.
  const section = (name: string) => page.getByRole('region', { name, exact: true })

  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Einordnung ändern/ }).click()
  await dialog.getByLabel('Titel').fill('Scharniere')
  await dialog.getByRole('combobox', { name: 'Projekt / Akte' }).click()
  await page.getByRole('option', { name: /^Praxis Lindner/ }).click()
  await dialog.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByRole('heading', { name: 'Scharniere', level: 1 })).toBeVisible()
  await expect(page.getByRole('group', { name: 'Einordnung' })).toContainText('Praxis Lindner')

  await page.getByRole('button', { name: 'Eingangsdatum ändern' }).click()
  // A leap day, which exists in 2024 and must not be turned away or shifted to March.
  await section('Eingang').locator('input').fill('29.02.2024')
  await section('Eingang').getByRole('button', { name: 'Speichern' }).click()
  await expect(section('Eingang')).toContainText('29.02.2024 · von Hand eingetragen')

  await page.getByRole('button', { name: 'Buchungsperiode ändern' }).click()
  // Month and year are enough here: 01.2024 reads as January 2024.
  await section('Buchung').locator('input').fill('01.2024')
  await section('Buchung').getByRole('button', { name: 'Speichern' }).click()
  await expect(section('Buchung')).toContainText(/Januar 2024\s*von Hand gesetzt/)

  await section('Freigabe').getByRole('button', { name: 'Zur Freigabe schicken' }).click()
  await dialog.getByRole('combobox', { name: 'An wen?' }).click()
  // Jonas shows that the list is filled; the missing names are checked after that. Neither the
  // owner herself nor the guest is offered.
  await expect(page.getByRole('option', { name: /^Jonas/ })).toBeVisible()
  await expect(page.getByRole('option', { name: /^(Miriam|Sabine)/ })).toHaveCount(0)
  await page.getByRole('option', { name: /^Jonas/ }).click()
  await dialog.getByRole('button', { name: 'Schicken' }).click()
  await expect(section('Freigabe')).toContainText('Jonas Brand · wartet')
  // The dialog must be gone before the menu opens the next one, as both are found by the same
  // role.
  await expect(dialog).toHaveCount(0)

  await page.getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Zur Freigabe schicken/ }).click()
  await dialog.getByRole('button', { name: 'Schicken' }).click()
  // The request from the menu names no one and stands beside the one to Jonas, so there are two
  // entries.
  await expect(section('Freigabe').getByRole('listitem')).toHaveCount(2)
})

test('the mail to a supplier is offered when its task is done elsewhere meanwhile', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const otherDevice = await apiAs('owner')
  const tasks: Task[] = await (await otherDevice.get('/api/tasks')).json()
  // The task leads to its paper, and its id lets the other device finish it later.
  const task = tasks.find(({ title }) => title.includes('Versandkosten klären'))!
  await signIn('owner', `/dokument/${task.document!.id}`)
  await page.getByRole('button', { name: 'Rückfrage', exact: true }).click()
  // The mail is being written while the task is still open; this text is what must not get lost.
  await page.getByRole('textbox', { name: 'Text' }).fill('Bestellt war frei Haus.')

  const done = { actionId: 'done' }
  await expect(await otherDevice.post(`/api/tasks/${task.id}/action`, { data: done })).toBeOK()
  await context.setOffline(true)
  // The page has to notice that it is offline before the network returns. Otherwise the switch
  // could pass unseen and nothing would be loaded again.
  await expect(page.getByText('Du bist offline').first()).toBeAttached()
  await context.setOffline(false)
  await expect(page.getByText(/^Die Aufgabe ist schon erledigt\. Was Du gerade getippt/)).toBeVisible()
})

test('a long file can be read to its last page', async ({ page, signIn, apiAs }) => {
  const pdf = await PDFDocument.create()
  // PDF counts y from the bottom edge, so 780 puts the line near the top of the page.
  for (let n = 1; n <= 30; n++) pdf.addPage().drawText(`Seite ${n}`, { x: 60, y: 780 })
  const file = { name: 'lang.pdf', mimeType: 'application/pdf', buffer: Buffer.from(await pdf.save()) }
  await signIn('owner', `/dokument/${await upload(await apiAs('owner'), file)}`)

  const last = page.locator('[data-page="30"]')
  // Thirty pages take their time, hence the longer limit. The last one is brought into view before
  // its drawing is expected.
  await last.scrollIntoViewIfNeeded({ timeout: 30_000 })
  await expect(last.locator('canvas')).toBeVisible()
})

test.describe('on a phone', () => {
  // Applies to this group alone. `tap` needs a device with touch, and the narrow width gives the
  // phone's layout.
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })

  test('a guest is led to a page or a value in the original, and can change nothing', async ({
    page,
    signIn,
    apiAs,
  }) => {
    // Found with the guest's own access, which makes sure that the guest may open it.
    const { id, title } = await unconfirmedInvoice(await apiAs('guest'))
    // Page 99 lies beyond the end of the paper. It must do no harm and vanish from the address,
    // while the other parameter stays.
    await signIn('guest', `/dokument/${id}?page=99&von=mail`)
    const original = page.getByRole('region', { name: 'Beleg' })
    await expect(original.locator('canvas')).toBeVisible()
    await expect(page).toHaveURL(/\?von=mail$/)
    await expect(page).toHaveTitle(`${title} – Vandrel`)

    // On this width the original and the data take turns, so showing one hides the other.
    await page.getByRole('radio', { name: 'Daten' }).tap()
    await expect(original).toBeHidden()
    await expect(
      page.getByRole('button', { name: /^(Ablegen|Wert ändern|Notiz speichern|Wer hat das gesehen)/ }),
    ).toHaveCount(0)
    await page.getByRole('button', { name: GROSS }).tap()
    // Tapping a value switches back to the original by itself and brings its place into view.
    await expect(original.locator('.evidence-page__frame')).toBeInViewport()

    await page.getByRole('radio', { name: 'Daten' }).tap()
    // Back in the data, the value that was tapped is still in sight.
    await expect(page.getByRole('button', { name: GROSS })).toBeInViewport()

    await page.getByRole('button', { name: 'Weitere Aktionen' }).tap()
    // A list with one pattern demands exactly one entry: downloading is all that the guest's menu
    // holds.
    await expect(page.getByRole('menuitem')).toHaveText([/^Herunterladen/])
  })
})
