/*
 * Drives the form screens at phone size, from a draft kept on the device to the paper that the
 * server files. Most tests sign in through the signIn fixture, act on the page as a person would,
 * and then ask the server through apiAs what really arrived. The rest of the weather is made here:
 * routes that hold, lose or replace answers, a browser clock set to another day, and contexts
 * taken offline. Such props must stand before the step that depends on them, so the order of lines
 * in a test is seldom free. Visitors without an account get a browser page of their own, apart
 * from the signed-in one.
 */
import type { Locator, Page, Route } from '@playwright/test'
import { DEFECT_NOTICE_FORM, formatIsoDate, todayIso } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import { expect, test } from '../testing/fixtures'

// The action timeout bounds clicks, fills and the like; expect assertions keep their own timeout.
test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, actionTimeout: 20_000 })

/**
 * Kept inline so that takePhoto needs no file on disk.
 */
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/**
 * Draws one stroke with the mouse, from 40/60 to 120/end, measured from the pad's top left corner.
 * With the default end of 90 the line falls by 30 pixels; with 40 it rises by 20, which gives a
 * second signature that differs from the first.
 */
async function sign(pad: Locator, end = 90) {
  // Must come before the box is measured: boundingBox and the mouse both count from the viewport,
  // so scrolling afterwards would put the stroke beside the pad.
  await pad.scrollIntoViewIfNeeded()
  const { x, y } = (await pad.boundingBox())!
  const { mouse } = pad.page()
  await mouse.move(x + 40, y + 60)
  await mouse.down()
  // Five steps send moves in between, so the pad sees a drawn line and not a single jump.
  await mouse.move(x + 120, y + end, { steps: 5 })
  await mouse.up()
}

/**
 * Hands PHOTO to the file chooser behind the camera button and returns only once the picture is
 * shown, so a caller may submit or go offline right after.
 */
async function takePhoto(page: Page) {
  // Listening starts before the click; otherwise the chooser could open before anybody waits for
  // it.
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Foto aufnehmen' }).click()
  await (await choosing).setFiles({ name: 'baustelle.png', mimeType: 'image/png', buffer: PHOTO })
  await expect(page.getByAltText('Aufgenommenes Foto')).toBeVisible()
}

test('a form that was begun days ago says so: the day in it is that one', async ({ page, signIn }) => {
  await signIn('member', '/formulare')
  await page.getByRole('link', { name: 'Regiebericht' }).click()
  await page.getByRole('combobox', { name: 'Bauvorhaben' }).fill('Küche Hofer')
  await page.goBack()
  // Read before the clock moves, so it names the day on which the draft was begun.
  const today = formatIsoDate(todayIso())
  // Moves the browser three days ahead, 3 × 24 × 3,600,000 = 259,200,000 ms, while the list is
  // open. The form opened next finds a draft from an earlier day and has to name that day.
  await page.clock.install({ time: Date.now() + 3 * 24 * 3_600_000 })
  await page.getByRole('link', { name: 'Regiebericht' }).click()
  await expect(page.getByText(`Du hattest am ${today} schon angefangen.`)).toBeVisible()
})

