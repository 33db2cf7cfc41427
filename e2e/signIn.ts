import { demoPassword, demoPeople } from '@vandrel/local-server'
import { expect, type Page } from '@playwright/test'

type Person = keyof typeof demoPeople

/** Fills the sign-in form and sends it. */
export async function enterPassword(page: Page, login: string, password = demoPassword) {
  await page.getByLabel('Benutzername').fill(login)
  await page.getByLabel('Passwort', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Anmelden', exact: true }).click()
}

/** Signs in as someone of the demo firm and waits for the frame. */
export async function signIn(page: Page, person: Person = 'owner', path = '/login') {
  await page.goto(path)
  await enterPassword(page, demoPeople[person].login)
  await expect(page.locator('#main')).toBeVisible()
}
