/*
 * Drives the calendar page in a browser, from adding, moving and cancelling events to export,
 * phone gestures, work without network, a distant time zone and saves whose answer is lost. Tests
 * sign in on a calendar address, whose query can pick view and day, and share the locators that
 * calendarOn builds. The page's German wording is both how elements are found and what is checked,
 * so a changed text fails here. Trouble on the line is staged with loseAnswer, page.route or an
 * offline context, and has to be in place before the click or load it should hit.
 */
import type { Locator, Page } from '@playwright/test'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { readFile } from 'node:fs/promises'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { shareWithGuest } from '../testing/shareWithGuest'

// Most scenes play in 2021, where the demo firm has nothing entered.

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

/**
 * Locators are looked up anew at each use, so this can be called before signing in and its result
 * stays good across reloads. It is bound to one page, though: a second page needs its own call.
 */
function calendarOn(page: Page) {
  const main = page.locator('#main')
  // Matches "Neuer Termin", "Termin" and "Termin bearbeiten", but not "Termin absagen?", so the
  // question before a cancellation is not mistaken for the form.
  const sheet = page.getByRole('dialog', { name: /^(Neuer )?Termin( bearbeiten)?$/ })
  // A string has to be the whole name: "Neuer Termin" does not find "Neuer Termin So 28. um 10:30
  // Uhr". For a regular expression `exact` has no effect, so callers anchor theirs with ^ where
  // the start matters.
  const button = (name: string | RegExp, within: Locator = main) =>
    within.getByRole('button', { name, exact: true })
  return {
    sheet,
    button,
    period: main.getByRole('heading', { level: 2 }).first(),
    view: (name: string) => main.getByRole('radio', { name }),
    column: (name: string) => main.getByRole('group', { name, exact: true }),
    // Allows for the asterisk of a required field: "Ende" finds both "Ende" and "Ende *". The
    // label goes into the pattern unescaped, so one with parentheses, such as "Ort (optional)",
    // must be looked up on the sheet directly.
    field: (label: string) => sheet.getByLabel(new RegExp(`^${label}\\s*\\*?$`)),
    // Two messages with the same text would break a check that expects one element, so the last in
    // the page counts.
    toast: (text: string) => page.getByRole('status').filter({ hasText: text }).last(),
    // Waits until the sheet has closed, so it suits only saves that should succeed. Where a save
    // must fail and leave the sheet open, the tests click "Speichern" themselves.
    async saveAs(title: string) {
      await sheet.getByLabel('Worum geht es').fill(title)
      await button('Speichern', sheet).click()
      await expect(sheet).toBeHidden()
    },
  }
}

/**
 * Playwright's own touchscreen offers a tap but no hold, so the touches go through the DevTools
 * protocol, which ties this to Chromium. Down and up are separate calls to let a test check the
 * page while the finger rests. The end is sent with an empty list of points, as the protocol
 * demands.
 */
async function touch(page: Page) {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  return { down: (x: number, y: number) => send('touchStart', { x, y }), up: () => send('touchEnd') }
}

/** Both ends of the stroke in one go: on a busy machine two calls could lie too far apart for a swipe. */
const swipeLeft = (target: Locator) =>
  target.evaluate((element) => {
    const fingerAt = (clientX: number) => [
      new Touch({ identifier: 1, target: element, clientX, clientY: 400 }),
    ]
    element.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: fingerAt(300) }))
    // A lifted finger is no longer among `touches`, so its last place is given in
    // `changedTouches`. From 300 to 100 the stroke runs 200 pixels to the left, with no change in
    // height that could pass for scrolling.
    element.dispatchEvent(new TouchEvent('touchend', { bubbles: true, changedTouches: fingerAt(100) }))
  })

