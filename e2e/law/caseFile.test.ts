/*
 * Takes one case file through two changes in the browser: a further party, who can only be added
 * after a conflict check, and the end of the mandate, which asks before it is noted. The file is
 * looked up through the API first, because its page is addressed by id.
 */
import { formatIsoDate, todayIso } from '@vandrel/shared'
import type { DeadlineBookList } from '@vandrel/shared/wire/law'
import { expect, test } from '../testing/fixtures'

test('a case file gets a further party after a fresh check, and the end of its mandate', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('lawyer')
  const book: DeadlineBookList = await (await api.get('/api/kanzlei/fristen?view=alle')).json()
  const file = book.items.find(({ case: found }) => found?.name.startsWith('Weidner'))!.case!
  await signIn('lawyer', `/projekte/${file.id}?tab=kanzlei`)

  const parties = page.getByRole('region', { name: 'Beteiligte' })
  await parties.getByRole('button', { name: 'Beteiligten hinzufügen' }).click()
  const take = parties.getByRole('button', { name: 'Zur Akte nehmen' })
  await parties.getByRole('textbox', { name: 'Name 1' }).fill('Erika Muster')
  // A name alone is not enough: the button stays locked until the check has been run.
  await expect(take).toBeDisabled()
  await parties.getByRole('button', { name: 'Prüfen' }).click()
  await expect(parties.getByText('Keine Kollision gefunden')).toBeVisible()
  await take.click()
  await expect(page.getByText('Erika Muster ist jetzt Beteiligter in der Akte.')).toBeVisible()
  await expect(parties.getByRole('listitem').filter({ hasText: 'Erika Muster' })).toBeVisible()

  const mandate = page.getByRole('region', { name: 'Mandat & Handakte' })
  await mandate.getByRole('button', { name: 'Mandatsende vermerken' }).click()
  const question = page.getByRole('dialog')
  // The question names a deadline of this file, so nobody ends the mandate without seeing it.
  await expect(question).toContainText('„Berufung einlegen“')
  // Cancelling must change nothing. The locator is resolved anew on each use, so it also fits the
  // dialog opened next.
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  await expect(mandate).toContainText('Mandat läuft noch')

  await mandate.getByRole('button', { name: 'Mandatsende vermerken' }).click()
  await question.getByRole('button', { name: 'Mandatsende vermerken' }).click()
  // Compares only a part of the text, up to the retention date, whose value is not checked here.
  await expect(mandate).toContainText(
    `Mandat beendet am ${formatIsoDate(todayIso())}. Handakte aufbewahren bis`,
  )
})