test('a form filled in on site arrives as a paper in the archive', async ({ page, signIn, apiAs }) => {
  await signIn('member', '/formulare')
  await page.getByRole('link', { name: 'Regiebericht' }).click()
  // Locators are looked up anew at each use, so these two still work after the form has been left
  // and opened again further down.
  const submit = page.getByRole('button', { name: 'Regiebericht speichern' })
  const project = page.getByRole('combobox', { name: 'Bauvorhaben' })
  await expect(page.getByText('Vorausgefüllt – bitte prüfen: Datum (heute)')).toBeVisible()

  // Submitting the empty form has to lead to the first gap. The project field must be scrolled
  // into view, while the message about the missing row need only exist, since it may lie further
  // down.
  await submit.click()
  await expect(project).toBeInViewport()
  await expect(page.getByText('Bitte mindestens eine Zeile ausfüllen.')).toBeAttached()
  await expect(project).toHaveAccessibleDescription('Bitte ausfüllen.')

  await project.fill('Küche Hofer')
  await page.getByRole('textbox', { name: 'Ausgeführte Arbeiten' }).fill('Sockel nachgesetzt')
  const hours = page.getByRole('group', { name: 'Stunden' })
  await hours.getByRole('textbox', { name: 'Name' }).fill('Jonas Brand')
  await hours.getByRole('textbox', { name: 'Stunden' }).fill('2,5')
  await hours.getByRole('button', { name: 'Zeile hinzufügen' }).click()
  await hours.getByRole('textbox', { name: 'Name' }).nth(1).fill('Emma Roth')
  await hours.getByRole('textbox', { name: 'Stunden' }).nth(1).fill('1,25')
  // The total follows the rows as they are typed, with decimal commas: 2,5 + 1,25 = 3,75.
  await expect(page.getByRole('paragraph').filter({ hasText: 'Stunden gesamt' })).toContainText('3,75')

  // The group appears only once its checkbox is ticked. The exact name keeps longer names that
  // contain the same word from matching.
  await expect(page.getByRole('group', { name: 'Material', exact: true })).toBeHidden()
  await page.getByRole('checkbox', { name: 'Material verbraucht' }).check()
  await page
    .getByRole('group', { name: 'Material', exact: true })
    .getByRole('textbox', { name: 'Material' })
    .fill('Sockelleiste')
  await takePhoto(page)
  // A signed pad changes its accessible name to "Unterschrift vorhanden", and that is how the
  // later steps find it.
  await sign(page.getByRole('img', { name: 'Hier unterschreiben' }).first())

  // A slip back costs nothing.
  await page.goBack()
  await page.getByRole('link', { name: 'Regiebericht' }).click()
  // Reopened on the same day, so the notice names no date, unlike the one for a draft that is days
  // old.
  await expect(page.getByText('Du hattest schon angefangen.')).toBeVisible()
  await expect(project).toHaveValue('Küche Hofer')
  await expect(page.getByRole('img', { name: 'Unterschrift vorhanden' })).toBeVisible()

  // Nobody has signed for more hours.
  const signAgain = page.getByText('Nach dieser Unterschrift wurde etwas geändert.')
  // The signature is held against the content and not against the act of editing: 1,75 raises the
  // warning, and going back to the signed 1,25 takes it away without signing again.
  await hours.getByRole('textbox', { name: 'Stunden' }).nth(1).fill('1,75')
  await expect(signAgain).toBeVisible()
  await hours.getByRole('textbox', { name: 'Stunden' }).nth(1).fill('1,25')
  await expect(signAgain).toBeHidden()
  // Leaves a real difference of 1,5 against the signed 1,25, so this submit must stop at the
  // warning and bring it into view.
  await hours.getByRole('textbox', { name: 'Stunden' }).nth(1).fill('1,5')
  await submit.click()
  await expect(signAgain).toBeInViewport()
  // Signing over the old signature covers the changed hours, and only then does the next submit go
  // through.
  await sign(page.getByRole('img', { name: 'Unterschrift vorhanden' }), 40)
  await expect(signAgain).toBeHidden()
  await submit.click()
  await expect(page.getByRole('heading', { name: 'Eingereicht.' })).toBeInViewport()
  await page.getByRole('link', { name: 'Dokument ansehen' }).click()
  await expect(page.getByRole('heading', { name: 'Regiebericht' })).toBeVisible()

  const api = await apiAs()
  // The document's id is the last part of the address that the link led to.
  const paper: DocumentDetail = await (await api.get(`/api/documents/${page.url().split('/').at(-1)}`)).json()
  expect(paper.mime).toBe('application/pdf')
  expect(paper.textPreview).not.toContain('[Bild') // what stands in place of a picture that can't be printed
  // Checks the order on the paper as well as the words; [^]* also runs across line breaks. The
  // total is that of the corrected rows, 2,5 + 1,5 = 4, not the 3,75 seen before.
  expect(paper.textPreview).toMatch(/Küche Hofer[^]*Emma Roth\s+1,5[^]*Stunden gesamt\s+4[^]*Sockelleiste/)
})

