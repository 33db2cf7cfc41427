import { demoPassword, demoPeople } from '@vandrel/local-server'
import { expect, type Page } from '@playwright/test'
import type { Person } from './fixtures'

/** Fills the sign-in form and sends it. */
export async function enterPassword(page: Page, login: string, password = demoPassword) {
  await page.getByLabel('Benutzername').fill(login)
  await page.getByLabel('Passwort', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Anmelden', exact: true }).click()
}

/** Signs in through the form, as someone of the demo firm, and waits for the frame. */
export async function signInByForm(page: Page, person: Person = 'owner', path = '/login') {
  await page.goto(path)
  await enterPassword(page, demoPeople[person].login)
  await expect(page.locator('#main')).toBeVisible()
}
