/*
 * Browser scenes that take a project from its creation to the archive, with its details, papers,
 * deadlines, calendar and channel. The page does what the signed-in user does, while API clients
 * from apiAs prepare data or play the colleague who changes something at the same time. Several
 * scenes look up seeded projects by name and build their addresses from the ids, so those names
 * have to exist on the server. Where a call has to fail, it is intercepted in the page, which
 * leaves the API clients untouched.
 */
import type { Page } from '@playwright/test'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { Router } from 'vue-router'
import { holdFileOver } from '../testing/fileDrag'
import { expect, test } from '../testing/fixtures'
import { shareWithGuest } from '../testing/shareWithGuest'

/**
 * Lookups that start here don't see what lies outside #main. Dialogs and status messages are
 * therefore looked up from the page itself.
 */
const main = (page: Page) => page.locator('#main')
/**
 * A string name matches as a part of the accessible name, so 'Fristen' still finds the tab once a
 * count such as 1 stands beside it.
 */
const tab = (page: Page, name: string | RegExp) => main(page).getByRole('tab', { name })
/**
 * An earlier message with the same text may still be on screen, so the last match is taken.
 */
const toast = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text }).last()

test('a new project gathers a paper, a deadline, its dates and its channel', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/projekte')
  await main(page).getByRole('button', { name: 'Neues Projekt' }).click()
  const sheet = page.getByRole('dialog', { name: 'Neues Projekt' })
  // Sent with an empty name on purpose: the sheet has to stay open and say what is missing.
  await sheet.getByRole('button', { name: 'Projekt anlegen' }).click()
  await expect(sheet.getByText('Bitte gib dem Projekt einen Namen.')).toBeVisible()
  await sheet.getByLabel('Name').fill('Treppe Aydin')
  // The hint about the taken name has to come from typing alone, as nothing is submitted between
  // the two steps.
  await expect(sheet.getByText('„Treppe Aydin“ gibt es schon. Schau unter „Erledigt“')).toBeVisible()
  await sheet.getByLabel('Name').fill('Halle Nord')
  await sheet.getByLabel('Nummer (optional)').fill('P-7')
  // Enter in a field has to submit the sheet just as the button does.
  await sheet.getByLabel('Nummer (optional)').press('Enter')
  await expect(page.getByRole('heading', { level: 1, name: 'Halle Nord' })).toBeVisible()
  await expect(page).toHaveTitle('Halle Nord – Vandrel')

  await main(page).getByRole('button', { name: 'Ausfüllen' }).click()
  const details = page.getByRole('dialog', { name: 'Projektangaben' })
  await details.getByLabel('Baustelle').fill('Hafenstraße 1')
  await details.getByRole('button', { name: 'Speichern' }).click()
  await expect(main(page).getByText('Hafenstraße 1')).toBeVisible()

  await test.step('what a colleague changes while the sheet is open stays', async () => {
    // The button reads 'Ausfüllen' while there are no details and 'Ändern' once there are some.
    await main(page).getByRole('button', { name: 'Ändern' }).click()
    await details.getByLabel('Bauleiter').fill('Tobias Renz')
    // The id is taken from the address of the open page: /projekte/abc becomes /api/cases/abc.
    // Using the pathname leaves out a query such as ?tab=.
    const address = `/api${new URL(page.url()).pathname.replace('projekte', 'cases')}`
    const data = { meta: { details: { baustelle: 'Hafenstraße 2' } } }
    // The colleague writes after the sheet was opened, so the sheet still holds 'Hafenstraße 1'
    // while the server has 'Hafenstraße 2'.
    await expect(await (await apiAs()).patch(address, { data })).toBeOK()
    // With times: 1, the first save fails as if the line were down and the second goes through.
    // The sheet has to keep its entries in between.
    await page.route(`**${address}`, (route) => route.abort(), { times: 1 })
    await details.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText(/^Keine Verbindung/)).toBeVisible()
    await details.getByRole('button', { name: 'Speichern' }).click()
    await expect(main(page).getByText('Tobias Renz')).toBeVisible()
    // Saving the Bauleiter must not carry the old Baustelle along. If the sheet sent all its
    // fields, 'Hafenstraße 1' would be back here.
    await expect(main(page).getByText('Hafenstraße 2')).toBeVisible()
  })

  // The file hovers until the returned function is called, which leaves time to look at the drop
  // hint.
  const letGo = await holdFileOver(main(page).getByRole('tablist', { name: 'Bereich' }), 'Bodenplatte.txt')
  await expect(page.getByText('In „Halle Nord“ ablegen')).toBeVisible()
  await letGo()
  const papers = main(page).getByRole('region', { name: 'Dokumente' })
  await expect(papers.getByRole('link', { name: 'Bodenplatte' })).toBeVisible()
  // Waits until the paper has been read. The link above has to be there first, as this check also
  // passes on a page that doesn't show the paper yet.
  await expect(papers.getByText('Wird gelesen')).toBeHidden()

  await tab(page, 'Fristen').click()
  await main(page).getByRole('button', { name: 'Frist anlegen' }).click()
  const deadline = page.getByRole('dialog', { name: 'Frist anlegen' })
  await deadline.getByLabel('Name').fill('Rohbau abnehmen')
  // The field takes a word for a date. Tomorrow also lies within the three months that the
  // calendar counts further down.
  await deadline.getByLabel('Fällig am').fill('morgen')
  await deadline.getByLabel('Notiz (optional)').fill('Frau Weiß, 07131 5550')
  await deadline.getByRole('button', { name: 'Frist anlegen' }).click()
  await expect(tab(page, 'Fristen')).toContainText('1')
  await expect(main(page).getByText('1 offene Frist')).toBeVisible()
  await expect(main(page).getByText('Frau Weiß, 07131 5550')).toBeVisible()

  await tab(page, 'Kalender').click()
  await expect(main(page).getByText('1 Eintrag in den nächsten drei Monaten')).toBeVisible()
  await expect(main(page).getByRole('button', { name: /Rohbau abnehmen/ })).toBeVisible()

  await tab(page, 'Team').click()
  await main(page).getByRole('button', { name: 'Kanal öffnen' }).click()
  await expect(page).toHaveURL(/\/team\/.+/)
  await expect(page.getByPlaceholder('Nachricht an #Halle Nord')).toBeVisible()
})

