/*
 * Signs a user in on a computer with the help of a paired phone, once by QR code and once as the
 * second step after a password. Two separate browser contexts play the devices, so they share no
 * storage and meet only through the server. The phone has to be paired first; after that both ways
 * end in the same step, choosing on the phone the number that the computer shows.
 */
import { totpCode } from '@vandrel/local-server'
import { devices } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { enterPassword } from '../testing/signInForm'

test('a paired phone lets its user in on a computer, by QR code and after the password', async ({
  browser,
  page,
}) => {
  const [name, email, password] = ['Paula Lang', 'paula@malerei-lang.example', 'Rauhfaser-1984']
  const firm = { kind: 'firma', company: 'Malerei Lang', name, email, password, acceptTerms: true }
  expect((await page.request.post('/api/auth/signup', { data: firm })).ok()).toBe(true)

  const phone = await (await browser.newContext({ ...devices['Pixel 7'], locale: 'de-DE' })).newPage()
  await phone.goto('/login?redirect=/qr')
  await enterPassword(phone, email, password)
  await phone.getByLabel('Zur Sicherheit: Passwort oder Code aus der App').fill(password)
  await phone.getByRole('button', { name: 'Dieses Handy koppeln' }).click()
  await expect(phone.getByText('Gerade wartet keine Anmeldung.')).toBeVisible()

  // The computer shows a code, the phone's camera opens its link.
  await page.goto('/login')
  // The picture is not decoded. The link that a camera would read from it is taken from this
  // answer, so the wait has to begin before the press.
  const started = page.waitForResponse('**/api/auth/qr/start')
  await page.getByRole('button', { name: 'Mit Handy anmelden' }).click()
  await expect(page.getByRole('img', { name: 'QR-Code zum Anmelden mit dem Handy' })).toBeVisible()
  const { qrText } = await (await started).json()
  await phone.goto(qrText)
  await expect(phone).toHaveURL('/qr') // the code doesn't stay in the address
  await chooseShownNumber()
  await expect(page.getByRole('button', { name })).toBeVisible()
  await phone.getByRole('link', { name: 'Zurück zum Pendro' }).click()
  await expect(phone).toHaveURL('/')

  // With a second factor on, the phone vouches for a password, too.
  const { token } = await (await page.request.post('/api/auth/login', { data: { email, password } })).json()
  const headers = { Authorization: `Bearer ${token}` }
  const { secret } = await (await page.request.post('/api/auth/2fa/setup', { headers })).json()
  // Setting up only hands out the secret; a code computed from it is sent along to turn the second
  // factor on.
  await page.request.post('/api/auth/2fa/enable', { headers, data: { code: totpCode(secret) } })
  await page.getByRole('button', { name }).click()
  await page.getByRole('menuitem', { name: 'Abmelden' }).click()
  await enterPassword(page, email, password)
  await expect(page.getByText('Öffne Vandrel auf Deinem Handy und wähle diese Zahl.')).toBeVisible()
  await phone.goto('/qr')
  await chooseShownNumber()
  await expect(page.getByRole('button', { name })).toBeVisible()
  // The phone's context was opened by hand, so the test closes it itself.
  await phone.context().close()

  async function chooseShownNumber() {
    // Other status messages may be there too, so only one made of digits counts. A text like " 42
    // " is trimmed to "42", and the exact name keeps it from matching a button "142".
    const shown = page.getByRole('status').filter({ hasText: /^\s*\d+\s*$/ })
    await expect(shown).toBeVisible()
    const number = (await shown.innerText()).trim()
    await expect(phone.getByText(name)).toBeVisible() // whose account the computer opens
    await phone.getByRole('button', { name: number, exact: true }).click()
    await expect(phone.getByText('Fertig – der Computer ist gleich angemeldet.')).toBeVisible()
  }
})
