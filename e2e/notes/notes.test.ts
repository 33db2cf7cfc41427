/*
 * Walks through everyday work in the notes: writing with mentions, pictures and check lists,
 * printing, sorting, sharing, and restoring versions. The scenes reach the page through the
 * locators of one helper and share nothing else but a small picture. Much of it hangs on timing:
 * waits for requests, downloads and file dialogs are set up before the action that causes them,
 * and some routes hold back or refuse an answer to bring about a certain state.
 */
import { expect, test } from '../testing/fixtures'
import { textsOnPaper } from '../editor/printed'
import { notesOn } from './notesPage'

/**
 * Serves both as the chosen file and, byte by byte, as the pasted one.
 */
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('a page gets a picture, a mention and a check list, whose ticks are those of my tasks', async ({
  page,
  signIn,
}) => {
  const notes = notesOn(page)
  const item = (name: string) => notes.text.getByRole('checkbox', { name })
  await signIn('owner', '/notizen')
  const id = await notes.newPage()
  await expect(notes.title).toBeFocused()
  // A title has a single line: the line break and the blank after it become one blank.
  await notes.title.fill('Keller\n Aydin')
  await expect(notes.title).toHaveValue('Keller Aydin')
  // Enter leads from the title into the text, where the typing below needs the caret to be.
  await notes.title.press('Enter')

  await page.keyboard.type('Gemessen mit @Jonas')
  await page
    .getByRole('option', { name: /Jonas Brand/ })
    .first()
    .click()
  await expect(notes.text.getByTitle('Jonas Brand öffnen')).toHaveText('@Jonas Brand')
  await page.keyboard.press('Enter')

  // Listening starts before the click, since the event could otherwise pass before anyone waits
  // for it.
  const choosing = page.waitForEvent('filechooser')
  await notes.button('Bild einfügen').click()
  await (await choosing).setFiles({ name: 'wand.png', mimeType: 'image/png', buffer: PICTURE })
  await expect(notes.text.getByRole('img', { name: 'wand.png' })).toBeVisible()
  // Arguments for the browser have to be serialisable, so the bytes travel as plain numbers and
  // become a file again over there.
  await notes.text.evaluate(
    (prose, bytes) => {
      // Like a picture copied from a website, the clipboard holds both a remote address and the
      // file itself.
      const clipboardData = new DataTransfer()
      clipboardData.setData('text/html', '<img src="https://example.org/plan.png">')
      clipboardData.items.add(new File([Uint8Array.from(bytes)], 'plan.png', { type: 'image/png' }))
      prose.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    },
    [...PICTURE],
  )
  // "data:" shows that the file was taken and not the address, which would have every reader of
  // the note load it from a foreign server.
  await expect(notes.text.getByRole('img', { name: 'plan' })).toHaveAttribute('src', /^data:/)

  const blocks = page.getByRole('listbox', { name: 'Baustein einfügen' }).getByRole('option')
  await page.keyboard.type('/')
  await expect(blocks).toHaveCount(7)
  await page.keyboard.type('hak')
  // An array asks for exactly that many elements, so "hak" has to leave one of the seven, though
  // its label is matched only by "To-do".
  await expect(blocks).toHaveText([/To-do/])
  await page.keyboard.press('Enter')
  // The line break starts a second item, which is why two are counted as open.
  await page.keyboard.type('Dübel kaufen\nLaser laden')
  await expect(page.getByRole('button', { name: '2 offen von 2' })).toBeVisible()

  // The page is loaded anew after a tick; here, it comes when a file has been attached that it doesn't know.
  const late = `**/api/notes/${id}`
  // Takes the server's answer at once but hands it over only when the attachment shows on the
  // page. The answer is then older than what the page displays, as it was made before the file
  // existed. Other methods, such as the saving itself, aren't held back.
  await page.route(late, async (route) => {
    const response = await route.fetch()
    if (route.request().method() === 'GET') await notes.button('maße.txt').waitFor()
    await route.fulfill({ response })
  })
  // Set up before the tick that leads to this request. It is awaited before attaching, so that the
  // request is surely under way when the file comes.
  const loading = page.waitForRequest((request) => request.method() === 'GET' && request.url().endsWith(id))
  await item('Dübel kaufen').check()
  await expect(page.getByRole('button', { name: '1 offen von 2' })).toBeVisible()
  await expect(notes.saved).toBeVisible()
  await loading

  const attaching = page.waitForEvent('filechooser')
  await notes.button('Datei anhängen').click()
  await (await attaching).setFiles({ name: 'maße.txt', mimeType: 'text/plain', buffer: Buffer.from('412') })
  await notes.button('maße.txt').waitFor()
  // The held answer is released as soon as the file's button shows. This leaves it time to arrive
  // and do its harm; if it replaced the newer state, the button clicked below would be gone.
  await page.waitForTimeout(1000)
  await page.unroute(late)
  const download = page.waitForEvent('download')
  await notes.button('maße.txt').click()
  expect((await download).suggestedFilename()).toMatch(/\.txt$/)

  // From here on the ticks go the other way. "Dübel kaufen" was ticked on the page and has to be
  // among the finished tasks; "Laser laden" is ticked among the tasks and has to be ticked on the
  // page.
  await page.getByRole('link', { name: 'Meine Aufgaben' }).click()
  await notes.button('„Laser laden“ abhaken').click()
  await expect(page.getByText('Erledigt.', { exact: true })).toBeVisible()
  await page.getByRole('radio', { name: 'Erledigt' }).click()
  await expect(notes.button('„Dübel kaufen“ wieder öffnen')).toBeVisible()
  await notes.button('Keller Aydin').first().click()
  await expect(item('Laser laden')).toBeChecked()
  await expect(notes.text.getByRole('img', { name: 'wand.png' })).toBeVisible()

  await page.getByRole('button', { name: 'Alles erledigt von 2' }).click()
  await notes.button('„Laser laden“ wieder öffnen').click()
  await expect(item('Laser laden')).not.toBeChecked()
  // Ticking through the tasks changes the page from elsewhere, yet it must not look like a
  // conflict to the one who did it.
  await expect(page.getByText('auch woanders geändert')).toBeHidden()
})

