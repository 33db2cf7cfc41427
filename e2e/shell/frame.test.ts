/*
 * Tests the frame around the views: signing in, navigation on desktop and phone, the keyboard,
 * accessibility, and what happens when a view can't be fetched. Most tests sign in through the
 * fixture, while those about the login page start there without it. Navigation is checked by the
 * address together with what is visible, since the two need not change at the same moment. Where
 * timing decides the outcome, a test holds a request or watches the page from inside, and sets
 * this up before the click that starts it.
 */
import AxeBuilder from '@axe-core/playwright'
import { demoPeople } from '@vandrel/local-server'
import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const phone = { width: 390, height: 844 }

async function expectAccessible(page: Page) {
  const { violations } = await new AxeBuilder({ page }).analyze()
  // Compares short texts instead of the full results, so a failure names the rule and the elements
  // concerned.
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ target }) => target).join(' ')}`)).toEqual(
    [],
  )
}

test('what the kit says about looks holds over the plain styles of the page', async ({ page }) => {
  await page.goto('/login')
  const accent = 'rgb(255, 210, 63)'
  // The colour is read as computed by the browser, so it fails if a plain style of the page wins
  // over that of the kit.
  await expect(page.getByRole('button', { name: 'Anmelden', exact: true })).toHaveCSS(
    'background-color',
    accent,
  )
})

for (const colorScheme of ['light', 'dark'] as const) {
  test(`sign-in and frame are accessible, ${colorScheme}`, async ({ page, signIn }) => {
    // Reduced motion keeps fades from being measured halfway, when their colours are not the final
    // ones.
    await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' })
    await page.goto('/login')
    // Waits for the form, so that the analysis does not run on a page that is still empty.
    await expect(page.getByRole('button', { name: 'Anmelden', exact: true })).toBeVisible()
    await expectAccessible(page)
    await signIn()
    await expectAccessible(page)
    await page.setViewportSize(phone)
    await page.goto('/heute')
    await page.getByRole('button', { name: 'Ansichten' }).click()
    await expect(page.getByRole('dialog', { name: 'Ansichten' })).toBeVisible()
    await expectAccessible(page)
  })
}

test('the desktop frame leads through the views and keeps its narrow form', async ({ page, signIn }) => {
  await signIn()
  const side = page.getByRole('complementary', { name: 'Seitenleiste' })
  await side.getByRole('link', { name: 'Ablage' }).click()
  await expect(page).toHaveURL('/ablage')
  await expect(side.getByRole('link', { name: 'Ablage' })).toHaveAttribute('aria-current', 'page')

  await side.getByRole('button', { name: 'Menü einklappen' }).click()
  // The narrow form has to be remembered across a load. The link is still found by its name
  // afterwards, even with the menu folded.
  await page.reload()
  await expect(side.getByRole('button', { name: 'Menü ausklappen' })).toBeVisible()
  await expect(side.getByRole('link', { name: 'Ablage' })).toBeVisible()

  await side.getByRole('button', { name: /^Profil und Konto/ }).click()
  await page.getByRole('menuitem', { name: 'Rundgang starten' }).click()
  await expect(page.getByRole('dialog', { name: 'Neuen Pendro anfangen' })).toBeVisible()
})

test('a screen is gone the moment another one comes', async ({ page, signIn }) => {
  await signIn('owner', '/suche')
  await expect(page.getByRole('heading', { level: 1, name: 'Suche' })).toBeVisible()
  // The handle keeps the set alive inside the page while the test goes on clicking. This works
  // only as long as the view changes without a full load, which would throw away both the set and
  // the observer.
  const seen = await page.evaluateHandle(() => {
    const titles = new Set<string>()
    const look = () => {
      // Headings that are in the document but not shown do not count. Two visible at once are
      // noted as one text, such as "Suche and Heute", which the last line looks for.
      const shown = [...document.querySelectorAll('main h1')].filter((title) => title.checkVisibility())
      titles.add(shown.map((title) => title.textContent).join(' and '))
    }
    new MutationObserver(look).observe(document.querySelector('main')!, { childList: true, subtree: true })
    return titles
  })
  await page.getByRole('link', { name: 'Heute' }).first().click()
  await expect(page).toHaveURL('/heute')
  // The change of view has to be finished before the set is read.
  await expect(page.getByRole('heading', { level: 1 })).toHaveCount(1)
  expect(await seen.evaluate((titles) => [...titles].filter((title) => title.includes(' and ')))).toEqual([])
})

test('the way back takes the question of a screen along', async ({ page, signIn }) => {
  await signIn('owner', '/heute')
  await page.getByRole('link', { name: 'Ablage' }).first().click()
  await page
    .getByRole('checkbox', { name: / auswählen$/ })
    .first()
    .check()
  await page.getByRole('button', { name: 'In den Papierkorb' }).click()
  await expect(page.getByRole('dialog')).toContainText('Papierkorb')
  // The question is left open on purpose: going back must close it together with the view it
  // belongs to.
  await page.goBack()
  await expect(page).toHaveURL(/\/heute$/)
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('without a connection, the app stays where a screen can’t be fetched', async ({ page, signIn }) => {
  await signIn('member', '/heute')
  // Both the code of the view and the health check fail, so the app finds the server out of reach
  // and stays where it is.
  await page.route(/\/assets\/KalenderView|\/api\/health/, (route) => route.abort())
  await page.getByRole('link', { name: 'Kalender' }).first().click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  await expect(page).toHaveURL(/\/heute$/)

  await page.unroute(/\/assets\/KalenderView|\/api\/health/)
  // The same link has to work again without a reload, so the failed attempt must not be remembered
  // as final.
  await page.getByRole('link', { name: 'Kalender' }).first().click()
  await expect(page).toHaveURL(/\/kalender$/)
})

test('a screen that can’t be fetched takes nobody away who has gone elsewhere meanwhile', async ({
  page,
  signIn,
}) => {
  await signIn('member', '/heute')
  await page.route(/\/assets\/KalenderView/, (route) => route.abort())
  // Holds back the answer to the health check until the test has moved on to another view.
  let answer = () => {}
  const answered = new Promise<void>((done) => (answer = done))
  await page.route('**/api/health', async (route) => {
    await answered
    await route.continue()
  })
  const asked = page.waitForRequest('**/api/health')
  await page.getByRole('link', { name: 'Kalender' }).first().click()
  // Once the health check is asked for, the fetch of the calendar has already failed. Moving on
  // before that would not test the late answer.
  await asked
  await page.getByRole('link', { name: 'Notizen', exact: true }).first().click()
  await expect(page).toHaveURL(/\/notizen/)

  // Listens before the answer is let go. A full load within two seconds gives true, and the
  // timeout is turned into false and not into an error.
  const isLoadedAnew = page.waitForEvent('load', { timeout: 2000 }).then(
    () => true,
    () => false,
  )
  answer()
  expect(await isLoadedAnew).toBe(false)
})

test('the phone reaches every view by its sheet and comes back to the chat', async ({ page, signIn }) => {
  await page.setViewportSize(phone)
  await signIn('member')
  await page.getByRole('button', { name: 'Ansichten' }).click()
  const sheet = page.getByRole('dialog', { name: 'Ansichten' })
  await sheet.getByRole('button', { name: /^Kalender/ }).click()
  await expect(page).toHaveURL('/kalender')
  // Choosing a view also has to close the sheet, which would otherwise cover it.
  await expect(sheet).toBeHidden()
  await page.getByRole('link', { name: 'Zurück zum Pendro' }).click()
  await expect(page).toHaveURL('/')
})

test('the phone’s start screen says that a receipt photographed there stays in “Privat”', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The private area is set up through the API before signing in, so that the menu can offer it.
  await expect(await (await apiAs('owner')).post('/api/spaces/personal', { data: {} })).toBeOK()
  await page.setViewportSize(phone)
  await signIn('owner')
  const told = page.getByText('Privat – Deine Firma sieht nichts davon.')
  await page.getByRole('button', { name: /^Bereich: / }).click()
  // The notice must not be there before "Privat" is chosen, or seeing it later would prove
  // nothing.
  await expect(told).toBeHidden()
  await page.getByRole('menuitemradio', { name: 'Privat' }).click()
  await expect(told).toBeVisible()
  await expect(page).toHaveURL('/')
})

/** Goes there as people without a mouse do. */
async function tabTo(target: Locator) {
  const isFocused = () => target.evaluate((element) => element === document.activeElement)
  // The focus is looked at before each press, so a target that already has it needs none. The
  // limit of 60 ends the search for something out of reach, and the check below then fails.
  for (let presses = 0; presses < 60 && !(await isFocused()); presses++)
    await target.page().keyboard.press('Tab')
  await expect(target).toBeFocused()
}

test('the keyboard alone is enough, from the first field to the way out', async ({ page }) => {
  await page.goto('/login')
  await expect(page.getByLabel('Benutzername')).toBeFocused()
  await page.keyboard.type(demoPeople.owner.login)
  await page.keyboard.press('Tab')
  await page.keyboard.type('Hobelbank-2026')
  await page.keyboard.press('Enter')
  await expect(page.locator('#main')).toBeVisible()

  // The first stop after signing in has to be the link that skips the navigation.
  await page.keyboard.press('Tab')
  const skip = page.getByRole('link', { name: 'Zum Hauptinhalt springen' })
  await expect(skip).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.locator('#main')).toBeFocused()

  await page.reload() // the focus begins at the top again
  await tabTo(page.getByRole('link', { name: 'Ablage' }))
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL('/ablage')

  const profile = page.getByRole('button', { name: demoPeople.owner.name })
  await tabTo(profile)
  // Arrow up opens the menu at its last entry, which is the one for logging out.
  await page.keyboard.press('ArrowUp')
  const logOut = page.getByRole('menuitem', { name: 'Abmelden' })
  await expect(logOut).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('menuitemradio', { name: 'Sonne' })).toBeFocused()
  // Within the accents the arrow chooses at once, without Enter. The stored value differs from the
  // label: "Sand" is "gold".
  await page.keyboard.press('ArrowRight')
  await expect(page.getByRole('menuitemradio', { name: 'Sand' })).toBeFocused()
  await expect(page.locator('html')).toHaveAttribute('data-accent', 'gold')
  await page.keyboard.press('Shift+Tab')
  await expect(page.getByRole('menuitem', { name: 'Dunkel schalten' })).toBeFocused()
  // Escape gives the focus back to the button that opened the menu, so the next arrow key can open
  // it again.
  await page.keyboard.press('Escape')
  await expect(profile).toBeFocused()
  await page.keyboard.press('ArrowUp')
  await expect(logOut).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByLabel('Benutzername')).toBeFocused()
})

test('on a page zoomed to twice its size, nothing that the keyboard reaches lies under a bar', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 720, height: 400 })
  await signIn('owner', '/heute')
  const ask = page.getByRole('textbox', { name: 'Frage oder Anweisung' })
  // The view has to be filled first; otherwise the way back through it would have fewer stops.
  await expect(page.getByRole('button', { name: 'Frist anlegen' })).toBeAttached()
  const coveredFocus = () =>
    page.evaluate(() => {
      const focused = document.activeElement!
      const { left, top, width, height } = focused.getBoundingClientRect()
      // Looks at what is drawn at the middle of the focused element: with left 100 and width 80
      // that is x = 140. Its own content or an element around it is fine. Anything else counts as
      // covered, and so does a point outside the window, where nothing is found.
      const shown = document.elementFromPoint(left + width / 2, top + height / 2)
      return focused.contains(shown) || shown?.contains(focused) ? null : focused.textContent
    })

  await ask.focus()
  // Each step is checked by itself, since each change of focus can scroll the page and bring
  // something under a bar.
  for (let presses = 0; presses < 20; presses++) {
    await page.keyboard.press('Shift+Tab')
    expect(await coveredFocus()).toBeNull()
  }

  const scrolled = () => page.evaluate(() => scrollY)
  await ask.focus()
  // Taken after focusing, which may scroll by itself, so that only the typing is measured.
  const before = await scrolled()
  await page.keyboard.type('Was ist')
  expect(await scrolled()).toBe(before)
})

test('members see no administration, and a page for administrators sends them away', async ({
  page,
  signIn,
}) => {
  await signIn('member')
  await expect(page.getByRole('link', { name: 'Verwaltung' })).toHaveCount(0)
  // Opens the address directly, because a missing link alone would not keep anybody out.
  await page.goto('/verwaltung')
  await expect(page).toHaveURL('/heute')
})