test('who enters a deadline that a colleague has entered already is told so', async ({
  page,
  signIn,
  apiAs,
}) => {
  // Next year keeps the date in the future whenever the scene runs. It is sent as year-03-08 and
  // has to be shown as 08.03.year.
  const year = new Date().getFullYear() + 1
  const theirs = { title: 'Arbeitsplatte bestellen', dueDate: `${year}-03-08`, kind: 'custom' }
  await expect(await (await apiAs('admin')).post('/api/deadlines', { data: theirs })).toBeOK()
  await signIn('owner', '/heute')
  await main(page).getByRole('button', { name: 'Frist anlegen' }).click()
  const name = page.getByRole('dialog').getByLabel('Name')
  // Lower case on purpose: the comparison has to ignore case, while the hint quotes the title as
  // the colleague wrote it.
  await name.fill('arbeitsplatte bestellen')
  // Checking the accessible description makes sure that the hint is tied to the field, not merely
  // printed near it.
  await expect(name).toHaveAccessibleDescription(`„Arbeitsplatte bestellen“ gibt es schon: 08.03.${year}.`)
})

test('the way back to another project closes the deadline that was begun in this one', async ({
  page,
  signIn,
  apiAs,
}) => {
  const projects: CaseRecord[] = await (await (await apiAs('owner')).get('/api/cases')).json()
  // The assertion behind find makes a missing project fail right here, not later on a wrong page.
  const pathOf = (name: string) => `/projekte/${projects.find((one) => one.name === name)!.id}?tab=fristen`
  await signIn('owner', pathOf('Küche Hofer'))
  await expect(main(page).locator('.deadline').first()).toBeVisible()
  // Moves on through the app's own router, reached by the property that Vue sets on its mount
  // element. page.goto would load a new document and drop the state this scene is about. When two
  // addresses match the same route, Vue Router keeps the component, so an open dialog doesn't
  // vanish by itself.
  await page.evaluate(
    (path) =>
      document
        .querySelector<Element & { __vue_app__?: { config: { globalProperties: { $router: Router } } } }>(
          '#app',
        )!
        .__vue_app__!.config.globalProperties.$router.push(path),
    pathOf('Praxis Lindner'),
  )
  await expect(page.getByRole('heading', { level: 1, name: 'Praxis Lindner' })).toBeVisible()
  await main(page).getByRole('button', { name: 'Frist anlegen' }).click()
  await expect(page.getByRole('dialog', { name: 'Frist anlegen' })).toBeVisible()
  await page.goBack()
  // The heading is awaited first, so that the dialog is judged on the project returned to.
  await expect(page.getByRole('heading', { level: 1, name: 'Küche Hofer' })).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a finished deadline moves at once, and comes back when the server refuses', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const projects: CaseRecord[] = await (await api.get('/api/cases')).json()
  const { id } = projects.find(({ name }) => name === 'Praxis Lindner')!
  await signIn('owner', `/projekte/${id}?tab=fristen`)
  // A locator is resolved anew at each use, so this row also holds after the reload further down.
  const row = main(page).locator('.deadline', { hasText: 'Abnahme Praxis Lindner' })
  const finish = () => row.getByRole('button', { name: 'Als erledigt markieren' }).click()

  // The star stands for one path segment: calls to a single deadline fail, the list at
  // /api/deadlines still loads.
  await page.route('**/api/deadlines/*', (route) => route.fulfill({ status: 500, json: {} }))
  await finish()
  await expect(page.getByRole('alert').first()).toBeVisible()
  // The button is back, so the row has returned to its open state after the refusal.
  await expect(row.getByRole('button', { name: 'Als erledigt markieren' })).toBeVisible()

  await page.unroute('**/api/deadlines/*')
  await finish()
  await expect(row).toContainText('erledigt')
  await toast(page, 'Erledigt.').getByRole('button', { name: 'Rückgängig' }).click()
  await expect(row.getByRole('button', { name: 'Als erledigt markieren' })).toBeVisible()

  await finish()
  // Waits for the message before the reload, which could otherwise cut off the request that the
  // click has just sent.
  await expect(toast(page, 'Erledigt.').first()).toBeVisible()
  await page.reload() // a slip that is noticed the next day
  // The undo in the message is gone after a reload, so the row has to offer a way back of its own.
  await row.getByRole('button', { name: 'Wieder öffnen' }).click()
  await expect(row.getByRole('button', { name: 'Als erledigt markieren' })).toBeVisible()

  await main(page).getByRole('button', { name: 'Abschließen' }).click()
  await expect(main(page).getByRole('button', { name: 'Archivieren' })).toBeVisible()
  await tab(page, 'Dokumente').click()
  // The address is compared as a whole, so ?tab=fristen has to be gone: the documents tab stands
  // at the bare address.
  await expect(page).toHaveURL(`/projekte/${id}`)
})