// The steps are one story and cannot run alone: the event of the first is moved in the second and
// cancelled in the fourth, and the last compares with the history length taken at the start.
test('events are added from a slot and by the plus button, changed and cancelled', async ({
  page,
  signIn,
}) => {
  const { sheet, button, period, view, column, field, toast, saveAs } = calendarOn(page)
  // 24 March 2021 is the Wednesday of the week shown. The parameter `quelle` belongs to no step;
  // it is there to show that changes of view and date leave the rest of the address alone.
  await signIn('member', '/kalender?ab=2021-03-24&quelle=test')
  await expect(period).toHaveText('KW 12 · 22.–28. März 2021')
  const visited = await page.evaluate(() => history.length)

  await test.step('a slot on the day on which the clocks change', async () => {
    // A mix-up of summer and winter time on this Sunday would show as a shift by one hour, in the
    // form or in the saved block.
    await button('Neuer Termin So 28. um 10:30 Uhr').click()
    await expect(field('Datum')).toHaveValue(/28\.03\.2021/)
    await expect(field('Ende')).toHaveValue('11:30')
    // Without a title the sheet must stay open and ask for one; saveAs then fills the same form.
    await button('Speichern', sheet).click()
    await expect(sheet).toContainText('Worum geht es?')
    await saveAs('Abnahme Halle 3')
    await expect(toast('Der Termin steht im Kalender.')).toBeVisible()
    await expect(button(/^Abnahme Halle 3/, column('So 28.'))).toContainText('10:30–11:30')
  })

  await test.step('it is moved, and becomes a series', async () => {
    await button(/^Abnahme Halle 3/).click()
    await field('Beginn').fill('14:00')
    // Tab leaves the field, after which the end follows the start. The length is kept: 10:30–11:30
    // becomes 14:00–15:00.
    await field('Beginn').press('Tab')
    await expect(field('Ende')).toHaveValue('15:00')
    await sheet.getByRole('combobox', { name: 'Wiederholen' }).click()
    await page.getByRole('option', { name: 'Wöchentlich' }).click()
    await sheet.getByLabel('Wer ist dabei').fill('Leyla')
    await saveAs('Rundgang')
    // The event edited was on Sunday 28 March, so the weekly series has to turn up on Sunday 4
    // April, at the new time.
    await button('Weiter').click()
    await expect(period).toHaveText('KW 13 · 29. März – 4. April 2021')
    await expect(button(/^Rundgang/, column('So 4.'))).toContainText('14:00–15:00')
  })

  await test.step('the plus button begins on the week’s Monday; the last whole day is part of the event', async () => {
    await button('Neuer Termin').click()
    await sheet.getByRole('switch', { name: 'Ganztägig' }).check()
    await expect(field('Von')).toHaveValue(/29\.03\.2021/)
    // The end day counts: 29 to 31 March gives three days and so three buttons below. An end read
    // as exclusive would give two.
    await field('Bis').fill('31.03.2021')
    const sent = await loseAnswer(page, '**/api/calendar/events')
    await sheet.getByLabel('Worum geht es').fill('Holzmesse')
    await button('Speichern', sheet).click()
    await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
    await saveAs('Holzmesse')
    // The event was saved twice from the same form, once in vain as far as the page could tell.
    // One counted request, and three day buttons instead of six, show that it exists once.
    expect(sent()).toBe(1)
    await expect(button('Holzmesse')).toHaveCount(3)
  })

  await test.step('the series is cancelled from the agenda', async () => {
    await view('Agenda').click()
    // "Weiter" moved the date by seven days, from 24 to 31 March, and the view was added beside
    // it.
    await expect(page).toHaveURL('/kalender?ab=2021-03-31&quelle=test&ansicht=agenda')
    await expect(button(/^Rundgang/)).toHaveCount(2)
    // Opens the later of the two occurrences. Cancelling it is for the whole series, so the count
    // must fall to 0, not to 1.
    await button(/^Rundgang/)
      .last()
      .click()
    await button('Absagen', sheet).click()
    const question = page.getByRole('dialog', { name: 'Termin absagen?' })
    await expect(question).toContainText('die ganze Serie')
    await expect(question).toContainText('auch bei Kollegen')
    await page.getByRole('button', { name: 'Ja, absagen' }).click()
    await expect(toast('Der Termin ist abgesagt.')).toBeVisible()
    await expect(button(/^Rundgang/)).toHaveCount(0)
  })

  await test.step('today and the usual view leave the address, and the history has not grown', async () => {
    await button('Heute').click()
    await view('Woche').click()
    // Today and the week view are the defaults, so `ab` and `ansicht` disappear, while `quelle`
    // remains.
    await expect(page).toHaveURL('/kalender?quelle=test')
    // An equal length means that moving about in the calendar replaced the history entry; one
    // pushed entry would make it grow.
    expect(await page.evaluate(() => history.length)).toBe(visited)
  })
})

