import { readFile } from 'node:fs/promises'
import { demoPassword, demoPeople, totpCode } from '@vandrel/local-server'
import type { Page } from '@playwright/test'
import type { FirmMember } from '@vandrel/shared/wire/people'
import { reachCaptures } from '../capture/captureStore'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { enterPassword, signInByForm } from '../testing/signInForm'

const { member } = demoPeople
const toast = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text })
/**
 * The search is limited to the main area, so a button of the same name in the frame around it
 * can't be hit.
 */
const signOut = (page: Page) => page.locator('#main').getByRole('button', { name: 'Abmelden' }).click()

/** Switches the second factor on, and gives its secret and the recovery codes. */
async function setUpSecondFactor(page: Page) {
  await page.getByRole('button', { name: 'Einrichten', exact: true }).click()
  // The secret is shown in groups of four base32 characters; the blanks are taken out before a
  // code is computed from it.
  const secret = (await page.getByText(/^([A-Z2-7]{4} ?){4,}$/).innerText()).replace(/\s/g, '')
  await expect(page.getByRole('link', { name: 'In der Authenticator-App öffnen' })).toHaveAttribute(
    'href',
    /^otpauth:/,
  )
  await page.getByLabel('Code', { exact: true }).fill(totpCode(secret))
  await page.getByRole('button', { name: 'Einschalten' }).click()
  const codes = page.getByRole('list', { name: 'Wiederherstellungs-Codes' }).getByRole('listitem')
  // Waiting for all ten matters, because allInnerTexts reads what is there at that moment and
  // doesn't wait.
  await expect(codes).toHaveCount(10)
  return { secret, recoveryCodes: await codes.allInnerTexts() }
}

test('the second factor is switched on; then its codes and the recovery codes open the door', async ({
  page,
  signIn,
}) => {
  await signIn('member', '/einstellungen/konto')
  await expect(page.getByText('Zwei-Schritt-Anmeldung ist aus')).toBeVisible()
  // The reload right after switching on fails: the codes, shown only now, must stay.
  await page.route('**/api/auth/2fa', (route) => route.abort())
  const { secret, recoveryCodes } = await setUpSecondFactor(page)
  await expect(page.getByText('Zwei-Schritt-Anmeldung ist an', { exact: true })).toBeVisible()
  // Both storages are joined into one text and searched for the secret and the first recovery
  // code; the filter lists whatever it finds, so an empty list means that neither was written
  // down.
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect([secret, recoveryCodes[0]!].filter((text) => kept.includes(text))).toEqual([])

  // Two rounds, first with a code from the app's secret, then with a recovery code. Each ends on
  // the account page again, because the next round signs out from there.
  for (const code of [totpCode(secret), recoveryCodes[0]!]) {
    await signOut(page)
    await enterPassword(page, member.login)
    await page.getByLabel('Code', { exact: true }).fill(code)
    await page.getByLabel('Code', { exact: true }).press('Enter')
    await expect(page.getByRole('button', { name: member.name })).toBeVisible()
    await page.goto('/einstellungen/konto')
  }
})

test('a firm’s demand leaves only the account page open until it is met', async ({ page, apiAs }) => {
  await (await apiAs('owner')).put('/api/settings/2fa-required', { data: { required: true } })
  // The redirect asks for /ablage, but the demand has to win over it.
  await signInByForm(page, 'owner', '/login?redirect=/ablage')
  const demand = page
    .getByRole('alert')
    .filter({ hasText: 'Deine Firma verlangt die Zwei-Schritt-Anmeldung' })
  await expect(page).toHaveURL('/einstellungen/konto')
  await expect(demand).toBeInViewport()

  // After a reload only the server knows what is missing.
  await page.goto('/kalender')
  await expect(page).toHaveURL('/einstellungen/konto')
  await expect(demand).toBeVisible()
  await expect(page.getByText('Kopple bitte jetzt Dein Handy')).toBeHidden()

  await setUpSecondFactor(page)
  await expect(demand).toBeHidden()
  await expect(page.getByText('Rechnungslauf')).toBeVisible() // the frame gets its conversations only now
  await page.getByRole('link', { name: 'Ablage', exact: true }).click()
  await expect(page).toHaveURL(/\/ablage/)
  await expect(page.locator('#main').getByText('Rechnungen').first()).toBeVisible()
})