test('whoever links a colleague in a to-do reads that it isn’t given to them yet', async ({
  page,
  signIn,
}) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  await notes.newPage('Telefonnotiz')
  await notes.text.getByText('Zurückrufen', { exact: true }).click()
  // Behind the to-do's words, which came with the template, so that the mention becomes part of
  // the to-do.
  await page.keyboard.press('End')
  await page.keyboard.type(' @Jonas')
  await page
    .getByRole('option', { name: /Jonas Brand/ })
    .first()
    .click()
  await expect(page.getByText('Das @ verlinkt nur.')).toBeVisible()
})

test('a check list that was selected to copy it goes on at its end', async ({ page, signIn }) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  await notes.newPage('Checkliste')
  await notes.text.getByRole('listitem').last().click()
  await page.keyboard.type('Dübel')
  // "End" has to undo the selection. If it stayed, the typing below would replace the whole list,
  // and "Dübel kaufen" would never come together.
  for (const key of ['ControlOrMeta+a', 'ControlOrMeta+c', 'End']) await page.keyboard.press(key)
  await page.keyboard.type(' kaufen')
  await expect(notes.text.getByRole('checkbox', { name: 'Dübel kaufen' })).toBeVisible()
})

test('a page that is longer than the window is printed whole', async ({ page, signIn }) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  await notes.newPage()
  await notes.text.click()
  await page.keyboard.insertText(Array.from({ length: 60 }, (_, index) => `Probe ${index + 1}`).join('\n'))
  // Scrolls the beginning out of sight. Paper that showed only the window's part would then lack
  // "Probe 1", the line looked for below.
  await notes.text.getByText('Probe 60').scrollIntoViewIfNeeded()
  for (const landscape of [false, true]) {
    const texts = await textsOnPaper(await page.pdf({ format: 'A4', landscape }))
    expect(texts.map(({ text }) => text)).toContain('Probe 1')
    // The link for skipping to the content belongs to the screen and must not turn up on paper.
    expect(texts.map(({ text }) => text)).not.toContain('Zum Hauptinhalt springen')
  }
})

