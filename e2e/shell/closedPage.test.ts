/*
 * Checks that text typed into a form is kept on the device when the page goes away, and that it is
 * dropped once the server has it. Two tables generate most of the tests, and two single ones cover
 * a date left half typed and a note whose answer was lost. The usual path is to sign in, open the
 * form, fill it, wait until the draft is written, reload, open the form again and compare. The
 * fixed waits are part of that order: a reload that comes too early would find no draft.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * Keeps the openers apart from links and buttons of the same name in the frame around the view.
 */
const main = (page: Page) => page.getByRole('main')

/**
 * One form and the way to it. A reload closes the form, so `open` has to work from a fresh load of
 * `address` and is called once after each load.
 */
interface Form {
  what: string
  address: string
  open: (page: Page) => Promise<unknown>
  /** What is typed, by the names of the fields. */
  typed: Record<string, string>
  /**
   * Name of the button that saves; it may be the same as that of the button that opens the form.
   */
  press: string
  /**
   * Pattern of the request that saves, whose answer is made to get lost.
   */
  call: string
}

const FORMS: Form[] = [
  {
    what: 'a project',
    address: '/projekte',
    open: (page) => main(page).getByRole('button', { name: 'Neues Projekt' }).click(),
    typed: { Name: 'Halle Nord' },
    press: 'Projekt anlegen',
    call: '**/api/cases',
  },
  {
    what: 'a job',
    address: '/zeitplan',
    open: (page) => main(page).getByRole('button', { name: 'Auftrag planen' }).click(),
    typed: { Name: 'Mahnlauf', 'Auftrag an Vandrel': 'Fasse die offenen Rechnungen zusammen.' },
    press: 'Planen',
    call: '**/api/schedules',
  },
  {
    what: 'know-how',
    address: '/einstellungen/pendro',
    open: (page) => main(page).getByRole('button', { name: 'Neues Fachwissen' }).click(),
    typed: {
      Fachgebiet: 'Treppenbau',
      'Was Vandrel hier wissen und beachten soll': 'Stufen nach DIN 18065.',
    },
    press: 'Speichern',
    call: '**/api/pendros',
  },
  {
    what: 'an own action',
    address: '/aktionen/neu',
    // This form has an address of its own and is there as soon as the page is.
    open: () => Promise.resolve(),
    typed: { Titel: 'Aufmaß prüfen', Auftrag: 'Vergleich das Aufmaß mit dem Angebot.' },
    press: 'Aktion anlegen',
    call: '**/api/actions',
  },
  {
    what: 'a deadline',
    address: '/heute',
    open: (page) => main(page).getByRole('button', { name: 'Frist anlegen' }).click(),
    typed: { 'Fällig am': '15.01.2027', Name: 'Einspruch Finanzamt' },
    press: 'Frist anlegen',
    call: '**/api/deadlines',
  },
]

for (const { what, address, open, typed, press, call } of FORMS) {
  test(`${what} that is typed outlasts a closed page, but not once it is saved`, async ({ page, signIn }) => {
    // Locators look up their element anew at each use, so these stay valid across the reloads.
    const fields = Object.entries(typed).map(([name, text]) => ({
      field: page.getByRole('textbox', { name, exact: true }),
      text,
    }))
    const openAnew = async () => {
      await page.waitForTimeout(1000) // the device writes down what was typed
      await page.reload()
      await open(page)
    }
    await signIn('owner', address)
    await open(page)
    for (const { field, text } of fields) await field.fill(text)
    await openAnew()
    for (const { field, text } of fields) await expect(field).toHaveValue(text)

    // Set up only after the first half, so the draft is tested with a working line. From here on
    // the save gets no answer: the page reports a lost connection, and still the form has to be
    // empty after the next load.
    await loseAnswer(page, call)
    await page.getByRole('button', { name: press, exact: true }).last().click() // behind the one that opens it
    await expect(page.getByText(/^Keine Verbindung zum Server/).first()).toBeVisible()
    await openAnew()
    await page.waitForTimeout(1500) // what a closed page has left comes back within a second
    // An empty field passes this check at its first look, before a draft could be put back. That
    // is why the wait has to come first.
    for (const { field } of fields) await expect(field).toHaveValue('')
  })
}

