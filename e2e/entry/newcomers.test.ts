/*
 * Takes a browser through the ways into a firm: signing one up with or without sample data,
 * accepting an invitation, and looking around the demo. The first test fills in the sign-up form
 * itself; later ones that need a new firm create it through the API. Invitations are made through
 * the API as well, and the page then opens the path from the answer. A visible profile button with
 * the person's name is the proof that a session has begun.
 */
import { demoPeople, demoPassword, totpCode } from '@vandrel/local-server'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { enterPassword } from '../testing/signInForm'

const password = 'Rauhfaser-1984'

/** Collects what must not happen on a screen, however empty the firm is. */
function watchFaults(page: Page) {
  // The listeners go on pushing into this array after it has been returned, so a test compares it
  // only once its last screen has loaded. What happened before the call is not in it.
  const faults: string[] = []
  page.on('pageerror', (error) => faults.push(`${page.url()} ${error.message}`))
  page.on('response', (response) => {
    // A 401 or 404 passes unnoted, while a 500 or 503 is kept with the address of the screen that
    // was open.
    if (response.status() >= 500) faults.push(`${page.url()} ${response.status()} ${response.url()}`)
  })
  return faults
}

test('a firm signs up without sample data and finds a working, empty app', async ({ page }) => {
  const faults = watchFaults(page)
  await page.goto('/login')
  await page.getByRole('link', { name: 'Registrieren' }).click()
  await page.getByRole('button', { name: /^Firma/ }).click()
  await expect(page.getByRole('heading', { name: 'Firma anlegen' })).toBeFocused()

  const submit = page.getByRole('button', { name: 'Firma anlegen' })
  // Nothing is filled in yet, so several fields are wrong at once; the alert has to name the
  // firm's name first.
  await submit.click()
  await expect(page.getByRole('alert')).toHaveText('Wie heißt Deine Firma?')
  await page.getByLabel('Name der Firma').fill('Malerei Winter')
  await page.getByLabel('Dein Name').fill('Paula Winter')
  // The domain has no dot. A browser's built-in check of e-mail fields lets that pass, so the
  // sentence expected below has to come from the product's own check.
  await page.getByLabel('E-Mail-Adresse').fill('paula@malerei-winter')
  await page.getByLabel('Passwort', { exact: true }).fill(password)
  await submit.click()
  await expect(page.getByRole('alert')).toHaveText('Bitte gib eine gültige E-Mail an.')
  // An umlaut in the domain has to be accepted here and again at the sign-in that ends this test,
  // in the same spelling.
  await page.getByLabel('E-Mail-Adresse').fill('paula@malerei-großmüller.example')
  await page.getByLabel('Branche (optional)').click()
  await page.getByRole('option', { name: /Bau/ }).first().click()
  await page.getByLabel(/^Mit Beispieldaten starten/).uncheck()
  await page.getByRole('checkbox', { name: /^Ich stimme den/ }).press('Space')
  await submit.click()
  await expect(page.getByRole('button', { name: 'Paula Winter' })).toBeVisible()

  for (const path of [
    '/heute',
    '/aufgaben',
    '/ablage',
    '/suche',
    '/kalender',
    '/notizen',
    '/dokumente',
    '/erfassen',
    '/ereignisse',
    '/einstellungen',
    '/einstellungen/konto',
  ]) {
    await page.goto(path)
    await expect(page.locator('#main')).toBeVisible()
    // Zero loading marks would also be true of a blank page, hence the wait for the main area
    // first. The path goes along as the message, so that a failure names its screen.
    await expect(
      page.locator('#main .e-skeleton, #main .e-spinner, #main [aria-busy=true]'),
      path,
    ).toHaveCount(0)
  }
  expect(faults).toEqual([])

  // The session lives in localStorage. Without it the app has to ask for the password, which shows
  // that the account made by the form can be used again.
  await page.evaluate(() => localStorage.clear())
  await page.goto('/login')
  await enterPassword(page, 'paula@malerei-großmüller.example', password)
  await expect(page.getByRole('button', { name: 'Paula Winter' })).toBeVisible()
})

