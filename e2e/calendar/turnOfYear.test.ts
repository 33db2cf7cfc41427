/*
 * Takes one employee's leave request, a sick note and a deadline across New Year. The first half
 * runs in late December on the fixture's server; then that server stops, the day is set to 3
 * January and a second one starts on the same data. Balances read at the beginning serve as the
 * expected figures at the end, so no fixed number of leave days is assumed.
 */
import { startServer } from '@vandrel/local-server'
import { expect, test } from '../testing/fixtures'
import { runFolders } from '../testing/runFolders'
import { endSetDay, setDay } from '../testing/setDay'
import { nowList, nowRow } from '../today/todayPage'

// Runs after a failed test too, which a last line in the test would not.
test.afterEach(endSetDay)

test('leave, sickness and a deadline over the turn of the year', async ({
  page,
  signIn,
  apiAs,
  server,
  data,
}) => {
  const year = new Date().getFullYear()
  const teamCalendar = (day: string) => `/kalender?ansicht=team&ab=${day}`
  const timeline = page.getByRole('grid', { name: 'Abwesenheiten im Team' })
  // Takes the value directly after its term. The term may be part of a longer one, but it must fit
  // a single `dt`, or the check fails as ambiguous.
  const figure = (term: string) => page.locator('dt', { hasText: term }).locator('+ dd')
  const dialog = (name: string) => page.getByRole('dialog', { name })
  // Pass the dialog where its button shares a name with one on the page, as "Krank melden" does.
  const press = (name: string | RegExp, within = page.locator('body')) =>
    within.getByRole('button', { name, exact: true }).click()

  await setDay(page, `${year}-12-27`)
  const member = await apiAs('member')
  const balanceIn = async (wanted: number) =>
    (await member.get(`/api/absences/balance?year=${wanted}`)).json()
  // Must be read before the request is sent, since both years' figures are the baseline.
  const { remaining } = await balanceIn(year)
  const next = await balanceIn(year + 1)
  await member.post('/api/deadlines', { data: { title: 'Angebot Hofer', dueDate: `${year + 1}-01-05` } })

  await signIn('member', teamCalendar(`${year + 1}-02-10`))
  await timeline
    .getByRole('gridcell', { name: /^Jonas Brand, Dienstag/ })
    .first()
    .click()
  await expect(dialog('Abwesenheit eintragen')).toContainText(
    `Rest danach ${next.remaining - next.requested - 1} Tage`,
  )
  await press('Antrag senden', dialog('Abwesenheit eintragen'))
  await expect(timeline.getByRole('button', { name: /^Jonas Brand: Urlaub, beantragt/ })).toBeVisible()

  await signIn('owner', '/heute')
  const more = nowList(page).getByRole('button', { name: /^Alle anzeigen/ })
  await more.click()
  // The month keeps other leave of the same person apart.
  const request = nowRow(page, 'Jonas Brand: Urlaub').filter({ hasText: `.02.${year + 1}` })
  await press('Freigeben', request)
  await expect(request).toBeHidden()

  // What is due comes up when the server looks, once a minute and at its start.
  await server.stop()
  await setDay(page, `${year + 1}-01-03`)
  const port = Number(new URL(server.url).port)
  // The same port keeps the page's address valid, and the same data carries over the approved
  // leave and the deadline.
  const nextYear = await startServer({ data, client: runFolders.client, port })
  try {
    await signIn('member', teamCalendar(`${year + 1}-01-03`))
    await expect(page.getByRole('heading', { name: `Dein Urlaubskonto ${year + 1}` })).toBeVisible()
    // What was left of the old year comes back as the carry-over.
    await expect(figure('Übertrag bis 31.03.')).toHaveText(String(remaining))
    await expect(figure('Geplant')).toHaveText('1')
    await expect(figure('Rest')).toHaveText(String(next.remaining - 1))

    await press('Krank melden')
    await press('Morgen', dialog('Krank melden'))
    await press('Krank melden', dialog('Krank melden'))
    await press('Fertig', dialog('Krank melden'))
    await expect(timeline.getByRole('button', { name: 'Jonas Brand: Krank, 03.01.–04.01.' })).toBeVisible()

    await page.goto('/ereignisse')
    await page.getByText('Angebot Hofer').click()
    await expect(nowRow(page, 'Angebot Hofer')).toBeVisible()
    await press('Erledigt', nowRow(page, 'Angebot Hofer'))
    await expect(nowRow(page, 'Angebot Hofer')).toBeHidden()
  } finally {
    await nextYear.stop()
  }
})
