/*
 * Drives the settings pages in a real browser: looks, profile, notifications, device storage, and
 * the overview with its help page. Tests sign in straight at an address, act through the visible
 * German labels, then check attributes on the html element, the state of controls or the text
 * shown. Reloads carry much of the proof, because what is still there afterwards came from the
 * device or the server and not from the memory of the page. Where a test needs a failing or
 * altered server, it registers the route before the load or click that sends the request.
 */
import type { PushConfig } from '@vandrel/shared/wire/push'
import type { ServerProfile } from '@vandrel/shared/wire/profile'
import { expect, test } from '../testing/fixtures'

test('every choice of the looks acts at once, survives a reload and follows to another device', async ({
  page,
  signIn,
}) => {
  // The last two entries have no attribute, so for them only the checked state is compared. Names
  // given as patterns leave out the description that follows the label; Playwright ignores `exact`
  // for them.
  const choices = [
    { role: 'radio', name: 'Dunkel immer dunkel', attribute: 'data-theme', value: 'dark' },
    { role: 'radio', name: 'Hoch', attribute: 'data-contrast', value: 'more' },
    { role: 'radio', name: 'Schriftgröße 125 Prozent', attribute: 'style', value: /--text-scale: 1\.25\b/ },
    { role: 'switch', name: /^Leichter lesen/, attribute: 'data-reading', value: 'easy' },
    { role: 'switch', name: /^Links unterstreichen/, attribute: 'data-links', value: 'underline' },
    { role: 'radio', name: 'Weniger', attribute: 'data-motion', value: 'reduce' },
    { role: 'switch', name: /^Deutliche Fokus-Rahmen/, attribute: 'data-focus', value: 'strong' },
    { role: 'switch', name: /^Größere Tippflächen/, attribute: 'data-targets', value: 'large' },
    { role: 'switch', name: /^Einfache Sprache/ },
    { role: 'radio', name: 'Ausführlich' },
  ] as const
  const root = page.locator('html')
  const sample = page.getByText('So sieht Text bei 125 % aus.')

  // Both assertions retry, so this can run right after a reload while the saved choices are still
  // being applied.
  async function expectAll() {
    for (const { role, name, ...effect } of choices) {
      await expect(page.getByRole(role, { name, exact: true })).toBeChecked()
      if ('attribute' in effect) await expect(root).toHaveAttribute(effect.attribute, effect.value)
    }
  }

  await signIn('owner', '/einstellungen/darstellung')
  for (const { role, name, ...effect } of choices) {
    // The wait is set up before the click, since a quick answer could otherwise pass unseen.
    // Awaiting it at the end of each round keeps the saves in order and stops the reload below
    // from cutting off the last one.
    const saved = page.waitForResponse((answer) => answer.request().method() === 'PUT')
    await page.getByRole(role, { name, exact: true }).click()
    if ('attribute' in effect) await expect(root).toHaveAttribute(effect.attribute, effect.value)
    await saved
  }
  // No save is awaited here: the accent is expected to stay on this device, as the two reloads
  // below show.
  await page.getByRole('radio', { name: 'Himmel' }).click()
  await expect(root).toHaveAttribute('data-accent', 'himmel')

  await page.reload()
  await expect(sample).toBeVisible()
  await expectAll()
  await expect(root).toHaveAttribute('data-accent', 'himmel')

  // Without these two keys the browser is like another device of the same person. The choices
  // checked by expectAll must now come from the server, while the accent has nowhere to come back
  // from.
  await page.evaluate(() =>
    ['zandro.appearance', 'zandro.accent'].forEach((key) => localStorage.removeItem(key)),
  )
  await page.reload()
  await expect(sample).toBeVisible()
  await expectAll()
  await expect(root).not.toHaveAttribute('data-accent')

  // An arrow key moves the focus within the group of radios. The sentence about the device then
  // expects a browser that reports a light colour scheme.
  await page.getByRole('radio', { name: 'Dunkel immer dunkel' }).press('ArrowRight')
  await expect(page.getByRole('radio', { name: /^Wie mein Gerät folgt/ })).toBeFocused()
  await expect(page.getByText('Dein Gerät ist gerade auf hell gestellt.')).toBeVisible()
  await page.getByRole('button', { name: 'Auf Standard zurücksetzen' }).click()
  // Contrast was set to "more" above and came back after both reloads, so its absence shows that
  // the reset took effect.
  await expect(root).not.toHaveAttribute('data-contrast')
})

