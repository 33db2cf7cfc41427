/*
 * Checks planned jobs and the master pause on the automations screen. The first test follows one
 * job from planning through a lost answer to two runs, whose results are read in a conversation.
 * The others cover the message for a job that is switched off and the pausing of everything,
 * including the server's refusal for a member.
 */
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

test('a weekly job is planned, run at once and read with Pendro', async ({ page, signIn }) => {
  await signIn('owner', '/automationen')
  await page.getByRole('radio', { name: 'Zeitplan' }).click()
  await page.getByRole('button', { name: 'Auftrag planen' }).click()

  const sheet = page.getByRole('dialog', { name: 'Auftrag planen' })
  // Sent empty first. The hint must be tied to the field as its accessible description, so that a
  // screen reader announces it too.
  await sheet.getByRole('button', { name: 'Planen' }).click()
  await expect(sheet.getByLabel('Auftrag an Vandrel')).toHaveAccessibleDescription('Was soll Vandrel tun?')
  await sheet.getByRole('button', { name: 'Offene Rechnungen' }).click()
  // Set up after the empty attempt and right before the click whose request it is meant to catch.
  await loseAnswer(page, '**/api/schedules')
  await sheet.getByRole('button', { name: 'Planen' }).click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  // Renamed between the failed attempt and the next one. The count of 2 further down then leaves
  // room for the earlier job and a single new one; a copy from the first attempt would make it 3.
  await sheet.getByLabel('Name').fill('Montags die Rechnungen')
  await expect(sheet).toContainText('Jeden Montag um 09:00 (deutsche Zeit)')
  await sheet.getByRole('button', { name: 'Planen' }).click()
  await expect(page.getByText('Geplant: Jeden Montag um 09:00.')).toBeVisible()
  await expect(page.getByRole('listitem').filter({ hasText: 'Jeden Montag um 09:00' })).toHaveCount(2) // one was there

  const job = page.getByRole('listitem').filter({ hasText: 'Montags die Rechnungen' })
  await expect(job).toContainText('nächster Lauf')
  await job.getByRole('button', { name: 'Jetzt ausführen' }).click()
  const result = page.getByRole('dialog', { name: 'Ergebnis: Montags die Rechnungen' })
  await expect(result).toContainText('€')
  // The answer must appear formatted, without the raw asterisks of Markdown bold text.
  await expect(result).not.toContainText('**')
  // Resolved at each click, so the same locator also serves the second run after going back.
  const toPendro = result.getByRole('button', { name: 'Im Pendro „Zeitplan“ ansehen' })
  await toPendro.click()
  await expect(page).toHaveURL(/\/c\//)
  const question = page.getByRole('article', { name: /^Du: Zeig mir die offenen Eingangsrechnungen/ })
  await expect(question).toHaveCount(1)

  await page.goBack()
  await job.getByRole('button', { name: 'Jetzt ausführen' }).click()
  await toPendro.click()
  await expect(question).toHaveCount(2) // each run answers there
})

// Saved without any change. The message has to add that the job is off, since saving alone does
// not switch it on.
test('a job that is off is not said to be planned when it is changed', async ({ page, signIn }) => {
  await signIn('owner', '/automationen?filter=zeitplan')
  const job = page.getByRole('listitem').filter({ hasText: 'Holzpreise vergleichen' })
  await job.getByRole('button', { name: 'Bearbeiten' }).click()
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('„Holzpreise vergleichen“ ist gespeichert, aber aus.')).toBeVisible()
})

test('all automations are paused and go on, and a member may not do that', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/automationen')
  const row = page.getByRole('listitem').filter({ hasText: 'Morgenbericht' })
  await expect(row).toContainText('Werktags, 7 Uhr')
  // The switch of a single automation is tried before the general pause, so its message cannot be
  // confused with the effect of the pause.
  await row.getByRole('switch', { name: 'Morgenbericht' }).uncheck()
  await expect(page.getByText('„Morgenbericht“ ist aus.')).toBeVisible()

  await page.getByRole('button', { name: 'Alle Automationen anhalten' }).click()
  await expect(page.getByText('Es startet nichts, bis Du fortsetzt.').first()).toBeVisible()
  await page.goto('/einstellungen/zeitplan') // it tells of next runs
  // The notice on this other page must lead back to where the automations can be resumed.
  await page
    .getByRole('status')
    .filter({ hasText: 'Alle Automationen sind gerade angehalten.' })
    .getByRole('link', { name: 'Ansehen' })
    .click()
  await page.getByRole('button', { name: 'Fortsetzen' }).click()
  await expect(page.getByText('Die Automationen laufen wieder.')).toBeVisible()

  // Sent straight to the server, because a button missing from the member's screen would not prove
  // that the action is forbidden. It comes after the owner has resumed, so the refusal is not due
  // to a pause already in force.
  const refused = await (await apiAs('member')).post('/api/automations/pause', { data: {} })
  expect(refused.status()).toBe(403)
})