test('the list opens on what there is; a guest reads what is shared with them', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const projects: CaseRecord[] = await (await api.get('/api/cases')).json()
  // With each project archived, no open one is left, and the list has to select 'Archiv' by
  // itself.
  for (const { id } of projects) await api.patch(`/api/cases/${id}`, { data: { status: 'archived' } })
  await shareWithGuest(api, 'Treppe Aydin')
  await signIn('guest', '/projekte')
  await expect(main(page).getByRole('radio', { name: /Archiv/ })).toBeChecked()
  // Checked after the radio button, since a hidden button proves nothing while the page is still
  // loading.
  await expect(main(page).getByRole('button', { name: 'Neues Projekt' })).toBeHidden()

  await main(page)
    .getByRole('link', { name: /Treppe Aydin/ })
    .click()
  await expect(main(page).getByRole('region', { name: 'Überblick' })).toContainText('Archiv')
  await expect(main(page).getByRole('button', { name: 'Wieder öffnen' })).toBeHidden()
  await tab(page, 'Team').click()
  await expect(main(page).getByText('Mit einem Gastzugang kannst Du keinen Kanal anlegen.')).toBeVisible()

  // Shared once more, with a different third argument, while the guest's page stays open. The
  // guest goes on to the next tab without a reload.
  await shareWithGuest(api, 'Treppe Aydin', 'member')
  await tab(page, 'Pendro').click()
  await expect(main(page).getByRole('region', { name: 'Überblick' })).toBeHidden()
})
