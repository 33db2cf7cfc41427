/*
 * Takes billing documents through their life in the browser: offers and invoices become final, are
 * printed, cancelled, dunned and paid, and a letter goes out in series, by mail and with
 * enclosures. The tests start from demo documents found by title or from copies posted through the
 * API, and `editorOn` gives them shared locators for the panel and its dialogs. Steps within a
 * test build on each other, so the number chosen in one is expected on the invoice, in its file
 * name and in its cancellation later. Several answers are lost on purpose, to see that the page
 * still shows what the server did.
 */
import type { APIRequestContext, Page } from '@playwright/test'
import { addDays, makeText, paragraph, todayIso } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { expect as expectSoon, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { printToPdf, textsOnPaper } from './printed'

// The server draws its PDFs in a process of their own, which is slow to start on a busy machine.
const expect = expectSoon.configure({ timeout: 60_000 })
// Called outside a test, this triples the time limit of every test in the file, which leaves room
// for the long waits of `expect`.
test.slow()

/**
 * The title has to match exactly. When no document has it, the result is undefined in spite of the
 * type, and the caller fails on reading `id`.
 */
async function demoDoc(api: APIRequestContext, title: string) {
  const docs: EditorDoc[] = await (await api.get('/api/editor-docs')).json()
  return docs.find((doc) => doc.title === title)!
}

/**
 * Nothing is looked up here: locators search anew at each use, so they can be made before a dialog
 * opens and still work after the page has moved to another document.
 */
function editorOn(page: Page) {
  const billing = page.getByRole('region', { name: 'Beleg', exact: true })
  return {
    billing,
    sheet: (name: string | RegExp) => page.getByRole('dialog', { name }),
    // Playwright matches parts of a name unless told otherwise, and "Rechnung" would then also fit
    // longer names, such as the buttons of the document chain.
    press: (name: string) => billing.getByRole('button', { name, exact: true }).click(),
    showDetails: () => page.getByRole('button', { name: 'Details', exact: true }).click(),
    /** The header's button, which opens the details by itself. */
    askToFinalize: () => page.getByRole('button', { name: 'Abschließen' }).first().click(),
    async chooseFromFileMenu(name: string) {
      await page.getByRole('button', { name: 'Datei', exact: true }).click()
      await page.getByRole('menuitem', { name }).click()
    },
  }
}

/**
 * PDF text comes in pieces whose blanks and line ends differ from those on screen, so both sides
 * are compared without them.
 */
const withoutBlanks = (text: string) => text.replace(/\s/g, '')

/**
 * The sender's line comes first, then the six lines of the recipient run together: "Rebenweg 18"
 * and "74348 Lauffen" meet as "Rebenweg1874348Lauffen". The `$` makes sure that nothing else shows
 * below the address.
 */
const SIX_LINES = /^TischlereiKessler.*HoferGmbHEinkaufAnnaHoferHinterhausRebenweg1874348LauffenamNeckar$/

/** What an envelope shows. Below a line's foot, there is room for a "g". */
const inWindow = (texts: Awaited<ReturnType<typeof textsOnPaper>>) =>
  withoutBlanks(
    texts
      .filter(({ left, top }) => left >= 20 && left < 105 && top > 48 && top < 89)
      .map(({ text }) => text)
      .join(''),
  )

test('an offer becomes an invoice, which is printed and cancelled', async ({ page, signIn, apiAs }) => {
  const offer = await demoDoc(await apiAs(), 'Angebot Einbauschrank Hofer')
  await signIn('owner', `/dokumente/${offer.id}`)
  const { billing, sheet, press, showDetails, askToFinalize, chooseFromFileMenu } = editorOn(page)
  const recipient = page.getByLabel('Anschrift des Empfängers')
  // The pattern leaves out the kind of document, so the same locator serves for the offer here and
  // for its invoice later on.
  const question = sheet(/abschließen\?/)

  await test.step('the offer needs a recipient to become final', async () => {
    await recipient.fill('')
    await askToFinalize()
    await expect(question).toContainText('Der Empfänger')
    await expect(question.getByRole('button', { name: 'Abschließen' })).toBeDisabled()
    await question.getByRole('button', { name: 'Abbrechen' }).click()

    // Six lines fill the address to the length that `SIX_LINES` looks for in print. The invoice
    // made from this offer takes them over.
    await recipient.fill('Hofer GmbH\nEinkauf\nAnna Hofer\nHinterhaus\nRebenweg 18\n74348 Lauffen am Neckar')
    await expect(billing).toContainText('Bereit zum Abschließen.')
    await press('Abschließen')
    await question.getByRole('button', { name: 'Abschließen' }).click()
    await expect(billing).toContainText(/Abgeschlossen · AN-/)
    await expect(recipient).not.toBeEditable()
  })

  await test.step('its invoice begins at the number that the firm chose', async () => {
    await press('Nummernkreise')
    const range = sheet('Nummernkreise')
      .getByRole('row')
      .filter({ has: page.getByLabel('Kürzel Rechnung') })
    await range.getByLabel('Startnummer').fill('120')
    await page.keyboard.press('Enter')
    await expect(range).toContainText(/RE-.*120/)
    await expect(sheet('Nummernkreise')).toContainText('alles fortlaufend.')
    await page.keyboard.press('Escape')

    await press('Rechnung')
    // A draft has no number yet. It gets 120 only when it becomes final, two steps further on.
    await expect(page.getByLabel('Rechnungs-Nr.')).toHaveValue('')
  })

  await test.step('its draft prints with the address in the window, the sums of the screen and the word across it', async () => {
    const sums = page.locator('.positions__sums')
    // Waits until the sums are on screen, since their text is read below and compared with the
    // paper.
    await expect(sums).toContainText('5.333,58')
    const pdf = await printToPdf(page, () => chooseFromFileMenu('Drucken'))
    const texts = await textsOnPaper(pdf)

    // A piece of text counts by its upper left corner alone, so one that starts inside the window
    // is taken whole, even if it runs past the edge.
    expect(inWindow(texts)).toMatch(SIX_LINES)
    const printed = withoutBlanks(texts.map(({ text }) => text).join(''))
    expect(printed).toContain(withoutBlanks(await sums.innerText()))
    expect(printed).toContain('ENTWURF')
  })

  await test.step('it becomes final under that number', async () => {
    await askToFinalize()
    await question.getByRole('button', { name: 'Abschließen' }).click()
    await expect(page.getByLabel('Rechnungs-Nr.')).toHaveValue(/^RE-.*120$/)
  })

  await test.step('the final invoice prints as it was filed', async () => {
    // Listening starts before the click and is awaited after it; the other way round, the response
    // could be gone before anyone waits for it. A final invoice is fetched as a stored file, so
    // `printToPdf` isn't needed here.
    const filed = page.waitForResponse(/\/api\/documents\/[^/]+\/file/)
    await chooseFromFileMenu('Drucken')
    expect(inWindow(await textsOnPaper(await (await filed).body()))).toMatch(SIX_LINES)
  })

  await test.step('its file carries the number', async () => {
    await chooseFromFileMenu('Als Mail-Entwurf')
    // In the file name, underscores stand where the number has other signs, and any count of zeros
    // may lead: both "RE_1_120_x.pdf" and "RE_1_00120_x.pdf" fit.
    await expect(sheet('Als Mail-Entwurf')).toContainText(/RE_\d+_0*120_.*\.pdf/)
    await page.keyboard.press('Escape')
  })

  await test.step('a cancellation invoice undoes it, also when the answer gets lost', async () => {
    // Has to be in place before the button is pressed. The panel must then show the cancellation
    // although its answer never reached the page.
    await loseAnswer(page, '**/cancel')
    await press('Stornieren')
    await sheet(/stornieren\?/)
      .getByRole('button', { name: 'Stornieren' })
      .click()
    await expect(billing).toContainText(/Storniert · RE-/)
    await expect(page.getByRole('list', { name: 'Verlauf' })).toContainText('Storniert mit')
    const chain = billing.getByRole('list', { name: 'Belegkette' }).getByRole('button')
    // Exactly three links in this order: the offer, the cancelled invoice and the cancellation,
    // whose sum is that of the offer with a minus.
    await expect(chain).toHaveText([
      /^Angebot.*5\.333,58/,
      /^Rechnung.*storniert/,
      /^Stornorechnung.*-5\.333,58/,
    ])

    await chain.last().click()
    await expect(page.getByLabel('Betreff')).toHaveValue('Stornorechnung: Einbauschrank im Flur')
    await showDetails()
    await expect(billing).toContainText('Abgeschlossen')
    // A hidden check also passes while the panel is still empty, so the line above first waits for
    // the state of the new document.
    await expect(billing.getByRole('button', { name: 'Stornieren' })).toBeHidden()
  })
})

test('who bills an order once more is told before the invoice gets its number', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const offer = await demoDoc(api, 'Angebot Einbauschrank Hofer')
  const post = async (path: string): Promise<EditorDoc> => {
    const answer = await api.post(`/api/invoices/${path}`, { data: { billingType: 'rechnung' } })
    await expect(answer).toBeOK()
    return answer.json()
  }
  // The order matters: the first invoice has to be final before the second is derived from the
  // same offer, since the warning quotes a number and only a final invoice has one.
  await post(`${offer.id}/finalize`)
  const { id: first } = await post(`${offer.id}/derive`)
  await post(`${first}/finalize`)
  const { id: second } = await post(`${offer.id}/derive`)

  await signIn('owner', `/dokumente/${second}`)
  const { sheet, askToFinalize } = editorOn(page)
  await askToFinalize()
  await expect(sheet('Rechnung abschließen?')).toContainText('Den Auftrag hat schon die Rechnung RE-')
})