for (const [shown, address] of [
  ['the week', '/kalender'],
  ['tomorrow', '/kalender?ansicht=tag&ab=2021-05-05'],
] as const)
  test(`an event begun in the evening beside ${shown} is found again the next morning, for that day`, async ({
    page,
    context,
    signIn,
  }) => {
    // Set before signing in, so that the page already loads on the evening of 4 May.
    await page.clock.setSystemTime(new Date('2021-05-04T20:00:00+02:00'))
    await signIn('member', address)
    const evening = calendarOn(page)
    await evening.button('Neuer Termin').click()
    await evening.field('Worum geht es').fill('Aufmaß Praxis Lindner')
    await page.waitForTimeout(1000) // the device writes down what was typed
    await page.close()

    // The new page belongs to the same browser context, so the sign-in and what the device stored
    // are still there, while the state in the closed page's memory is gone.
    const later = await context.newPage()
    await later.clock.setSystemTime(new Date('2021-05-05T07:00:00+02:00'))
    await later.goto('/kalender')
    const { button, field, sheet } = calendarOn(later)
    await button('Neuer Termin Do 6. um 10:30 Uhr').click()
    // The empty field would pass at once, so without the wait a draft restored a moment later
    // would go unnoticed.
    await later.waitForTimeout(1500) // nothing comes back into another event
    await expect(field('Worum geht es')).toHaveValue('')
    await later.keyboard.press('Escape')
    await expect(sheet).toBeHidden()
    // Opening and closing the other event must not have used up the draft: the plus button still
    // brings it back, dated 5 May in both runs.
    await button('Neuer Termin').click()
    await expect(field('Worum geht es')).toHaveValue('Aufmaß Praxis Lindner')
    await expect(field('Datum')).toHaveValue(/05\.05\.2021/)
  })

test('a guest takes the calendar along as a file and a subscription, and adds nothing', async ({
  page,
  request,
  signIn,
  apiAs,
}) => {
  const { button, view, toast } = calendarOn(page)
  await shareWithGuest(await apiAs(), 'Praxis Lindner')
  await signIn('guest', '/kalender')
  // Shows that the calendar has come up. The two counts of zero below would also pass on a page
  // that is still blank.
  await expect(view('Woche')).toBeChecked()
  // Covers the plus button, the hourly slots and "Neuer ganztägiger Termin" alike.
  await expect(page.getByRole('button', { name: /^Neuer.* Termin/ })).toHaveCount(0)
  await expect(view('Team')).toHaveCount(0)

  // Starts listening before the click; a download that began earlier than the wait would be
  // missed.
  const downloading = page.waitForEvent('download')
  await button('Als .ics herunterladen').click()
  const download = await downloading
  expect(download.suggestedFilename()).toBe('vandrel-kalender.ics')
  expect(await readFile(await download.path(), 'utf8')).toContain('SUMMARY:Abnahme Praxis Lindner')

  const sheet = page.getByRole('dialog', { name: 'Kalender-Abo' })
  await button('Abo fürs Handy').click()
  // The button is clicked once, so the link has to appear although this request's answer is
  // disturbed.
  await loseAnswer(page, '**/api/calendar/feed')
  await button('Abo-Link erstellen', sheet).click()
  const url = await sheet.getByLabel('Abo-Link').inputValue()
  await expect(sheet.getByRole('link', { name: 'Im Kalender öffnen' })).toHaveAttribute('href', /^webcal:/)
  expect(await (await request.get(url)).text()).toContain('SUMMARY:Abnahme Praxis Lindner')

  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await button('Abo fürs Handy').click()
  // The sheet was closed and opened again to show the state after the link was fetched above; that
  // fetch is what "zuletzt abgerufen" reports.
  await expect(sheet).toContainText(/Ein Abo ist aktiv seit [\d.]+ · zuletzt abgerufen [\d.]+\./)
  await button('Abo beenden', sheet).click()
  await page.getByRole('button', { name: 'Ja, beenden' }).click()
  await expect(toast('Das Abo ist aus')).toBeVisible()
  await expect(sheet).toContainText('Noch kein Abo.')
  expect((await request.get(url)).status()).toBe(404)
})