// Each entry names one field. Without `who` the owner signs in, without `opener` the field is on
// the page from the start, and `first` is a link to follow before the form can be opened.
for (const { who = 'owner', at, first, opener, label } of [
  {
    who: 'member',
    at: '/kalender?ansicht=team',
    opener: 'Abwesenheit eintragen',
    label: 'Bemerkung (optional)',
  },
  { at: '/heute', opener: 'Frist anlegen', label: 'Notiz (optional)' },
  { at: '/einstellungen/microsoft', opener: 'Neue Regel', label: 'Absender' },
  { at: '/inventar', first: 'Akkuschrauber', opener: 'Bearbeiten', label: 'Notizen' },
  { who: 'director', at: '/vermietung', first: 'Mehmet Aksoy', opener: 'Ändern', label: 'Mieter/in' },
  { who: 'director', at: '/mieter', opener: /Clara Wolf/, label: 'Mieter/in' },
  { who: 'director', at: '/mandanten', opener: 'Bearbeiten', label: 'Steuernummer' },
  { who: 'director', at: '/akten', opener: 'Einlesen', label: 'oder einfügen' },
  { at: '/ablage', opener: 'Neuer Ordner', label: 'Beschreibung (optional)' },
  { at: '/erfassen', opener: 'Ablagezone „Tankbelege“ bearbeiten', label: 'Name' },
  { at: '/einstellungen/team', opener: 'Öffnen …', label: 'Warum musst Du hinein?' },
  { at: '/einstellungen/verbundene-apps', label: 'Rückleit-Adressen (eine pro Zeile)' },
] as const)
  test(`what was typed under „${label}“ at ${at} outlasts a closed page`, async ({ page, signIn }) => {
    const field = page.getByRole('textbox', { name: label, exact: true })
    // Without an opener this does nothing, so the test can call it either way.
    const open = async () => opener && main(page).getByRole('button', { name: opener }).first().click()
    await signIn(who, at)
    // Followed only once. After the reload just the form is opened again, so the address has to
    // remember which entry was chosen.
    if (first) await main(page).getByRole('link', { name: first }).first().click()
    await open()
    await field.fill('Bitte mit Frau Wolf absprechen')
    await page.waitForTimeout(1000) // the device writes down what was typed
    await page.reload()
    await open()
    await expect(field).toHaveValue('Bitte mit Frau Wolf absprechen')
  })

test('a date that is still being typed replaces the former one, and outlasts the way back', async ({
  page,
  signIn,
}) => {
  const date = page.getByRole('textbox', { name: 'Geburtsdatum' })
  const open = () => main(page).getByRole('button', { name: 'Neue Akte' }).click()
  await signIn('director', '/akten')
  // Going to another view and back leaves an entry ahead in the history, which goForward needs
  // further down.
  await page.getByRole('link', { name: 'Heute', exact: true }).click()
  await expect(page).toHaveURL('/heute')
  await page.goBack()
  await open()
  await date.fill('3.4.19')
  // Leaving the field makes 3.4.19 the former date. The click and the typing that follow must
  // replace it and not add to it.
  await date.blur()
  await date.click()
  await page.keyboard.type('5.6.18')
  // The page is left while the field still has the focus, so the second date was never confirmed
  // by a blur. Typed as 5.6.18, it has to come back as 05.06.2018.
  await page.goForward()
  await expect(date).toBeHidden() // the address changes before the page does
  await page.goBack()
  await open()
  await expect(date).toHaveValue('05.06.2018')
})

test("a note that had arrived without an answer is no colleague's once the page was closed", async ({
  page,
  signIn,
}) => {
  const notes = page.getByRole('textbox', { name: 'Notizen', exact: true })
  const save = () => page.getByRole('button', { name: 'Speichern', exact: true }).click()
  const open = () => main(page).getByRole('button', { name: 'Bearbeiten' }).first().click()
  await signIn('owner', '/inventar')
  await main(page).getByRole('link', { name: 'Akkuschrauber' }).first().click()
  await open()
  await notes.fill('Akku schwach')
  await page.route('**/api/health', (route) => route.abort()) // the line stays dead
  await page.route('**/api/inventory/*', async (route) => {
    // Reading the inventory still works; only the change loses its answer.
    if (route.request().method() !== 'PATCH') return route.fallback()
    // The request really reaches the server, which stores the note. The abort after it lets the
    // page see nothing but a broken line.
    await route.fetch()
    await route.abort()
  })
  await save()
  await expect(page.getByText(/^Keine Verbindung zum Server/).first()).toBeVisible()
  await page.waitForTimeout(1000) // the device writes down what was typed
  // Both routes have to go before the reload, or the second save would lose its answer too.
  await page.unrouteAll()
  await page.reload()
  await open()
  await expect(notes).toHaveValue('Akku schwach')
  // The server already holds the first note, though the page never heard so. The second save has
  // to go through all the same and close the form, and not stop at a supposed change by somebody
  // else.
  await notes.fill('Akku schwach, neuer bestellt')
  await save()
  await expect(notes).toBeHidden()
  await open()
  await expect(notes).toHaveValue('Akku schwach, neuer bestellt')
})
