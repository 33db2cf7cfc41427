/*
 * Follows the work of an owner with people: accounts without e-mail, onboardings and privacy
 * requests, then checks that members and guests are kept out of all three. The owner acts in the
 * page, while a colleague, a second device or an outsider acts through the API or a browser page
 * of its own. The tests look at what outlives a step: a start code that is used up, a link that
 * closes with its onboarding, a report that goes when the choice changes. Printing is caught by
 * replacing the browser's print functions before the page loads.
 */
import { demoPeople } from '@vandrel/local-server'
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { Page } from '@playwright/test'
import { unzipSync } from 'fflate'
import { readFile } from 'node:fs/promises'
import { expect, test } from '../testing/fixtures'
import { enterPassword } from '../testing/signInForm'

type PrintingWindow = Window & { printed?: string[] }

const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })
const toast = (page: Page, text: string | RegExp) => page.getByRole('status').filter({ hasText: text })

/** Keeps what would be printed, in place of the browser's own dialog. */
const catchPrints = (page: Page) =>
  page.addInitScript(() => {
    // Both replacements write to this one list, which hangs on the window so that the test can
    // read it later.
    const printed: string[] = []
    Object.assign(window, { printed })
    window.print = () => void printed.push(document.body.innerText)
    // The card is printed from a frame, whose window has a `print` of its own.
    const append = Element.prototype.append
    // Frames are caught as they are added, because an iframe has no contentWindow until it is part
    // of the document. Hence the real append runs first. A frame added in another way, such as by
    // appendChild, would keep its own print.
    Element.prototype.append = function (...nodes) {
      append.apply(this, nodes)
      for (const node of nodes) {
        const inner = node instanceof HTMLIFrameElement ? node.contentWindow : null
        if (inner) inner.print = () => void printed.push(inner.document.body.innerText)
      }
    }
  })

test('an account without e-mail gets a card to print, whose code opens the door once', async ({
  page,
  signIn,
  browser,
  baseURL,
}) => {
  // Init scripts take effect from the next page load on, so this comes before signing in.
  await catchPrints(page)
  await signIn('owner', '/verwaltung')
  await page.getByRole('button', { name: 'Konto ohne E-Mail anlegen' }).click()
  const create = dialog(page, 'Konto ohne E-Mail anlegen')
  const name = create.getByLabel('Name', { exact: true })
  const loginName = create.getByLabel('Anmeldename')
  await name.fill('Ole Petersen')
  // The login name is suggested from the name as long as nobody has edited it.
  await expect(loginName).toHaveValue(/\.ole\.petersen$/)

  // A name that is taken comes back with a free one, which later names leave alone.
  await loginName.fill(demoPeople.newcomer.login)
  await create.getByRole('button', { name: 'Anlegen' }).click()
  await expect(loginName).toHaveAccessibleDescription(/Diesen Anmeldenamen gibt es schon/)
  await expect(loginName).toHaveValue(/\.ole\.petersen$/)
  // The suggestion is remembered before the name changes to Ole Kruse; the finished account must
  // still carry .ole.petersen.
  const login = await loginName.inputValue()
  await name.fill('Ole Kruse')
  await create.getByRole('button', { name: 'Anlegen' }).click()

  const done = dialog(page, 'Konto ist angelegt')
  await expect(done).toContainText(login)
  // Three groups of four, joined by hyphens, without the digits 0 and 1.
  const code = await done.getByText(/^([A-Z2-9]{4}-){2}[A-Z2-9]{4}$/).innerText()
  await done.getByRole('button', { name: 'Drucken' }).click()
  const printed = await page.evaluate(() => (window as PrintingWindow).printed!.join())
  for (const text of ['Ole Kruse', login, code, `${baseURL}/login`]) expect(printed).toContain(text)
  await done.getByRole('button', { name: 'Fertig' }).click()
  // Once the dialog is closed, the code must be gone from the page; the list tells only how long
  // it is open.
  await expect(page.getByText(code)).toHaveCount(0)
  const row = page.getByRole('listitem').filter({ hasText: 'Ole Kruse' })
  await expect(row).toContainText('Startcode offen bis')

  // A new browser context shares no cookies or storage with the owner's, like a second device.
  const phone = await (await browser.newContext({ baseURL })).newPage()
  await phone.goto('/login')
  // The start code goes in where the password would, and the account then asks for a password of
  // its own.
  await enterPassword(phone, login, code)
  await phone.getByLabel('Neues Passwort', { exact: true }).fill('Spaltaxt im Regen')
  await phone.getByLabel(/wiederholen|noch einmal/i).fill('Spaltaxt im Regen')
  await phone.keyboard.press('Enter')
  await expect(phone.getByRole('button', { name: 'Ole Kruse' })).toBeVisible()
  await phone.goto('/einstellungen/konto')
  await expect(phone.getByRole('switch', { name: /^Fristen-Mail am Morgen/ })).toBeDisabled() // none could arrive
  // Cookies and storage are emptied to sign the phone out, so the second try with the old code
  // starts from nothing.
  await phone.context().clearCookies()
  await phone.evaluate(() => localStorage.clear())
  await phone.goto('/login')
  await enterPassword(phone, login, code)
  await expect(phone.getByRole('alert')).toContainText('stimmt nicht')

  // A new code takes the place of the password; without the account, it opens nothing.
  await row.getByRole('button', { name: 'Neuer Startcode' }).click()
  await page.getByRole('button', { name: 'Ja, neuer Startcode' }).click()
  const renewed = page.getByRole('dialog', { name: 'Neuer Startcode', exact: true })
  await expect(renewed).toContainText('Gilt bis')
  await expect(renewed).not.toContainText(code)
  await page.getByRole('button', { name: 'Fertig' }).click()
  await row.getByRole('button', { name: 'Deaktivieren' }).click()
  await page.getByRole('button', { name: 'Ja, deaktivieren' }).click()
  await expect(toast(page, 'Ole Kruse ist deaktiviert.')).toBeVisible()
  await expect(row).toHaveCount(0)
  // This context was opened by hand, so the test closes it itself.
  await phone.context().close()
})

