/*
 * Checks two small widgets of the design page: the link back, which depends on the window width,
 * and the copy button.
 */
import { expect, test } from '../testing/fixtures'

test.beforeEach(({ page }) => page.goto('/__design?family=Widgets'))

test('the way back shrinks to its arrow where the window is no desktop', async ({ page }) => {
  const link = page.getByRole('link', { name: 'Zurück zum Pendro' })
  // Goes over the limit in both directions, since the text must also come back.
  for (const [width, text] of [
    [1024, 'Zurück zum Pendro'],
    [1023, ''],
    [1024, 'Zurück zum Pendro'],
  ] as const) {
    await page.setViewportSize({ width, height: 800 })
    await expect(link).toHaveText(text)
  }
})

test('a text is copied, also where the clipboard is closed to pages', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const button = page.getByRole('button', { name: 'Kopieren' })
  const clipboard = () => page.evaluate(() => navigator.clipboard.readText())
  await button.click()
  await expect.poll(clipboard).toBe('VND-2026')

  await page.evaluate(async () => {
    // Emptied first, or the text of the first copy would satisfy the second check. Then writeText
    // is made to fail, so the button has to copy in another way.
    await navigator.clipboard.writeText('')
    navigator.clipboard.writeText = () => Promise.reject(new Error('closed'))
  })
  await button.click()
  await expect.poll(clipboard).toBe('VND-2026')
  await expect(button).toBeFocused()
})
