/*
 * Follows news from the server to the bell: between two people, to the screen it leads to, among
 * several tabs, and through eight days of sleep. News comes over one long request, the
 * notification stream, so the tests wait for that request before they cause an event. Counts are
 * compared with what the bell showed at first, because the demo data brings unread events of its
 * own.
 */
import { demoPeople } from '@vandrel/local-server'
import type { Page, Request } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { bell, chooseFromListMenu, nowRow, showAll } from './todayPage'

const DAY_MS = 24 * 3_600_000
const STREAM = '**/api/notifications/stream'

/** What the bell counts, once the stream has told it. The demo's owner always has some news. */
async function unreadOf(page: Page) {
  // The number is read only once the name tells of unread events; read earlier, it could be
  // missing. With nothing unread, this wait fails.
  await expect(bell(page)).toHaveAccessibleName(/ungelesen/)
  return Number(await bell(page).innerText())
}

test('a request for approval rings the other’s bell, and so does the decision', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/heute')
  const unread = await unreadOf(page)
  await showAll(page)

  // `openAs` loads a page itself, so a plain address comes first. That leaves time to listen for
  // the stream before `/heute` opens it.
  const jonas = await openAs('member', '/api/health')
  const isListening = jonas.waitForResponse('**/api/notifications/stream')
  await jonas.goto('/heute')
  await isListening

  await chooseFromListMenu(jonas, 'Freigabe anfragen')
  await jonas.getByLabel('Worum geht es?').fill('Kompressor bestellen')
  // The point groups thousands, so this is twelve hundred and shows up as 1.200,00 in the owner's
  // row.
  await jonas.getByLabel('Betrag (optional)').fill('1.200')
  await jonas.getByRole('combobox', { name: 'An wen?' }).click()
  await expect(jonas.getByRole('option', { name: 'Henrik Vogel' })).toContainText('Urlaub bis')
  await jonas.getByRole('option', { name: 'Alle, die freigeben dürfen' }).click()
  await jonas.getByRole('button', { name: 'Schicken' }).click()

  await expect(page.getByText('Jonas Brand bittet um Freigabe – Kompressor bestellen')).toBeVisible()
  await expect(bell(page)).toHaveAccessibleName(`Ereignisse, ${unread + 1} ungelesen`)
  await expect(nowRow(page, 'Kompressor bestellen')).toContainText('1.200,00')
  await nowRow(page, 'Kompressor bestellen').getByRole('button', { name: 'Freigeben' }).click()

  await expect(jonas.getByText('Miriam Kessler hat freigegeben – Kompressor bestellen')).toBeVisible()
  await expect(bell(jonas)).toHaveAccessibleName(/ungelesen/)

  await test.step('she marks one event read, then all', async () => {
    await bell(page).click()
    await page.getByRole('radio', { name: /^Ungelesen/ }).click()
    const events = page.getByRole('list', { name: 'Ereignisse' }).getByRole('listitem')
    // With 3 unread at the start, the request makes 4; marking one read brings both list and bell
    // back to 3.
    await expect(events).toHaveCount(unread + 1)
    await events.first().getByRole('button', { name: 'Als gelesen markieren' }).click()
    await expect(bell(page)).toHaveAccessibleName(`Ereignisse, ${unread} ungelesen`)
    await expect(events).toHaveCount(unread)
    await page.getByRole('button', { name: 'Alle gelesen' }).click()
    await expect(page.getByRole('heading', { name: 'Alles gelesen' })).toBeVisible()
    await expect(bell(page)).toHaveAccessibleName('Ereignisse')
  })
})

test('„Ansehen“ leads to a to-do that I was just given, also from another list of that screen', async ({
  signIn,
  page,
  apiAs,
}) => {
  const isListening = page.waitForResponse(STREAM)
  await signIn('member', '/aufgaben')
  await isListening
  // A new to-do isn't among the finished ones, so „Ansehen“ has to change the list although the
  // screen stays the same.
  await page.getByRole('radio', { name: 'Erledigt' }).click()
  const miriam = await apiAs('owner')
  const { items } = await (await miriam.get('/api/members')).json()
  const { userId } = items.find(({ name }: { name: string }) => name === 'Jonas Brand')
  await miriam.post('/api/todos', { data: { title: 'Leim kaufen', assigneeId: userId } })
  await page.getByRole('button', { name: 'Ansehen' }).click()
  await expect(page.getByRole('listitem').filter({ hasText: 'Leim kaufen' })).toBeVisible()
})