test('nobody stays locked out once the firm’s demand is met on another device', async ({ page, apiAs }) => {
  // A second session of the same owner stands for the other device. The page signs in after the
  // demand is set, so it starts out held on the account page.
  const elsewhere = await apiAs('owner')
  await elsewhere.put('/api/settings/2fa-required', { data: { required: true } })
  await signInByForm(page, 'owner')
  await expect(page).toHaveURL('/einstellungen/konto')
  const { secret } = await (await elsewhere.post('/api/auth/2fa/setup')).json()
  await expect(await elsewhere.post('/api/auth/2fa/enable', { data: { code: totpCode(secret) } })).toBeOK()
  // The page isn't reloaded after the factor was switched on elsewhere. What it knows is therefore
  // out of date, and this click must still lead through.
  await page.getByRole('link', { name: 'Ablage', exact: true }).click()
  await expect(page).toHaveURL(/\/ablage/)
})

test('this device is paired with the password, and taken out again', async ({ page, signIn }) => {
  await signIn('member', '/einstellungen/konto')
  await page.getByRole('button', { name: 'Dieses Gerät koppeln' }).click()
  const password = page.getByLabel('Passwort', { exact: true })
  const pair = page.getByRole('button', { name: 'Jetzt koppeln' })
  // The first try leaves the password empty and the second is wrong; each has its own message, and
  // the form stays open for the next try.
  await pair.click()
  await expect(page.getByText('Bitte gib Dein Passwort ein.')).toBeVisible()
  await password.fill('falsch')
  await pair.click()
  await expect(page.getByText('Das Passwort oder der Code stimmt nicht.')).toBeVisible()
  await password.fill(demoPassword)
  await pair.click()
  await expect(page.getByText('dieses Gerät', { exact: true })).toBeVisible()
  await expect(page.getByRole('link', { name: /^QR-Code scannen/ })).toBeVisible()

  await page.getByRole('button', { name: / entfernen$/ }).click()
  // Unpairing is not signing out: the page stays usable and offers to pair again.
  await expect(page.getByText('bleibt aber selbst angemeldet')).toBeVisible()
  await page.getByRole('button', { name: 'Wirklich entfernen' }).click()
  await expect(page.getByRole('button', { name: 'Dieses Gerät koppeln' })).toBeVisible()
})

test('a photo is cropped on white, and shows at once', async ({ page, signIn }) => {
  await signIn('member', '/einstellungen/konto')
  // The picture is twice as wide as high, with a red left half and nothing painted on the right,
  // so that the crop has transparent parts to fill.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="400"><rect width="400" height="400" fill="red"/></svg>`
  // The wait starts before the click, or the event could pass unseen; the download and request
  // waits below do the same.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Foto ändern' }).click()
  await (await chooser).setFiles({ name: 'ich.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(svg) })

  const frame = page.getByRole('img', { name: 'Vorschau – mit Pfeiltasten verschieben' })
  await expect(page.getByRole('button', { name: 'Foto speichern' })).toBeEnabled()
  await frame.focus()
  for (let press = 0; press < 20; press += 1) await frame.press('ArrowLeft') // to its edge, and no further
  // The picture sent is caught here, so that the card can be checked for exactly this one.
  const sent = page.waitForRequest((request) => request.method() === 'PUT' && /avatar$/.test(request.url()))
  await page.getByRole('button', { name: 'Foto speichern' }).click()
  const { dataUrl } = (await sent).postDataJSON() as { dataUrl: string }
  await expect(toast(page, 'Foto gespeichert – Dein Team sieht es jetzt.')).toBeVisible()
  const card = page.getByRole('region', { name: 'Dein Profil' })
  await expect(card.locator(`img[src="${dataUrl}"]`)).toBeVisible()
  // Reads one pixel near the left and one near the right edge, at half height. A centred square
  // would cover 200 to 600 of the 800 and have red at x = 4. Only when the crop has moved fully to
  // the right half, and its transparency was filled with white, are both pixels white and opaque.
  const corners = await page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src })
    // Drawing before the picture is decoded could leave the canvas empty.
    await image.decode()
    const context = new OffscreenCanvas(160, 160).getContext('2d')!
    context.drawImage(image, 0, 0)
    return [4, 155].map((x) => [...context.getImageData(x, 80, 1, 1).data].map((part) => part > 200))
  }, dataUrl)
  // Four values for each pixel: red, green, blue and alpha, all above 200.
  expect(corners).toEqual([Array(4).fill(true), Array(4).fill(true)])

  await card.getByRole('button', { name: 'Entfernen' }).click()
  await expect(card.locator('img')).toBeHidden()
})