test('pages and notebooks are sorted by dragging and by keys, and stay so', async ({ page, signIn }) => {
  const notes = notesOn(page)
  const [pinned, call, site, bus] = [
    'Aufmaß Küche Hofer',
    'Anruf von Frau Hofer',
    'Vor Ort in der Praxis',
    'Was in den Bus gehört',
  ]
  // Waits for the server's answer to a new order. It stands first in each Promise.all so that it
  // listens before the move begins; without it, the reload below could come before the order is
  // stored.
  const stored = () => page.waitForResponse('**/api/notes/reorder')
  await signIn('owner', '/notizen')
  await notes.book('Baustellen').click()
  await expect(notes.titles).toHaveText([pinned, call, site, bus])

  // Moves the second card onto the fourth: from pinned, call, site, bus to pinned, site, bus,
  // call.
  await Promise.all([stored(), notes.cards.nth(1).dragTo(notes.cards.nth(3))])
  await expect(notes.titles).toHaveText([pinned, site, bus, call])
  // The first press gives pinned, bus, site, call. The second goes to whatever has the focus, so
  // it also shows that the focus moves along with the card: pinned, bus, call, site.
  await Promise.all([stored(), notes.button(site).press('Alt+ArrowDown')])
  await Promise.all([stored(), page.keyboard.press('Alt+ArrowDown')])
  // The card is already second, and the pinned one keeps its place above it, so the order stays as
  // it was.
  await Promise.all([stored(), notes.button(bus).press('Alt+ArrowUp')])
  await expect(notes.titles).toHaveText([pinned, bus, call, site])

  // Looked up anew at each use: at the drop it is the book that was first until then, after the
  // reload the one that was dragged there.
  const firstBook = notes.books.getByRole('button').first()
  await Promise.all([stored(), notes.book('Werkstatt').dragTo(firstBook)])
  await page.reload()
  await expect(firstBook).toContainText('Werkstatt')
  await notes.book('Baustellen').click()
  await expect(notes.titles).toHaveText([pinned, bus, call, site])

  // The word isn't in the title, so the page is found by its content.
  await page.getByRole('searchbox', { name: 'In Notizen suchen' }).fill('Ausgleichsfüße')
  await page.getByRole('list', { name: 'Treffer' }).getByRole('button', { name: site }).click()
  await notes.button('In den Papierkorb').click()
  const question = page.getByRole('dialog')
  // Deleting the page takes its open to-do along, and the question has to say so.
  await expect(question).toContainText('1 offenes To-do')
  await question.getByRole('button', { name: 'In den Papierkorb' }).click()
  await expect(page.getByText('Im Papierkorb.')).toBeVisible()
  await notes.book('Papierkorb').click()
  await notes.button('Wiederherstellen').click()
  await expect(page.getByText('Papierkorb ist leer')).toBeVisible()
})

