/*
 * Drives the command palette by keyboard through papers, screens, actions and the list of
 * shortcuts. Each search opens it anew, so the one before must have closed it, by choosing
 * something or by Escape.
 */
import { expect, test } from '../testing/fixtures'

test('the palette finds a paper and a screen, and tells the keys', async ({ page, signIn }) => {
  await signIn('owner', '/heute')
  const field = page.getByRole('combobox', { name: 'Befehl suchen' })
  // Keys go to whatever has the focus, so typing waits for the field. It must also be empty, or
  // the last search would mix with this one.
  async function search(text: string) {
    await page.keyboard.press('Control+k')
    await expect(field).toBeFocused()
    await expect(field).toHaveValue('')
    await page.keyboard.type(text)
  }

  await search('lackwerk 77120')
  await expect(page.getByRole('option', { name: 'Lackwerk Süd 77120', selected: true })).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/\/dokument\//)

  await search('gerichtsstand') // stands in its text only
  await expect(page.getByRole('option', { name: 'Mietvertrag Werkstatt' })).toBeVisible()
  await page.keyboard.press('Escape')

  await search('ablage')
  await page
    .getByRole('group', { name: 'Ansichten' })
    .getByRole('option', { name: /^Ablage/ })
    .click()
  await expect(page).toHaveURL('/ablage')

  await search('frist anl')
  // Enter takes the entry that is already selected, without an arrow key.
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog', { name: 'Frist anlegen' }).getByLabel('Name')).toBeFocused()
  await page.keyboard.press('Escape')

  await search('')
  // Going up from the start of the list comes round to its last entry.
  await page.keyboard.press('ArrowUp')
  await expect(page.getByRole('option').last()).toHaveAttribute('aria-selected', 'true')
  await page.keyboard.press('?')
  const keys = page.getByRole('dialog', { name: 'Tastenkürzel' })
  await expect(keys).toContainText('Suche öffnen')
  await page.keyboard.press('Escape')
  await expect(keys).toBeHidden()

  await page.goto('/heute')
  // The click leads the focus away from any field, where the slash would be typed as text.
  await page.getByRole('heading', { level: 1 }).click()
  await page.keyboard.press('/')
  await expect(page).toHaveURL('/suche')
})
