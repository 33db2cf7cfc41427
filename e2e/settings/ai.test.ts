/*
 * Browser tests of the AI settings, the AI subscription and the developer's server pages. A test
 * signs one person in on its own page and, where a second person matters, takes another page from
 * openAs or an API client from apiAs, then compares what both sides get. Steps inside a test build
 * on each other, because a value stored early is what later lines read. For a second press after a
 * lost answer, the health route is aborted first, so that the page still holds its old state.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

test('one person gets an allowance of their own, and none is something else than the firm’s', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  await signIn('owner', '/einstellungen/ki-abo')
  const jonas = page
    .getByRole('region', { name: 'Je Person' })
    .getByRole('listitem')
    .filter({ hasText: 'Jonas Brand' })
  const sheet = page.getByRole('dialog', { name: 'Jonas Brand' })
  // Opens the sheet and types, but leaves saving to the caller, so a step can look at the sheet in
  // between. It needs the sheet closed, since it starts from the button in the row.
  async function allow(requests: string) {
    await jonas.getByRole('button', { name: 'Ändern' }).click()
    await sheet.getByLabel('Anfragen pro Monat').fill(requests)
  }
  const save = () => sheet.getByRole('button', { name: 'Speichern' }).click()

  // In German spelling the dot parts thousands, so this is one thousand five hundred, and the row
  // must show it in the same form.
  await allow('1.500')
  await save()
  await expect(jonas).toContainText('ca. 0 von 1.500 Anfragen')
  await expect(jonas).toContainText('eigener Wert')

  // The comma is the decimal sign, so one and a half is refused as no whole number. The sheet
  // stays open after that, which is why the next value goes straight into the field without allow.
  await allow('1,5')
  await save()
  await expect(page.getByText('Bitte eine ganze Zahl eintragen, z. B. 500 – oder leer lassen.')).toBeVisible()
  // Zero and empty mean different things: 0 is a value of one's own that cuts the person off,
  // while the empty field further down takes that value away and lets them share the firm's
  // requests.
  await sheet.getByLabel('Anfragen pro Monat').fill('0')
  await expect(sheet).toContainText('0 Anfragen')
  await save()
  await expect(jonas).toContainText('ca. 0 von 0 Anfragen')

  const member = await openAs('member', '/einstellungen/ki')
  const cutOff = member.getByText('Für Dich ist in diesem Monat kein KI-Kontingent vorgesehen.')
  await expect(cutOff).toBeVisible()

  await allow('')
  await expect(sheet).toContainText('wie die Firma')
  await save()
  await expect(jonas).toContainText('teilt die Anfragen der Firma')
  await member.goto('/einstellungen/ki-abo')
  await expect(member.getByText('kein eigenes Limit, Ihr teilt die Anfragen der Firma')).toBeVisible()
  await expect(member.getByText('Das KI-Abo der Firma verwalten Inhaber und Verwaltung.')).toBeVisible()
  const api = await apiAs('member')
  // The member can open the page, but the endpoints for managing it answer 403, so the limit
  // doesn't rest on what the page shows.
  for (const path of ['ai', 'ai-plan']) expect((await api.get(`/api/settings/${path}`)).status()).toBe(403)
})

test('a request for more is granted once, though the answer got lost', async ({ page, signIn }) => {
  await signIn('owner', '/einstellungen/ki-abo')
  await page.route('**/api/health', (route) => route.abort()) // the page doesn't load anew before the second press
  const sent = await loseAnswer(page, '**/decide')
  const grant = page.getByRole('button', { name: '5 € mehr geben' })
  await grant.click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  await grant.click()
  await expect(page.getByText('5 € mehr für diesen Monat – Bescheid ist raus.')).toBeVisible()
  await expect(grant).toBeHidden()
  // Read last, because the function gives the count as it stands at the call. Two presses must
  // leave it at one.
  expect(sent()).toBe(1)
})

test('her own amount, stored in another spelling, is no colleague’s, also after a lost answer', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/einstellungen/ki-abo')
  await page.getByLabel('Kontingent je Person').fill('12,50')
  await page.route('**/api/health', (route) => route.abort()) // the page doesn't find out before the second press
  await loseAnswer(page, '**/api/settings/ai-plan', 'PUT')
  const save = page.getByRole('button', { name: 'Speichern' })
  await save.click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  await save.click()
  await expect(page.getByText('Gespeichert.')).toBeVisible()
  // Checked after the success message, since toBeHidden passes at once while nothing has been
  // shown yet. The note would mean that 12,50 was taken for a value somebody else had stored.
  await expect(page.getByText('Inzwischen stand hier')).toBeHidden()
})

