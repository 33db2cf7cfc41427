/*
 * Drives the /heute screen in a browser: settling tasks singly or as a batch, answering what waits
 * for a yes, adding deadlines, seeing who is away. The tests act through the locators of
 * todayPage, then check the message shown and the rows that remain. A session from apiAs changes
 * the server's data while the open page still shows the old state. Where timing or an unusual
 * answer matters, page.route holds, aborts or replaces responses, and has to be set up before the
 * request it is meant for.
 */
import type { Task } from '@vandrel/shared/wire/tasks'
import { expect, test } from '../testing/fixtures'
import { chooseFromListMenu, nowList, nowRow, nowRows, showAll } from './todayPage'

/**
 * Must be the full title to the letter: nowRow is content with a part of it, but the lookups in
 * /api/tasks compare with ===.
 */
const CUTTERS = 'Fräsersatz für die Oberfräse bestellen'
const CALL_BACK = 'Frau Hofer wegen der Arbeitsplatte zurückrufen'

test('the owner works her list to empty, with mouse and keyboard', async ({ page, signIn, apiAs }) => {
  await signIn('owner', '/heute')
  await showAll(page)
  const titles = () => nowRows(page).allTextContents()
  const before = await titles()

  await test.step('a task whose action failed comes back once, in its place', async () => {
    // The promise runs its callback at once, so fail is already the resolver when it is called
    // below.
    let fail = () => {}
    const failing = new Promise<void>((resolve) => (fail = resolve))
    // Holds the action until fail is called, then breaks it off. After two matches the route is
    // gone, and the actions of the later steps reach the server.
    await page.route('**/api/tasks/*/action', (route) => failing.then(() => route.abort()), { times: 2 })
    await nowRow(page, CUTTERS).getByRole('button', { name: 'Freigeben' }).click()
    await expect(nowRow(page, CUTTERS)).toHaveCount(0)
    await page.getByRole('button', { name: /^Aktualisieren/ }).click()
    // The server has not seen the action yet, so the refresh brings the row back while the request
    // still hangs. The failure must not add it a second time.
    await expect(nowRow(page, CUTTERS)).toHaveCount(1)
    // Has to be set up before fail, as it only notices responses that arrive after this call.
    const lookedAgain = page.waitForResponse('**/api/today') // once the server speaks
    fail()
    await expect(page.getByText('Keine Verbindung zum Server.')).toBeVisible()
    await lookedAgain
    await expect.poll(titles).toEqual(before)
  })

  await test.step('one that somebody else has settled stays away', async () => {
    const colleague = await apiAs('admin')
    const tasks: Task[] = await (await colleague.get('/api/tasks')).json()
    const { id } = tasks.find(({ title }) => title === CALL_BACK)!
    await colleague.post(`/api/tasks/${id}/action`, { data: { actionId: 'done' } })
    // The page still shows the row, because the colleague acted behind its back. Unlike the broken
    // connection above, this refusal must not bring the row back.
    await nowRow(page, CALL_BACK).getByRole('button', { name: 'Beantwortet' }).click()
    await expect(page.getByText('Das hat schon jemand erledigt.')).toBeVisible()
    await expect(nowRow(page, CALL_BACK)).toHaveCount(0)
  })

  await test.step('a double click settles one task, not also the next', async () => {
    await nowRow(page, CUTTERS).getByRole('button', { name: 'Freigeben' }).dblclick()
    await expect(page.getByText('Freigegeben.')).toBeVisible()
    // Two are gone since the start, the call and the cutters: of 8 rows, 6 would be left. Had the
    // second click hit the row that moved up, it would be 5.
    await expect(nowRows(page)).toHaveCount(before.length - 2)
    await expect(page).toHaveURL('/heute')
  })

  await test.step('the row’s menu rejects', async () => {
    await nowRow(page, 'Maschinenlehrgang')
      .getByRole('button', { name: /^Mehr zu/ })
      .click()
    await page.getByRole('menuitem', { name: 'Ablehnen' }).click()
    await page.getByRole('button', { name: 'Ja, ablehnen' }).click()
    await expect(page.getByText('Abgelehnt.')).toBeVisible()
  })

  await test.step('the keyboard does the rest, and the focus moves on by itself', async () => {
    // Looked up anew at each use, so it means whichever row is on top by then. The focus is set by
    // hand only once; after that the page has to move it.
    const first = nowRows(page).first()
    await first.getByRole('button').first().focus()
    while ((await nowRows(page).count()) > 0) {
      // Kept before the action, since first already points to the next row afterwards.
      const key = await first.getAttribute('data-now')
      const button = first.getByRole('button').first()
      await expect(button).toBeFocused()
      // The first button of such a row does not settle the task, so the keys go on to the menu
      // beside it, where Enter then hits "Erledigt".
      if (/Öffnen|Rückfrage/.test(await button.innerText())) {
        await page.keyboard.press('Tab')
        await page.keyboard.press('ArrowDown')
        await expect(page.getByRole('menuitem', { name: 'Erledigt' })).toBeFocused()
      }
      // Without this wait, a late answer could change the rows while the next round reads them.
      const refreshed = page.waitForResponse('**/api/today')
      await page.keyboard.press('Enter')
      await expect(page.locator(`[data-now="${key}"]`)).toHaveCount(0)
      await refreshed
    }
  })

  // After a reload the rows come from the server, so the list is empty there too and not just on
  // the screen.
  await page.reload()
  await expect(nowList(page)).toContainText('Nichts offen')
  // Exact also means case-sensitive: this finds the small "nichts offen" and leaves out the
  // "Nichts offen" of the list, which would otherwise match as well.
  await expect(page.getByText('nichts offen', { exact: true })).toBeVisible()
})

