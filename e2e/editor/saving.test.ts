/*
 * Puts a letter through conflicts, a lost line, refusals by the server and deletion, and checks
 * what the screen says as well as what the server holds. A test first creates its letter over the
 * API, signs in at its path and then writes through letterOn. The other person is either a second
 * browser page or the API client from apiAs('member'). savedText gives the stored side and is
 * polled where the save runs in the background. Steps within a test build on each other's text and
 * caret, so their order matters.
 */
import { demoPassword, demoPeople } from '@vandrel/local-server'
import { makeText } from '@vandrel/shared'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { addLetter, letterOn } from './openLetter'

/**
 * The tests name a line by its opening words, such as 'die Küche', so a change here has to be
 * followed in the writeBehind calls and in the expected texts.
 */
const LINES = ['Sehr geehrte Frau Hofer,', 'die Küche ist fertig.', 'Mit freundlichen Grüßen']

// Lets the app register service workers. page.route does not see a request that a worker takes
// over, so the stubs below count on these API calls not being answered there.
test.use({ serviceWorkers: 'allow' })

test('two people write, one gets the conflict and merges, and both texts survive', async ({
  page,
  browser,
  baseURL,
  request,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), ...LINES)
  await signIn('owner', letter.path)
  const miriam = letterOn(page)
  await expect(miriam.text).toContainText('die Küche ist fertig.')
  await expect(page).toHaveTitle(/^Brief an Hofer · Dokument/)

  const data = { email: demoPeople.member.login, password: demoPassword }
  const session = await (await request.post('/api/auth/login', { data })).json()
  // browser.newPage opens a context of its own, so Jonas has his own localStorage and his own
  // line. That keeps the two sessions apart, and it lets Miriam go offline later without him.
  const otherPage = await browser.newPage({ baseURL })
  // An init script runs before the page's own scripts, so the app finds the session on its first
  // load and no sign-in form has to be filled in.
  await otherPage.addInitScript(({ token, user, tenant }) => {
    localStorage.setItem('zandro.token', token)
    localStorage.setItem('zandro.session', JSON.stringify({ user, tenant }))
  }, session)
  await otherPage.goto(letter.path)
  await letterOn(otherPage).writeBehind('Sehr geehrte', ' lieber Herr Hofer,')
  // Jonas's text has to be stored before Miriam writes. Otherwise her save could come first, and
  // the conflict would turn up on his page instead of hers.
  await expect.poll(letter.savedText).toContain('lieber Herr Hofer,')

  await miriam.writeBehind('Mit freundlichen', ' aus Lauffen')
  await expect(page.getByText('Jonas bearbeitet gerade mit')).toBeVisible()
  const heldByJonas = miriam.text.locator('[data-locked-by="Jonas schreibt hier"]')
  await expect(heldByJonas).toContainText('Sehr geehrte')

  await page.getByRole('button', { name: 'Zusammenführen' }).click()
  await expect(page.getByText('die Änderungen der anderen sind drin, Deine auch.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Neu laden' })).toHaveCount(0)
  // The one pattern checks both texts and their order. toContainText collapses white space before
  // it matches, while the saved text below is matched as it is and needs the s flag to get across
  // line breaks.
  await expect(miriam.text).toContainText(/lieber Herr Hofer,.*aus Lauffen/)
  await expect.poll(letter.savedText).toMatch(/lieber Herr Hofer,.*aus Lauffen/s)

  await expect(heldByJonas).toBeVisible()
  // Jonas's page is still open here, so the mark goes because Miriam's own line is down and not
  // because he left.
  await page.context().setOffline(true)
  await expect(heldByJonas).toHaveCount(0)
  await otherPage.close()
})

