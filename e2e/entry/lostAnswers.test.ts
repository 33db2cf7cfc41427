/*
 * Checks that a person whose request went unanswered can press the same button again and get on.
 * pressTwice carries this through signing up, accepting an invitation and the second factor: it
 * arranges the loss, presses, waits for the message and presses again without refilling the form.
 * The second press therefore sends the same entries, and the tests then look for the signed-in
 * name, the recovery codes or, in one case, a refusal.
 */
import { demoPassword, demoPeople, totpCode } from '@vandrel/local-server'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { enterPassword } from '../testing/signInForm'

const password = 'Rauhfaser-1984'

/** Presses, is told of the bad line, and presses again with what was typed. */
async function pressTwice(page: Page, name: string, address: string) {
  // Has to be in place before the first press. The message is awaited before the second, so that
  // the page has given up on the first request by then.
  await loseAnswer(page, address)
  const button = page.getByRole('button', { name, exact: true })
  await button.click()
  await expect(page.getByText(/keine Verbindung|nicht erreichbar|Internet/i).first()).toBeVisible()
  await button.click()
}

test('who signs up on a bad line is let in by the second press', async ({ page }) => {
  // Limited to GET, so that it hits the loading of the form. The loss for sending it is arranged
  // separately by pressTwice.
  await loseAnswer(page, '**/api/auth/signup', 'GET')
  await page.goto('/registrieren?art=firma')
  await expect(page.getByRole('heading', { name: 'Konnte nicht laden' })).toBeVisible()
  await page.getByRole('button', { name: 'Nochmal versuchen' }).click()
  await page.getByLabel('Name der Firma').fill('Malerei Winter')
  await page.getByLabel('Dein Name').fill('Paula Winter')
  await page.getByLabel('E-Mail-Adresse').fill('paula@malerei-winter.example')
  await page.getByLabel('Passwort', { exact: true }).fill(password)
  await page.getByRole('checkbox', { name: /^Ich stimme den/ }).press('Space')
  await pressTwice(page, 'Firma anlegen', '**/api/auth/signup')
  await expect(page.getByRole('button', { name: 'Paula Winter' })).toBeVisible()
})

test('who signs up privately on a bad line does not land in the firm that knows the address', async ({
  page,
}) => {
  await page.goto('/registrieren?art=privat')
  await page.getByLabel('Dein Name').fill('Leyla')
  // Address and password both belong to an existing account. The second press must not be taken
  // for a repeat of a successful first one, which would sign Leyla in as that person.
  await page.getByLabel('E-Mail-Adresse').fill(demoPeople.admin.login)
  await page.getByLabel('Passwort', { exact: true }).fill(demoPassword)
  await page.getByRole('checkbox', { name: /^Ich stimme den/ }).press('Space')
  await pressTwice(page, 'Konto anlegen', '**/api/auth/signup')
  await expect(page.getByRole('alert')).toContainText('Mit dieser E-Mail gibt es schon ein Konto.')
})

test('who accepts an invitation on a bad line is let in by the second press', async ({ page, apiAs }) => {
  // The invitation names no address, so the guest types one in.
  const invitation = await (await apiAs()).post('/api/invites', { data: { email: null, role: 'member' } })
  await page.goto((await invitation.json()).path)
  await page.getByLabel('E-Mail-Adresse').fill('lea@example.org')
  await page.getByLabel('Dein Name').fill('Lea Lang')
  await page.getByLabel('Neues Passwort').fill(password)
  await pressTwice(page, 'Einladung annehmen', '**/api/auth/invites/*/accept')
  await expect(page.getByRole('button', { name: 'Lea Lang' })).toBeVisible()
})

test('who comes from another firm gets into the one that invited them, also on a bad line', async ({
  page,
  apiAs,
}) => {
  // This person already has an account, so the page asks for the password only. The firm's name
  // beside the person's shows which firm was entered.
  const { login: email, name } = demoPeople.secondLawyer
  const invitation = await (await apiAs()).post('/api/invites', { data: { email, role: 'member' } })
  await page.goto((await invitation.json()).path)
  await page.getByLabel('Dein Passwort').fill(demoPassword)
  await pressTwice(page, 'Einladung annehmen', '**/api/auth/invites/*/accept')
  await expect(page.getByRole('button', { name })).toContainText('Tischlerei Kessler')
})

test('the second factor opens with the same code, and shows its recovery codes, after a lost answer', async ({
  page,
}) => {
  const { login, name } = demoPeople.member
  await page.goto('/login?redirect=/einstellungen/konto')
  await enterPassword(page, login, demoPassword)
  await page.getByRole('button', { name: 'Einrichten', exact: true }).click()
  // The key is shown in groups of four, and the spaces have to go before a code is worked out:
  // 'ABCD EFGH' becomes 'ABCDEFGH'.
  const secret = (await page.getByText(/^([A-Z2-7]{4} ?){4,}$/).innerText()).replace(/\s/g, '')
  await page.getByLabel('Code', { exact: true }).fill(totpCode(secret))
  await pressTwice(page, 'Einschalten', '**/api/auth/2fa/enable')
  await expect(page.getByText(/^\d{4}-\d{4}-\d{4}-\d{4}/).first()).toBeVisible()

  // Drops the stored session, so that the next sign-in really asks for the second factor.
  await page.evaluate(() => localStorage.clear())
  await page.goto('/login')
  await enterPassword(page, login, demoPassword)
  await page.getByLabel('Code', { exact: true }).fill(totpCode(secret))
  await pressTwice(page, 'Bestätigen', '**/api/auth/login/2fa')
  await expect(page.getByRole('button', { name })).toBeVisible()
})
