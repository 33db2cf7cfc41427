/*
 * Plays the post room from a letter's arrival at a department to the reply to a citizen, and a
 * draft's way through several stations. The pages are driven as a user would, while API clients do
 * what happens elsewhere: create a group or a draft, or decide on a task. Where a reply would
 * really go out, a route answers in place of the server and keeps what was sent. Lost answers and
 * a colleague's reply are staged by routes too, so the order in which these are set up matters.
 */
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

test('gives a letter to no empty department, since nobody would see it any more', async ({
  page,
  signIn,
  apiAs,
}) => {
  // Created before the page is opened, and without members, which is what the refusal further down
  // depends on.
  await (await apiAs('director')).post('/api/groups', { data: { name: 'Ordnungsamt', userIds: [] } })
  await signIn('director', '/poststelle')
  await page.getByRole('button', { name: 'Verteilregeln' }).click()
  await page.getByRole('combobox', { name: 'Fachamt' }).click()
  await page.getByRole('option', { name: 'Ordnungsamt' }).click()
  await page.getByLabel('Stichwörter').fill('Werkstatt')
  await page.getByRole('button', { name: 'Regel speichern' }).click()
  const letter = page.getByRole('listitem').filter({ hasText: 'Vorschlag: Bauamt' })
  // The letter's own suggestion is Bauamt; this button is there on account of the rule just saved,
  // and goes again once the rule is removed.
  await letter.getByRole('button', { name: 'An Ordnungsamt' }).click()
  await expect(page.getByText('In „Ordnungsamt“ ist niemand.')).toBeVisible()
  // The refusal must not take the letter off the list, or it would be lost to both sides.
  await expect(letter).toBeVisible()
  await page.getByRole('button', { name: 'Regel für Ordnungsamt entfernen' }).click()
  await expect(letter.getByRole('button', { name: 'An Ordnungsamt' })).toBeHidden()
})

test('gives a letter to a department, and answers a citizen only after a check', async ({ page, signIn }) => {
  const sent: unknown[] = []
  const draft = { subject: 'Ihre Laterne', text: 'Wir tauschen sie am Montag aus.', hinweise: [] }
  await page.route('**/anliegen/*/entwurf', (route) => route.fulfill({ json: draft }))
  // Only the check, which has no "confirm", reaches the server. The confirmed request is kept and
  // answered here, so the server never learns of a reply and the same request can be answered
  // again later in the test.
  await page.route('**/anliegen/*/antwort', (route) => {
    const body = route.request().postDataJSON()
    if (!body.confirm) return route.continue()
    sent.push(body)
    return route.fulfill({ json: { hinweise: [], to: '' } })
  })
  await signIn('director', '/poststelle')
  const letter = page.getByRole('listitem').filter({ hasText: 'Bauantrag Gerbergasse' })
  await expect(letter).toContainText('Stichwort „Bauantrag“')
  await letter.getByRole('button', { name: 'An Bauamt' }).click()
  await expect(letter).toBeHidden()

  await page.getByRole('button', { name: 'Antworten' }).click()
  const sheet = page.getByRole('dialog', { name: 'Antwort' })
  await expect(sheet.getByLabel('Betreff')).toHaveValue(draft.subject)
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  await expect(sheet.getByText('Jetzt an erika.sommer@post.example senden?')).toBeVisible()
  // Typed after the check had passed, so the question on display belonged to an older text. After
  // the reload the check has to be made once more before sending.
  await sheet.getByLabel('Text').fill('Am Dienstag.')
  await page.keyboard.press('Escape')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await page.getByRole('button', { name: 'Antworten' }).click()
  // The stubbed draft still says "Montag", so this value can only come from what the device kept.
  await expect(sheet.getByLabel('Text')).toHaveValue('Am Dienstag.')
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  await sheet.getByRole('button', { name: 'Ja, senden' }).click()
  await expect(page.getByText('Antwort verschickt und protokolliert.')).toBeVisible()
  // One entry, although the check was pressed twice: requests without "confirm" aren't kept.
  expect(sent).toEqual([{ subject: draft.subject, text: 'Am Dienstag.', confirm: true }])

  // A colleague answers while the next reply is being written.
  await page.reload()
  await page.getByRole('button', { name: 'Antworten' }).click()
  // The page has loaded its list by now and holds the letter as unanswered. From here on, each
  // load of the list brings the real items with this time stamped on them.
  const answeredAt = new Date().toISOString()
  await page.route('**/poststelle/anliegen', async (route) => {
    const { items } = await (await route.fetch()).json()
    await route.fulfill({ json: { items: items.map((item: object) => ({ ...item, answeredAt })) } })
  })
  // The server knows of no reply, so the notice has to come from the stamped list, which means
  // that checking looks at the list again.
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  await expect(sheet.getByText('Inzwischen ging schon eine Antwort raus')).toBeVisible()

  // Sent all the same, and lost on the way: the colleague's reply must not pass for this one.
  await page.route('**/anliegen/*/antwort', (route) => route.abort(), { times: 1 })
  // Of two matching routes the newer one goes first, so this request is aborted and never kept.
  // That route serves a single request and had to be set after the check, which would have used it
  // up.
  await sheet.getByRole('button', { name: 'Ja, senden' }).click()
  // After the failure the sheet is back before the check, so nothing can be sent again without
  // one.
  await expect(sheet.getByRole('button', { name: 'Prüfen' })).toBeEnabled()
  await page.keyboard.press('Escape')
  await expect(page.getByText(/beantwortet \d/)).toBeVisible() // the list has loaded anew
  await page.getByRole('button', { name: 'Antworten' }).click()
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  // The sender's own attempt failed, so the reply on the list is still someone else's and the
  // notice has to come again.
  await expect(sheet.getByText('Inzwischen ging schon eine Antwort raus')).toBeVisible()
  await sheet.getByRole('button', { name: 'Noch ändern' }).click()
  await sheet.getByRole('button', { name: 'Prüfen' }).click()
  await sheet.getByRole('button', { name: 'Ja, senden' }).click()
  await expect(sheet).toBeHidden()
  // The first reply and the last one; the aborted attempt in between didn't get as far as the
  // array.
  expect(sent).toHaveLength(2)
})