test('a firm removes the examples that it has started with in one click', async ({ page, request }) => {
  const email = 'paula@malerei-winter.example'
  const firm = { kind: 'firma', company: 'Malerei Winter', name: 'Paula Winter', acceptTerms: true }
  await request.post('/api/auth/signup', { data: { ...firm, email, password, sampleData: true } })
  await page.goto('/login')
  await enterPassword(page, email, password)
  await expect(page.getByRole('button', { name: 'Paula Winter' })).toBeVisible()
  await page.goto('/heute')
  await expect(page.getByText('Beispiel: Vertrag kündigen')).toBeVisible()
  const remove = page.getByRole('button', { name: 'Beispiele entfernen' })
  await remove.click()
  await expect(page.getByText('Beispiele entfernt.')).toBeVisible()
  // The confirmation says "Beispiele", without the colon, so it isn't counted here even while it
  // is still on the screen.
  await expect(page.getByText('Beispiel: ')).toHaveCount(0)
  await expect(remove).toHaveCount(0)
})

test('an invited person joins the firm, and a withdrawn invitation is refused', async ({ page, apiAs }) => {
  const admin = await apiAs('admin')
  // Gives the parsed answer, with the path to open and the id for withdrawing. With null for the
  // address the invitation is bound to nobody, and the page asks for an e-mail address.
  const invite = async (email: string | null) =>
    (await admin.post('/api/invites', { data: { email, role: 'member' } })).json()

  const withdrawn = await invite('tim@example.org')
  await admin.delete(`/api/invites/${withdrawn.invite.id}`)
  await page.goto(withdrawn.path)
  await expect(page.getByRole('heading', { name: 'Die Einladung gilt nicht mehr' })).toBeVisible()

  // A second, open invitation; the withdrawn one has no influence on it.
  await page.goto((await invite(null)).path)
  await expect(
    page.getByRole('heading', { name: 'Leyla Demir lädt Dich zu „Tischlerei Kessler“ ein' }),
  ).toBeVisible()
  await page.getByRole('button', { name: 'Einladung annehmen' }).click()
  await expect(page.getByRole('alert')).toHaveText('Bitte gib Deine E-Mail-Adresse an.')
  await page.getByLabel('E-Mail-Adresse').fill('lea@example.org')
  await page.getByLabel('Dein Name').fill('Lea Lang')
  await page.getByLabel('Neues Passwort').fill(password)
  await page.getByRole('button', { name: 'Einladung annehmen' }).click()
  await expect(page.getByRole('button', { name: 'Lea Lang' })).toBeVisible()
})

test('an invitation says whom it signs out on this device, and what that leaves unsent', async ({
  page,
  apiAs,
  signIn,
}) => {
  const { name } = demoPeople.member
  const admin = await apiAs('admin')
  const invitation = await admin.post('/api/invites', { data: { email: null, role: 'member' } })
  await signIn('member', '/erfassen')
  // Only sending a document fails, as on a dead line. Reading the list still works, so the screen
  // stays usable while the file waits on the device.
  await page.route('**/api/documents', (route) =>
    route.request().method() === 'POST' ? route.abort() : route.fallback(),
  )
  // The wait begins before the click, because a chooser that opens earlier than the wait would be
  // missed.
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Datei wählen' }).click()
  await (await choosing).setFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') })
  await expect(page.getByText('offline gespeichert').first()).toBeVisible()

  await page.goto((await invitation.json()).path)
  const warning = page.getByText(`meldet ${name} hier ab`)
  await expect(warning).toBeVisible()
  await page.getByLabel('E-Mail-Adresse').fill('lea@example.org')
  await page.getByLabel('Dein Name').fill('Lea Lang')
  await page.getByLabel('Neues Passwort').fill(password)
  await page.getByRole('button', { name: 'Einladung annehmen' }).click()
  const question = page.getByRole('dialog', { name: 'Noch nicht alles übertragen' })
  await expect(question).toContainText('1 Erfassung')
  await expect(question).toContainText(`wenn ${name} sich hier wieder anmeldet`)
  // Staying signed in leaves the invitation open and its form in place, which the next step goes
  // on filling in.
  await question.getByRole('button', { name: 'Angemeldet lassen' }).click()
  await expect(question).toBeHidden()

  // Now the invited address is that of the person signed in, so nobody would be signed out and the
  // warning has to go.
  await page.getByLabel('E-Mail-Adresse').fill(demoPeople.member.login)
  await expect(warning).toHaveCount(0)
})

