/*
 * Checks what passes from one session to the next on the same device: nothing that the former user
 * saw, but everything that they typed and had not sent. Most tests sign one person out and another
 * in without a reload, then look at the screen, the browser's storage and the server. Two helpers
 * bring about the hard moments by intercepting requests: workIn holds an answer back until the
 * next user is there, and refuseWrites lets a session run out at the press of a button. Checks
 * that something is absent come after a check that it was there, or that the new session is on the
 * screen.
 */
import { demoPeople } from '@vandrel/local-server'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { AuthSession } from '@vandrel/shared/wire/session'
import type { Page } from '@playwright/test'
import { notesOn } from '../notes/notesPage'
import { expect, test, type Person } from '../testing/fixtures'
import { enterPassword } from '../testing/signInForm'

/**
 * Travels as the title of a task and as the name of the tenant, so that one search finds leftovers
 * of either answer.
 */
const SECRET = 'Befund vom Hausarzt'
const SECRET_COUNT = 77

const deviceStorage = (page: Page) => page.evaluate(() => JSON.stringify({ ...localStorage }))

/** Works in a session with a secret in its day. Gives the function that delivers the answer still under way. */
async function workIn(page: Page, { token, user, tenant }: AuthSession) {
  // Two signals set the order: "asked" settles when the request for the user has arrived,
  // "delivery" when the test lets its answer go. Between the two the caller can change the
  // session.
  const { promise: delivery, resolve: deliver } = deferred()
  const { promise: asked, resolve: noteAsked } = deferred()
  await page.route(/\/api\/(today|tasks\/count|auth\/me)$/, async (route) => {
    const { pathname } = new URL(route.request().url())
    // The route stays in place after the session has changed, so it has to tell the requests of
    // both apart by their token. When workIn is called again on the same page, the newer route
    // runs first and falls back to the older one.
    const isOfSession = route.request().headers().authorization === `Bearer ${token}`
    // Without a count the frame loads the day. The next session gets neither, so nothing covers what was left behind.
    if (pathname === '/api/tasks/count') return route.fulfill({ json: {} })
    if (pathname === '/api/today') {
      const day = { needsYou: [{ title: SECRET }], stats: { needsYou: SECRET_COUNT } }
      return isOfSession ? route.fulfill({ json: day }) : route.abort()
    }
    // The next session gets its true user from the server. Only the former one's answer is forged
    // and held back.
    if (!isOfSession) return route.fallback()
    noteAsked()
    await delivery
    return route.fulfill({ json: { user, tenant: { ...tenant, name: SECRET } } })
  })

  // localStorage belongs to an origin, so some page of it must be open before the session can be
  // put there. The app then finds it when the start page loads.
  await page.goto('/api/health')
  await page.evaluate(
    ([token, account]) => {
      localStorage.setItem('zandro.token', token)
      localStorage.setItem('zandro.session', account)
    },
    [token, JSON.stringify({ user, tenant })] as const,
  )
  await page.goto('/')
  // The secret has to be on the screen and on the device, and the last request under way, before
  // the caller goes on. Otherwise finding nothing later would prove nothing.
  await expect(todayLink(page)).toContainText(String(SECRET_COUNT))
  await expect.poll(() => deviceStorage(page)).toContain(SECRET)
  await asked

  return async () => {
    // Listens before the answer is let go, or the end of the request could be missed.
    const delivered = page.waitForEvent('requestfinished', (request) => request.url().endsWith('/auth/me'))
    deliver()
    await delivered
    await page.evaluate(() => fetch('/api/health')) // the app has read the answer by then
  }
}

function deferred() {
  let resolve!: () => void
  // A promise runs its function at once, so "resolve" is set before it is returned. The
  // exclamation mark above tells TypeScript so.
  const promise = new Promise<void>((settle) => (resolve = settle))
  return { promise, resolve }
}

/** Ends a session, but only for what is sent: a list that looks again would end it before the press. */
const refuseWrites = (page: Page, token: string) =>
  page.route('**/api/**', (route) =>
    route.request().method() !== 'GET' && route.request().headers().authorization === `Bearer ${token}`
      ? route.fulfill({ status: 401 })
      : route.fallback(),
  )

const todayLink = (page: Page) => page.getByRole('navigation').getByRole('link', { name: /Heute/ })
const profileButton = (page: Page, person: Person) =>
  page.getByRole('button', { name: demoPeople[person].name })

async function handOver(page: Page, from: Person, to: Person) {
  // Needs the first person's profile button on the page. All goes through the menu and the form,
  // without a reload, so whatever the app holds in memory lives on unless it clears it. Both
  // persons may be the same.
  await profileButton(page, from).click()
  await page.getByRole('menuitem', { name: 'Abmelden' }).click()
  await enterPassword(page, demoPeople[to].login)
  await expect(profileButton(page, to)).toBeVisible()
}