test('captures that failed are sent again or thrown away', async ({ page, signIn }) => {
  await reachCaptures(page)
  await signIn('member', '/einstellungen/konto')
  const queue = page.getByRole('region', { name: 'Erfassungen' })
  await expect(queue).toContainText('Nichts wartet – alles ist übertragen.')

  // A 422 is a refusal of the file itself, so both captures end up as failed, with the server's
  // message beside them.
  await page.route('**/api/documents', (route) =>
    route.fulfill({
      status: 422,
      json: { error: { code: 'bad_file', message: 'Die Datei ist nicht lesbar.' } },
    }),
  )
  await page.evaluate(async () => {
    for (const name of ['keller.txt', 'dach.txt']) {
      const file = new File([name], name, { type: 'text/plain' })
      // The rejection is swallowed so that the loop goes on to the second file.
      await window.captures.capture(file, { source: 'camera' }).catch(() => {})
    }
  })
  await expect(queue).toContainText('2 sind fehlgeschlagen')
  const roof = queue.getByRole('listitem').filter({ hasText: 'dach.txt' })
  await expect(roof).toContainText('Die Datei ist nicht lesbar.')
  const download = page.waitForEvent('download') // a guest may send it no more
  await roof.getByRole('button', { name: 'Herunterladen' }).click()
  // Each file holds its own name as text, which shows that the right one was downloaded.
  expect(await readFile(await (await download).path(), 'utf8')).toBe('dach.txt')
  await roof.getByRole('button', { name: 'Erfassung verwerfen' }).click()
  await page.getByRole('button', { name: 'Ja, verwerfen' }).click()
  await expect(roof).toBeHidden()

  // With the route lifted, keller.txt is the one left to send, and the queue must run empty.
  await page.unroute('**/api/documents')
  await queue.getByRole('button', { name: 'Fehlgeschlagene erneut' }).click()
  await expect(queue).toContainText('Nichts wartet – alles ist übertragen.')
})

test('the morning mail and the stand-in are kept, a refused one is taken back and can be chosen again', async ({
  page,
  signIn,
  apiAs,
}) => {
  // One request only is broken off, the page's first look at the settings; the reload below then
  // gets the real ones.
  await page.route('**/api/people/me/settings', (route) => route.abort(), { times: 1 })
  await signIn('member', '/einstellungen/konto')
  const mail = page.getByRole('switch', { name: /^Fristen-Mail am Morgen/ })
  const standIn = page.getByRole('combobox', { name: 'Vertretung, wenn Du weg bist' })
  await expect(standIn).toHaveText('…') // not none: it may only not be known
  await page.reload()
  await mail.click()
  await expect(toast(page, 'Du bekommst morgens eine Mail, wenn etwas fällig ist.')).toBeVisible()
  await expect(mail).toBeChecked()
  const choose = async (name = demoPeople.admin.name) => {
    await standIn.click()
    await page.getByRole('option', { name }).click()
  }
  // The settings are loaded by now, so this single abort meets the save. The choice must fall back
  // to Keine, and the same person must be selectable again right after.
  await page.route('**/api/people/me/settings', (route) => route.abort(), { times: 1 })
  await choose()
  await expect(standIn).toContainText('Keine')
  await choose()
  await expect(toast(page, 'Vertretung gespeichert.')).toBeVisible()
  await page.reload()
  await expect(mail).toBeChecked()
  await expect(standIn).toContainText(demoPeople.admin.name)

  // Here the save reaches the server and its answer is lost. The page first goes back to the old
  // name, then has to correct itself from what the server holds.
  await loseAnswer(page, '**/api/people/me/settings', 'PUT')
  await choose('Keine')
  await expect(standIn).toContainText(demoPeople.admin.name)
  await expect(standIn).toContainText('Keine') // it was saved, as the server says once it answers

  await choose()
  await expect(toast(page, 'Vertretung gespeichert.')).toBeVisible()
  const owner = await apiAs('owner')
  const { items }: { items: FirmMember[] } = await (await owner.get('/api/members')).json()
  await owner.delete(`/api/members/${items.find(({ name }) => name === demoPeople.admin.name)!.userId}`)
  await page.reload()
  await expect(standIn).toContainText('Nicht mehr im Team')
})