test('a copied offer that still greets the former customer says so while it can be changed', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The greeting names another person than the recipient below, as happens when a letter is copied
  // for a new customer and only the address is changed.
  const content = { type: 'doc', content: [paragraph(makeText('Sehr geehrte Frau Harms,'))] }
  const meta = { recipient: 'Silke Onken\nAm Delft 8\n26721 Emden', subject: 'Angebot' }
  const data = { title: 'Kopie von Angebot Harms', kind: 'offer', content, meta, version: 0 }
  const { id }: EditorDoc = await (await (await apiAs()).post('/api/editor-docs', { data })).json()
  await signIn('owner', `/dokumente/${id}`)
  const { sheet, askToFinalize } = editorOn(page)
  await askToFinalize()
  await expect(sheet('Angebot abschließen?')).toContainText('Die Anrede ist noch „Sehr geehrte Frau Harms“')
})

test('an overdue invoice is dunned, and paid at last', async ({ page, signIn, apiAs }) => {
  const invoice = await demoDoc(await apiAs(), 'Rechnung Krone, Stühle geleimt')
  await signIn('owner', `/dokumente/${invoice.id}`)
  const { billing, sheet, press, showDetails, askToFinalize } = editorOn(page)
  const due = page.getByLabel('Fällig am')

  // February has no 31st day, so the field can't be read as a date. The message is awaited before
  // the dialog is checked, as that is hidden at first in either case.
  await due.fill('31.2.')
  await askToFinalize()
  await expect(page.getByText('Das Datum bei „Fällig am“ verstehe ich nicht.')).toBeVisible()
  await expect(sheet('Rechnung abschließen?')).toBeHidden()

  // Turns year-month-day into day.month.year, the way it is typed in the field. Twenty days back
  // makes the invoice overdue as soon as it is final.
  await due.fill(addDays(todayIso(), -20).split('-').reverse().join('.'))
  await askToFinalize()
  await sheet('Rechnung abschließen?').getByRole('button', { name: 'Abschließen' }).click()
  await expect(billing).toContainText('Abgeschlossen')
  // Read only after the invoice is final, as the field is empty before. The number then finds its
  // row in the list among other overdue invoices.
  const number = await page.getByLabel('Rechnungs-Nr.').inputValue()

  await press('Mahnlauf')
  const overdue = sheet('Mahnlauf').getByRole('listitem').filter({ hasText: number })
  await expect(overdue).toContainText(/596,19.*Gasthaus Krone.*Tage drüber/)
  // The first click loses its answer, yet the row must show the reminder as made. The second click
  // then leads to the letter.
  await loseAnswer(page, '**/draft')
  await overdue.getByRole('button', { name: 'Zahlungserinnerung als Entwurf' }).click()
  await expect(overdue).toContainText('zuletzt: Zahlungserinnerung')
  await overdue.getByRole('button', { name: 'Zahlungserinnerung als Entwurf' }).click()
  await expect(page.getByRole('textbox', { name: 'Inhalt des Dokuments' })).toContainText(
    new RegExp(`Unsere Rechnung ${number} .* Offen sind 596,19`),
  )
  await expect(page.getByLabel('Anschrift des Empfängers')).toHaveValue(/^Gasthaus Krone/)

  // The last click left the invoice for the reminder. Loading the page afresh also shows that the
  // row's note doesn't live in the open page alone.
  await page.goto(`/dokumente/${invoice.id}`)
  await showDetails()
  await press('Mahnlauf')
  await expect(overdue).toContainText('zuletzt: Zahlungserinnerung')
  await overdue.getByRole('button', { name: 'Bezahlt' }).click()
  await overdue.getByRole('button', { name: 'Ja, bezahlt' }).click()
  await expect(page.getByText('Als bezahlt markiert')).toBeVisible()
  await expect(overdue).toBeHidden()
})