test('what is edited but not saved outlives a load in the background, and the rest follows it', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The exact match matters for short names: "Vergessen" would otherwise also find "Alles über
  // mich vergessen".
  const chip = (name: string) => page.getByRole('button', { name, exact: true })
  const api = await apiAs()
  // Reads what the server holds, independent of what the page shows.
  const profile = async (): Promise<ServerProfile> => (await api.get('/api/profile')).json()

  await signIn('owner', '/einstellungen/persoenlich')
  await expect(page.getByRole('combobox', { name: 'Bundesland (Feiertage)' })).toHaveText('Baden-Württemberg')
  // One edit adds a job and the other takes the role away, so both directions are covered: at the
  // end "termine" is in the list and the role is null.
  await chip('Termine & Fristen').click()
  await chip('Inhaber/in · Chef/in').click()
  await expect(page.getByText('Du hast Änderungen.')).toBeVisible()

  await api.put('/api/profile', { data: { workplaces: ['unterwegs'] } }) // on another device
  // Forgetting the writing style is saved at once and makes the page load the profile again.
  // "Unterwegs", written through the API a moment ago, turns up pressed, while the two unsaved
  // edits keep their state.
  await chip('Vergessen').click()
  await expect(page.getByText('Schreibstil vergessen.')).toBeVisible()
  await expect(chip('Unterwegs')).toHaveAttribute('aria-pressed', 'true')
  await expect(chip('Termine & Fristen')).toHaveAttribute('aria-pressed', 'true')
  await expect(chip('Inhaber/in · Chef/in')).toHaveAttribute('aria-pressed', 'false')

  // Nothing makes the page load again between this write and the click on save, so the page saves
  // without having shown these jobs.
  await api.put('/api/profile', { data: { jobs: ['angebote', 'kunden', 'ablage'] } }) // after this page's last look
  await chip('Speichern').click()
  await expect(page.getByText('Alles gespeichert.')).toBeVisible()
  // Arrays inside toMatchObject must agree in length and order. The server's three jobs plus the
  // one added on the page give four, with "termine" last. Sending the page's older list as a whole
  // could lose what the other device had written.
  expect(await profile()).toMatchObject({
    role: null,
    jobs: ['angebote', 'kunden', 'ablage', 'termine'],
    workplaces: ['unterwegs'],
  })

  await chip('Alles über mich vergessen').click()
  await page.getByRole('button', { name: 'Ja, alles vergessen' }).click()
  await expect(page.getByText('Erledigt. Ich habe alles über Dich vergessen.')).toBeVisible()
  await expect(chip('Termine & Fristen')).toHaveAttribute('aria-pressed', 'false')
  // The learned assignments are not part of what was forgotten: all three are still listed.
  await expect(page.getByRole('heading', { name: 'Gelernte Zuordnungen (3)' })).toBeVisible()
})

test('a guest reads their profile, and sets only this device', async ({ page, signIn }) => {
  await signIn('guest', '/einstellungen/persoenlich')
  // This waits until the profile is on the screen. The checks for a count of zero that follow
  // would also pass on a page that is still empty.
  await expect(page.getByRole('button', { name: 'Büro · Buchhaltung' })).toBeDisabled()
  await expect(page.getByRole('heading', { name: /^Gelernte Zuordnungen/ })).toHaveCount(0)
  for (const name of ['Speichern', 'Gelerntes löschen', 'Fragen beim Pendro noch einmal stellen']) {
    await expect(page.getByRole('button', { name })).toHaveCount(0)
  }
  // The choice of a guest is looked up in the dialog of stored things, which has to name "Liste".
  await page.getByRole('radio', { name: 'Liste' }).click()
  await page.getByRole('button', { name: 'Ansehen', exact: true }).click()
  await expect(page.getByRole('dialog', { name: 'Das ist gespeichert' })).toContainText('Liste')
})