async function expectNothingLeft(page: Page, person: Person) {
  // First the new session has to be on the screen, since the absences below would also hold for an
  // empty page.
  await expect(profileButton(page, person)).toBeVisible()
  await expect(todayLink(page)).not.toContainText(String(SECRET_COUNT))
  await expect(page.locator('body')).not.toContainText(SECRET)
  // Read once and not polled: at this point the late answer has already been handled, and nothing
  // of it may be there even for a moment.
  expect(await deviceStorage(page)).not.toContain(SECRET)
}

test('nothing of the former session shows or is kept, though its answers are still under way', async ({
  page,
  signIn,
  apiAs,
}) => {
  const inFirm = await signIn('owner')

  await test.step('a colleague signs in after her, without a reload', async () => {
    const deliverLate = await workIn(page, inFirm)
    await handOver(page, 'owner', 'member')
    // The answer for the former user arrives only now, while the colleague is signed in. An app
    // that stored it without checking whose it is would bring the secret back.
    await deliverLate()
    await expectNothingLeft(page, 'member')
    expect(await deviceStorage(page)).not.toContain(demoPeople.owner.login) // colleagues may know her name
  })

  await test.step('she signs in to the firm after working in her private space', async () => {
    const api = await apiAs('owner')
    const { space } = await (await api.post('/api/spaces/personal', { data: {} })).json()
    // Switching gives a session with a token of its own for the private space. It doesn't touch
    // the page; workIn puts it there.
    const switched = await api.post('/api/auth/switch', { data: { tenantId: space.tenantId } })
    const deliverLate = await workIn(page, await switched.json())
    // The same person on both sides, so a comparison of users alone would not notice the change;
    // the space has to be cleared as well.
    await handOver(page, 'owner', 'owner')
    await deliverLate()
    await expectNothingLeft(page, 'owner')
    expect(await deviceStorage(page)).not.toContain(space.tenantId)
  })
})

/** All that somebody can read in the developer tools of a shared computer. */
const allOnDevice = (page: Page) =>
  page.evaluate(async () => {
    // IndexedDB reports by events, so each request is wrapped in a promise. The helper stands
    // inside because the whole function is sent to the browser and can't reach anything outside.
    const resultOf = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => (request.onsuccess = () => resolve(request.result)))
    const kept: unknown[] = [{ ...localStorage }, { ...sessionStorage }]
    for (const { name } of await indexedDB.databases()) {
      const database = await resultOf(indexedDB.open(name!))
      // Each store gets a transaction of its own, since one that was idle during an await would
      // already have ended. Files kept as blobs turn into {} in the JSON, so the search finds
      // names and texts but not their contents.
      for (const store of database.objectStoreNames)
        kept.push(await resultOf(database.transaction(store).objectStore(store).getAll()))
      // An open connection would hold up the app if it wanted to delete or upgrade the database.
      database.close()
    }
    return JSON.stringify(kept)
  })