test('what is settled in the list no longer waits at Pendro', async ({ page, signIn }) => {
  await signIn('owner')
  const waiting = page.getByRole('main').getByRole('button', { name: /brauchen Dich$/ })
  // parseInt stops at the first character that is no digit: "7 brauchen Dich" gives 7, and the
  // last line then expects "6 brauchen Dich".
  const before = parseInt(await waiting.innerText())

  await page.getByRole('link', { name: /^Heute/ }).click()
  await nowRow(page, CUTTERS).getByRole('button', { name: 'Freigeben' }).click()
  await expect(page.getByText('Freigegeben.')).toBeVisible()
  await page.getByRole('link', { name: 'Zurück zum Pendro' }).click()
  await expect(waiting).toHaveText(`${before - 1} brauchen Dich`)
})

test('she confirms a batch, says yes to Pendro, and hands on a new deadline', async ({ page, signIn }) => {
  await signIn('owner', '/heute')
  await showAll(page)

  await chooseFromListMenu(page, 'Mehrere auf einmal')
  const batch = page.getByRole('dialog', { name: 'Mehrere auf einmal' })
  await batch.getByRole('button', { name: /Freigaben erteilen/ }).click()
  await batch.getByRole('checkbox', { name: CUTTERS }).uncheck()
  // The number on the button follows the ticks: three are set at first, one less makes 2, and
  // ticking it again makes 3.
  await expect(batch.getByRole('button', { name: 'Ja, 2 freigeben' })).toBeEnabled()
  await batch.getByRole('checkbox', { name: CUTTERS }).check()
  await batch.getByRole('button', { name: 'Ja, 3 freigeben' }).click()
  await expect(page.getByText('Erledigt: 3 Aufgaben.')).toBeVisible()
  await expect(batch).toBeHidden()
  // Means something only because showAll has unfolded the list; a folded row would not be counted.
  await expect(nowList(page).getByRole('button', { name: 'Freigeben' })).toHaveCount(0)

  const waiting = page.getByRole('region', { name: 'Wartet auf Dich' })
  await expect(waiting).toContainText('Eichenmuster für Frau Hofer')
  await waiting.getByRole('button', { name: 'Ja, mach das' }).click()
  await expect(page.getByText('Freigegeben – Vandrel macht weiter.')).toBeVisible()
  await expect(waiting).toBeHidden()
  await expect(nowRow(page, 'Eichenmuster')).toBeVisible()

  const deadlines = page.getByRole('region', { name: 'Fristen' })
  await deadlines.getByRole('button', { name: 'Frist anlegen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Frist anlegen' })
  // Sent off empty on purpose: both complaints have to appear together, not one after the other.
  await sheet.getByRole('button', { name: 'Frist anlegen' }).click()
  await expect(sheet.getByText('Gib der Frist bitte einen Namen.')).toBeVisible()
  await expect(sheet.getByText('Wähle bitte ein Datum.')).toBeVisible()
  // Reckoned in the browser, whose clock and time zone the page uses too. setDate carries over
  // into the next month: 30 January plus 2 becomes 1 February, written as 1.2. and the year.
  const inTwoDays = await page.evaluate(() => {
    const day = new Date()
    day.setDate(day.getDate() + 2)
    return day.toLocaleDateString('de-DE')
  })
  await sheet.getByLabel('Fällig am').first().fill(inTwoDays)
  await sheet.getByLabel('Name').fill('Abgabe  Statistik')
  await sheet.getByLabel('Name').press('Enter')
  await expect(page.getByText('Frist „Abgabe Statistik“ angelegt.')).toBeVisible()

  const created = deadlines.locator('.deadline').filter({ hasText: 'Abgabe Statistik' })
  await created.getByRole('button', { name: 'Zuständig: Miriam Kessler' }).click()
  await page.getByRole('button', { name: 'Jonas Brand' }).click()
  await expect(created.getByRole('button', { name: 'Zuständig: Jonas Brand' })).toBeVisible()
  await deadlines.getByRole('button', { name: 'Nur meins' }).click()
  // A list of one pattern demands exactly one element, so the deadline just handed on must have
  // left the filtered view.
  await expect(deadlines.locator('.deadline')).toHaveText([/Abnahme Praxis Lindner/])
})

