/*
 * Gives the messenger's tests one shared set of locators and actions for a given window, so that a
 * change to the page's labels is followed here once. Calling it for two windows yields two
 * independent sets.
 */
import { expect, type Page } from '@playwright/test'

/** The parts of the messenger that its scenes look at. */
export function teamOn(page: Page) {
  const field = page.getByRole('textbox', { name: 'Nachricht' })
  const messages = page.getByRole('region', { name: 'Kanal' }).getByRole('article')
  // Takes the first match, so a later message that quotes the same words doesn't get in the way.
  const message = (text: string) => messages.filter({ hasText: text }).first()
  return {
    field,
    message,
    channel: (name: string | RegExp) =>
      page.getByRole('navigation', { name: 'Kanäle' }).getByRole('button', { name }),
    async write(text: string) {
      // Replaces whatever the field holds before sending it with Enter.
      await field.fill(text)
      await page.keyboard.press('Enter')
    },
    /** Opens a message's menu and chooses an entry. */
    async choose(text: string, entry: string) {
      await message(text).hover()
      await message(text).getByRole('button', { name: 'Mehr zu dieser Nachricht' }).click()
      await page.getByRole('dialog').getByRole('button', { name: entry, exact: true }).click()
    },
    async createChannel(name: string) {
      await page.getByRole('button', { name: 'Neu', exact: true }).click()
      await page.getByRole('radio', { name: 'Kanal', exact: true }).click()
      await page.getByRole('textbox', { name: 'Name' }).fill(name)
      await page.getByRole('button', { name: 'Kanal anlegen' }).click()
      // Waits until the new channel is open, as a following `write` would otherwise go elsewhere.
      await expect(field).toHaveAttribute('placeholder', `Nachricht an #${name} – @vandrel hilft`)
    },
  }
}