test('who has an account joins with its password and its second factor', async ({ page, request }) => {
  const { login, totpSecret, name } = demoPeople.secondFactor
  const chief = { email: 'chef@malerei-winter.example', password }
  const firm = { ...chief, kind: 'firma', company: 'Malerei Winter', name: 'Paula Winter', acceptTerms: true }
  await request.post('/api/auth/signup', { data: firm })
  // The invitation must come from the new firm, so its founder's token is sent along explicitly.
  // The founder never signs in on the page.
  const { token } = await (await request.post('/api/auth/login', { data: chief })).json()
  const invitation = await request.post('/api/invites', {
    data: { email: login, role: 'guest' },
    headers: { Authorization: `Bearer ${token}` },
  })

  await page.goto((await invitation.json()).path)
  // The invited address already has an account, so the form wants the existing password and not a
  // new one.
  await page.getByLabel('Dein Passwort').fill(demoPassword)
  await page.getByRole('button', { name: 'Einladung annehmen' }).click()
  // The code is computed only now, since a time-based code is valid just for a short while.
  await page.getByLabel('Code', { exact: true }).fill(totpCode(totpSecret))
  await page.getByLabel('Code', { exact: true }).press('Enter')
  await expect(page.getByRole('button', { name })).toContainText('Malerei Winter')
})

test('anybody looks around the demo, which asks before it ends a session', async ({ page, signIn }) => {
  await page.goto('/demo')
  await expect(page.getByRole('button', { name: 'Demo-Gast' })).toBeVisible()
  const faults = watchFaults(page)
  await page.goto('/ablage')
  await expect(page.locator('#main').getByText('Lackwerk Süd 7731').first()).toBeVisible()
  await page.goto('/heute')
  await expect(
    page
      .locator('#main')
      .getByText(/Farbton/)
      .first(),
  ).toBeVisible()
  expect(faults).toEqual([])

  await signIn('owner')
  // There is a session of a real account now, so the demo has to offer the way back instead of
  // replacing it at once.
  await page.goto('/demo')
  await page.getByRole('link', { name: 'Lieber zurück' }).click()
  await expect(page.getByRole('button', { name: demoPeople.owner.name })).toBeVisible()
})

test('a new firm answers what Pendro asks, and is led round once', async ({ page, request }) => {
  const email = 'paula@malerei-winter.example'
  const firm = { kind: 'firma', company: 'Malerei Winter', name: 'Paula Winter', acceptTerms: true }
  await request.post('/api/auth/signup', { data: { ...firm, email, password } })
  await page.goto('/login')
  await enterPassword(page, email, password)

  const question = (name: string) => page.getByRole('group', { name })
  await question('Was ist Deine Rolle?')
    .getByRole('button', { name: /^Inhaber/ })
    .click()
  // These two questions need "Weiter" after the choice; the role before them and the form of
  // address after them go on with the choice alone.
  for (const [name, choice] of [
    ['Was erledigst Du meistens?', 'Mails schreiben'],
    ['Wo arbeitest Du?', 'Büro'],
  ] as const) {
    await question(name).getByRole('button', { name: choice }).click()
    await page.getByRole('button', { name: 'Weiter', exact: true }).last().click()
  }
  await question('Wie soll ich Dich ansprechen?').getByRole('button', { name: 'Mit Sie' }).click()

  const tour = page.getByRole('dialog', { name: 'Neuen Pendro anfangen' })
  await expect(tour).toBeVisible()
  // The end of the tour is saved by a PUT. Leaving the page before its answer could cut the saving
  // off, and the tour might then show again.
  const ended = page.waitForResponse((answer) => answer.request().method() === 'PUT')
  await tour.getByRole('button', { name: 'Beenden' }).click()
  await ended
  // Without this wait the missing tour would prove nothing, as it could be missing only because
  // the profile hasn't come yet.
  const checked = page.waitForResponse(/\/api\/profile$/)
  await page.goto('/einstellungen/persoenlich')
  await checked
  await expect(page.getByRole('radio', { name: 'Sie', exact: true })).toBeChecked()
  await expect(tour).toHaveCount(0)
})
