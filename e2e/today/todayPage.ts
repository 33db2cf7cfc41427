/*
 * Shared locators and clicks for tests of the /heute screen: rows are sought inside the region
 * "Jetzt dran", so equal text elsewhere does not match, while bell and showAll search the whole
 * page.
 */
import type { Page } from '@playwright/test'

export const nowList = (page: Page) => page.getByRole('region', { name: 'Jetzt dran' })

export const nowRows = (page: Page) => nowList(page).getByRole('listitem')

export const nowRow = (page: Page, title: string) => nowRows(page).filter({ hasText: title })

export const bell = (page: Page) => page.getByRole('link', { name: /^Ereignisse/ })

export const showAll = (page: Page) => page.getByRole('button', { name: /^Alle anzeigen/ }).click()

export async function chooseFromListMenu(page: Page, entry: string) {
  await nowList(page).getByRole('button', { name: 'Weitere Aktionen' }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}
