/*
 * Plays through leave and sickness as member, owner, admin and guest, across the calendar, the
 * 'Heute' page and the settings. `absencesOn` supplies the locators, which search only when used
 * and so stay valid when another role signs in on the same page. What one role enters is stored on
 * the server and looked at by the next, so the order of the sign-ins carries each story. Balances
 * are checked in numbers, and what colleagues may learn about a sickness is checked in words.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
/**
 * Already has a `?`, so further parameters are added with `&`.
 */
const TEAM = '/kalender?ansicht=team'

/** One grey pixel. */
const PHOTO = {
  name: 'attest.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==',
    'base64',
  ),
}

/**
 * The functions don't use `this`, so callers can take them out one by one.
 */
function absencesOn(page: Page) {
  // The region is called one thing for a person's own account and another for the list of all, and
  // both names lead to it.
  const account = page.getByRole('region', { name: /^(Dein Urlaubskonto|Urlaubsliste)/ })
  return {
    account,
    timeline: page.getByRole('grid', { name: 'Abwesenheiten im Team' }),
    sheet: (name: string) => page.getByRole('dialog', { name }),
    button: (name: string | RegExp, within: Locator | Page = page) =>
      within.getByRole('button', { name, exact: true }),
    // The value is the `dd` right after the matching `dt`. `hasText` looks for a part of the text
    // and ignores case, so the term must fit one entry only.
    figure: (term: string) => account.locator('dt', { hasText: term }).locator('+ dd'),
    // Older messages may still be on the page, so the latest one counts.
    toast: (text: string) => page.getByRole('status').filter({ hasText: text }).last(),
  }
}

test('a member asks for leave, the owner approves, and timeline and balance follow', async ({
  page,
  signIn,
}) => {
  const { account, timeline, sheet, button, figure, toast } = absencesOn(page)
  // The demo firm has nothing entered two years ahead, and July has no holidays.
  const year = new Date().getFullYear() + 2
  const july = `${TEAM}&ab=${year}-07-10`
  // A double click goes two years on, in step with `year`. The account keeps its own year apart
  // from the `ab` of the timeline, and it has to be turned again after the second sign-in.
  async function turnToThatYear() {
    await button('Jahr danach').dblclick()
    await expect(account.getByRole('heading')).toContainText(String(year))
  }

  await signIn('member', july)
  await turnToThatYear()
  await timeline
    .getByRole('gridcell', { name: /^Leyla Demir, Montag/ })
    .first()
    .click()
  // The click on a colleague's cell gives it the focus; the arrow then moves up one row on the
  // same weekday. Neither opens a request, as the check below shows.
  await page.keyboard.press('ArrowUp')
  await expect(timeline.getByRole('gridcell', { name: /^Henrik Vogel, Montag/ }).first()).toBeFocused()
  const request = sheet('Abwesenheit eintragen')
  await expect(request).toBeHidden()

  await timeline
    .getByRole('gridcell', { name: /^Jonas Brand, Dienstag/ })
    .first()
    .click()
  await expect(request).toContainText('1 Arbeitstag · Rest danach 29 Tage')
  // `includeHidden` is needed because the open dialog takes the timeline behind it out of the
  // accessibility tree.
  const friday = await timeline
    .getByRole('gridcell', { name: /^Jonas Brand, Freitag/, includeHidden: true })
    .first()
    .getAttribute('aria-label')
  // The cell's label ends in the date, and a date like 14.07.2028 has ten characters.
  await request.getByLabel('Zeitraum: Bis').fill(friday!.slice(-10))
  await request.getByLabel('Bemerkung').fill('Hochzeit meiner Schwester')
  await request.getByRole('switch', { name: 'Letzter Tag halb' }).check()
  // Tuesday to Friday are four days, minus half of the last: 3,5. From 30 that leaves 26,5.
  await expect(request).toContainText('3,5 Arbeitstage · Rest danach 26,5 Tage')
  await button('Antrag senden', request).click()
  await expect(toast('Antrag gesendet')).toBeVisible()
  await expect(button(/^Jonas Brand: Urlaub, beantragt/, timeline)).toBeVisible()
  await expect(figure('Beantragt')).toHaveText('3,5')
  // A request alone takes nothing off. The 26,5 in the dialog was a preview, and the account stays
  // at 30 until the approval.
  await expect(figure('Rest')).toHaveText('30')

  await button('Abwesenheit eintragen').click()
  await request.getByRole('radio', { name: 'Krank' }).click()
  // Choosing 'Krank' replaces the dialog by another one, so `request` is expected to vanish.
  await expect(sheet('Krank melden')).toBeVisible()
  await expect(request).toBeHidden()

  await signIn('owner', july)
  await turnToThatYear()
  await account.getByRole('radio', { name: 'Urlaubsliste' }).click()
  // The last cell of the row holds the rest, which is compared before and after the approval.
  const rest = account
    .getByRole('row', { name: /Jonas Brand/ })
    .getByRole('cell')
    .last()
  await expect(rest).toHaveText('30')
  await button(/^Jonas Brand: Urlaub, beantragt/, timeline).press('Enter')
  const detail = sheet('Jonas Brand · Urlaub')
  await expect(detail).toContainText('Hochzeit meiner Schwester')
  await button('Freigeben', detail).click()
  await expect(detail).toContainText('Miriam Kessler')
  await page.keyboard.press('Escape')
  // After 'Urlaub, ' there is now a digit where 'beantragt' stood, so the pattern can't fit the
  // request that is still waiting.
  await expect(button(/^Jonas Brand: Urlaub, \d/, timeline)).toBeVisible()
  // 30 minus the 3,5 days now approved.
  await expect(rest).toHaveText('26,5')
})