test('a colleague reads a shared notebook, but cannot write in it', async ({ page, signIn }) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  await notes.book('Neues Notizbuch').click()
  await page.getByLabel('Name', { exact: true }).fill('Preise')
  await notes.button('Anlegen').click()
  await expect(page.getByText('Noch keine Seiten')).toBeVisible()
  const id = await notes.newPage('Telefonnotiz')
  await notes.title.fill('Stundensätze')
  await expect(page.getByText('1 offen')).toBeVisible() // the call back that the template asks for
  await notes.back()

  await notes.button('Teilen').click()
  await page.getByRole('radio', { name: 'Ausgewählte' }).click()
  const share = async (name: string) => {
    await page.getByRole('combobox', { name: 'Hinzufügen' }).click()
    await page.getByRole('option', { name: `Person · ${name}` }).click()
  }
  const mayWrite = page.getByRole('checkbox', { name: 'darf schreiben' })
  await share('Sabine Ott')
  await expect(page.getByText('Gast, darf nur lesen')).toBeVisible()
  // A guest can only read, so the choice isn't even offered for her. She is taken off again, and
  // only the colleague is left to share with.
  await expect(mayWrite).toBeHidden()
  await notes.button('Sabine Ott entfernen').click()
  await share('Jonas Brand')
  await mayWrite.uncheck()
  await notes.button('Speichern').click()
  await expect(page.getByText('Geteilt · Jonas Brand · 1 Seite')).toBeVisible()

  // Taking it back would cost the colleague the pages that he may have written there.
  await notes.button('Teilen').click()
  await page.getByRole('radio', { name: 'Nur ich' }).click()
  await notes.button('Speichern').click()
  // Cancelling must leave the sharing as it was: the dialog stays open, and choosing "Ausgewählte"
  // again still has the colleague in it, as the saved summary shows.
  const question = page.getByRole('dialog', { name: 'Nur noch für Dich?' })
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  await page.getByRole('radio', { name: 'Ausgewählte' }).click()
  await notes.button('Speichern').click()
  await expect(page.getByText('Geteilt · Jonas Brand · 1 Seite')).toBeVisible()

  // The same browser page, now as the colleague, opens the note directly by its address.
  await signIn('member', `/notizen/${id}`)
  await expect(notes.title).toHaveValue('Stundensätze')
  await expect(notes.title).not.toBeEditable()
  await expect(notes.text).toHaveAttribute('contenteditable', 'false')
  await expect(page.getByText('Nur lesen')).toBeVisible()
  await expect(page.getByRole('toolbar', { name: 'Formatieren' })).toBeHidden()
  await notes.back()
  await expect(notes.titles).toHaveText(['Stundensätze'])
  await expect(notes.button('Neue Seite')).toBeHidden()
})

test('a version is restored only once nothing waits, and a refused text can be taken over again', async ({
  page,
  signIn,
}) => {
  const notes = notesOn(page)
  // Takes the last version in the history and confirms the question that follows.
  const restoreOldest = async () => {
    await notes.button('Wiederherstellen').last().click()
    await notes.button('Ja, wiederherstellen').click()
  }
  // Read by the route at each request, so setting it changes the line at once: "cut" fails like a
  // missing network, "refused" is a clear no from the server, null lets everything through.
  let trouble: 'cut' | 'refused' | null = 'cut'
  await page.route('**/api/notes/*', (route) => {
    // Only saving is disturbed. Loading works throughout, so the history can be opened while the
    // title is still waiting.
    if (route.request().method() !== 'PUT' || !trouble) return route.fallback()
    return trouble === 'cut' ? route.abort() : route.fulfill({ status: 403, json: {} })
  })
  await signIn('owner', '/notizen')
  await notes.book('Baustellen').click()
  await notes.button('Aufmaß Küche Hofer').click()
  await notes.title.fill('Verschrieben')
  await expect(notes.waiting).toBeVisible()

  await notes.button('Verlauf').click()
  // Refused while a change waits, since that change would otherwise be sent after the restored
  // version and overwrite it.
  await restoreOldest()
  await expect(page.getByText('noch nicht gespeichert')).toBeVisible()
  trouble = null
  await restoreOldest()
  await expect(notes.title).toHaveValue('Aufmaß Küche Hofer')
  await expect(notes.text).not.toContainText('nicht im Winkel')
  await page.reload()
  // Comes first on purpose: the check after it would also pass on a text that hasn't loaded yet.
  await expect(notes.text).toContainText('Fensterwand')
  await expect(notes.text).not.toContainText('nicht im Winkel')

  // Unlike a cut line, a 403 won't get better by waiting. The text is therefore kept as a rescue
  // copy, which has to survive the reload below.
  trouble = 'refused'
  await notes.title.fill('Neu gemessen')
  await expect(page.getByText('Nicht gespeichert ·')).toBeVisible()
  await expect(page.getByText('Dein Text liegt als Rettungskopie auf dem Gerät.')).toBeVisible()
  trouble = null
  await page.reload()
  await notes.button('Übernehmen').click()
  await expect(page.getByRole('region', { name: 'Rettungskopie' })).toBeHidden()
  // Shows that the text taken over is stored as the page's own and not merely displayed.
  await page.reload()
  await expect(notes.title).toHaveValue('Neu gemessen')
})