test('what is written offline comes back after the tab was closed', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), ...LINES)
  await signIn('owner', letter.path)
  const inVan = letterOn(page)
  await expect(inVan.text).toBeVisible()

  await context.setOffline(true)
  await inVan.writeBehind('die Küche', ' Wir kommen am Montag.')
  await expect(page.getByText('Offline – auf diesem Gerät gesichert')).toBeVisible()
  // The tab closes before the pause that would have backed this up.
  await page.keyboard.type(' Um acht.')
  // A closing tab is no longer held offline, and its last save would get through.
  await page.evaluate(() => void (window.fetch = () => Promise.reject(new TypeError('Failed to fetch'))))
  // With runBeforeUnload the page may ask before it closes, and close() does not wait for the end.
  // The handler has to be there first, and the close event is awaited together with the call so
  // that it cannot be missed.
  page.on('dialog', (dialog) => dialog.accept())
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])

  await context.setOffline(false)
  // A new page in the same context shares its storage with the closed one, which is how the text
  // can be found again.
  const later = await context.newPage()
  // Only the first request for the letterhead fails. The check for 'Tischlerei Kessler' further
  // down therefore shows that it is fetched again once the line is back.
  await later.route('**/api/editor/letterhead', (route) => route.abort(), { times: 1 })
  await later.goto(letter.path)
  await expect(later.getByText('Sie sind noch nicht beim Server angekommen.')).toBeVisible()
  await later.getByRole('button', { name: 'Wiederherstellen' }).click()
  await expect(later.getByText('Wiederhergestellt und gespeichert.')).toBeVisible()
  // No polling is needed, as the message above already reports the save. 'Um acht.' was typed
  // after the last notice of a backup, so its presence shows that the closing tab still kept it.
  expect(await letter.savedText()).toContain('Wir kommen am Montag. Um acht.')

  await test.step('the line returns while the letter is open', async () => {
    await context.setOffline(true)
    await letterOn(later).writeBehind('Mit freundlichen', ' aus Lauffen')
    await expect(later.getByText('Offline – auf diesem Gerät gesichert')).toBeVisible()
    await context.setOffline(false)
    await expect.poll(letter.savedText).toContain('aus Lauffen')
    await expect(later.getByText(/Version \d+ · gespeichert/)).toBeVisible()
    await expect(later.getByLabel('Briefkopf')).toContainText('Tischlerei Kessler')
  })

  await test.step('the answer to a save is lost', async () => {
    await loseAnswer(later, '**/api/editor-docs/*', 'PUT')
    // The caret still stands behind 'aus Lauffen', so plain typing continues the line: ' am' goes
    // into the save whose answer is lost, ' Neckar' follows while the page believes itself
    // offline, and the letter ends up with 'aus Lauffen am Neckar'.
    await later.keyboard.type(' am')
    await expect(later.getByText('Offline – auf diesem Gerät gesichert')).toBeVisible()
    await later.keyboard.type(' Neckar')
    await expect.poll(letter.savedText).toContain('aus Lauffen am Neckar')
    await expect(later.getByText(/Version \d+ · gespeichert/)).toBeVisible()
  })

  await test.step('the screen is left while the server refuses', async () => {
    // This refuses loading as well as saving, but not the list, whose address has nothing behind
    // editor-docs. After the return to the letter its text can thus come only from the device, and
    // the '!' tells it from the last saved state.
    await later.route('**/api/editor-docs/*', (route) => route.fulfill({ status: 500 }))
    await later.keyboard.type('!')
    await later.getByRole('button', { name: 'Zurück zu den Dokumenten' }).click()
    await expect(later.getByText('ich habe sie auf diesem Gerät aufgehoben')).toHaveCount(1)
    await expect(later).toHaveURL('/dokumente')
    await later.goto(letter.path)
    await expect(later.getByRole('heading', { name: 'Konnte nicht laden' })).toBeVisible()
    await expect(later.getByText('aus Lauffen am Neckar!')).toBeVisible()
  })
})

test('details opened offline don’t say that a letter has no project, and offer all once the line is back', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const [{ id: caseId, name }] = await (await api.get('/api/cases')).json()
  const data = { title: 'Brief', kind: 'letter', content: { type: 'doc', content: [] }, meta: {}, caseId }
  const { id } = await (await api.post('/api/editor-docs', { data })).json()
  await signIn('owner', `/dokumente/${id}`)
  await expect(letterOn(page).text).toBeVisible()

  // The line has to go down before the details open, so that whatever they fetch on opening fails.
  // The field then shows a neutral text instead of claiming that there is no project, and gets the
  // name later without a reload.
  await context.setOffline(true)
  await page.getByRole('button', { name: 'Details', exact: true }).click()
  const project = page.getByRole('region', { name: 'Details' }).getByRole('combobox', { name: 'Projekt' })
  await expect(project).toHaveText('Zugeordnetes Projekt')
  await context.setOffline(false)
  await expect(project).toContainText(name)
})

