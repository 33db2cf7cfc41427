/*
 * Makes things through the screens while the answer to the first press gets lost, and then asks
 * the API how many there are. The table CREATIONS drives one test per entry: fill prepares the
 * form, the same button is pressed twice, and list must hold exactly one new thing. The last test
 * alters the input between the two presses, where a channel has to end up corrected, while
 * invitations and deadlines may exist twice as long as the page says so.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { PersonRecordList } from '@vandrel/shared/wire/persons'
import type { TeamChannel } from '@vandrel/shared/wire/team'
import type { APIRequestContext, Locator, Page } from '@playwright/test'
import { expect, test, type Person } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { notesOn } from '../notes/notesPage'
import { teamOn } from '../team/teamPage'

/**
 * Held in memory as the content of turm.png, so the photo entry needs no file on disk.
 */
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/**
 * One row of the table. The test signs in as person at address, runs fill, presses the button, and
 * counts the entries from list whose JSON contains text.
 */
interface Creation {
  what: string
  person?: Person
  address: string
  /** The call that makes it. */
  call: string
  /**
   * Gets the API as well, because some forms need something that has to be made or looked up
   * first, such as a letter or the id of a paper.
   */
  fill: (page: Page, api: APIRequestContext) => Promise<unknown>
  press: string
  /** What tells that it has worked; else its sheet closes. */
  done?: string | RegExp
  /** Where all of them are listed, and what the new one holds. */
  list: (api: APIRequestContext, page: Page) => Promise<object[]>
  text: string
}

/**
 * Puts /api before the path and parses the body without looking at the status, so a refused call
 * shows up only where its content is used.
 */
const read = async (api: APIRequestContext, path: string) => (await api.get(`/api${path}`)).json()
/**
 * Takes the last part of the path: /dokument/abc gives abc. A query string does not disturb it,
 * since only pathname is split.
 */
const idOf = (page: Page) => new URL(page.url()).pathname.split('/').at(-1)