test('runs a draft through two people, each of whom decides alone', async ({ page, signIn, apiAs }) => {
  const staff = await apiAs('staff')
  await staff.post('/api/editor-docs', { data: { kind: 'letter', title: 'Bescheid Zaun' } })
  // Acts through the API as the given person and approves the first task whose title begins with
  // "Mitzeichnung". Without such a task the destructuring throws, so call it only once the
  // circulation waits for that person.
  const decide = async (person: 'director' | 'staff') => {
    const api = await apiAs(person)
    const tasks = await (await api.get('/api/tasks')).json()
    const { id } = tasks.find(({ title }: { title: string }) => title.startsWith('Mitzeichnung'))
    await expect(await api.post(`/api/tasks/${id}/action`, { data: { actionId: 'approve' } })).toBeOK()
  }
  await signIn('staff', '/poststelle')
  await page.getByRole('button', { name: 'Umlauf', exact: true }).click()
  const sheet = page.getByRole('dialog', { name: 'Umlauf zur Mitzeichnung' })
  // The options are looked up on the page and not within the sheet, under the same label as their
  // combobox.
  const pick = async (label: string, name: RegExp) => {
    await sheet.getByRole('combobox', { name: label }).click()
    await page.getByRole('listbox', { name: label }).getByRole('option', { name }).click()
  }
  await pick('Station hinzufügen', /Gruppe: Bürgerbüro/)
  await sheet.getByRole('button', { name: 'Hinzufügen' }).click()
  await sheet.getByRole('button', { name: 'Schließen' }).click() // given up: the next one begins without it
  await page.getByRole('button', { name: 'Umlauf', exact: true }).click()
  await expect(sheet.getByRole('listitem')).toHaveCount(0)
  await pick('Entwurf aus', /Bescheid Zaun/)
  await pick('Station hinzufügen', /Gruppe: Bauamt/)
  await sheet.getByRole('button', { name: 'Hinzufügen' }).click()
  await sheet.getByRole('button', { name: 'Bauamt entfernen' }).click() // chosen by mistake
  await pick('Station hinzufügen', /^Ruth Albers/)
  // A station that is picked but not yet added is enough to start. The same goes for the second
  // station below, which is never added and still gets its turn.
  await expect(sheet.getByRole('button', { name: 'Umlauf starten' })).toBeEnabled()
  await sheet.getByRole('button', { name: 'Hinzufügen' }).click()
  await pick('Station hinzufügen', /Gruppe: Bürgerbüro/) // meant without a press on "Hinzufügen", too

  // The list shows what was started although the answer got lost, and the second press adds nothing to it.
  await loseAnswer(page, '**/poststelle/umlaeufe')
  await sheet.getByRole('button', { name: 'Umlauf starten' }).click()
  // While the sheet is open, the list behind it is hidden from the accessibility tree, so a search
  // by role would miss it without "includeHidden".
  const circulation = page.getByRole('listitem', { includeHidden: true }).filter({ hasText: 'Bescheid Zaun' })
  await expect(circulation).toBeVisible()
  await sheet.getByRole('button', { name: 'Umlauf starten' }).click()
  await expect(sheet).toBeHidden()
  // A locator that matches two rows throws, so this also fails if the second press has started
  // another circulation.
  await expect(circulation).toContainText('Ruth Albers entscheidet gerade.')
  await decide('director')
  // The decision was made through the API, past this page, so it is loaded anew. The next station
  // doesn't begin by itself: someone has to pass the draft on, and after the last station to close
  // it.
  await page.reload()
  await circulation.getByRole('button', { name: 'Weiter an Bürgerbüro' }).click()
  await expect(circulation).toContainText('Bürgerbüro entscheidet gerade.')
  await decide('director')
  await page.reload()
  await circulation.getByRole('button', { name: 'Abschließen' }).click()
  await expect(circulation.getByText('mitgezeichnet', { exact: true })).toBeVisible()
})