test.describe('on a phone', () => {
  test.use(PHONE)

  test('a day that stays open shows where a colleague has moved an event, each time', async ({
    page,
    signIn,
    apiAs,
  }) => {
    const { button } = calendarOn(page)
    const [colleague, day] = [await apiAs(), '2021-05-05']
    // Builds the body for both adding and moving. The hour goes in without padding, so it needs
    // two digits, and 22 is the last that yields a valid end: 10 gives T10:00 to T11:00.
    const event = (hour: number) => ({
      data: {
        title: 'Montage Fronten',
        start: `${day}T${hour}:00`,
        end: `${day}T${hour + 1}:00`,
        allDay: false,
        attendees: ['Jonas'],
        recurrence: 'none',
      },
    })
    const added = await colleague.post('/api/calendar/events', event(10))
    const { id } = (await added.json()) as { id: string }
    const isListening = page.waitForResponse('**/api/notifications/stream')
    await signIn('member', `/kalender?ansicht=tag&ab=${day}`)
    await expect(button(/^Montage Fronten/)).toContainText('10:00–11:00')
    // A change made before the page listens could go by without a message. The wait ends when the
    // stream's answer begins, so it does not hang on a connection that stays open.
    await isListening
    // The second round shows that the page goes on listening after the first message; nothing is
    // reloaded in between.
    for (const hour of [13, 15]) {
      await expect(await colleague.patch(`/api/calendar/events/${id}`, event(hour))).toBeOK()
      await expect(button(/^Montage Fronten/)).toContainText(`${hour}:00–${hour + 1}:00`)
    }
  })

  test('a held finger adds an event, and the days around today stay without network', async ({
    page,
    context,
    signIn,
  }) => {
    const { sheet, button, period, view, field, saveAs } = calendarOn(page)
    await page.clock.setSystemTime(new Date('2021-12-30T10:00:00+01:00'))
    await signIn('member', '/kalender?ansicht=monat')
    await expect(period).toHaveText('Dezember 2021')

    await swipeLeft(page.getByRole('grid'))
    await expect(page.getByRole('grid', { name: 'Januar 2022' })).toBeVisible()

    // The last week of January 2022 runs on to Sunday 6 February, which can carry the same name.
    // The first match is 6 January, as the date field confirms.
    const day = button('6. – frei').first()
    // Hovering scrolls the day into view and waits until it stands still after the swipe. Measured
    // earlier, the box could give coordinates that the finger then misses.
    await day.hover()
    const { x, y } = (await day.boundingBox())!
    const finger = await touch(page)
    await finger.down(x + 20, y + 20)
    // The sheet has to open while the finger is still down; that sets a hold apart from the tap
    // further below, which opens the day.
    await expect(sheet).toBeVisible()
    await finger.up()
    await expect(field('Datum')).toHaveValue(/06\.01\.2022/)
    await expect(field('Beginn')).toHaveValue('09:00')
    await field('Worum geht es').fill('Inv')
    await field('Worum geht es').press('Enter') // leads on, and saves nothing yet
    await expect(field('Datum')).toBeFocused()
    await saveAs('Inventur')
    // The network is cut next, so the saved event must have reached the device's copy first.
    await expect
      .poll(() => page.evaluate(() => localStorage.getItem('zandro.cache.calendar')))
      .toContain('Inventur')

    await context.setOffline(true)
    await button('6. – 1 Eintrag').tap()
    await expect(view('Tag')).toBeChecked()
    await expect(period).toHaveText('Donnerstag, 6. Januar 2022')
    await expect(button(/^Inventur/)).toBeVisible()

    // Leads to 7 January, which the device cannot show. Once the network is back, the day has to
    // load without another click.
    await button('Weiter').tap()
    await expect(page.getByText('Kalender nicht geladen')).toBeVisible()
    await context.setOffline(false)
    await expect(button('Neuer ganztägiger Termin Fr 7.')).toBeVisible()

    await test.step('also after a new start, when the server is out of reach', async () => {
      // Fails just the calendar's data; the page itself still loads, which it would not have to do
      // offline.
      await page.route('**/api/calendar?*', (route) => route.abort())
      await page.goto('/kalender?ab=2022-01-06')
      await expect(button(/^Inventur/)).toBeVisible()
    })
  })
})

