/*
 * Follows an account without e-mail from its start code to its end, and checks that a private
 * space offers no way to bring others in. In the first test the owner's page and the colleague's
 * device run side by side: login name and code are read from the owner's dialogs, and the folder
 * address made on the device is later opened by the owner. The order matters, because the folder
 * must be closed to the owner before the account ends and open afterwards.
 */
import { demoPeople } from '@vandrel/local-server'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { enterPassword } from '../testing/signInForm'

const password = 'Spaltaxt im Regen'

test('a colleague comes with a start code over a bad line, and leaves without anything being stranded', async ({
  page,
  signIn,
  browser,
  baseURL,
}) => {
  await signIn('owner', '/verwaltung')
  await page.getByRole('button', { name: 'Konto ohne E-Mail anlegen' }).click()
  const create = page.getByRole('dialog', { name: 'Konto ohne E-Mail anlegen' })
  await create.getByLabel('Name', { exact: true }).fill('Ole Kruse')
  const loginName = create.getByLabel('Anmeldename')
  await expect(loginName).toHaveValue(/\.ole\.kruse$/)
  // Taken from the field, because the test knows just the end of the proposed name and needs the
  // whole of it to sign in.
  const login = await loginName.inputValue()
  await create.getByRole('button', { name: 'Anlegen' }).click()
  const done = page.getByRole('dialog', { name: 'Konto ist angelegt' })
  const code = await done.getByText(/^([A-Z2-9]{4}-){2}[A-Z2-9]{4}$/).innerText()
  await done.getByRole('button', { name: 'Fertig' }).click()

  // A context of its own has its own storage, so the colleague's sign-in doesn't replace the
  // owner's.
  const device = await browser.newContext({ baseURL })
  const ole = await device.newPage()
  await ole.goto('/login')
  await enterPassword(ole, login, code)
  await ole.getByLabel('Neues Passwort', { exact: true }).fill(password)
  await ole.getByLabel('Noch einmal').fill(password)
  await loseAnswer(ole, '**/api/auth/login/password')
  const choose = ole.getByRole('button', { name: 'Passwort festlegen' })
  await choose.click()
  await expect(ole.getByRole('alert')).toContainText('Keine Verbindung')
  await choose.click()
  await expect(ole.getByRole('button', { name: 'Ole Kruse' })).toBeVisible()

  // Runs inside the colleague's page to use the token stored there, which makes the folder his and
  // not the owner's. The rights call needs the id from the first answer, so the two can't be
  // swapped.
  const folder = await ole.evaluate(async () => {
    const call = async (method: string, path: string, body: object) => {
      const headers = {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${localStorage.getItem('zandro.token')}`,
      }
      return (await fetch(`/api${path}`, { method, headers, body: JSON.stringify(body) })).json()
    }
    const { id } = await call('POST', '/folders', { name: 'Oles Skizzen' })
    await call('PUT', `/folders/${id}/rights`, { mode: 'private' })
    return `/ablage?folder=${id}`
  })

  // As long as Ole works here, the folder is his alone.
  await page.getByRole('button', { name: 'Rechte von Ole Kruse' }).click()
  const sheet = page.getByRole('dialog', { name: 'Ole Kruse' })
  await sheet.getByRole('button', { name: 'Zeig mir, was offen ist' }).click()
  await expect(sheet).toContainText('Private Ordner und Dokumente ohne Ordner gehen erst mit')
  await expect(sheet).not.toContainText('Oles Skizzen')
  await page.keyboard.press('Escape')

  const row = page.getByRole('listitem').filter({ hasText: 'Ole Kruse' })
  await row.getByRole('button', { name: 'Deaktivieren' }).click()
  await page.getByRole('button', { name: 'Ja, deaktivieren' }).click()
  await expect(row).toHaveCount(0)
  await page.goto(folder)
  await expect(page.getByRole('heading', { name: 'Oles Skizzen', exact: true })).toBeVisible()
  await page.goto('/ereignisse')
  await expect(page.locator('#main')).toContainText('Du übernimmst von Ole Kruse')

  // The open session has to end as well as the account. Even the right password then gets a
  // message that the access is over, not one about a wrong password.
  await ole.reload()
  await expect(ole).toHaveURL(/\/login/)
  await enterPassword(ole, login, password)
  await expect(ole.getByRole('alert')).toContainText('Dein Zugang ist beendet.')
  await device.close()
})

test('a private space offers nobody else a way in, not even by address', async ({ page, signIn }) => {
  await signIn('owner')
  await page.getByRole('button', { name: demoPeople.owner.name }).click()
  // The wait is set up before the click, as a load that came earlier than the listener would be
  // missed.
  const reloaded = page.waitForEvent('load') // each space begins with a page of its own
  await page.getByRole('menuitem', { name: /privat/i }).click()
  await reloaded
  await expect(page.getByRole('button', { name: demoPeople.owner.name })).toContainText('Privat')

  await page.goto('/einstellungen/konto')
  await expect(page.getByRole('link', { name: /^Meine Daten/ })).toBeVisible()
  // The link awaited above shows that the list has been drawn; without it, a count of zero would
  // also pass on an empty page.
  await expect(page.getByRole('link', { name: /^(Team|Verwaltung|Neue Leute)\b/ })).toHaveCount(0)
  for (const path of ['/einstellungen/team', '/einstellungen/onboarding', '/verwaltung']) {
    await page.goto(path)
    await expect(page.getByText('Dein privater Bereich ist nur für Dich.')).toBeVisible()
    await expect(page.getByRole('button', { name: /einladen|Einladung|anlegen|Onboarding/ })).toHaveCount(0)
  }
})