test('what is written in a letter that a colleague deletes goes on in a new one', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const letter = await addLetter(api, ...LINES)
  await signIn('owner', letter.path)
  const { text, writeBehind } = letterOn(page)
  await expect(text).toBeVisible()
  // The letter goes while the editor has it open, and the editor is expected to say so after the
  // next writing.
  await expect(await api.delete(`/api/editor-docs/${letter.id}`)).toBeOK()

  await writeBehind('die Küche', ' Wir kommen am Montag.')
  await expect(page.getByText('Dieses Dokument gibt es nicht mehr.')).toBeVisible()
  // Leaving now would cost the text, so the app asks first. 'Hierbleiben' has to keep both the
  // screen and the text, because the next step saves them as a new document.
  await page.getByRole('button', { name: 'Zurück zu den Dokumenten' }).click()
  await page.getByRole('button', { name: 'Hierbleiben' }).click()

  await page.getByRole('button', { name: 'Als neues Dokument sichern' }).click()
  await expect(page.getByText('Es gehört zu keinem Projekt: Alle, die hier schreiben')).toBeVisible()
  await expect(page).not.toHaveURL(letter.path)
  await expect(text).toContainText('Wir kommen am Montag.')
  await expect(page.getByText('Dieses Dokument gibt es nicht mehr.')).toHaveCount(0)
})

test('what only this device has of a letter is found in the list, also once that is deleted, until it is discarded', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const letter = await addLetter(api, ...LINES)
  await signIn('owner', letter.path)
  const { text, writeBehind } = letterOn(page)
  await expect(text).toBeVisible()
  await page.route('**/api/editor-docs/*', (route) => route.fulfill({ status: 500 }))
  await writeBehind('die Küche', ' Wir kommen am Montag.')
  await page.getByRole('button', { name: 'Zurück zu den Dokumenten' }).click()
  await expect(page).toHaveURL('/dokumente')
  await expect(page.getByRole('link', { name: /nicht gespeichert/ })).toHaveCount(1)
  // page.route holds back only what the page sends, so this delete reaches the server. It comes
  // before unroute, or the page could still save its text to the letter.
  await expect(await api.delete(`/api/editor-docs/${letter.id}`)).toBeOK()
  await page.unroute('**/api/editor-docs/*')
  await page.reload()

  const lost = page.getByRole('link', { name: /Wir kommen am Montag.*nur auf diesem Gerät/ })
  await lost.click()
  await page.getByRole('button', { name: 'Verwerfen' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Verwerfen' }).click()
  await page.getByRole('link', { name: 'Zu den Dokumenten' }).click()
  const recent = page.getByRole('region', { name: 'Zuletzt bearbeitet' })
  // Waits until the list has loaded. The count of zero below would also hold for a list that is
  // still empty.
  await expect(recent.getByRole('link').first()).toBeVisible()
  await expect(lost).toHaveCount(0)
})

test('a comment that a colleague has written meanwhile stands beside the letter that was open all along', async ({
  page,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), 'Wir liefern am Montag.')
  await signIn('owner', letter.path)
  await expect(letterOn(page).text).toContainText('Montag')

  const colleague = await apiAs('member')
  // Reads the document afresh and sends all of it back with only the comments changed, so the text
  // stays as the owner sees it. Nothing is reloaded before the comments are opened.
  const document = await (await colleague.get(`/api/editor-docs/${letter.id}`)).json()
  document.meta.comments = [{ id: 'c1', text: 'Erst am Dienstag!', author: 'Jonas', resolved: false }]
  await expect(await colleague.put(`/api/editor-docs/${letter.id}`, { data: document })).toBeOK()
  await page.getByRole('button', { name: 'Kommentare' }).click()
  await expect(page.getByText('Erst am Dienstag!')).toBeVisible()
})