test('of the tabs out of sight, one hears the news of its space for the browser to tell, and leaves it to the next', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  await expect(await (await apiAs('owner')).post('/api/spaces/personal', { data: {} })).toBeOK()
  // Runs before the app's scripts at every load in this context, so the tabs opened later also
  // count as hidden and allowed to notify.
  await context.addInitScript(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    Object.defineProperty(Notification, 'permission', { value: 'granted' })
    localStorage.setItem('zandro.notifyPrefs', '{"system":true}')
  })
  const isHeard = page.waitForRequest(STREAM)
  await signIn('owner', '/heute')
  await isHeard

  const other = await context.newPage()
  let isOtherHearing = false
  // Left pending on purpose: the flag shows whether the second tab has asked for the stream yet,
  // and the end of the test awaits the same promise.
  const takesOver = other.waitForRequest(STREAM).then(() => (isOtherHearing = true))
  await other.goto('/heute')
  await expect(bell(other)).toBeVisible()
  // That something doesn't happen can only be checked after giving it time, here until the network
  // has been quiet.
  await other.waitForLoadState('networkidle')
  expect(isOtherHearing).toBe(false)

  // Another space has news of its own, so this tab must open a stream although the first tab still
  // has one. The second tab stays silent meanwhile.
  const privateTab = await context.newPage()
  await privateTab.goto('/heute')
  await privateTab.getByRole('button', { name: demoPeople.owner.name }).click()
  const isHeardThere = privateTab.waitForRequest(STREAM)
  await privateTab.getByRole('menuitemradio', { name: 'Privat' }).click()
  await isHeardThere
  expect(isOtherHearing).toBe(false)

  await page.close()
  await takesOver
})

test.describe('after a long sleep', () => {
  // The server runs in this process, so moving this clock lets its tokens really run out.
  const realNow = Date.now
  // Later tests in this process would otherwise live eight days ahead.
  test.afterEach(() => void (Date.now = realNow))

  test('a tab stays signed in, has one stream, and asks no faster than before', async ({
    page,
    signIn,
    apiAs,
  }) => {
    // Holds requests that have neither finished nor failed. A stream stays in it as long as it is
    // open, so a page at rest has exactly that one entry.
    const underway = new Set<Request>()
    // Taken from `performance.now()`, which the change of `Date.now` leaves alone. The poll below
    // gives false until a second has passed without a new request, and then the paths under way.
    let lastAsked = 0
    page.on('request', (request) => {
      underway.add(request)
      lastAsked = performance.now()
    })
    page.on('requestfailed', (request) => underway.delete(request))
    page.on('requestfinished', (request) => underway.delete(request))
    const callsUnderway = () => [...underway].map((request) => new URL(request.url()).pathname)

    let processing = 0
    let overviews = 0
    // Passes on the server's real overview with `processing` replaced. The variable is read at
    // each call, so setting it later changes the next answer.
    await page.route('**/api/today', async (route) => {
      overviews += 1
      await route.fulfill({ json: { ...(await (await route.fetch()).json()), processing } })
    })
    await page.clock.install()
    const { token } = await signIn('owner', '/ereignisse')
    const unread = await unreadOf(page)
    await expect(page.getByRole('list', { name: 'Ereignisse' })).toBeVisible()

    // A call of the start that is still under way would see its time run out in the jump, and cost the session.
    await expect
      .poll(() => performance.now() - lastAsked > 1_000 && callsUnderway())
      .toEqual(['/api/notifications/stream'])

    // On this screen, nothing but the bell speaks to the server on waking.
    Date.now = () => realNow() + 8 * DAY_MS
    // Only a stream that was accepted counts; a refused attempt with the old token is passed over.
    const isBack = page.waitForResponse(
      (answer) => answer.url().endsWith('/notifications/stream') && answer.ok(),
    )
    // The server's clock has moved already, so the page wakes with a token that has run out there
    // too. The jump fires due timers at most once, as after real sleep; the five seconds that
    // follow let delayed retries run.
    await page.clock.fastForward(8 * DAY_MS)
    await page.clock.runFor(5_000)
    expect((await isBack).request().headers().authorization).not.toContain(token)

    await page.getByRole('link', { name: /^Heute/ }).click()
    await showAll(page)
    // Set after the overview has loaded, so the text expected below proves that the page fetched
    // it again.
    processing = 1
    await (await apiAs('member')).post('/api/tasks/request-approval', { data: { title: 'Leim' } })
    await expect(bell(page)).toHaveAccessibleName(`Ereignisse, ${unread + 1} ungelesen`)
    await expect(page.getByText('1 wird gerade gelesen')).toBeVisible()
    await expect(page).toHaveURL('/heute')
    await expect
      .poll(() => callsUnderway().filter((path) => path === '/api/notifications/stream'))
      .toHaveLength(1)

    overviews = 0
    // Single steps leave real time for answers to arrive between them. The waits double, 2, 4 and
    // 8 seconds, so the next call after the 14th second is due at the 30th.
    for (let second = 0; second < 20; second++) await page.clock.runFor(1_000)
    await expect.poll(() => overviews).toBeGreaterThan(0)
    expect(overviews).toBeLessThanOrEqual(4) // after 2, 6 and 14 seconds; a slow machine may reach the 30th
    await page.unrouteAll({ behavior: 'ignoreErrors' })
  })
})