test('system notifications need the browser’s leave, and a refused choice takes back only itself', async ({
  page,
  signIn,
}) => {
  const control = (name: string | RegExp) => page.getByRole('switch', { name })

  await signIn('owner', '/einstellungen/benachrichtigungen')
  // At first the browser gives no permission, so the switch has to fall back to off and the page
  // has to say why.
  await control('Systembenachrichtigung').click()
  await expect(page.getByText('Der Browser hat Benachrichtigungen blockiert.')).toBeVisible()
  await expect(control('Systembenachrichtigung')).not.toBeChecked()

  // Now the browser allows them and has a push subscription, and the server claims to reach it.
  await page.addInitScript(() => {
    // The permission is a read-only property, so a plain assignment would not change it. Init
    // scripts run before the page's own scripts on each later load, which means that this takes
    // effect with the reload below and holds for the second one too.
    Object.defineProperty(Notification, 'permission', { value: 'granted' })
    const subscription = { endpoint: 'https://push.example/1', getKey: () => new ArrayBuffer(8), options: {} }
    // Only getSubscription exists here, so the page has to get by with the subscription it finds;
    // an attempt to subscribe anew would throw.
    const pushManager = { getSubscription: async () => subscription }
    Object.defineProperty(navigator.serviceWorker, 'ready', { value: Promise.resolve({ pushManager }) })
  })
  await page.route('**/api/push', async (route) => {
    // The real answer is fetched and only `available` is overridden, so the other fields stay
    // those of the server.
    const config: PushConfig = await (await route.fetch()).json()
    await route.fulfill({ json: { ...config, available: true } })
  })
  // Does nothing until the route below holds a request; then it becomes the function that lets
  // that request fail.
  let refuse = () => {}
  await page.route(
    '**/api/push/prefs',
    async (route) => {
      // The first change of a preference hangs here until the test calls refuse(). With `times: 1`
      // later changes go to the real server, so the second choice can be answered before the
      // first.
      await new Promise<void>((resolve) => (refuse = resolve))
      await route.fulfill({ status: 503, json: {} })
    },
    { times: 1 },
  )

  await page.reload()
  await control('Systembenachrichtigung').click()
  await expect(control('Systembenachrichtigung')).toBeChecked()

  await control('Freigaben').click()
  // Set up after the click on "Freigaben", whose answer is being held. The next answer from this
  // address can therefore only belong to "Fristen".
  const taken = page.waitForResponse('**/api/push/prefs')
  await control('Fristen').click()
  await taken
  // The answer for "Fristen" must not bring back the older value of "Freigaben", which is still on
  // its way.
  await expect(control('Freigaben')).not.toBeChecked()
  refuse()
  // The refusal turns "Freigaben" on again and leaves "Fristen" off. Going back to a copy of all
  // preferences taken before the first click would turn both on.
  await expect(control('Freigaben')).toBeChecked()
  await expect(control('Fristen')).not.toBeChecked()

  // After a reload the switches show what was stored: "Fristen" was accepted, "Freigaben" never
  // was.
  await page.reload()
  await expect(control('Systembenachrichtigung')).toBeChecked()
  await expect(control('Fristen')).not.toBeChecked()
  await expect(control('Freigaben')).toBeChecked()
})

test('the device tells what it keeps, and empties it', async ({ page, signIn }) => {
  await signIn('owner', '/heute')
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible()
  // The copy of the day's view is written without a visible sign, so it is polled for. Leaving
  // earlier could mean that there is nothing to empty.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('zandro.cache.today'))).not.toBeNull()
  await page.goto('/einstellungen/geraet')
  await expect(page.getByText(/Letzter Stand Deiner Ansichten und die App selbst: \d/)).toBeVisible()
  await page.getByRole('button', { name: 'Leeren' }).click()
  await expect(page.getByText('Geleert. Beim nächsten Öffnen lädt alles frisch.')).toBeVisible()
  expect(await page.evaluate(() => localStorage.getItem('zandro.cache.today'))).toBeNull()
})

test('the overview tells how things stand, and the help page asks the assistant', async ({
  page,
  signIn,
}) => {
  // Above 100 on purpose: the text has to say 130 %, while the progress bar stops at its maximum
  // of 100.
  const budget = { month: 'Dezember', percent: 130, message: 'Das Budget ist aufgebraucht.' }
  await page.route('**/api/usage?*', (route) => route.fulfill({ json: { budget } }))
  // With the notifications failing, the link shows "…" in place of a number, so an unknown count
  // is not passed off as zero.
  await page.route('**/api/notifications/**', (route) => route.fulfill({ status: 503 }))
  await signIn('owner', '/einstellungen')
  await expect(page.getByRole('link', { name: 'Ereignisse …' })).toBeVisible()
  await page.unroute('**/api/notifications/**')
  await page.reload()
  const card = page.getByRole('region', { name: 'KI-Budget' })
  await expect(card).toContainText('KI-Budget im Dezember')
  await expect(card).toContainText('130 % genutzt')
  await expect(card.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '100')
  await expect(page.getByRole('link', { name: 'Ereignisse 3 ungelesen' })).toBeVisible()
  await page.getByRole('link', { name: 'Fachwissen 1 Fachgebiet an' }).click()
  await expect(page).toHaveURL('/einstellungen/pendro')

  await page.getByRole('link', { name: /^Hilfe & Rundgang/ }).click()
  await page.getByRole('link', { name: /^Wie lege ich Belege ab\?/ }).click()
  // The question shows up as a message of the person, so following the link has already sent it.
  await expect(page.getByRole('article', { name: /^Du:/ })).toContainText('Wie lege ich Belege ab?')
  await page.goto('/einstellungen/hilfe')
  // The second click of the pair may come while the page is already changing; it must still end at
  // the chat.
  await page.getByRole('button', { name: 'Hilfe fragen' }).dblclick()
  await expect(page).toHaveURL('/')
})