test.describe('on a phone', () => {
  // Applies to the tests in this group; the others keep the normal window.
  test.use(PHONE)

  test('whoever is back from a sickness without an end enters it on “Heute”', async ({ page, signIn }) => {
    const { sheet, button } = absencesOn(page)
    const absent = page.getByRole('region', { name: 'Heute abwesend' })
    await signIn('member', '/heute')
    // Emma's entry shows that the list has loaded. Without this wait, the missing button below
    // could just mean that nothing is there yet.
    await expect(absent).toContainText('Emma')
    await expect(button('Wieder gesund?', absent)).toBeHidden()
    await button('Krank melden', absent).click()
    // The same name as the button before, this time inside the dialog. `within` keeps the two
    // apart.
    await button('Krank melden', sheet('Krank melden')).click()
    await button('Fertig', sheet('Krank melden')).click()

    await button('Wieder gesund?', absent).click()
    const entry = sheet('Jonas Brand · Krank')
    await expect(entry).toContainText('Ende noch offen')
    await button('Wieder gesund ab heute', entry).click()
    await expect(entry).not.toContainText('Ende noch offen')
    await page.keyboard.press('Escape')
    await expect(absent).toContainText('Emma')
    // With an end entered, the question goes at once, while the colleague's entry remains.
    await expect(button('Wieder gesund?', absent)).toBeHidden()
  })

  test('sick with a photo: the owner sees the certificate, a member sees a sick colleague only as away', async ({
    page,
    signIn,
  }) => {
    const { timeline, sheet, button } = absencesOn(page)
    const absent = page.getByRole('region', { name: 'Heute abwesend' })

    await signIn('member', '/heute')
    await expect(absent).toContainText('Emma · Abwesend')
    await button('Krank melden', absent).click()
    const report = sheet('Krank melden')
    await button('Morgen', report).click()
    // Puts the file straight into the input, with no file chooser to wait for.
    await report.locator('input[type=file]').setInputFiles(PHOTO)
    await button('Krank melden', report).click()
    await expect(report).toContainText('Gute Besserung!')
    await expect(report).toContainText('AU-Foto abgelegt')
    await button('Fertig', report).click()
    await expect(absent).toContainText('Du · Krank bis')

    await absent.getByRole('link', { name: 'Team' }).click()
    await button(/^Emma Roth: Abwesend/, timeline)
      .first()
      .click()
    await expect(sheet('Emma Roth · abwesend')).toContainText('Mehr siehst Du hier nicht')
    // The `i` covers both cases, so 'Krank' is caught as well as 'krank'.
    await expect(sheet('Emma Roth · abwesend')).not.toContainText(/krank|gemeldet|Bescheinigung/i)

    await signIn('owner', TEAM)
    // The same absence that the member just saw as 'Abwesend' has its reason here.
    await expect(button(/^Emma Roth: Krank/, timeline)).toBeAttached()
    await button(/^Jonas Brand: Krank/, timeline).click()
    const detail = sheet('Jonas Brand · Krank')
    // The photo sent along with the report is what sets this status; nobody has chosen it by hand.
    await expect(detail.getByRole('combobox', { name: 'Status' })).toContainText('Liegt vor')
    await detail.getByRole('link', { name: 'AU ansehen' }).click()
    await expect(page.getByText(/^AU Jonas Brand ab/).first()).toBeVisible()
  })

  test('the private space has no absences, and offers none', async ({ page, apiAs }) => {
    const owner = await apiAs('owner')
    const { space } = await (await owner.post('/api/spaces/personal', { data: {} })).json()
    // Switching gives a session of its own for the new space, and the page has to be started with
    // that one.
    const session = await (await owner.post('/api/auth/switch', { data: space })).json()
    // `localStorage` belongs to an origin, so the page must be at the server's address before
    // anything can be stored.
    await page.goto('/api/health')
    // The token is stored as plain text, user and tenant together as JSON. The app finds both at
    // the next `goto`.
    await page.evaluate(({ token, user, tenant }) => {
      localStorage.setItem('zandro.token', token)
      localStorage.setItem('zandro.session', JSON.stringify({ user, tenant }))
    }, session)

    const asked: string[] = []
    // Listens before the page is opened, so that the first requests are recorded too.
    page.on('request', (request) => request.url().includes('/api/absences') && asked.push(request.url()))
    await page.goto('/einstellungen/abwesenheiten')
    await expect(page.getByText('In Deinem privaten Bereich gibt es keine Abwesenheiten.')).toBeVisible()
    // Comes after the message is visible; checked earlier, the list would be empty in any case.
    expect(asked).toEqual([])

    await page.goto(TEAM)
    await expect(page.getByRole('heading', { name: 'Keine Abwesenheiten hier' })).toBeVisible()
    await expect(page.getByRole('button', { name: 'Abwesenheit eintragen' })).toBeHidden()
  })
})