test.describe('in another time zone', () => {
  test.use({ timezoneId: 'America/Los_Angeles' })

  test('whole days stay where they are, and times move, even over midnight', async ({ page, signIn }) => {
    const { button, period, column } = calendarOn(page)
    const delivered = { kind: 'event', source: 'outlook', overdue: false, tone: 'info', refId: '' } as const
    // On the wire the end of a whole day is exclusive: 1 to 2 January is one day. Los Angeles is
    // eight hours behind UTC in January, so 04:00Z to 16:00Z becomes 20:00 on Thursday to 08:00 on
    // Friday, and the event stands in two columns.
    const items: CalendarItem[] = [
      { ...delivered, id: 'a', title: 'Neujahr', allDay: true, start: '2021-01-01', end: '2021-01-02' },
      {
        ...delivered,
        id: 'b',
        title: 'Nachtdienst',
        allDay: false,
        start: '2021-01-01T04:00:00Z',
        end: '2021-01-01T16:00:00Z',
      },
    ]
    const sources = [{ id: 'outlook', label: 'Outlook', connected: true, count: 2 }]
    await page.route('**/api/calendar?*', (route) =>
      route.fulfill({ json: { from: '2020-12-28', to: '2021-01-03', items, sources } }),
    )
    await signIn('owner', '/kalender?ab=2021-01-01')

    await expect(period).toHaveText('KW 53 · 28. Dezember 2020 – 3. Januar 2021')
    await expect(page.getByText('Outlook: 2 Termine')).toBeVisible()
    await expect(button(/^Nachtdienst/, column('Do 31.'))).toContainText('20:00–08:00')
    await expect(button(/^Nachtdienst/, column('Fr 1.'))).toBeAttached()
    // Read as midnight UTC, the holiday would begin on 31 December here and could spread over two
    // days.
    await expect(button('Neujahr')).toHaveCount(1)
    await expect(button('Neuer ganztägiger Termin Fr 1.')).toHaveCount(0)
  })
})