test('the firm’s choice of where data may go is kept, and can be taken back', async ({ page, signIn }) => {
  await signIn('owner', '/einstellungen/ki')
  await page.getByRole('button', { name: /^Erweitert/ }).click()
  const payroll = page.getByRole('combobox', { name: 'Personaldaten' })
  await payroll.click()
  await page.getByRole('option', { name: 'Nur lokal' }).click()
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Für Eure Firma eingestellt von Miriam Kessler.')).toBeVisible()
  await page.getByRole('button', { name: 'Probe senden' }).click()
  await expect(page.getByText('Auf diesem Rechner ist keine eingerichtet.')).toBeVisible()

  await page.getByRole('button', { name: 'Auf Grundeinstellung zurücksetzen' }).click()
  await page.getByRole('button', { name: 'Ja, zurücksetzen' }).click()
  await expect(page.getByText('Zurück auf der Grundeinstellung.')).toBeVisible()
  await expect(payroll).toContainText('Wie eingestellt')
})

test('two administrators who set where data may go keep each other’s choice, or hear of it', async ({
  page,
  signIn,
  openAs,
}) => {
  const choose = async (admin: Page, data: string, route: string) => {
    await admin.getByRole('combobox', { name: data }).click()
    await admin.getByRole('option', { name: route }).click()
    await admin.getByRole('button', { name: 'Speichern' }).click()
    await expect(admin.getByText('Gespeichert. Neue Anfragen nutzen').last()).toBeVisible() // beside the former one
  }
  await signIn('owner', '/einstellungen/ki')
  const leyla = await openAs('admin', '/einstellungen/ki')
  for (const admin of [page, leyla]) await admin.getByRole('button', { name: /^Erweitert/ }).click()
  // Both pages were opened before the first save, so each starts from old data. Health data and
  // finance are different fields and must both survive. Finance then goes from local, set by the
  // second administrator, to EU, set by the first, who has to be told.
  await choose(page, 'Gesundheitsdaten', 'Nur lokal')
  await choose(leyla, 'Finanzen', 'Nur lokal')
  await choose(page, 'Finanzen', 'Nur EU')
  await expect(page.getByText('Jemand hat diese Angaben inzwischen auch geändert.')).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: /^Erweitert/ }).click()
  await expect(page.getByRole('combobox', { name: 'Gesundheitsdaten' })).toHaveText('Nur lokal')
  await choose(leyla, 'Allgemeine', 'Nur lokal')
  // Her page never chose this value, so her last save must have brought in the other's. toHaveText
  // compares the whole label, whereas the option in choose is found by a part of it.
  await expect(leyla.getByRole('combobox', { name: 'Finanzen' })).toHaveText('Nur EU / eigene Server')
})

test('a developer runs the server from pages that nobody else can open', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  await signIn('developer', '/entwickler/speicher')
  await page
    .getByRole('row', { name: /^Datenordner/ })
    .getByRole('button', { name: 'Testen' })
    .click()
  await expect(page.getByText('„Datenordner“: Test bestanden.')).toBeVisible()
  await page.getByRole('tab', { name: 'Firmen' }).click()
  await expect(page.getByRole('row', { name: /^Tischlerei Kessler/ })).toBeVisible()

  await page.goto('/entwickler/betrieb')
  await page.getByLabel('Firmenname').fill('Kessler Betrieb')
  await page.getByRole('button', { name: 'Angaben speichern' }).click()
  await expect(page.getByText('Angaben gespeichert.')).toBeVisible()
  await page.getByRole('button', { name: 'Freigeben …' }).click()
  await page.getByRole('button', { name: 'Ja, freigeben' }).click()
  await expect(page.getByText(/^freigegeben /)).toBeVisible()
  await expect(page.getByLabel('Firmenname')).toHaveValue('Kessler Betrieb')

  await page.goto('/entwickler/handbuch')
  const book = page.frameLocator('iframe[title=Entwickler-Handbuch]')
  await expect(book.getByRole('heading', { name: 'Datenordner' })).toBeVisible()

  const owner = await openAs('owner', '/entwickler/betrieb')
  await expect(owner).toHaveURL('/')
  const api = await apiAs('owner')
  // These answer 404 where the AI settings gave 403, so the status doesn't tell an owner that such
  // paths exist.
  for (const path of ['betrieb', 'storage', 'storage/tenants', 'handbuch'])
    expect((await api.get(`/api/dev/${path}`)).status()).toBe(404)
})