test('the key "Fertig" after a date files nothing yet, and a date typed before the signature is no change after it', async ({
  page,
  signIn,
}) => {
  // Counts submissions from before the sign-in on, so that one set off by the Enter key or by the
  // signature would show up in the check further down.
  let filed = 0
  page.on('request', (request) => void (filed += request.url().endsWith('/submissions') ? 1 : 0))
  await signIn('member', '/formulare')
  await page.getByRole('link', { name: 'Urlaubsantrag' }).click()
  const until = page.getByRole('textbox', { name: /bis$/ })
  await page.getByRole('textbox', { name: /von$/ }).fill('2.2.2071')
  await until.fill('5.2.2071')
  // Enter, which a phone keyboard labels "Fertig", may leave the field but must not submit the
  // form.
  await until.press('Enter')
  await expect(until).not.toBeFocused()

  // The field is not left after this entry. It keeps the focus until the submit button is clicked,
  // so the date is typed before the signature but the field is left after it. That late leaving
  // must not count as a change to what was signed.
  await until.fill('6.2.2071')
  const pad = page.getByRole('img', { name: 'Hier unterschreiben' })
  await pad.scrollIntoViewIfNeeded()
  const { x, y } = (await pad.boundingBox())!
  // Real touch input goes through the DevTools protocol, which ties this test to Chromium. The
  // sign helper would use the mouse instead.
  const finger = await page.context().newCDPSession(page)
  // Each entry is an event type followed by the distances of the touch points from the pad's left
  // edge. The finger goes from 40 to 140 at a constant height; touchEnd has no distance and so
  // sends an empty list, as the protocol wants when the last finger lifts.
  for (const [type, ...at] of [
    ['touchStart', 40],
    ['touchMove', 90],
    ['touchMove', 140],
    ['touchEnd'],
  ] as const)
    await finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: at.map((right) => ({ x: x + right, y: y + 60 })),
    })
  await expect(page.getByRole('img', { name: 'Unterschrift vorhanden' })).toBeVisible()
  await expect(until).toBeFocused() // the keyboard stays open while somebody signs
  expect(filed).toBe(0)
  await page.getByRole('button', { name: 'Antrag senden' }).click()
  await expect(page.getByRole('heading', { name: 'Eingereicht.' })).toBeInViewport()
})

test('colleagues see who fills in a report, and not who is ill', async ({ page, signIn }) => {
  // Takes address and body of each request to the collaboration service, so an empty list means
  // that nothing at all was told, not even which form is open.
  const told: unknown[] = []
  page.on('request', (request) => {
    if (request.url().includes('/api/collab')) told.push(request.url(), request.postData())
  })
  await signIn('member', '/formulare')
  await page.getByRole('link', { name: 'Krankmeldung' }).click()
  await page.getByRole('textbox', { name: 'Bemerkung' }).fill('Grippe')
  // Silence can't be waited for, so the test gives a late message one second to appear.
  await page.waitForTimeout(1000)
  expect(told).toEqual([])
  await page.goto('/formulare')
  await page.getByRole('link', { name: 'Mängelanzeige' }).click()
  // The counterpart that gives the empty list above its meaning: with a form that may be shared,
  // the same listener does catch requests.
  await expect.poll(() => told.length).toBeGreaterThan(0)
})

test('a report begun while the one before is still on its way is another one', async ({
  page,
  signIn,
  apiAs,
}) => {
  // Starts as an empty function because it is filled inside the promise below. A promise runs its
  // callback at once, so release is the real resolver before any route can need it.
  let release = () => {}
  const isAnswered = new Promise<void>((resolve) => (release = resolve))
  // The server receives each report straight away, but the page hears nothing until release is
  // called. One promise holds back the answers to both reports.
  await page.route('**/submissions', async (route) => {
    const response = await route.fetch()
    await isAnswered
    await route.fulfill({ response })
  })
  await signIn('member', '/formulare')

  const open = () => page.getByRole('link', { name: 'Mängelanzeige' }).click()
  async function report(defect: string) {
    await page.getByRole('combobox', { name: 'Projekt / Baustelle' }).fill('Praxis Lindner')
    await page.getByRole('textbox', { name: 'Mangel', exact: true }).fill(defect)
    // Waits for the request to leave and not for its answer, which is still held back; waiting for
    // the answer here would never end.
    const sent = page.waitForRequest('**/submissions')
    await page.getByRole('button', { name: 'Mangel melden' }).click()
    await sent
  }
  await open()
  await report('Tür klemmt')
  await page.getByRole('button', { name: 'Zurück' }).click()
  await open()
  await report('Griff fehlt')
  // Both answers come in only now, while the second report is on the screen.
  release()
  await expect(page.getByRole('heading', { name: 'Eingereicht.' })).toBeVisible()

  const api = await apiAs()
  // One hit for each defect: the second report was not taken for a repeat of the first, and
  // neither was filed twice.
  for (const defect of ['Tür klemmt', 'Griff fehlt'])
    expect((await (await api.get(`/api/search?q=${defect}`)).json()).items).toHaveLength(1)
})

