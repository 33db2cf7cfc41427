/*
 * Gathers the locators that the team tests share, bound to one page, so two people in one test
 * each need a call of their own.
 */
import { expect, type Page } from '@playwright/test'

/** The channel "Küche Hofer" and where one writes to it. */
export const writerOn = (page: Page) => {
  const button = (name: string) => page.getByRole('button', { name })
  const field = page.getByRole('textbox', { name: 'Nachricht' })
  return {
    button,
    field,
    messages: page.getByRole('article'),
    async openChannel() {
      await page
        .getByRole('button', { name: /Küche Hofer/ })
        .first()
        .click()
      // The placeholder names the channel, so nothing is typed before the right one is open.
      await expect(field).toHaveAttribute('placeholder', /Küche Hofer/)
    },
  }
}