test('an invoice whose answer is lost is final all the same, and is dunned with another', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // The list is used for the id only; the content to copy comes from the document's own address.
  const { title, kind, content, meta } = await (
    await api.get(`/api/editor-docs/${(await demoDoc(api, 'Rechnung Krone, Stühle geleimt')).id}`)
  ).json()
  // `dueDate` stands behind the spread, so it replaces the date of the copied invoice.
  const data = { title, kind, content, meta: { ...meta, dueDate: addDays(todayIso(), -20) }, version: 0 }
  // Each call adds another invoice from the same data. One is made final through the API, the
  // other is opened in the browser, so the dunning list has two to work on.
  const addOverdue = async (): Promise<EditorDoc> => (await api.post('/api/editor-docs', { data })).json()
  await expect(await api.post(`/api/invoices/${(await addOverdue()).id}/finalize`, { data: {} })).toBeOK()
  await signIn('owner', `/dokumente/${(await addOverdue()).id}`)
  const { billing, sheet, press, askToFinalize } = editorOn(page)

  await page.route('**/finalize', async (route) => {
    // The request does reach the server, and only its answer is thrown away by the abort. The time
    // limit is off because making the invoice final can take long on a busy machine.
    await route.fetch({ timeout: 0 })
    await route.abort()
  })
  await askToFinalize()
  await sheet('Rechnung abschließen?').getByRole('button', { name: 'Abschließen' }).click()
  await expect(billing).toContainText('Abgeschlossen')
  await expect(page.getByLabel('Betreff')).not.toBeEditable()
  await expect(page.getByText('Es gilt das abgelegte PDF.')).toBeVisible()

  await press('Mahnlauf')
  const dunning = sheet('Mahnlauf')
  await dunning.getByLabel('Satz in %').fill('-0,88')
  await dunning.getByRole('button', { name: 'Speichern' }).click()
  // A negative rate with a decimal comma is accepted, but only after a second question, which is a
  // dialog of its own. That's why its button is looked up on the page and not in `dunning`.
  await expect(sheet('-0,88 % ab')).toBeVisible()
  await page.getByRole('button', { name: 'Ja, speichern' }).click()
  await expect(dunning).toContainText('Verzugszinsen seit')
  await dunning.getByRole('button', { name: 'Alle als Entwurf anlegen' }).click()
  await dunning.getByRole('button', { name: 'Ja, anlegen' }).click()
  await expect(dunning).toContainText('zuletzt: Zahlungserinnerung')
  // The pattern covers the buttons of the rows as well as the one for all, so none may be left
  // once both invoices have their reminder.
  await expect(dunning.getByRole('button', { name: /als Entwurf/ })).toHaveCount(0)
})

