/*
 * Checks that a screen left open catches up with what others did meanwhile. The first test walks
 * through LISTS: prepare makes or finds an entry through the API and returns a function that later
 * changes it, the page shows the entry, the change is made, and comeBack must make it vanish. The
 * other two tests do the same for the number beside a link and for the projects offered in a form.
 */
import type { APIRequestContext, APIResponse } from '@playwright/test'
import type { BankOverview } from '@vandrel/shared/wire/bank'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

/**
 * Takes the promise of the response, so the callers can hand over the post itself and await once.
 */
const idOf = async (made: Promise<{ json(): Promise<{ id: string }> }>) => (await (await made).json()).id

/** Each sees to it that the list shows the name, and gives what is done to it on another device. */
const LISTS: [
  path: string,
  name: string,
  prepare: (api: APIRequestContext) => Promise<() => Promise<APIResponse>>,
][] = [
  [
    '/projekte',
    'Halle Nrod',
    async (api) => {
      // The entry is renamed, not deleted. From Nrod to Nord, the old name must leave the list
      // just as a deleted entry would.
      const id = await idOf(api.post('/api/cases', { data: { name: 'Halle Nrod', kind: 'project' } }))
      return () => api.patch(`/api/cases/${id}`, { data: { name: 'Halle Nord' } })
    },
  ],
  [
    '/dokumente',
    'Kranbrief',
    async (api) => {
      const id = await idOf(api.post('/api/editor-docs', { data: { title: 'Kranbrief', kind: 'letter' } }))
      return () => api.delete(`/api/editor-docs/${id}`)
    },
  ],
  [
    '/suche?q=Kranplan',
    'Kranplan',
    async (api) => {
      const file = { name: 'Kranplan.txt', mimeType: 'text/plain', buffer: Buffer.from('Kranplan') }
      const { document } = await (await api.post('/api/documents', { multipart: { file } })).json()
      // The upload may be answered before the search knows the paper, so its total is polled until
      // it is 1. Opening the page earlier could show an empty result.
      const hits = async () => (await (await api.get('/api/search?q=Kranplan')).json()).total
      await expect.poll(hits).toBe(1)
      return () => api.post(`/api/documents/${document.id}/trash`, { data: {} })
    },
  ],
  [
    '/bank',
    'Tankstelle am Neckar',
    async (api) => {
      const { unmatched }: BankOverview = await (await api.get('/api/bank')).json()
      // This booking is not made here; it has to be among the unmatched ones already, and ignoring
      // it takes it off the list.
      const booking = unmatched.find(({ counterpartyName }) => counterpartyName === 'Tankstelle am Neckar')!
      return () => api.post(`/api/bank/transactions/${booking.id}/ignore`)
    },
  ],
  [
    '/automationen?filter=ablaeufe',
    'Belege sortieren',
    async (api) => {
      const id = await idOf(api.post('/api/workflows', { data: { name: 'Belege sortieren' } }))
      return () => api.delete(`/api/workflows/${id}`)
    },
  ],
  [
    '/erfassen',
    'Reklamationen',
    async (api) => {
      const data = { name: 'Reklamationen', folderId: null, rules: [], presets: {} }
      const id = await idOf(api.post('/api/dropzones', { data }))
      return () => api.delete(`/api/dropzones/${id}`)
    },
  ],
  [
    '/einstellungen/team',
    'Montage Nord',
    async (api) => {
      const id = await idOf(api.post('/api/groups', { data: { name: 'Montage Nord', userIds: [] } }))
      return () => api.delete(`/api/groups/${id}`)
    },
  ],
]

test('a list that stays open shows what was done to it elsewhere when the app comes back', async ({
  page,
  signIn,
  apiAs,
}) => {
  const elsewhere = await apiAs()
  await signIn('owner')
  for (const [path, name, prepare] of LISTS) {
    await test.step(path, async () => {
      // Has to come before goto, so that the page loads its list with the entry already in it.
      const change = await prepare(elsewhere)
      await page.goto(path)
      const shown = page.locator('#main').getByText(name).first()
      await expect(shown).toBeVisible()
      // The change is sent again until it succeeds, so it must be one that can be repeated after a
      // refusal.
      await expect(async () => expect(await change()).toBeOK()).toPass() // a paper is read first
      // The open list still shows the old state here. That makes the disappearance below the
      // effect of comeBack and not of the change alone.
      await expect(shown).toBeVisible()
      await comeBack(page)
      await expect(shown).toBeHidden()
    })
  }
})

test('the number beside "Heute" counts what came while another screen stayed open', async ({
  page,
  signIn,
  apiAs,
}) => {
  const member = await apiAs('member')
  await signIn('owner', '/inventar')
  const today = page.getByRole('navigation').getByRole('link', { name: /^Heute/ })
  await expect(today).toContainText(/\d/)
  // Number turns the match into its text and then into a number: "Heute 3" gives 3. Without a
  // digit exec returns null, which counts as 0, so the line above waits for a digit first.
  const count = async () => Number(/\d+/.exec(await today.innerText()))
  const before = await count()
  // The member asks for approval, and the owner's number has to rise by exactly one.
  expect(await member.post('/api/tasks/request-approval', { data: { title: 'Hobelmesser' } })).toBeOK()
  await comeBack(page)
  await expect.poll(count).toBe(before + 1)
})

test('a project that was made elsewhere can be chosen on a screen that stays open', async ({
  page,
  signIn,
  apiAs,
}) => {
  const elsewhere = await apiAs()
  const make = async (name: string) =>
    expect(await elsewhere.post('/api/cases', { data: { name, kind: 'project' } })).toBeOK()
  // Opens the choice, looks for the project and closes the choice again with Escape, leaving
  // nothing selected.
  const offersProject = async (field: string, name: string) => {
    await page.getByRole('combobox', { name: field }).click()
    await expect(page.getByRole('option', { name })).toBeVisible()
    await page.keyboard.press('Escape')
  }

  await signIn('owner', '/kalender')
  await page.getByRole('button', { name: 'Neuer Termin', exact: true }).first().click()
  await offersProject('Projekt', 'Küche Hofer')
  // The Escape in offersProject was for the choice; this one is for the form, which is opened anew
  // below. In the calendar that reopening has to be enough, without comeBack.
  await page.keyboard.press('Escape')
  await make('Dach Müller')
  await page.getByRole('button', { name: 'Neuer Termin', exact: true }).first().click()
  await offersProject('Projekt', 'Dach Müller')

  await page.goto('/erfassen')
  await offersProject('Projekt zuordnen', 'Dach Müller')
  // On this screen the field stays in place and is not reopened, so comeBack has to bring in the
  // new project.
  await make('Dach Moser')
  await comeBack(page)
  await offersProject('Projekt zuordnen', 'Dach Moser')
})