test('of what somebody saw, nothing stays on a shared device; what was not sent waits for them alone', async ({
  page,
  signIn,
  apiAs,
}) => {
  const notes = notesOn(page)
  // Asks the server and not the page which of the three marks have reached a person's account.
  // With "keller" found twice and nothing else, it gives ['keller'].
  const arrivedFor = async (person: Person) => {
    const api = await apiAs(person)
    const lists = await Promise.all([api.get('/api/notes'), api.get('/api/documents?limit=200')])
    const found = (await Promise.all(lists.map((list) => list.text())))
      .join()
      .match(/Gehalt Jonas|keller|werkstatt/g)
    // Without a match "found" is null, and a Set of null is empty, so the result is an empty list.
    // Sorting makes it fit for an exact comparison.
    return [...new Set(found)].sort()
  }
  const capture = async (name: string) => {
    // Goes by the link and not by a new address, so that the app runs on with what it holds in
    // memory.
    await page.getByRole('navigation').getByRole('link', { name: 'Erfassen' }).click()
    const choosing = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Datei wählen' }).click()
    await (
      await choosing
    ).setFiles({ name: `${name}.txt`, mimeType: 'text/plain', buffer: Buffer.from(name) })
  }
  await signIn('owner', '/projekte')
  await expect(page.locator('#main').getByText('Praxis Lindner').first()).toBeVisible()
  await page.goto('/notizen')
  await notes.book('Baustellen').click()
  await notes.button('Aufmaß Küche Hofer').click()
  await expect(notes.text).toContainText('Fensterwand')
  await notes.back()
  await notes.newPage()
  // Both texts have to be on the device while the session lasts, or their absence after the logout
  // would say nothing.
  for (const seen of ['Lindner', 'Fensterwand']) await expect.poll(() => allOnDevice(page)).toContain(seen)

  // Reading goes through and writing fails, so the note and the file that follow can only wait on
  // the device.
  await page.route(/\/api\/(notes|documents|uploads)/, (route) =>
    route.request().method() === 'GET' ? route.fallback() : route.abort(),
  )
  await notes.title.fill('Gehalt Jonas')
  await expect(notes.waiting).toBeVisible()
  await capture('keller')
  await expect(page.getByText('offline gespeichert').first()).toBeVisible()
  await profileButton(page, 'owner').click()
  await page.getByRole('menuitem', { name: 'Abmelden' }).click()
  await expect(page.getByRole('dialog')).toContainText(/1 Erfassung wartet auf Netz .* Notizen/)
  await page.getByRole('button', { name: 'Trotzdem abmelden' }).click()
  await expect(page.getByLabel('Benutzername')).toBeVisible()
  // Polled, because the clearing may end a moment after the form appears. The unsent note must
  // survive it, as the next line checks.
  await expect.poll(() => allOnDevice(page)).not.toMatch(/Lindner|Fensterwand/)
  expect(await allOnDevice(page)).toContain('Gehalt Jonas')

  // The line works again before the colleague signs in. If the app sent the waiting things with
  // whatever session is there, they would now land in the wrong account.
  await page.unroute(/\/api\/(notes|documents|uploads)/)
  await enterPassword(page, demoPeople.member.login)
  await expect(profileButton(page, 'member')).toBeVisible()
  await capture('werkstatt')
  await expect.poll(() => arrivedFor('member')).toContain('werkstatt')
  // The colleague's own file has arrived, so sending has had its chance. The exact list shows that
  // the owner's note and file were not sent along.
  expect(await arrivedFor('member')).toEqual(['werkstatt'])

  await handOver(page, 'member', 'owner')
  await expect.poll(() => arrivedFor('owner')).toEqual(expect.arrayContaining(['Gehalt Jonas', 'keller']))
})

test('the way back leads only its own user to the screens of the former session', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/suche?q=Abmahnung')
  // Puts a second entry into the history, so that going back later leads to the search with its
  // words in the address.
  await page.getByRole('navigation').getByRole('link', { name: 'Erfassen' }).click()
  await expect(page).toHaveURL('/erfassen')
  await handOver(page, 'owner', 'member')
  await page.goBack()
  await expect(page).toHaveURL('/')

  // The same way back is tried again by the owner, so the entry must have been withheld from the
  // colleague but not lost.
  await handOver(page, 'member', 'owner')
  await page.goBack()
  await expect(page).toHaveURL('/suche?q=Abmahnung')
})

test('signing out on a new device tells what waits there, though the dead line keeps back a part of the app', async ({
  page,
  context,
  signIn,
}) => {
  // Set before the app loads, so that fetching this script ahead fails too. The question at the
  // logout has to appear without it.
  await page.route('**/confirmWaiting-*.js', (route) => route.abort())
  await signIn('owner', '/erfassen')
  const choosing = page.waitForEvent('filechooser')
  await context.setOffline(true)
  await page.getByRole('button', { name: 'Datei wählen' }).click()
  await (await choosing).setFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') })
  await expect(page.getByText('offline gespeichert').first()).toBeVisible()
  await profileButton(page, 'owner').click()
  await page.getByRole('menuitem', { name: 'Abmelden' }).click()
  await expect(page.getByRole('dialog')).toContainText('Hier wartet noch etwas auf Netz')
})

test('a logout in one tab ends the session in all of them, and a new one begins in all', async ({
  page,
  context,
  signIn,
}) => {
  await signIn('owner', '/ablage')
  const otherTab = await context.newPage()
  await otherTab.goto('/heute')
  await profileButton(otherTab, 'owner').click()
  await otherTab.getByRole('menuitem', { name: 'Abmelden' }).click()
  // Nobody has touched this tab. It leaves by itself and remembers its own screen as the way back.
  await expect(page).toHaveURL('/login?redirect=/ablage')

  await enterPassword(otherTab, demoPeople.member.login)
  await expect(profileButton(page, 'member')).toBeVisible()
  await expect(page).toHaveURL('/') // the other address may hold what its user searched for
  // After a reload the tab knows only what is stored, so the new session must be there and not
  // just in its memory.
  await page.reload()
  await expect(profileButton(page, 'member')).toBeVisible()
})