test('a letter goes out as a serial letter, by mail and with evidence', async ({ page, signIn, apiAs }) => {
  const letter = await demoDoc(await apiAs(), 'Betriebsferien an Kunden')
  await signIn('admin', `/dokumente/${letter.id}`) // who, unlike the owner, has no mailbox
  const { sheet, chooseFromFileMenu } = editorOn(page)

  await test.step('the preview tells what is missing for whom', async () => {
    await chooseFromFileMenu('Serienbrief')
    const serial = sheet('Serienbrief')
    // One line is one recipient, with its parts set apart by semicolons: name, street, town,
    // greeting and then values for the letter's placeholders, here "termin".
    await serial
      .getByLabel('Oder als Liste')
      .fill('Ute Brandt; Lindenweg 4; 74072 Heilbronn; Liebe Ute,; termin=12. Juni')
    await serial.getByRole('button', { name: 'Vorschau (1)' }).click()
    await expect(serial.getByRole('status').getByRole('listitem')).toHaveText([
      'Ute Brandt · Lindenweg 4, 74072 Heilbronn',
    ])

    // Adds a recipient from the contacts, for whom no "termin" is given. The preview names the
    // gap, but the two letters can still be made.
    await serial.getByRole('checkbox').first().check()
    await serial.getByRole('button', { name: 'Vorschau (2)' }).click()
    await expect(serial).toContainText(/fehlt: .*termin/)
    await serial.getByRole('button', { name: '2 Briefe erstellen' }).click()
    await expect(serial).toContainText('2 Briefe abgelegt.')
    await expect(serial.getByRole('link', { name: 'Sammel-PDF zum Drucken öffnen' })).toBeVisible()
    await serial.getByRole('button', { name: 'Fertig' }).click()
    await expect(serial).toBeHidden()

    await chooseFromFileMenu('Serienbrief')
    // A finished run leaves no recipients behind: the count is back to 0, and without any there is
    // no preview.
    await expect(serial.getByRole('button', { name: 'Vorschau (0)' })).toBeDisabled()
    await serial.getByRole('button', { name: 'Abbrechen' }).click()
  })

  await test.step('no mail is made of an unsaved text; without a mailbox the PDF is handed over', async () => {
    // The pattern ends at the id, so it stops requests to the document itself but not those to
    // longer paths. It is kept in a variable because `unroute` needs the same one.
    const saving = `**/api/editor-docs/${letter.id}`
    await page.route(saving, (route) => route.abort())
    await page.getByLabel('Betreff').fill('Betriebsferien')
    await chooseFromFileMenu('Als Mail-Entwurf')
    const mail = sheet('Als Mail-Entwurf')
    // The subject is suggested from what the field shows now, although that change couldn't be
    // saved.
    await expect(mail.getByLabel('Betreff')).toHaveValue('Brief – Betriebsferien')
    // Without `exact`, each label with "an" somewhere in it would match too.
    await mail.getByLabel('An', { exact: true }).fill('ute@brandt.example')
    await mail.getByRole('button', { name: 'Entwurf anlegen' }).click()
    await expect(mail.getByText('Gerade keine Verbindung')).toBeVisible()

    await page.unroute(saving)
    await mail.getByRole('button', { name: 'Entwurf anlegen' }).click()
    await expect(mail).toContainText('Das PDF liegt schon in der Ablage.')
    await expect(mail.getByRole('link', { name: 'Mail-Programm öffnen' })).toHaveAttribute(
      'href',
      /^mailto:ute%40brandt/,
    )
    const download = page.waitForEvent('download')
    await mail.getByRole('button', { name: 'PDF herunterladen' }).click()
    // The file is named after the document's title, not after the subject that was changed above.
    expect((await download).suggestedFilename()).toBe('Betriebsferien_an_Kunden.pdf')
    await page.keyboard.press('Escape')
  })

  await test.step('evidence stays chosen from one search to the next', async () => {
    await chooseFromFileMenu('Mit Nachweisen ablegen')
    const evidence = sheet('Mit Nachweisen ablegen')
    await expect(evidence).toContainText('Eine Unterschrift auf dem abgelegten Brief geht nicht mit.')
    // Each round replaces the search words, so the first find has to stay chosen while the second
    // is looked up. The count of 2 below proves it.
    for (const title of ['Angebot Küche Hofer', 'Brandner 40871']) {
      await evidence.getByLabel('Nachweise suchen').fill(title)
      await evidence.getByRole('button', { name: title }).click()
    }
    await expect(evidence).toContainText('2 von höchstens 10 gewählt.')
    await evidence.getByRole('button', { name: 'Brief mit Anlagen ablegen' }).click()
    await expect(page.getByText('Brief mit 2 Anlagen abgelegt. Gesendet wird nichts.')).toBeVisible()
    // The filed letter has its own page under "dokument", unlike the editor's "dokumente". The
    // next step goes on from there.
    await expect(page).toHaveURL(/\/dokument\/[^/]+$/)
  })

  await test.step('it is signed where the letter ends, not on the last enclosure', async () => {
    // Safari can't go through a stream with a loop.
    await page.evaluate(() => Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator))
    await page.getByRole('button', { name: 'Unterschreiben' }).click()
    // The filed PDF holds the letter first and the two enclosures behind it, so page 1 has to be
    // the one suggested.
    await expect(sheet('Unterschreiben').getByRole('combobox', { name: 'Seite' })).toHaveText('Seite 1')
    // The page's picture appears only if the PDF could be read without the iterator removed above.
    await expect(sheet('Unterschreiben').getByRole('img', { name: /^Seite/ })).toBeVisible()
  })
})