test('says that appointments are missing once Outlook asks for a new sign-in, until it is disconnected', async ({
  page,
  signIn,
}) => {
  // Shared with the route below: a POST to disconnect changes it, and later requests for the
  // status get the new value.
  let status = 'reauth'
  await page.route(/\/integrations\/microsoft(\/disconnect)?$/, (route) => {
    if (route.request().method() === 'POST') status = 'disconnected'
    return route.fulfill({ json: { status, configured: true, message: '', account: null, activeRules: 0 } })
  })
  await signIn('member', '/kalender')
  const missing = page.getByText('Termine aus Outlook fehlen.')
  await expect(missing).toBeVisible()
  await page.getByRole('button', { name: 'Neu verbinden' }).click()
  await page.getByRole('button', { name: 'Trennen' }).click()
  await page.getByRole('button', { name: 'Ja, trennen' }).click()
  await expect(page.getByRole('button', { name: 'Mit Microsoft verbinden' })).toBeVisible()
  await page.goBack()
  // Checked before the notice's absence, which would also hold while the calendar is still
  // loading.
  await expect(page.getByRole('link', { name: 'Outlook verbinden' })).toBeVisible()
  await expect(missing).toBeHidden()
})

test('an event whose answer got lost is changed after the app was closed, and not made twice', async ({
  page,
  signIn,
}) => {
  const { sheet, button, field, saveAs } = calendarOn(page)
  await signIn('member', '/kalender?ab=2021-05-05&ansicht=tag')
  await button('Neuer Termin').click()
  await field('Worum geht es').fill('Fliesenleger')
  await sheet.getByLabel('Ort (optional)').fill('Hof 3')
  const sent = await loseAnswer(page, '**/api/calendar/events')
  await button('Speichern', sheet).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await page.waitForTimeout(1000) // the device writes down what was sent

  // Routes and the request count outlive a reload, while the app loses what it held in memory and
  // has to rely on what it stored.
  await page.reload()
  await button('Neuer Termin').click()
  await expect(field('Worum geht es')).toHaveValue('Fliesenleger')
  await field('Worum geht es').fill('Fliesenleger einweisen')
  const change = '**/api/calendar/events/*'
  // Aborts the PATCH alone. `fallback` hands other requests to routes set earlier, where
  // `continue` would send them straight out.
  await page.route(change, (route) =>
    route.request().method() === 'PATCH' ? route.abort() : route.fallback(),
  )
  await button('Speichern', sheet).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await page.unroute(change)
  // As above, the new title must be stored before the page goes; after the reload the form shows
  // it.
  await page.waitForTimeout(1000)

  await page.reload()
  await button('Neuer Termin').click()
  await expect(field('Worum geht es')).toHaveValue('Fliesenleger einweisen')
  await expect(sheet.getByLabel('Ort (optional)')).toHaveValue('Hof 3')
  await saveAs('Fliesenleger einweisen')
  // A list of one pattern also demands one match, so a leftover event under the old title would
  // fail. Three saves may add up to one counted request.
  await expect(button(/^Fliesenleger/)).toHaveText([/Fliesenleger einweisen/])
  expect(sent()).toBe(1)
})

test('an event that was refused is corrected after the app was closed', async ({ page, signIn }) => {
  const { sheet, button, field, saveAs } = calendarOn(page)
  await signIn('member', '/kalender?ab=2021-05-06&ansicht=tag')
  // The quotes make this match the bare title: "Estrich gießen" does not contain "Estrich"
  // followed by a closing quote, so the corrected event passes through the same route. A request
  // without a body passes too.
  await page.route('**/api/calendar/events', (route) =>
    route.request().postData()?.includes('"Estrich"')
      ? route.fulfill({ status: 422, json: { error: { message: 'Das geht so nicht.' } } })
      : route.fallback(),
  )
  await button('Neuer Termin').click()
  await field('Worum geht es').fill('Estrich')
  await button('Speichern', sheet).click()
  await expect(page.getByText('Das geht so nicht.')).toBeVisible()
  await page.waitForTimeout(1000) // the device writes down what was sent

  await page.reload()
  await button('Neuer Termin').click()
  await expect(field('Worum geht es')).toHaveValue('Estrich')
  await saveAs('Estrich gießen')
  await expect(button(/^Estrich gießen/)).toBeVisible()
})