test('a form left open overnight takes the new day, until somebody has begun to fill it in', async ({
  page,
  signIn,
  apiAs,
}) => {
  const forms: { id: string; name: string }[] = await (await (await apiAs()).get('/api/forms')).json()
  let today = '2026-03-12'
  // A function, so that each prefill call answers with the day that holds at that moment.
  const known = () => ({ values: { datum: today }, sources: { datum: 'heute' } })
  await page.route('**/prefill*', (call) => call.fulfill({ json: known() }))
  // Plays a night with the page left open. The day and the clock have to change before the event,
  // because the page looks at both when it wakes up.
  async function sleepUntil(day: string) {
    today = day
    await page.clock.setFixedTime(new Date(`${day}T07:00:00+01:00`))
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  }
  await page.clock.install({ time: new Date(`${today}T18:00:00+01:00`) })
  await signIn('member', `/formulare/${forms.find(({ name }) => name === 'Stundenzettel')!.id}`)
  const day = page.getByRole('textbox', { name: 'Datum' })
  await expect(day).toHaveValue('12.03.2026')

  // Nothing has been entered yet, so the prefilled 12 March gives way to 13 March.
  await sleepUntil('2026-03-13')
  await expect(day).toHaveValue('13.03.2026')
  // From this entry on the form counts as begun. The next morning must leave the day at 13 March,
  // and the hint that calls it today has to go, since it is now the 14th.
  await page.getByRole('textbox', { name: 'Beginn' }).fill('07:00')
  await sleepUntil('2026-03-14')
  await expect(page.getByText('Datum (heute)')).toBeHidden()
  await expect(day).toHaveValue('13.03.2026')
})

test('a form opened on a dead line holds today, so that no missing day voids a signature later', async ({
  page,
  signIn,
  apiAs,
}) => {
  const forms: FormRecord[] = await (await (await apiAs()).get('/api/forms')).json()
  // With the prefill call left hanging, the expected 12.03.2026 has to come from this clock and
  // not from the server.
  await page.clock.install({ time: new Date('2026-03-12T18:00:00+01:00') })
  await page.route('**/prefill*', () => undefined) // never answered
  await signIn('member', `/formulare/${forms.find(({ name }) => name === 'Regiebericht')!.id}`)
  await expect(page.getByRole('textbox', { name: 'Datum' })).toHaveValue('12.03.2026')
  await expect(page.getByText('Vorausgefüllt – bitte prüfen: Datum (heute)')).toBeVisible()
})

test('a form submitted without network goes out once, without its screen being open', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // Asks the server afresh at each call, because the count of submissions is what the test
  // watches.
  const form = async () =>
    ((await (await api.get('/api/forms')).json()) as FormRecord[]).find(
      ({ name }) => name === 'Mängelanzeige',
    )!
  // The form is opened while there is still a network; only the submission happens offline.
  await signIn('member', `/formulare/${(await form()).id}`)
  await page.getByRole('combobox', { name: 'Projekt / Baustelle' }).fill('Praxis Lindner')
  await page.getByRole('textbox', { name: 'Mangel' }).fill('Tür klemmt')
  await takePhoto(page)

  await context.setOffline(true)
  await page.getByRole('button', { name: 'Mangel melden' }).click()
  await expect(
    page.getByRole('heading', { name: 'Gespeichert – geht raus, sobald Du Netz hast.' }),
  ).toBeVisible()
  await page.getByRole('button', { name: 'Noch eins ausfüllen' }).click()
  await expect(page.getByText('Was Du hier zuletzt ausgefüllt hast, wartet noch auf Netz')).toBeVisible()
  // The page closes before the network returns, so nothing on the form's own screen can do the
  // sending. The context stays, and with it what the device has stored.
  await page.close()
  await context.setOffline(false)

  const later = await context.newPage()
  // Any page of the app has to be enough to send what waits, so this one opens a screen that is
  // not about forms.
  await later.goto('/heute')
  await expect.poll(async () => (await form()).submissions).toBe(1)
  await later.goto('/formulare')
  await expect(later.getByRole('link', { name: /Mängelanzeige.*1× eingereicht/ })).toBeVisible()
  await expect(later.getByText('Ein Formular wartet auf Netz')).toBeHidden()
  // Asked once more at the end, because the poll above stops at the first 1 and would miss a
  // second sending that came later.
  expect((await form()).submissions).toBe(1)
})