const CREATIONS: Creation[] = [
  {
    what: 'an account',
    address: '/verwaltung',
    call: '**/api/admin/accounts',
    async fill(page) {
      await page.getByRole('button', { name: 'Konto ohne E-Mail anlegen' }).click()
      await page.getByRole('dialog').getByLabel('Name', { exact: true }).fill('Anna Roth')
      // Nobody types the login name here; the form derives it from the name. Waiting for it keeps
      // the press from coming before the form is complete.
      await expect(page.getByLabel('Anmeldename')).toHaveValue(/\.anna\.roth$/)
    },
    press: 'Anlegen',
    done: /^([A-Z2-9]{4}-){2}[A-Z2-9]{4}$/,
    list: async (api) => (await read(api, '/admin/people')).items,
    text: 'Anna Roth',
  },
  {
    what: 'an onboarding',
    address: '/einstellungen/onboarding',
    call: '**/api/onboardings',
    async fill(page) {
      await page.getByLabel('Name', { exact: true }).fill('Nele Amsel')
      // Counted from today, so the day lies three weeks ahead whenever the test runs.
      await page.getByLabel('Erster Arbeitstag').fill(formatIsoDate(addDays(todayIso(), 21)))
    },
    press: 'Onboarding starten',
    done: /^Onboarding steht/,
    list: async (api) => (await read(api, '/onboardings')).items,
    text: 'Nele Amsel',
  },
  {
    what: 'a notebook',
    address: '/notizen',
    call: '**/api/notebooks',
    async fill(page) {
      await notesOn(page).book('Neues Notizbuch').click()
      await page.getByLabel('Name', { exact: true }).fill('Preise')
    },
    press: 'Anlegen',
    // This address answers with the bare array; others wrap theirs in items or channels, which
    // their list has to unwrap.
    list: (api) => read(api, '/notebooks'),
    text: 'Preise',
  },
  {
    what: 'a channel',
    address: '/team',
    call: '**/api/team/channels',
    async fill(page) {
      await page.getByRole('button', { name: 'Neu', exact: true }).click()
      await page.getByRole('radio', { name: 'Kanal', exact: true }).click()
      await page.getByRole('textbox', { name: 'Name' }).fill('Holzmesse')
    },
    press: 'Kanal anlegen',
    list: async (api) => (await read(api, '/team/channels')).channels,
    text: 'Holzmesse',
  },
  {
    what: 'a task from a message',
    address: '/team',
    call: '**/messages/*/actions',
    async fill(page) {
      await teamOn(page)
        .channel(/Küche Hofer/)
        .click()
      await teamOn(page).choose('Brandner war da.', 'Aufgabe daraus')
      await page.getByRole('textbox', { name: 'Aufgabe' }).fill('Lieferschein prüfen')
    },
    press: 'Aufgabe anlegen',
    // The task is made from a message but counted among the tasks, where a doubled one would show.
    list: (api) => read(api, '/tasks'),
    text: 'Lieferschein prüfen',
  },
  {
    what: 'a project',
    address: '/projekte',
    call: '**/api/cases',
    async fill(page) {
      await page.getByRole('main').getByRole('button', { name: 'Neues Projekt' }).click()
      await page.getByRole('dialog').getByLabel('Name').fill('Halle Nord')
    },
    press: 'Projekt anlegen',
    list: (api) => read(api, '/cases'),
    text: 'Halle Nord',
  },
  {
    what: 'a stamp',
    address: '/ablage',
    call: '**/stamps',
    async fill(page, api) {
      // Stamping needs a filed PDF, so one is looked up among the first 50 papers and opened in
      // place of /ablage. Without such a paper the test stops at reading its id.
      const { items } = await read(api, '/documents?limit=50')
      const isPdf = ({ mime, status }: Record<string, string>) =>
        mime === 'application/pdf' && status === 'filed'
      await page.goto(`/dokument/${items.find(isPdf).id}`)
    },
    press: 'Bezahlt',
    done: /^Gestempelt: Bezahlt/,
    // Reads the id back from the address, since fill has left the page on the paper. The button
    // says Bezahlt, but the API lists the stamp as paid.
    list: async (api, page) => (await read(api, `/documents/${idOf(page)}/stamps`)).items,
    text: 'paid',
  },
  {
    what: 'a round of co-signers',
    person: 'staff',
    address: '/poststelle',
    call: '**/umlaeufe',
    async fill(page, api) {
      // The letter is made after the page was opened, so the form has to offer it without a
      // reload.
      await api.post('/api/editor-docs', { data: { kind: 'letter', title: 'Bescheid Zaun' } })
      await page.getByRole('button', { name: 'Umlauf', exact: true }).click()
      // With as const each pair stays a tuple, so label is a string and name a pattern; otherwise
      // both would have the mixed type.
      for (const [label, name] of [
        ['Entwurf aus', /Bescheid Zaun/],
        ['Station hinzufügen', /^Ruth Albers/],
      ] as const) {
        await page.getByRole('combobox', { name: label }).click()
        await page.getByRole('listbox', { name: label }).getByRole('option', { name }).click()
      }
    },
    press: 'Umlauf starten',
    list: async (api) => (await read(api, '/poststelle/umlaeufe')).items,
    text: 'Bescheid Zaun',
  },
  {
    what: 'an observation with its photo',
    person: 'staff',
    address: '/akten',
    call: '**/foto',
    // Only the call ending in /foto loses its answer, yet the count goes by the observation's
    // text. A second press that wrote the observation again would therefore be noticed.
    async fill(page) {
      await page.getByRole('button', { name: 'Mila Hartung' }).click()
      await page.getByRole('textbox', { name: 'Beobachtung' }).fill('Baut hohe Türme.')
      // The wait starts before the click, because the event could otherwise have passed before
      // anyone listens.
      const chooser = page.waitForEvent('filechooser')
      await page.getByRole('button', { name: 'Foto dazu' }).click()
      await (await chooser).setFiles({ name: 'turm.png', mimeType: 'image/png', buffer: PHOTO })
      // The preview tells that the page has taken up the file; pressing earlier could send the
      // entry without it.
      await expect(page.getByAltText('Gewähltes Foto')).toBeVisible()
    },
    press: 'Eintragen',
    done: /^Foto liegt im Portfolio/,
    // Needs two calls: the list of records gives Mila's id, and her own record then gives the
    // entries.
    async list(api) {
      const { items }: PersonRecordList = await read(api, '/akten?kind=kind')
      const mila = items.find(({ name }) => name === 'Mila Hartung')!
      return (await read(api, `/akten/${mila.id}`)).items
    },
    text: 'Baut hohe Türme.',
  },
  {
    what: 'the draft of a mail',
    address: '/postfach',
    call: '**/api/mail/drafts',
    async fill(page) {
      const mails = page.getByRole('complementary', { name: 'Mails' })
      await mails.getByRole('button', { name: 'Montagetermin Küche' }).click()
      await page.getByRole('button', { name: 'Antworten' }).click()
      await page.getByRole('textbox', { name: 'Text' }).fill('Ja, Donnerstag um 14 Uhr.')
    },
    press: 'Entwurf anlegen',
    done: /^Der Entwurf liegt in Outlook/,
    // The drafts folder is found by its wellKnown mark, not by its displayed name. The new draft
    // has to be among the 50 messages asked for.
    async list(api) {
      const folders: { id: string; wellKnown?: string }[] = await read(api, '/mail/folders')
      const drafts = folders.find(({ wellKnown }) => wellKnown === 'drafts')!
      return (await read(api, `/mail/messages?limit=50&folder=${drafts.id}`)).items
    },
    text: 'Ja, Donnerstag um 14 Uhr.',
  },
  {
    what: 'a key for another program',
    address: '/einstellungen/schnittstellen',
    call: '**/api/api-keys',
    fill: (page) => page.getByRole('region', { name: 'API-Schlüssel' }).getByLabel('Name').fill('Kasse'),
    press: 'Anlegen',
    done: 'API-Schlüssel „Kasse“',
    // Revoked keys don't count. A second press may thus replace the first key, as long as exactly
    // one valid key is left.
    list: async (api) =>
      (await read(api, '/api-keys')).items.filter(
        ({ revokedAt }: { revokedAt: string | null }) => !revokedAt,
      ),
    text: 'Kasse',
  },
]