test('a new account is not made beside the one that a colleague has just made', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/verwaltung')
  const create = page.getByRole('button', { name: 'Konto ohne E-Mail anlegen' })
  // The page has to be loaded before the colleague acts, or it would simply have the new account
  // in its list from the start.
  await expect(create).toBeVisible()
  const colleague = await apiAs('admin')
  const data = { name: 'Lena Voß', loginName: 'kessler.lena.voss', role: 'member' }
  await expect(await colleague.post('/api/admin/accounts', { data })).toBeOK()
  await create.click()
  const name = page.getByRole('dialog').getByLabel('Name', { exact: true })
  // Voss and Voß count as the same name, so the spelling can't hide the double.
  await name.fill('Lena Voss')
  await expect(name).toHaveAccessibleDescription('„Lena Voß“ gibt es schon: kessler.lena.voss.')
})

test('an onboarding prepares a closed folder and a link that ends with it', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  await signIn('owner', '/einstellungen/onboarding')
  const start = page.getByRole('button', { name: 'Onboarding starten' })
  await start.click()
  await expect(page.getByText('Bitte Name und ersten Arbeitstag angeben.')).toBeVisible()
  // The date is typed as people write it, while the API below takes the ISO form.
  const day = formatIsoDate(addDays(todayIso(), 21))
  await page.getByLabel('Erster Arbeitstag').fill(day)

  // The admin's onboarding differs in spelling and in date, and must still be recognised as the
  // same person's.
  const theirs = { personName: 'Tim Weiß', startDate: addDays(todayIso(), 30), uploadLink: false }
  expect(await (await apiAs('admin')).post('/api/onboardings', { data: theirs })).toBeOK()
  await page.getByLabel('Name', { exact: true }).fill('Tim Weiss')
  await start.click()
  await expect(page.getByText('Für Tim Weiß läuft schon eines')).toBeVisible()
  await page.getByRole('button', { name: 'Abbrechen' }).click()
  // Cancelling leaves the admin's entry alone in the list, whichever spelling is looked for.
  await expect(page.getByRole('listitem').filter({ hasText: /Tim Wei(ss|ß)/ })).toHaveCount(1)

  await page.getByLabel('Name', { exact: true }).fill('Nele Amsel')
  await start.click()
  await expect(page.getByRole('heading', { name: `Nele Amsel – Start am ${day}` })).toBeVisible()
  const link = await page.getByLabel('Upload-Link', { exact: true }).inputValue()

  // The outsider opens the link while the onboarding is running; the same page is reloaded after
  // the end, to show that the link has closed.
  const stranger = await openAs('guest', link)
  await expect(stranger.getByText('Nele Amsel').first()).toBeVisible()
  const row = page.getByRole('listitem').filter({ hasText: 'Nele Amsel' })
  await expect(row).toContainText('0 von 5 erledigt')
  await row.getByRole('button', { name: /abschließen$/ }).click()
  // The exact name picks the confirming button and not the longer one in the row.
  await page.getByRole('button', { name: 'Abschließen', exact: true }).click()
  await expect(row).toContainText('abgeschlossen')
  await expect(page.getByLabel('Upload-Link', { exact: true })).toHaveCount(0)
  await stranger.reload()
  await expect(stranger.getByText('Nele Amsel')).toHaveCount(0)
  // The folder outlives the onboarding: only the way in from outside is gone.
  await row.getByRole('link', { name: /^Ordner/ }).click()
  await expect(page.getByRole('heading', { name: 'Nele Amsel', exact: true })).toBeVisible()
})