test('a stranger fills in a published form, in the colours of the firm', async ({
  page,
  browser,
  signIn,
  apiAs,
  baseURL,
}) => {
  await signIn('owner', '/formulare')
  await page.getByRole('link', { name: 'Mängelanzeige' }).click()
  await page.getByRole('button', { name: 'Als Web-Formular teilen' }).click()
  const link = await page.getByRole('link', { name: /\/f\// }).getAttribute('href')

  // A page made from the browser has a context of its own and so doesn't share the owner's
  // session.
  const stranger = await browser.newPage({ baseURL, locale: 'de-DE', viewport: { width: 390, height: 844 } })
  // The accent reappears below as the button's colour: 2B, 4C and 9B in hexadecimal are 43, 76 and
  // 155.
  const branding = { name: 'Kessler Möbel', logo: null, accent: '#2B4C9B', onAccent: '#FFFFFF' }
  await stranger.route('**/api/public/branding/form/*', (route) => route.fulfill({ json: branding }))
  await stranger.goto(link!)
  await expect(stranger.getByText('Kessler Möbel')).toBeVisible()
  const send = stranger.getByRole('button', { name: 'Mangel melden' })
  await expect(send).toHaveCSS('background-color', 'rgb(43, 76, 155)')

  await send.click()
  await expect(stranger.getByText('Bitte ausfüllen.').first()).toBeVisible()
  await stranger.getByRole('textbox', { name: 'Projekt / Baustelle' }).fill('Küche Hofer')
  await stranger.getByRole('textbox', { name: 'Mangel' }).fill('Schublade schleift')
  await stranger.getByLabel('Gemeldet am').fill('2.3.2026')
  await stranger.getByLabel('Gemeldet am').press('Tab')

  // Phones load a page anew when another app was open meanwhile.
  const kept = () => stranger.evaluate(() => JSON.stringify({ ...sessionStorage }))
  // The reload must wait until the draft is written, or it could overtake the saving. The date
  // typed as 2.3.2026 is kept as 2026-03-02.
  await expect.poll(kept).toMatch(/Schublade schleift.*2026-03-02/)
  await stranger.reload()
  await expect(stranger.getByText('Sie hatten schon angefangen.')).toBeVisible()
  await expect(stranger.getByRole('textbox', { name: 'Mangel' })).toHaveValue('Schublade schleift')

  // The answer is lost on its way; what is corrected after that must not be taken for the same report.
  const loseAnswer = async (route: Route) => {
    // Fetching lets the server file the report, and aborting afterwards makes the browser see a
    // broken connection. Aborting alone would test a request that never arrived.
    await route.fetch()
    await route.abort()
  }
  // Only the first submission is lost; the corrected one gets through to the server and back.
  await stranger.route('**/submissions', loseAnswer, { times: 1 })
  await send.click()
  await expect(stranger.getByText(/Keine Verbindung/)).toBeVisible()
  await stranger.getByRole('textbox', { name: 'Mangel' }).fill('Scharnier quietscht')
  await send.click()
  await expect(stranger.getByText('Tischlerei Kessler meldet sich bei Ihnen.')).toBeVisible()
  // Once the report is accepted, its words must be gone from the device.
  expect(await kept()).not.toContain('Scharnier')
  await stranger.close()

  const api = await apiAs()
  // Both are on file: the first although its answer was lost, the second as a report of its own.
  for (const defect of ['Schublade schleift', 'Scharnier quietscht'])
    expect((await (await api.get(`/api/search?q=${defect}`)).json()).items).toHaveLength(1)
})

test('a form on the web counts working days without the holidays of the firm’s own state', async ({
  page,
  apiAs,
}) => {
  const api = await apiAs()
  const forms: FormRecord[] = await (await api.get('/api/forms')).json()
  const { id } = forms.find(({ name }) => name === 'Urlaubsantrag')!
  const published = await api.post(`/api/forms/${id}/public`, { data: { enabled: true } })
  await page.goto((await published.json()).link)
  await page.getByLabel('Mitarbeiter/in').fill('Ivan Saison')
  for (const [edge, day] of [
    ['von', '4.1.2027'],
    ['bis', '8.1.2027'],
  ] as const) {
    await page.getByLabel(`Urlaub von – bis: ${edge}`).fill(day)
    // Leaving the field with Tab completes the date before the next step relies on it.
    await page.keyboard.press('Tab')
  }
  // 4 to 8 January 2027 runs from Monday to Friday: five weekdays less the holiday on the 6th
  // leaves 4.
  await expect(page.getByText('4 Arbeitstage')).toBeVisible() // 6 January is none in Baden-Württemberg
})

test('a form that the firm has changed meanwhile keeps what was entered, and asks for the rest', async ({
  page,
  context,
  browser,
  signIn,
  apiAs,
  baseURL,
}) => {
  const owner = await apiAs('owner')
  const read = async () =>
    ((await (await owner.get('/api/forms')).json()) as FormRecord[]).find(
      ({ name }) => name === 'Mängelanzeige',
    )!
  // This first schema stays the base for each later change, so a patch replaces the whole list of
  // fields and doesn't build on the patch before.
  const { id, schema } = await read()
  const { link } = await (await owner.post(`/api/forms/${id}/public`, { data: { enabled: true } })).json()
  const stranger = await browser.newPage({ baseURL, locale: 'de-DE', viewport: { width: 390, height: 844 } })
  await stranger.goto(link)
  await signIn('member', `/formulare/${id}`)
  await expect(page.getByRole('button', { name: 'Mangel melden' })).toBeVisible()
  // Cuts off the member's context only. The stranger has another one and stays online.
  await context.setOffline(true)
  for (const { screen, defect } of [
    { screen: stranger, defect: 'Schublade schleift' },
    { screen: page, defect: 'Tür klemmt' },
  ]) {
    // The same field is a combobox for members and a plain text box for strangers, and its label
    // may end in an asterisk, so it is found by label and not by role.
    await screen.getByLabel(/^Projekt \/ Baustelle( \*)?$/).fill('Küche Hofer')
    await screen.getByRole('textbox', { name: 'Mangel', exact: true }).fill(defect)
    await screen.getByLabel('Gemeldet am').fill('2.3.2026')
    await screen.getByLabel('Gemeldet am').press('Tab')
  }
  await page.getByRole('button', { name: 'Mangel melden' }).click()
  await expect(page.getByRole('heading', { name: /^Gespeichert/ })).toBeVisible()

  await stranger.getByRole('textbox', { name: 'Ort / Bauteil' }).fill('Flur')
  const phone = { key: 'phone', label: 'Telefon', type: 'text', required: true }
  // Takes away the field that holds the stranger's "Flur", so there is now an answer without a
  // question.
  const asked = schema.fields.filter(({ key }) => key !== 'location')
  const ask = async (fields: readonly object[]) =>
    expect((await owner.patch(`/api/forms/${id}`, { data: { schema: { ...schema, fields } } })).ok()).toBe(
      true,
    )

  // The server would take the rest, and the words would be on no paper.
  await ask(asked)
  const send = stranger.getByRole('button', { name: 'Mangel melden' })
  await send.click()
  await expect(stranger.getByText(/^Das Formular wurde inzwischen geändert/)).toBeVisible()
  await expect(stranger.getByText(/fragt das Formular nicht mehr: „Flur“/)).toBeVisible()

  // A second change while the first notice is still open. The words without a field must stay on
  // show, and the new required field has to ask for its answer.
  await ask([...asked, phone])
  await send.click()
  await expect(stranger.getByText(/fragt das Formular nicht mehr: „Flur“/)).toBeVisible()
  await expect(stranger.getByRole('textbox', { name: 'Telefon' })).toHaveAccessibleDescription(
    'Bitte ausfüllen.',
  )
  await expect(stranger.getByRole('textbox', { name: 'Mangel' })).toHaveValue('Schublade schleift')
  await stranger.getByRole('textbox', { name: 'Telefon' }).fill('0711 20')
  // Withdraws the form just before the third attempt. Even a refusal for good must leave the
  // entries on the screen.
  await owner.post(`/api/forms/${id}/public`, { data: { enabled: false } })
  await send.click()
  await expect(stranger.getByText('Dieses Formular gibt es nicht (mehr).')).toBeVisible()
  await expect(stranger.getByRole('textbox', { name: 'Mangel' })).toHaveValue('Schublade schleift')
  await stranger.close()

  // The waiting report goes out now and meets a form that requires a phone number it doesn't have.
  // It must come back to its sender to be completed, not vanish from the queue.
  await context.setOffline(false)
  await expect(page.getByRole('heading', { name: 'Das ließ sich nicht einreichen.' })).toBeVisible()
  await page.goto('/formulare')
  await page.getByRole('button', { name: 'Öffnen' }).click()
  await expect(page.getByRole('textbox', { name: 'Mangel' })).toHaveValue('Tür klemmt')
  await page.getByRole('textbox', { name: 'Telefon' }).fill('0711 21')
  await page.getByRole('button', { name: 'Mangel melden' }).click()
  await expect(page.getByRole('heading', { name: 'Eingereicht.' })).toBeVisible()
  await page.goto('/formulare')
  // The count is one, so the refused attempt was not counted.
  await expect(page.getByRole('link', { name: /Mängelanzeige.*1× eingereicht/ })).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Das ließ sich nicht einreichen.' })).toBeHidden()
})

test('a photo that the server can’t read is named at its field, with all else as it was', async ({
  page,
  signIn,
}) => {
  await signIn('member', '/formulare')
  await page.getByRole('link', { name: 'Mängelanzeige' }).click()
  await page.getByRole('combobox', { name: 'Projekt / Baustelle' }).fill('Küche Hofer')
  await page.getByRole('textbox', { name: 'Mangel', exact: true }).fill('Tür klemmt')
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Aus Dateien' }).click()
  // Four letters under the name of an image type: the device takes the file, but no picture can be
  // read from it.
  await (await choosing).setFiles({ name: 'tuer.heic', mimeType: 'image/heic', buffer: Buffer.from('HEIC') })
  await page.getByRole('button', { name: 'Entfernen' }).waitFor()
  await page.getByRole('button', { name: 'Mangel melden' }).click()
  await expect(page.getByText('Dieses Bildformat kann ich nicht ablegen.')).toBeInViewport()
  await expect(page.getByRole('button', { name: 'Neu aufnehmen' })).toBeFocused()
  // The photo is not required, so taking it out is enough, and the other entries go through
  // without being typed again.
  await page.getByRole('button', { name: 'Entfernen' }).click()
  await page.getByRole('button', { name: 'Mangel melden' }).click()
  await expect(page.getByRole('heading', { name: 'Eingereicht.' })).toBeVisible()
})

test('a form whose choices the firm has renamed meanwhile offers the new ones, and the words that it no longer asks for', async ({
  page,
  browser,
  signIn,
  apiAs,
  baseURL,
}) => {
  const owner = await apiAs('owner')
  const forms: FormRecord[] = await (await owner.get('/api/forms')).json()
  const { id, schema } = forms.find(({ name }) => name === 'Geräte- und Fahrzeugprüfung')!
  const { link } = await (await owner.post(`/api/forms/${id}/public`, { data: { enabled: true } })).json()
  const stranger = await browser.newPage({ baseURL, locale: 'de-DE' })
  await stranger.goto(link)
  await signIn('member', `/formulare/${id}`)
  // Opens the list before picking, because the options are elements on the page and not those of a
  // native select.
  const choose = async (screen: Page, name: string, option: string) => {
    await screen.getByRole('combobox', { name }).click()
    await screen.getByRole('option', { name: option }).click()
  }
  for (const screen of [page, stranger]) {
    await screen.getByLabel(/^Fahrzeug \/ Gerät( \*)?$/).fill('Leiter')
    await screen.getByRole('textbox', { name: 'Geprüft am' }).fill('2.3.2026')
    await screen.getByRole('textbox', { name: 'Bemerkung' }).fill('Sprosse 3')
    await choose(screen, 'Prüfung', 'UVV')
    await choose(screen, 'Ergebnis', 'Gesperrt')
  }
  // Two changes at once: the field with the remark "Sprosse 3" goes, and the chosen "Gesperrt" is
  // no longer among the options of its field.
  const fields = schema.fields
    .filter(({ key }) => key !== 'bemerkung')
    .map((field) => (field.key === 'ergebnis' ? { ...field, options: ['Gut', 'Nicht benutzen'] } : field))
  await expect(await owner.patch(`/api/forms/${id}`, { data: { schema: { ...schema, fields } } })).toBeOK()

  for (const screen of [page, stranger]) {
    // The first attempt is stopped by the notice. Only the result has to be chosen again; the rest
    // stands as it was, and the second attempt goes through.
    const send = screen.getByRole('button', { name: 'Prüfung speichern' })
    await send.click()
    await expect(screen.getByText(/^Das Formular wurde inzwischen geändert\. Bitte prüfe/)).toBeVisible()
    await choose(screen, 'Ergebnis', 'Nicht benutzen')
    await expect(screen.getByLabel(/^Fahrzeug \/ Gerät( \*)?$/)).toHaveValue('Leiter')
    await send.click()
    await expect(screen.getByRole('heading', { name: /^(Eingereicht|Danke)/ })).toBeVisible()
  }
  // The remark has no field any more, so even after submitting its words are offered for copying.
  await expect(page.getByRole('button', { name: 'Kopieren' })).toBeVisible()
  await stranger.close()
})

test('a sentence becomes a saved form', async ({ page, signIn }) => {
  // A title of its own tells the saved form apart from the one it is made of.
  const schema = { ...DEFECT_NOTICE_FORM, title: 'Wasserschaden melden' }
  await page.route('**/api/forms/generate', (route) =>
    route.fulfill({ json: { schema, explanation: 'Mit Foto und Frist.' } }),
  )
  // The address fills in the sentence, and the unusable caseId beside it must not prevent that.
  await signIn('owner', '/formulare?template=wasserschaden&caseId=falsch')
  const sentence = page.getByLabel('Beschreibung des Formulars')
  await expect(sentence).toHaveValue('wasserschaden')
  await page.getByRole('button', { name: 'Formular bauen' }).click()
  const draft = page.getByRole('region', { name: 'Vorschau des Formulars' })
  await expect(draft.getByLabel('Gemeldet am')).toBeDisabled()
  await page.waitForTimeout(1000) // the device writes down what was drafted
  // Clears what the page held in memory, so the draft saved next has to come from the device.
  await page.reload()
  await draft.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByRole('heading', { name: 'Wasserschaden melden' })).toBeVisible()
  await page.getByRole('button', { name: 'Zurück' }).click()
  await expect(page.getByRole('link', { name: 'Wasserschaden melden' })).toBeVisible()
  // Saving also uses up the draft, so the sentence is empty when the list is shown again.
  await expect(sentence).toHaveValue('')
})

test('a form of an answer that is handed in on its own page is not offered once more', async ({
  page,
  signIn,
}) => {
  await signIn('member', '/')
  await page.getByRole('textbox').first().fill('Formular „Urlaubsantrag“ ausfüllen')
  await page.getByRole('button', { name: 'Senden' }).click()
  await page.getByRole('button', { name: 'Groß ansehen' }).click()
  await page.getByRole('button', { name: 'Ganz öffnen' }).click()
  await expect(page).toHaveURL(/\/formulare\//)
  await page.getByRole('textbox', { name: 'Urlaub von – bis: von' }).fill('4.1.2027')
  await page.getByRole('textbox', { name: 'Urlaub von – bis: bis' }).fill('8.1.2027')
  await page.getByRole('button', { name: 'Antrag senden' }).click()
  await expect(page.getByRole('heading', { name: 'Eingereicht.' })).toBeVisible()
  // Back in the conversation, the answer must show that the request is under way, although it was
  // handed in on another page.
  await page.goBack()
  await expect(page.getByText('Die Freigabe ist angefragt – ich sag Dir Bescheid.').first()).toBeVisible()
})

test('Pendro hands over a form in his answer, and it can be filled in on the canvas', async ({
  page,
  context,
  signIn,
}) => {
  // Listens before the sign-in, since the page may ask for the firm's settings while it loads.
  const firm = page.waitForResponse('**/api/settings/company')
  await signIn('member', '/')
  await page.getByRole('textbox').first().fill('Formular „Urlaubsantrag“ ausfüllen')
  await page.getByRole('button', { name: 'Senden' }).click()
  const card = page.locator('section.card').filter({ hasText: 'Antrag senden' })
  await expect(card.getByLabel('Mitarbeiter/in')).toHaveValue('Jonas Brand')
  await card.getByRole('button', { name: 'Groß ansehen' }).click()

  const canvas = page.getByRole('dialog', { name: /Arbeitsfläche/ })
  const end = canvas.getByRole('textbox', { name: 'Urlaub von – bis: bis' })
  await expect(end).toBeVisible()
  // Going offline before these settings have fully arrived would leave the page without the
  // holidays it needs to count by itself.
  await (await firm).finished()
  await context.setOffline(true)
  await canvas.getByRole('textbox', { name: 'Urlaub von – bis: von' }).fill('4.1.2027')
  // Monday 4 to Thursday 7 January has four weekdays, and 6 January drops out, which leaves 3
  // without asking the server.
  await end.fill('7.1.2027')
  await end.press('Tab')
  await expect(canvas.getByText('3 Arbeitstage (Feiertage geprüft)')).toBeVisible() // without Epiphany

  await context.setOffline(false)
  // A changed date makes the page count again, now with a network: five weekdays less one are 4,
  // and the note names the state whose holidays were used.
  await end.fill('8.1.2027')
  await end.press('Tab')
  await expect(canvas.getByText('4 Arbeitstage (Feiertage Baden-Württemberg)')).toBeVisible()
  await canvas.getByRole('button', { name: 'Antrag senden' }).click()
  await expect(canvas.getByText('Die Freigabe ist angefragt – ich sag Dir Bescheid.')).toBeVisible()
})