test('what was being typed when the session ran out is still there after signing in again', async ({
  page,
  context,
  signIn,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const { token } = await signIn('owner', '/postfach')
  await page.getByRole('button', { name: 'Neue Mail' }).click()
  await page.getByRole('textbox', { name: 'Betreff' }).fill('Montage')
  await page.getByRole('textbox', { name: 'Text' }).fill('Wir kommen am Montag.')
  await page.getByRole('textbox', { name: 'An', exact: true }).fill('hofer@kunde.example')
  // Comes after the typing, so the session ends exactly at the press. The sign-in that follows
  // sends no such token and passes.
  await refuseWrites(page, token)
  await page.getByRole('button', { name: 'Entwurf anlegen' }).click()

  await enterPassword(page, demoPeople.owner.login)
  await page.getByRole('button', { name: 'Kopieren' }).click()
  // The copy holds a line for each field filled in above, with its label in front.
  await expect
    .poll(() => page.evaluate(() => navigator.clipboard.readText()))
    .toBe('Betreff: Montage\nText: Wir kommen am Montag.\nAn: hofer@kunde.example')
})

test('a form handed in as the session runs out doesn’t pass for sent, and goes out once its writer is back', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // Fetched anew at each call, as the number of submissions has to be the current one.
  const form = async () =>
    ((await (await api.get('/api/forms')).json()) as FormRecord[]).find(
      ({ name }) => name === 'Mängelanzeige',
    )!
  const { token } = await signIn('member', `/formulare/${(await form()).id}`)
  await page.getByRole('combobox', { name: 'Projekt / Baustelle' }).fill('Praxis Lindner')
  await page.getByRole('textbox', { name: 'Mangel' }).fill('Tür klemmt')
  await refuseWrites(page, token)
  await page.getByRole('button', { name: 'Mangel melden' }).click()

  await expect(page.getByText('Du bist abgemeldet. Noch nicht übertragen: 1 Formular.')).toBeVisible()
  await enterPassword(page, demoPeople.member.login)
  // The refused press can't have added to this number, since the route answers it before it
  // reaches the server.
  await expect.poll(async () => (await form()).submissions).toBe(1)
  await expect(page.getByText('Noch nicht übertragen')).toBeHidden()
})

test('what is edited is asked about before its writer goes over to another space, or signs out', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/einstellungen/firma')
  const street = page.getByRole('textbox', { name: 'Straße und Hausnummer' })
  await street.fill('Neue Gasse 1')
  await profileButton(page, 'owner').click()
  await page.getByRole('menuitem', { name: 'Privaten Bereich einrichten' }).click()
  // Staying has to keep both the space and the unsaved text, which the next two checks look at.
  await page.getByRole('button', { name: 'Hierbleiben' }).click()
  await expect(profileButton(page, 'owner')).toContainText('Tischlerei')
  await expect(street).toHaveValue('Neue Gasse 1')

  await profileButton(page, 'owner').click()
  await page.getByRole('menuitem', { name: 'Abmelden' }).click()
  await page.getByRole('button', { name: 'Trotzdem verlassen' }).click()
  await expect(page.getByLabel('Benutzername')).toBeVisible()
})

test('a tab says that it has followed another one, or its own way back, into another space, and leads back', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  // The private space has to exist before the sign-in, so that the menu offers it as a place to
  // switch to.
  await (await apiAs('owner')).post('/api/spaces/personal', { data: {} })
  await signIn('owner', '/ablage')
  const otherTab = await context.newPage()
  await otherTab.goto('/suche')
  await profileButton(otherTab, 'owner').click()
  await otherTab.getByRole('menuitemradio', { name: 'Privat' }).click()
  await expect(profileButton(otherTab, 'owner')).toContainText('Privat')
  await expect(otherTab).toHaveURL('/')

  // The two tabs get there differently: one goes back to a screen of the firm, the other reloads
  // and finds the session that the first one has switched.
  await otherTab.goBack()
  await page.reload()
  for (const tab of [otherTab, page]) {
    await expect(tab.getByRole('status').filter({ hasText: 'Du bist jetzt in „Privat“.' })).toBeVisible()
  }
  // Switching back loads the page anew. Without waiting for that, the checks below could still see
  // the old page.
  const isAnew = page.waitForEvent('load')
  await page.getByRole('button', { name: 'Zurückwechseln' }).click()
  await isAnew
  await expect(profileButton(page, 'owner')).toContainText('Tischlerei')
  await expect(page).toHaveURL('/ablage')
  await expect(page.getByRole('button', { name: 'Zurückwechseln' })).toHaveCount(0)
})