test('the owner changes the rules and a leave account, and the member lives by them', async ({
  page,
  signIn,
}) => {
  const { timeline, sheet, button, figure, toast } = absencesOn(page)

  await signIn('owner', '/einstellungen/abwesenheiten')
  const rules = page.getByRole('form', { name: 'Firmenregeln' })
  // One above the upper limit, to show that 366 is the last number allowed.
  await rules.getByLabel('Urlaubstage').fill('367')
  await expect(rules).toContainText('Bitte eine Zahl zwischen 0 und 366.')
  await rules.getByLabel('Urlaubstage').fill('25')
  await rules.getByRole('radio', { name: 'Nur „abwesend“' }).click()
  await button('Regeln speichern').click()
  // Waits for the save to be confirmed before the new entitlement is read.
  await expect(page.getByText(/^Zuletzt gespeichert am/)).toBeVisible()
  await expect(figure('Anspruch')).toHaveText('25')

  // The 25 in the name shows that the firm's rule has already reached Jonas's account.
  await button(/^Jonas Brand 25 Tage · Mo–Fr/).click()
  const profile = sheet('Jonas Brand')
  await button('Hinweis auf Resturlaub senden', profile).click()
  await button('Ja, senden').click()
  await expect(toast('Hinweis an Jonas Brand gesendet')).toBeVisible()
  // Takes Friday out of the working week. The entitlement shrinks with it: 25 × 4 / 5 = 20.
  await button('Fr', profile).click()
  await expect(profile).toContainText('Gesetzliches Minimum bei 4 Arbeitstagen: 16 Tage.')
  // The label is given in part, which `getByLabel` accepts. The correction is kept apart from the
  // entitlement, so the list still says 20 and not 18,5.
  await profile.getByLabel('Korrektur (Tage').fill('-1,5')
  await button('Speichern', profile).click()
  await expect(button(/^Jonas Brand 20 Tage · 4 Tage\/Woche/)).toBeVisible()

  await signIn('member', TEAM)
  await expect(figure('Anspruch')).toHaveText('20')
  await expect(figure('Korrektur')).toHaveText('-1,5')
  // Follows from the rule 'Nur „abwesend“' that the owner saved above.
  await expect(button(/^Henrik Vogel: Abwesend/, timeline)).toBeVisible()
  await expect(page.getByText('Kollegen sehen bei allen nur „abwesend“.')).toBeVisible()

  await signIn('guest', TEAM)
  await expect(page.getByRole('heading', { name: 'Nicht für Gastzugänge' })).toBeVisible()
})

test('a clause that two people write for the same leave account holds the words of both', async ({
  page,
  signIn,
  openAs,
}) => {
  const open = async (shown: Page) => {
    await shown.getByRole('button', { name: /^Jonas Brand/ }).click()
    return shown.getByRole('dialog', { name: 'Jonas Brand' })
  }
  await signIn('owner', '/einstellungen/abwesenheiten')
  const office = await openAs('admin', '/einstellungen/abwesenheiten')
  // Both dialogs are open before either is saved, so both people start from the same clause and
  // neither sees the other's words.
  const [mine, theirs] = [await open(page), await open(office)]
  const clause = 'Vertragsklausel (optional)'
  await mine.getByLabel(clause).fill('Übertrag bis Juni')
  await theirs.getByLabel(clause).fill('Fünf Tage Sonderurlaub')
  await theirs.getByRole('button', { name: 'Speichern' }).click()
  await expect(theirs).toBeHidden()

  // Makes sure that a single PUT is lost and that the second attempt gets its answer.
  let isLost = false
  await page.route('**/api/absences/balances/**', async (route) => {
    if (isLost || route.request().method() !== 'PUT') return route.fallback()
    isLost = true
    // The request is carried out first and cut off afterwards. The server has stored the clause,
    // but the page believes that it hasn't.
    await route.fetch()
    await route.abort()
  })
  await mine.getByRole('button', { name: 'Speichern' }).click()
  await expect(mine.getByRole('alert')).toContainText('Keine Verbindung')
  // Sends the same words once more. The server has them already, so they mustn't be added a second
  // time.
  await mine.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Jemand hat die Vertragsklausel inzwischen auch geändert.')).toBeVisible()
  // The exact value shows that each clause is there once, with a line break between them.
  await expect((await open(page)).getByLabel(clause)).toHaveValue('Übertrag bis Juni\nFünf Tage Sonderurlaub')
})