test('a privacy request is answered for the person who is chosen', async ({ page, signIn }) => {
  await signIn('owner', '/einstellungen/team')
  const card = page.getByRole('region', { name: 'Datenschutz-Anfrage' })
  const search = async (text: string) => {
    await card.getByLabel('Name oder E-Mail').fill(text)
    await card.getByRole('button', { name: 'Suchen' }).click()
  }
  await search('Brandner')
  const brandner = card.getByRole('button', { name: /^Brandner/ })
  await brandner.click()
  await card.getByRole('button', { name: 'Zeigen, was es gibt' }).click()
  const report = card.getByRole('region', { name: 'Ergebnis' })
  await expect(report).toContainText(/\d+ Dokumente?, \d+ Fristen, \d+ Aufgaben\./)
  await expect(report).toContainText('Nicht dabei ist, was in Personenakten')

  // Somebody else is looked for meanwhile: the one chosen stays in sight with the report, until the choice changes.
  await search('Vogt')
  const vogt = card.getByRole('button', { name: /Vogt/ }).first()
  await expect(vogt).toBeVisible()
  await expect(brandner).toHaveAttribute('aria-pressed', 'true')
  await expect(report).toBeVisible()
  // People are chosen by toggling. This click adds Vogt to Brandner, and the report goes because
  // it no longer fits the choice; the next click takes Vogt out again, so the new report is about
  // Brandner alone.
  await vogt.click()
  await expect(report).toHaveCount(0)
  await vogt.click()
  await card.getByRole('button', { name: 'Zeigen, was es gibt' }).click()
  await expect(report.getByRole('heading', { name: /^Brandner/ })).toBeVisible()
  const download = page.waitForEvent('download')
  await report.getByRole('button', { name: 'Auskunft herunterladen' }).click()
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^Auskunft Brandner.*\.zip$/)
  // Unzipping gives a map from file name to bytes, so the text has to be decoded before it can be
  // searched.
  const packed = unzipSync(await readFile(await file.path()))
  expect(new TextDecoder().decode(packed['auskunft.txt'])).toContain('Brandner')

  await report.getByRole('button', { name: 'Löschen …' }).click()
  await expect(page.getByRole('dialog')).toContainText(/zu dieser Person: Brandner/)
  await page.getByRole('button', { name: 'Ja, löschen' }).click()
  const erasure = card.getByRole('region', { name: 'Löschung' })
  // Erasing has two counts, since some documents must be kept by law; § 147 AO is the German rule
  // on keeping tax records. The reply to the person is drafted along with it.
  await expect(erasure).toContainText(/\d+ gelöscht \(Papierkorb, 30 Tage\) · \d+ müssen bleiben\./)
  await expect(erasure).toContainText('§ 147 AO')
  await expect(erasure).toContainText('Guten Tag Brandner')
})

for (const person of ['member', 'guest'] as const) {
  test(`a ${person} can do none of this, by address or by request`, async ({ page, signIn, apiAs }) => {
    const { user } = await signIn(person, '/verwaltung')
    await expect(page).toHaveURL('/heute')
    // Listening starts after the sign-in, so just the two visits below are recorded. The pages
    // must not even ask for what this person may not see.
    const asked: string[] = []
    page.on('request', (request) => void asked.push(request.url()))
    await page.goto('/einstellungen/onboarding')
    await expect(page.getByText('Onboarding richten Inhaber und Admins ein.')).toBeVisible()
    await page.goto('/einstellungen/team')
    await expect(page.getByRole('heading', { name: 'Datenschutz-Anfrage' })).toHaveCount(0)
    expect(asked.filter((url) => /\/api\/(onboardings|privacy|admin)/.test(url))).toEqual([])

    const api = await apiAs(person)
    const answers = await Promise.all([
      api.get('/api/admin/people'),
      api.post('/api/admin/accounts', { data: { name: 'X Y', loginName: 'kessler.x.y' } }),
      api.post(`/api/admin/accounts/${user.id}/start-code`),
      api.post(`/api/admin/accounts/${user.id}/deactivate`),
      api.post('/api/onboardings', {
        data: { personName: 'X', startDate: todayIso(), uploadLink: true },
      }),
      api.get('/api/privacy/subjects?q=kessler'),
      ...['report', 'export', 'erase'].map((what) =>
        api.post(`/api/privacy/subject/${what}`, {
          data: { name: 'Brandner', partyIds: [], userId: null, documentIds: [], confirm: true },
        }),
      ),
    ])
    // The expected list is as long as the answers, so a failure shows which request got something
    // other than 403.
    expect(answers.map((answer) => answer.status())).toEqual(answers.map(() => 403))
  })
}