for (const { what, person = 'owner', address, call, fill, press, done, list, text } of CREATIONS) {
  test(`${what} whose answer got lost is there once after a second press`, async ({
    page,
    signIn,
    apiAs,
  }) => {
    // The same person works the page and asks the API, so the count covers what that person may
    // see.
    const api = await apiAs(person)
    await signIn(person, address)
    await fill(page, api)
    const button = page.getByRole('button', { name: press, exact: true }).first()
    // Set up only after fill, so that calls made while filling are left alone and the loss hits
    // the press.
    await loseAnswer(page, call)
    await button.click()
    await expect(page.getByText(/^Keine Verbindung zum Server/).first()).toBeVisible()
    await button.click()
    // A creation without done is taken as finished when no dialog is left. With done, the text
    // must appear.
    if (done) await expect(page.getByText(done).first()).toBeVisible()
    else await expect(page.getByRole('dialog')).toHaveCount(0)
    // Searching the whole JSON spares each row from naming the field that holds its text. No match
    // means that nothing was kept, two mean that the second press made another.
    const made = (await list(api, page)).filter((one) => JSON.stringify(one).includes(text))
    expect(made).toHaveLength(1)
  })
}

test('who changes a word after a lost answer gets one channel, and is told of two invitations and deadlines', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const sheet = page.getByRole('dialog')
  // Sends the wrong word, loses the answer, and sends the right one from the same open form. It
  // checks no result, because the outcome differs among the three callers.
  async function correct(field: Locator, button: Locator, call: string, [wrong, right]: [string, string]) {
    await loseAnswer(page, call)
    await field.fill(wrong)
    await button.click()
    await expect(page.getByText(/^Keine Verbindung zum Server/).first()).toBeVisible()
    await field.fill(right)
    await button.click()
  }

  await signIn('owner', '/team')
  await page.getByRole('button', { name: 'Neu', exact: true }).click()
  await sheet.getByRole('radio', { name: 'Kanal', exact: true }).click()
  const channel = sheet.getByRole('button', { name: 'Kanal anlegen' })
  await correct(sheet.getByLabel('Name'), channel, '**/api/team/channels', ['Holzmese', 'Holzmesse'])
  await expect(sheet).toHaveCount(0)
  const { channels } = await read(api, '/team/channels')
  // The prefix Holzm fits both Holzmese and Holzmesse, and the expected array has one element. So
  // the test fails if the misspelt channel stays beside the right one or alone.
  expect(channels.filter(({ name }: TeamChannel) => name.startsWith('Holzm'))).toMatchObject([
    { name: 'Holzmesse' },
  ])

  await page.goto('/einstellungen/team')
  const address = page.getByLabel('E-Mail-Adresse (optional)')
  const invite = page.getByRole('button', { name: 'Einladung erstellen' })
  await correct(address, invite, '**/api/invites', ['lea@bau.exampel', 'lea@bau.example'])
  // An invitation to another address is a second invitation, so the first one stays valid and the
  // page has to name it.
  await expect(page.getByText(/^Auch die Einladung an lea@bau.exampel gilt/)).toBeVisible()
  const open = page.getByRole('region', { name: 'Offene Einladungen' })
  for (const invited of ['lea@bau.example', 'lea@bau.exampel']) await expect(open).toContainText(invited)

  await page.goto('/heute')
  await page.getByRole('button', { name: 'Frist anlegen' }).first().click()
  // The date is filled in before the first press, so that only the name differs between the two
  // attempts.
  await sheet
    .getByLabel('Fällig am')
    .first()
    .fill(formatIsoDate(addDays(todayIso(), 21)))
  const deadline = sheet.getByRole('button', { name: 'Frist anlegen' })
  await correct(sheet.getByLabel('Name'), deadline, '**/api/deadlines', ['Einspruhc', 'Einspruch'])
  await expect(page.getByText(/^Auch Dein erster Versuch wurde gespeichert/)).toBeVisible()
})