test('a "Nein" that comes after the yes of another device tells no untruth', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/heute')
  const waiting = page.getByRole('region', { name: 'Wartet auf Dich' })
  await expect(waiting).toBeVisible()
  const phone = await apiAs('owner')
  // Takes the first approval; the region seen above shows that at least one is waiting.
  const [step] = await (await phone.get('/api/approvals')).json()
  await phone.post(`/api/ask/${step.runId}/confirm`, { data: { stepId: step.stepId, approve: true } })
  // The page still offers the choice, though the step has been confirmed. The late no must neither
  // claim success nor undo the yes, whose task has to be in the list.
  await waiting.getByRole('button', { name: 'Nein' }).click()
  await expect(page.getByText('Diese Freigabe ist schon erledigt oder abgelaufen.')).toBeVisible()
  await showAll(page)
  await expect(nowRow(page, 'Eichenmuster')).toBeVisible()
})

test('a batch names the task that failed, and settles the others', async ({ page, signIn, apiAs }) => {
  await signIn('owner', '/heute')
  await chooseFromListMenu(page, 'Mehrere auf einmal')
  const batch = page.getByRole('dialog', { name: 'Mehrere auf einmal' })
  await batch.getByRole('button', { name: /Freigaben erteilen/ }).click()

  const phone = await apiAs('owner')
  const tasks: Task[] = await (await phone.get('/api/tasks')).json()
  const { id } = tasks.find(({ title }) => title === CUTTERS)!
  // Comes after the dialog was opened, so its three ticks are out of date and the button below
  // still says 3.
  await phone.post(`/api/tasks/${id}/action`, { data: { actionId: 'reject' } })

  await batch.getByRole('button', { name: 'Ja, 3 freigeben' }).click()
  await expect(page.getByText('Erledigt: 2 Aufgaben.')).toBeVisible()
  // Exactly one entry: of the three, two were settled and only the rejected one is named, with its
  // reason.
  await expect(batch.getByRole('listitem')).toHaveText([`${CUTTERS}: Das hat schon jemand abgelehnt.`])
  await expect(batch.getByRole('checkbox', { name: 'Maschinenlehrgang' })).toHaveCount(0)
})

test('a screen left open overnight shows who is away on the new day', async ({ page, signIn }) => {
  // Read anew for each request, so changing it later changes what the next request gets.
  let name = 'Henrik'
  await page.route('**/api/absences/today', (route) =>
    route.fulfill({ json: { items: [{ userId: name, name, isMe: false, label: 'Urlaub', until: null }] } }),
  )
  // Before the page loads, so that the timers it sets can be moved forward.
  await page.clock.install()
  await signIn('owner', '/heute')
  const absent = page.getByRole('region', { name: 'Heute abwesend' }).getByRole('listitem')
  await expect(absent).toHaveText([/Henrik · Urlaub/])

  name = 'Emma'
  // 25 hours, or 90,000,000 ms, lead past midnight from whatever time the test starts.
  await page.clock.fastForward(25 * 3_600_000)
  await expect(absent).toHaveText([/Emma · Urlaub/])
})

