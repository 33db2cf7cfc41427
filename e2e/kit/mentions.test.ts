/*
 * Follows a mention from both sides: the chip with its card in finished text, and the list of
 * candidates while a name is being typed. The first test tells focus by mouse from focus by
 * keyboard; the second drives a real composition through the browser's debugging protocol.
 */
import { expect, test } from '../testing/fixtures'

test('the keyboard sees what a mention is; a press only goes there', async ({ page }) => {
  await page.goto('/__design?family=Mentions')
  const chip = page.getByRole('button', { name: 'Person Leyla Demir öffnen' })
  const card = page.getByRole('tooltip').filter({ hasText: 'Tischlerin' })
  await chip.click()
  // The card would be hidden right after the press in any case. Waiting half a second catches one
  // that opens with a delay.
  await page.waitForTimeout(500)
  await expect(card).toBeHidden()

  await page.keyboard.press('Tab')
  await page.keyboard.press('Shift+Tab')
  await expect(card).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(card).toBeHidden()
})

test('a phone’s keyboard that still composes the name finds it, and loses nothing typed after it', async ({
  page,
}) => {
  await page.goto('/__design?family=Mentions')
  const note = page.getByLabel('Notiz')
  await note.fill('Hallo @')
  const keyboard = await page.context().newCDPSession(page)
  // This leaves "ley" as uncommitted text under composition, which ordinary typing in Playwright
  // cannot do.
  await keyboard.send('Input.imeSetComposition', { text: 'ley', selectionStart: 3, selectionEnd: 3 })
  const hits = page.getByRole('listbox', { name: 'Erwähnen' }).getByRole('option')
  await expect(hits).toHaveCount(1)
  await hits.click()
  await expect(note).toHaveValue('Hallo @Leyla Demir ')
  await page.keyboard.type('heute')
  await expect(page.getByText(/^Hallo @\[person:.*\] heute$/)).toBeVisible()
})
