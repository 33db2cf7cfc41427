/*
 * Makes the request behind a list fail and expects an error with a way to retry, not the sentence
 * for an empty list. Each entry of the table becomes one test, which then restores the line and
 * retries.
 */
import type { Page } from '@playwright/test'
import { expect, test, type Person } from '../testing/fixtures'

interface List {
  what: string
  person?: Person
  /** Else a paper's. */
  address?: string
  call: string
  open?: (page: Page) => Promise<unknown>
  /**
   * The sentence for an empty list; left out where there is none to look for.
   */
  none?: RegExp
}

const LISTS: List[] = [
  { what: 'the notes of a document', call: '**/api/documents/*/notes', none: /Noch keine Notiz/ },
  {
    what: 'the calendar’s subscription',
    address: '/kalender',
    call: '**/api/calendar/feed',
    open: (page: Page) => page.getByRole('button', { name: 'Abo fürs Handy' }).click(),
    none: /Noch kein Abo/,
  },
  {
    what: 'the mails that came in',
    address: '/einstellungen/mail-eingang',
    call: '**/api/mail/inbound',
    none: /Noch keine Mails/,
  },
  {
    what: 'the apps that have access',
    address: '/einstellungen/verbundene-apps',
    call: '**/api/connect/grants*',
    none: /Noch keine App verbunden/,
  },
  {
    what: 'what citizens have asked',
    person: 'director',
    address: '/poststelle',
    call: '**/api/poststelle/anliegen',
    none: /Noch keine Anliegen/,
  },
  {
    what: 'the groups of the team',
    address: '/einstellungen/team',
    call: '**/api/groups',
  },
  {
    what: 'the Pendros of a project',
    address: '/projekte',
    call: '**/api/cases/*/conversations',
    async open(page: Page) {
      await page
        .getByRole('main')
        .getByRole('link', { name: /Küche Hofer/ })
        .click()
      await page.getByRole('tab', { name: 'Pendro' }).click()
    },
    none: /Noch keine Pendro/,
  },
]

for (const { what, person = 'owner', address, call, open, none } of LISTS) {
  test(`${what}: not called empty when they could not be loaded`, async ({ page, signIn, apiAs }) => {
    // The first document serves entries that have no address of their own.
    const [paper] = (await (await (await apiAs('owner')).get('/api/documents')).json()).items
    // Blocked before signing in, so the very first load already fails.
    await page.route(call, (route) => route.abort())
    await signIn(person, address ?? `/dokument/${paper.id}`)
    await open?.(page)
    const failure = page.getByRole('alert').filter({ hasText: 'Das konnte ich gerade nicht laden.' })
    await expect(failure).toBeVisible()
    // Checked only once the failure is visible; during loading the sentence would be missing
    // anyway.
    if (none) await expect(page.getByText(none)).toBeHidden()

    await page.unroute(call)
    // Retries in place, without a reload, and the error has to go away.
    await failure.getByRole('button', { name: 'Nochmal' }).click()
    await expect(failure).toBeHidden()
  })
}