test('a firm without papers sees who is away, too', async ({ page, signIn }) => {
  // Lets the real server answer and empties only the fields about papers and tasks, so the rest
  // keeps its true shape. The absences are a request of their own and stay untouched.
  await page.route('**/api/today', async (route) => {
    const full = await (await route.fetch()).json()
    const overview = { ...full.overview, appointments: [] }
    await route.fulfill({
      json: { ...full, needsYou: [], deadlines: [], recent: [], processing: 0, overview },
    })
  })
  await signIn('owner', '/heute')
  await expect(page.getByText('Hier ist noch nichts')).toBeVisible()
  await expect(page.getByRole('region', { name: 'Heute abwesend' })).toContainText('Henrik · Urlaub')
})

test('on a phone, a reminder leads to its deadline, not to the proposals above it', async ({
  page,
  signIn,
  apiAs,
}) => {
  const owner = await apiAs('owner')
  const data = { title: 'Muster an Hofer schicken', dueDate: '2099-02-20' }
  const { id } = await (await owner.post('/api/deadlines', { data })).json()
  await page.setViewportSize({ width: 390, height: 640 })
  await signIn('owner', `/heute?frist=${id}`)
  // Ratio 1 asks for the whole row inside the small window, not just an edge of it.
  await expect(nowRow(page, data.title)).toBeInViewport({ ratio: 1 })
})

test('a question to a supplier goes out only after a yes', async ({ page, signIn }) => {
  const sent: unknown[] = []
  const draft = {
    id: 'd1',
    to: ['huber@example.org'],
    cc: [],
    webLink: 'https://mail.example/d1',
    missing: [],
  }
  // The pattern has to fit the whole address, so it does not catch the send request, which has its
  // own route. No real mail leaves the test.
  await page.route('**/api/mail/drafts', (route) => route.fulfill({ json: draft }))
  await page.route('**/api/mail/drafts/d1/send', (route) => {
    sent.push(route.request().postDataJSON())
    return route.fulfill({ json: {} })
  })
  await signIn('owner', '/heute')
  await showAll(page)

  await nowRow(page, 'Versandkosten klären').getByRole('button', { name: 'Rückfrage' }).click()
  const sheet = page.getByRole('dialog', { name: /^Rückfrage an .*Huber/ })
  const to = sheet.getByRole('textbox', { name: /^An/ })
  await expect(to).toHaveValue('verkauf@werkzeug-huber.example')
  await to.fill('')
  await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await expect(page.getByText('An wen geht die Rückfrage?')).toBeVisible()
  await to.fill('huber@example.org')
  await sheet.getByRole('button', { name: 'Entwurf anlegen' }).click()
  await expect(sheet).toContainText('Der Entwurf liegt in Outlook – an huber@example.org.')

  const question = page.getByRole('dialog', { name: 'Jetzt senden?' })
  await sheet.getByRole('button', { name: 'Senden …' }).click()
  // Turned down once first: the single entry in sent at the end proves that this round sent
  // nothing.
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  await expect(question).toBeHidden()
  await sheet.getByRole('button', { name: 'Senden …' }).click()
  const look = page.waitForRequest('**/api/today')
  await question.getByRole('button', { name: 'Ja, senden' }).click()
  await expect(page.getByText('Rückfrage gesendet.')).toBeVisible()
  await look // the task may say by now that its supplier has been asked
  expect(sent).toEqual([{ confirm: true }])
})

test('a guest on the phone is not asked for photos that the firm would refuse', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await signIn('guest', '/heute')
  // toBeHidden also passes while nothing is there yet, so the heading has to show first that the
  // screen has loaded.
  await expect(page.getByRole('heading', { name: 'Jetzt dran' })).toBeVisible()
  await expect(page.getByRole('button', { name: /^Neu:/ })).toBeHidden()
  await page.goto('/?kamera=1') // where the keys for the building site lead
  await expect(page.getByText('Als Gast kannst Du nichts hochladen.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Aus der Galerie' })).toBeHidden()
})