test('the line that one writes stands clear of the messages about a merge', async ({
  page,
  signIn,
  apiAs,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  const lines = Array.from({ length: 30 }, (_, index) => `Punkt ${index + 1} der Liste.`)
  const letter = await addLetter(await apiAs(), ...lines)
  const colleague = await apiAs('member')
  await signIn('owner', letter.path)
  const miriam = letterOn(page)
  await expect(miriam.text).toContainText('Punkt 30')
  const message = page.getByRole('status').filter({ hasText: 'stehen beide Fassungen untereinander' })

  // Both sides change the last paragraph in each round, so the merge cannot simply take one of
  // them. In the first, the colleague's 'Dienstag' meets the owner's 'Punkt 30 der Liste. Montag'.
  // The second round shows that the messages don't pile up: there is still just one.
  for (const [mine, theirs] of [
    ['Montag', 'Dienstag'],
    ['Mittwoch', 'Freitag'],
  ]) {
    // Has to be read again in each round, as the merge before it has changed the letter.
    const document = await (await colleague.get(`/api/editor-docs/${letter.id}`)).json()
    document.content.content.at(-1).content = [makeText(theirs!)]
    await expect(await colleague.put(`/api/editor-docs/${letter.id}`, { data: document })).toBeOK()
    await miriam.text.locator('p').last().click()
    await page.keyboard.press('End')
    await page.keyboard.type(` ${mine}`)
    await page.getByRole('button', { name: 'Zusammenführen' }).click()
    await expect(message).toHaveCount(1)
    // The button must be gone before the next round, or its click could hit the old one.
    await expect(page.getByRole('button', { name: 'Zusammenführen' })).toBeHidden()
  }

  await miriam.text.locator('p').last().click()
  await page.keyboard.press('End')
  await page.keyboard.type(' Noch ein Satz.')
  const written = (await miriam.text.getByText('Noch ein Satz.').boundingBox())!
  const covering = (await message.boundingBox())!
  // y grows downwards, so the lower edge of the line may at most touch the upper edge of the
  // message: a line at 600 with a height of 24 ends at 624, and the message must begin at 624 or
  // below.
  expect(written.y + written.height).toBeLessThanOrEqual(covering.y)
})

test('a letter that is corrected after it was filed says so until it is filed again', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), 'Wir liefern am Montag.')
  await signIn('owner', letter.path)
  const file = page.getByRole('button', { name: 'Als PDF ablegen' })
  // in the header and among the details
  const [filed, outdated] = ['als PDF abgelegt', 'frühere Fassung abgelegt'].map((name) =>
    page.getByRole('button', { name, exact: true }),
  )
  await page.getByRole('button', { name: 'Details' }).click()
  await file.click()
  await expect(filed!).toHaveCount(2)

  await context.setOffline(true)
  await letterOn(page).writeBehind('Montag', ' Nein, am Dienstag.')
  // The notice changes while the line is still down, so it cannot depend on a save having reached
  // the server.
  await expect(outdated!).toHaveCount(2)
  await context.setOffline(false)
  // The correction has to be stored before the reload, so that the notice afterwards is about the
  // saved letter.
  await expect.poll(letter.savedText).toContain('Dienstag')
  await page.reload()
  await expect(outdated!.first()).toBeVisible()
  const stays = 'Unterschrift, Anlagen und Freigabe der früheren Fassung gehen nicht mit.'
  await page.getByRole('button', { name: 'Datei', exact: true }).click()
  await page.getByRole('menuitem', { name: 'PDF herunterladen' }).click()
  // The exact match takes the sentence standing alone, as shown on download. After filing, the
  // same sentence follows 'Als PDF abgelegt.' in one message.
  await expect(page.getByText(stays, { exact: true })).toBeVisible()
  await file.click()
  await expect(filed!.first()).toBeVisible()
  await expect(page.getByText(`Als PDF abgelegt. ${stays}`)).toBeVisible()
})
