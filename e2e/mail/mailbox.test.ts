/*
 * Drives the mailbox, the mail rules and the connection to Microsoft 365 in a browser. Filing
 * mostly runs against the server, while sending and connecting are answered by routes in the
 * tests, so no mail leaves and no real account is needed. Several tests hold back or cut off an
 * answer and then check that the page neither does a thing twice nor claims more than it knows.
 * Such a route has to be registered before the click that sends its request, and variables shared
 * with the test body decide what it answers.
 */
import type { MicrosoftIntegration, MicrosoftPoll } from '@vandrel/shared/wire/microsoft'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { shareWithGuest } from '../testing/shareWithGuest'

/**
 * Looks only in the list of mails, because the subject can also appear in the opened mail. Part of
 * the subject is enough.
 */
const openMail = (page: Page, subject: string) =>
  page.getByRole('complementary', { name: 'Mails' }).getByRole('button', { name: subject }).click()

test('a mail and one of its two attachments are filed, and lie in the archive', async ({ page, signIn }) => {
  await signIn('owner', '/postfach')
  const list = page.getByRole('complementary', { name: 'Mails' })
  await expect(list.getByRole('combobox', { name: 'Ordner' })).toHaveText('Posteingang (4)')
  await openMail(page, 'Auftragsbestätigung')
  const mail = page.getByRole('article', { name: 'Mail' })
  // The accessible name of a row is put together from its cells, so this finds the row only if the
  // table in the mail is still shown as a table.
  await expect(mail.getByRole('row', { name: 'Multiplex Birke 24 mm 3 Stück Donnerstag' })).toBeVisible()

  await mail.getByRole('button', { name: 'Ablegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'In die Ablage' })
  await expect(sheet.getByRole('checkbox', { name: /Zuschnitt.dxf/ })).toBeDisabled()
  // Of the files that can be filed, the delivery note is taken out. The mail itself and the order
  // confirmation remain, which makes the 2 documents in the message.
  await sheet.getByRole('checkbox', { name: /Lieferschein/ }).uncheck()
  await sheet.getByRole('button', { name: 'Ablegen' }).click()
  await expect(page.getByText('2 Dokumente abgelegt – Vandrel liest sie jetzt.')).toBeVisible()
  await expect(list.getByRole('button', { name: /Auftragsbestätigung/ }).getByLabel('abgelegt')).toBeVisible()
  // Without exact the name would also match the link "abgelegt – ansehen", which belongs to the
  // mail as a whole. The count of 1 shows that the attachment taken out wasn't filed.
  await expect(mail.getByRole('link', { name: 'abgelegt', exact: true })).toHaveCount(1)

  await mail.getByRole('link', { name: 'abgelegt', exact: true }).click()
  await expect(page).toHaveURL(/\/dokument\//)
  await expect(page.getByRole('main')).toContainText('Auftragsbestätigung 2026-1244.pdf')
  await page.goBack()
  // The first link led to the attachment's document, this one leads to the mail's own. Going back
  // has to bring up the same mail again, or the link wouldn't be found.
  await mail.getByRole('link', { name: 'abgelegt – ansehen' }).click()
  await expect(page).toHaveURL(/\/dokument\//)
  await expect(page.getByRole('main')).toContainText('Auftragsbestätigung: Eiche für die Praxis Lindner')
})

test('a mail says so when it lies outside its project, which a colleague has closed meanwhile', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/postfach')
  await openMail(page, 'Montagetermin Küche')
  await page.getByRole('article', { name: 'Mail' }).getByRole('button', { name: 'Ablegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'In die Ablage' })
  await sheet.getByRole('combobox', { name: 'Projekt' }).click()
  await page.getByRole('option', { name: 'Praxis Lindner' }).click()

  // The project is already chosen in the open sheet when the admin makes its folder private. The
  // filing then still goes through, but without the project, and the message has to say so.
  const admin = await apiAs('admin')
  const folders: { id: string; name: string }[] = await (await admin.get('/api/folders')).json()
  // find gives undefined when nothing matches, so this relies on the project being among the
  // folders the admin gets.
  const { id } = folders.find(({ name }) => name === 'Praxis Lindner')!
  await expect(await admin.put(`/api/folders/${id}/rights`, { data: { mode: 'private' } })).toBeOK()
  await sheet.getByRole('button', { name: 'Ablegen' }).click()
  await expect(page.getByText('Ohne Projekt abgelegt')).toBeVisible()
})

test('a mail whose filing got no answer says that it lies there already when another project is chosen', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/postfach')
  await openMail(page, 'Montagetermin Küche')
  await page.getByRole('article', { name: 'Mail' }).getByRole('button', { name: 'Ablegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'In die Ablage' })
  await loseAnswer(page, '**/api/mail/messages/*/file')
  // The first round files into one project and gets no answer. The second round chooses another
  // project for a mail that has already been filed, so the page has to point to where it lies.
  for (const project of ['Praxis Lindner', 'Küche Hofer']) {
    await sheet.getByRole('combobox', { name: 'Projekt' }).click()
    await page.getByRole('option', { name: project }).click()
    await sheet.getByRole('button', { name: 'Ablegen' }).click()
    // One pattern serves both rounds: the first ends with the lost connection, the second with the
    // request to check the project. Both messages can be on the screen at once, hence last().
    await expect(page.getByText(/Keine Verbindung|bitte prüf dort Projekt/).last()).toBeVisible()
  }
  // The message from the first round could also satisfy the pattern in the loop, so the outcome of
  // the second is checked here by itself.
  await expect(page.getByText('bitte prüf dort Projekt und Ordner')).toBeVisible()
})

test('an answer leaves only after a draft and a yes', async ({ page, signIn }) => {
  // Keeps the bodies of the requests and not just their number, so that the end of the test can
  // check the confirmation along with the count.
  const sent: unknown[] = []
  await page.route('**/api/mail/drafts/*/send', (route) => {
    sent.push(route.request().postDataJSON())
    return route.fulfill({ json: {} })
  })
  await signIn('owner', '/postfach')
  await openMail(page, 'Montagetermin Küche')
  await page.getByRole('button', { name: 'Antworten' }).click()

  const sheet = page.getByRole('dialog', { name: 'Antwort an Anna Hofer' })
  // The text is still empty, so instead of a draft there has to be a question about what to write.
  await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await expect(sheet).toContainText('Was soll in der Mail stehen?')
  await sheet.getByRole('textbox', { name: 'Text' }).fill('Ja, Donnerstag um 14 Uhr.')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  await openMail(page, 'Montagetermin Küche')
  await page.getByRole('button', { name: 'Antworten' }).click()
  await expect(sheet.getByRole('textbox', { name: 'Text' })).toHaveValue('Ja, Donnerstag um 14 Uhr.')
  // The focus is put into the text on purpose: after "Hierbleiben" it has to be back there, so
  // that writing can go on.
  await sheet.getByRole('textbox', { name: 'Text' }).focus()
  const stay = page
    .getByRole('dialog', { name: 'Nicht gespeichert' })
    .getByRole('button', { name: 'Hierbleiben' })
  await page.keyboard.press('Escape') // neither a stray key nor the way back costs a written mail
  await stay.click()
  await expect(sheet.getByRole('textbox', { name: 'Text' })).toBeFocused()
  await page.goBack()
  await stay.click()
  await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await expect(sheet).toContainText('Der Entwurf liegt in Outlook – an anna.hofer@post.example.')

  const question = page.getByRole('dialog', { name: 'Jetzt senden?' })
  await sheet.getByRole('button', { name: 'Senden …' }).click()
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  // The list of sent requests is looked at once the question has closed, when a request caused by
  // "Abbrechen" would be more likely to have shown up.
  await expect(question).toBeHidden()
  expect(sent).toEqual([])
  await sheet.getByRole('button', { name: 'Senden …' }).click()
  await question.getByRole('button', { name: 'Ja, senden' }).click()
  await expect(page.getByText('Gesendet.')).toBeVisible()
  // Of the two times the question was opened, only the yes led to a request, and that request
  // carries the confirmation.
  expect(sent).toEqual([{ confirm: true }])
})

test('a mail that is on its way to Outlook takes no words that would not be in it, and after a refusal goes on', async ({
  page,
  signIn,
}) => {
  let refuse = () => {}
  // The function given to a promise runs at once, so refuse already holds the real resolve when
  // the route is set up. The empty function before it just gives the variable a value from the
  // start.
  const held = new Promise<void>((resolve) => (refuse = resolve))
  await page.route('**/api/mail/drafts', async (route) => {
    await held
    await route.fulfill({ status: 400, json: { error: { code: 'invalid', message: 'Nicht jetzt.' } } })
  })
  await signIn('owner', '/postfach')
  await page.getByRole('button', { name: 'Neue Mail' }).click()
  const sheet = page.getByRole('dialog', { name: 'Neue Mail' })
  // A string would match any part of a name regardless of case, and "an" occurs in many names. The
  // pattern asks for "An" at the beginning.
  await sheet.getByRole('textbox', { name: /^An/ }).fill('nord@post.example')
  await sheet.getByRole('textbox', { name: 'Text' }).fill('Passt Montag?')
  const subject = sheet.getByRole('textbox', { name: 'Betreff' })
  await subject.fill('Termin')
  await subject.press('Enter')
  await expect(sheet.getByRole('button', { name: 'Entwurf anlegen' })).toBeDisabled()
  // The draft is still held back, so these letters would not be in it and the field must not take
  // them. After the refusal " heute" is typed without another click: "Termin" becomes "Termin
  // heute", with no " morgen" in between, which also shows that the focus came back.
  await page.keyboard.type(' morgen')
  refuse()
  await expect(page.getByText('Nicht jetzt.')).toBeVisible()
  await expect(subject).toBeFocused()
  await page.keyboard.type(' heute')
  await expect(subject).toHaveValue('Termin heute')
})

test('a mail whose sending got no answer leaves once, and is never called unsent', async ({
  page,
  signIn,
}) => {
  // These two variables steer both routes. As long as sent is 0, lookups of a mail go on to the
  // next handler. After a send they are cut off while the line is dead, and answered with 404 once
  // it is back.
  let sent = 0
  let isLineDead = true
  // The request is counted before it is cut off. The page can't tell from this failure whether the
  // mail has left.
  await page.route('**/api/mail/drafts/*/send', (route) => {
    sent += 1
    return route.abort()
  })
  await page.route('**/api/mail/messages/*', (route) => {
    if (!sent) return route.fallback()
    if (isLineDead) return route.abort()
    // A draft that can't be found any more after a send counts as sent, so this 404 is good news
    // to the page.
    return route.fulfill({
      status: 404,
      json: { error: { code: 'not_found', message: 'Diese Mail gibt es nicht mehr.' } },
    })
  })
  await signIn('owner', '/postfach')
  const sheet = page.getByRole('dialog', { name: 'Neue Mail' })
  const send = async () => {
    await sheet.getByRole('button', { name: 'Senden …' }).click()
    await page
      .getByRole('dialog', { name: 'Jetzt senden?' })
      .getByRole('button', { name: 'Ja, senden' })
      .click()
  }
  const write = async () => {
    await page.getByRole('button', { name: 'Neue Mail' }).click()
    await sheet.getByRole('textbox', { name: /^An/ }).fill('nord@post.example')
    await sheet.getByRole('textbox', { name: 'Betreff' }).fill('Termin')
    await sheet.getByRole('textbox', { name: 'Text' }).fill('Passt Montag?')
    await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
  }
  await write()
  await send()
  await expect(sheet).toContainText('Die Mail kann schon unterwegs sein')
  isLineDead = false
  // The second yes doesn't lead to another send request: the lookup now gets its 404, the page
  // reports the mail as sent, and the count stays at 1.
  await send()
  await expect(page.getByText('Gesendet.', { exact: true })).toBeVisible()
  expect(sent).toBe(1)

  // Has to go back to 0 before the next mail is written, because otherwise the route would cut off
  // lookups that come before the send.
  sent = 0
  isLineDead = true
  await write()
  await send()
  // This time the line stays dead, so the page can't find out what happened. It offers a look into
  // the sent folder instead, and following the link closes the sheet.
  await sheet.getByRole('link', { name: 'Gesendet ansehen' }).click()
  await expect(sheet).toBeHidden()
  await expect(page.getByRole('combobox', { name: 'Ordner' })).toHaveText('Gesendet')
})

test('a slow filing marks its own mail, though another one is open by then', async ({ page, signIn }) => {
  await signIn('owner', '/postfach')
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/api/mail/messages/*/file', async (route) => {
    // Waits for release and then lets the request go on to the server, so the filing is real and
    // merely late.
    await held
    await route.continue()
  })
  await openMail(page, 'Rechnung 4431')
  await page.getByRole('button', { name: 'Ablegen' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Ablegen' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Schließen' }).click()
  await openMail(page, 'Montagetermin Küche')
  // The other mail has to be on the screen before the answer is let through, or the test wouldn't
  // show which of the two gets marked.
  await expect(page.getByRole('heading', { name: 'Montagetermin Küche' })).toBeVisible()
  release()

  await expect(page.getByText('2 Dokumente abgelegt')).toBeVisible()
  const filed = (name: string) => page.getByRole('button', { name }).getByLabel('abgelegt')
  // The mark on the filed mail is awaited first. Only after that do the two counts of 0 show that
  // the open mail was left alone in the list and in its own view.
  await expect(filed('Rechnung 4431')).toBeVisible()
  await expect(filed('Montagetermin Küche')).toHaveCount(0)
  await expect(page.getByRole('link', { name: 'abgelegt – ansehen' })).toHaveCount(0)
})

test('a rule names the guests of its project, is tried on the mails that are there, saved and switched', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The project needs a guest before the rule is written, as the editor is to name those who read
  // along once the project is chosen.
  await shareWithGuest(await apiAs('owner'), 'Praxis Lindner')
  await signIn('owner', '/einstellungen/microsoft')
  await expect(page.getByText('Beispiel-Postfach')).toBeVisible()
  await page.getByRole('button', { name: 'Neue Regel' }).click()
  const editor = page.getByRole('dialog', { name: 'Neue Regel' })
  const tryIt = editor.getByRole('button', { name: 'An den letzten 25 Mails ausprobieren' })
  await editor.getByRole('textbox', { name: /^Name/ }).fill('Glas')
  await tryIt.click()
  await expect(editor).toContainText('Gib einen Absender an – oder wähle einen Outlook-Ordner.')
  await editor.getByRole('textbox', { name: 'Absender' }).fill('@glas-mayr.example')
  await editor.getByRole('combobox', { name: 'Projekt' }).click()
  await page.getByRole('option', { name: 'Praxis Lindner' }).click()
  await expect(editor).toContainText('Gäste lesen mit: Sabine Ott.')
  await tryIt.click()
  // The words in brackets mark the rule that hasn't been saved yet. A single pattern requires
  // exactly one matching entry, so the trial may find just one mail for it.
  await expect(editor.getByRole('listitem').filter({ hasText: '„Glas“ (neu)' })).toHaveText(
    /Angebot Vitrinenscheiben/,
  )
  await editor.getByRole('textbox', { name: 'Absender' }).fill('@glas-mayr.example, *')
  await expect(editor.getByRole('listitem')).toHaveCount(0) // it would file all of them now
  await editor.getByRole('button', { name: 'Speichern' }).click()

  const rule = page.getByRole('switch', { name: 'Regel Glas aktiv' })
  // Set up after saving, so that it hits the switch and not the creation of the rule. The change
  // can't reach the server, and the switch has to show the state that still holds there: on.
  await page.route('**/api/mail/rules/*', (route) => route.abort())
  await rule.press('Space')
  await expect(page.getByText('Keine Verbindung zum Server.')).toBeVisible()
  await expect(rule).toBeChecked()
})

test('Microsoft 365 is connected by a code that is typed there', async ({ page, signIn }) => {
  let account: MicrosoftIntegration = {
    status: 'disconnected',
    configured: true,
    message: '',
    technicalHint: '',
    account: null,
    connectedAt: null,
    lastSyncAt: null,
    activeRules: 0,
    pending: null,
  }
  // Two polls say pending, the third says connected. Were the page to go on asking, it would get
  // connected again, but the count at the end would no longer be 3.
  const answers = ['pending', 'pending', 'connected'] as const
  let polls = 0
  const path = '**/api/integrations/microsoft'
  // Reads the variable anew for every request, so the page gets the connected account as soon as a
  // poll has replaced it. The pattern doesn't cover the two longer paths below, which have routes
  // of their own.
  await page.route(path, (route) => route.fulfill({ json: account }))
  await page.route(`${path}/connect`, (route) =>
    route.fulfill({
      json: {
        userCode: 'HOLZ-7419',
        verificationUri: 'https://microsoft.example/code',
        expiresIn: 900,
        interval: 1,
        message: '',
      },
    }),
  )
  await page.route(`${path}/poll`, (route) => {
    const status = answers[polls++] ?? 'connected'
    const person = { name: 'Miriam Kessler', email: 'miriam@kessler.example' }
    // The account is replaced before the answer goes out, so the poll's answer and a later request
    // for the integration agree.
    if (status === 'connected')
      account = { ...account, status, account: person, connectedAt: new Date().toISOString() }
    return route.fulfill({ json: { status, integration: account } satisfies MicrosoftPoll })
  })
  await signIn('owner', '/einstellungen/microsoft')
  await page.getByRole('button', { name: 'Mit Microsoft verbinden' }).click()
  await expect(page.getByText('HOLZ-7419')).toBeVisible()
  await expect(page.getByRole('link', { name: 'microsoft.example/code' })).toHaveAttribute('rel', /noopener/)
  await expect(page.getByText('Verbunden mit miriam@kessler.example.')).toBeVisible()
  await expect(page.getByText('HOLZ-7419')).toBeHidden()
  expect(polls).toBe(3)
})

test('a guest sees how the mailbox stands, and no button to change it', async ({ page, signIn }) => {
  await signIn('guest', '/postfach')
  await expect(page.getByRole('heading', { name: 'Microsoft 365 ist noch nicht eingerichtet' })).toBeVisible()
  // Comes after the heading, because a count of 0 would also hold on a page that hasn't loaded
  // yet.
  await expect(page.getByRole('button', { name: 'Neue Mail' })).toHaveCount(0)
})

test('the Outlook add-in gets its token in the address, and "back" does not ask again', async ({
  page,
  signIn,
}) => {
  await page.route('**/outlook/done.html', (route) =>
    route.fulfill({ contentType: 'text/html', body: 'Fertig' }),
  )
  // Reading the tokens gives an empty list, any other method gives a new one. Its secret holds a
  // slash and a space, characters that have to be encoded in an address.
  await page.route('**/api/me/access-tokens', (route) =>
    route.fulfill({
      json: route.request().method() === 'GET' ? { items: [] } : { key: { id: 'k' }, secret: 'a/b c' },
    }),
  )
  // Opens an ordinary page first, so that the history has an entry to go back to before the one
  // that asks for the connection.
  await signIn('member', '/heute')
  await page.goto('/outlook-verbinden')
  await expect(page.getByText('Angemeldet als Jonas Brand')).toBeVisible()
  await page.getByRole('button', { name: 'Ja, verbinden' }).click()
  // The slash has to arrive as %2F and the space as %20. The part after # stays in the browser and
  // isn't sent along with the request for the page.
  await expect(page).toHaveURL(/\/outlook\/done\.html#token=a%2Fb%20c$/)
  await page.goBack()
  // Back leads past the page with the question straight to the first one. That works only if the
  // last page took the place of the question in the history.
  await expect(page).toHaveURL(/\/heute$/)
})
