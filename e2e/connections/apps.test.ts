/*
 * Checks how outside apps get and lose access: on the page where a person decides about a request,
 * in the list of connected apps, and through the firm's switch that forbids them all. The tests
 * move between the two addresses held in REQUEST and APPS, and use small helpers to find a named
 * region or answer an open dialog. A route stands in for the server's decision where a test needs
 * a failure or an unusual address to return to.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const REQUEST = '/verbinden/beispiel'
const APPS = '/einstellungen/verbundene-apps'
const region = (page: Page, name: string) => page.getByRole('region', { name })
/**
 * The search stays within the dialog, because the button that opened it can bear the same name, as
 * with Zurücknehmen and Abschalten.
 */
const confirm = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

test('an app gets one of three permissions, and loses it again', async ({ page, signIn }) => {
  await signIn('member')
  await page.goto(REQUEST)
  await expect(page.getByRole('heading', { name: 'Belegbote (Beispiel)' })).toBeVisible()
  await expect(page.getByText('als Jonas Brand bei Tischlerei Kessler.')).toBeVisible()
  await expect(page.getByRole('switch')).toHaveCount(3)
  await expect(page.getByRole('button', { name: 'Erlauben' })).toBeDisabled()

  await page.getByRole('switch', { name: 'Fristen sehen' }).check()
  // Only one decision fails, as times is 1. The switch must still be on afterwards, so that the
  // person can simply press again.
  await page.route('**/decision', (route) => route.fulfill({ status: 500 }), { times: 1 })
  // The button's name carries the number of permissions switched on; with none it is just
  // Erlauben, and disabled.
  const allow = page.getByRole('button', { name: '1 Berechtigung erlauben' })
  await allow.click()
  await expect(page.getByRole('alert').filter({ hasText: 'schiefgelaufen' })).toBeVisible()
  await expect(page.getByRole('switch', { name: 'Fristen sehen' })).toBeChecked()
  // Recording begins after the failed try, so the list holds only what the double click sends. A
  // single entry shows that the second click sends nothing more.
  const decisions: unknown[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/decision')) decisions.push(request.postDataJSON())
  })
  await allow.dblclick()
  await expect(page).toHaveURL(APPS)
  expect(decisions).toEqual([{ allow: true, scopes: ['deadlines.read'] }])

  const permissions = page.getByRole('list', { name: 'Berechtigungen von Belegbote (Beispiel)' })
  // One pattern in the array means exactly one entry: the two permissions that stayed off must not
  // appear.
  await expect(permissions.getByRole('listitem')).toHaveText([/^Fristen sehen/])
  await permissions.getByRole('button', { name: 'Zurücknehmen' }).click()
  await expect(page.getByRole('dialog')).toContainText('Das ist die letzte Berechtigung')
  await confirm(page, 'Zurücknehmen')
  await expect(permissions).toHaveCount(0)

  // A request can be decided once. Taking back its last permission doesn't open it again.
  await page.goto(REQUEST)
  await expect(page.getByRole('alert')).toContainText('schon entschieden')
})

test('the way back to an app runs nothing in ours', async ({ page, signIn }) => {
  await signIn('owner')
  await page.goto(REQUEST)
  // Following this address would run its script and empty the body, and the message expected below
  // would be gone with it.
  await page.route('**/decision', (route) =>
    route.fulfill({ json: { redirectUrl: 'javascript:document.body.replaceChildren()' } }),
  )
  await page.getByRole('button', { name: 'Ablehnen' }).click()
  await expect(page.getByText('Abgelehnt. Die App nennt keine sichere Adresse')).toBeVisible()
})

test('an administrator forbids outside apps: all lose their access, and none can be let in', async ({
  page,
  signIn,
}) => {
  await signIn('owner', APPS)
  const firm = region(page, 'Apps der Firma')
  const own = region(page, 'Deine verbundenen Apps')
  await own.getByRole('button', { name: 'Verlauf' }).click()
  await expect(page.getByRole('list', { name: 'Verlauf von Nachfasser' })).toContainText('Praxis Lindner')
  await expect(firm).toContainText('Jonas Brand · Dokumente lesen, Fristen sehen')

  const allowed = firm.getByRole('switch', { name: /^Fremde Apps erlauben/ })
  await allowed.click()
  // Cancelling first shows that a click on the switch settles nothing until the question is
  // answered with yes.
  await confirm(page, 'Abbrechen')
  await expect(allowed).toBeChecked()
  await allowed.click()
  await confirm(page, 'Ja, verbieten')
  await expect(allowed).not.toBeChecked()
  // The ban also ends connections that already exist, the colleague's as well as the owner's own,
  // and the page shows it without a reload.
  await expect(firm).toContainText('Sonst hat niemand im Team eine App verbunden.')
  await expect(own).toContainText('Noch keine App verbunden.')

  await page.goto(REQUEST)
  await expect(page.getByText('Eure Firma erlaubt keine fremden Apps.')).toBeVisible()
  await expect(page.getByRole('switch')).toHaveCount(0)
  // Refusing stays possible under the ban, although there is no permission left to choose.
  await page.getByRole('button', { name: 'Ablehnen' }).click()
  await expect(page).toHaveURL(APPS)
})

test('what an app proposes becomes a task only on a yes; the firm’s own app gets its secret once', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', APPS)
  await region(page, 'Vorschläge von Apps').getByRole('button', { name: 'Aufgabe anlegen' }).click()
  await expect(region(page, 'Vorschläge von Apps')).toHaveCount(0)
  // Asked through the API, so the task is known to be stored and not merely announced on the page.
  const tasks = await (await (await apiAs('owner')).get('/api/tasks')).text()
  expect(tasks).toContain('Hofer wegen Einbauschrank anrufen')

  const form = region(page, 'Eigene App anmelden')
  await form.getByLabel('Name der App').fill('Lager')
  // One field takes several addresses separated by a blank, including one with a scheme of its own
  // instead of https.
  await form.getByLabel('Rückleit-Adressen').fill('https://lager.example/a lager://b')
  await form.getByRole('button', { name: 'App anmelden' }).click()
  await expect(form.getByLabel('Client-Secret', { exact: true })).toHaveValue(/^vandrel_/)
  await form.getByRole('button', { name: 'Fertig' }).click()
  await form.getByRole('button', { name: 'Abschalten' }).click()
  await confirm(page, 'Abschalten')
  await expect(form.getByRole('listitem')).toContainText('abgeschaltet')
})
