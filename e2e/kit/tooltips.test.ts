/*
 * Checks when a tooltip appears and goes for mouse, keyboard and finger. The first two tests use
 * the usual page, while the one for touch makes a phone context of its own and closes it at the
 * end.
 */
import { devices } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

test('a tooltip waits for the mouse, moves on at once and stays under the pointer', async ({ page }) => {
  await page.goto('/__design?family=Tooltips')
  const tip = page.getByRole('tooltip')
  const amount = page.getByRole('button', { name: 'Betrag' })
  await amount.hover()
  // Still within the delay: after 200 ms nothing may show. The checks after it wait until the
  // tooltip comes.
  await page.waitForTimeout(200)
  await expect(tip).toBeHidden()
  await expect(tip).toHaveText('Nach Betrag sortieren')
  await expect(tip).toBeVisible()
  await expect(amount).toHaveAccessibleDescription('Nach Betrag sortieren')

  await tip.hover()
  await page.waitForTimeout(200)
  await expect(tip).toBeVisible()
  await page.getByRole('button', { name: 'Offen' }).hover()
  // The short timeout is the point: with one tooltip open, the next must come without the delay.
  await expect(tip).toHaveText('Nur die offenen Rechnungen', { timeout: 300 })
  await page.keyboard.press('Escape')
  await expect(tip).toBeHidden()
})

test('the keyboard shows a tooltip at once, the mouse press does not', async ({ page }) => {
  await page.goto('/__design?family=Tooltips')
  await page.getByRole('button', { name: 'Betrag' }).click()
  await page.mouse.move(600, 600)
  await expect(page.getByRole('tooltip')).toBeHidden()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('tooltip')).toHaveText('Nur die offenen Rechnungen', { timeout: 300 })
})

test('a finger gets the tooltip by a long press, which does not act, and by a tap on plain text', async ({
  browser,
}) => {
  // newContext has no option defaultBrowserType, so it is taken out of the device description.
  const { defaultBrowserType: _browser, ...phone } = devices['Pixel 7']
  const context = await browser.newContext(phone)
  const page = await context.newPage()
  await page.goto('/__design?family=Tooltips')
  const tip = page.getByRole('tooltip')
  await page.getByRole('button', { name: 'Betrag' }).tap()
  await expect(page.getByText('1 Klicks')).toBeVisible()
  await expect(tip).toBeHidden()

  const box = (await page.getByRole('button', { name: 'Betrag' }).boundingBox())!
  // tap() lifts the finger at once. Raw touch events, which need Chromium, keep it down until the
  // tooltip has come.
  const touch = await context.newCDPSession(page)
  const at = [{ x: box.x + 20, y: box.y + 20 }]
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at })
  await expect(tip).toHaveText('Nach Betrag sortieren')
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  // Still the one click of the tap before: lifting the finger after a long press must not press
  // the button.
  await expect(page.getByText('1 Klicks')).toBeVisible()

  const text = page.getByText('1.615,19 €')
  await text.tap()
  await expect(tip).toContainText('nicht sicher')
  await text.tap()
  await expect(tip).toBeHidden()
  await context.close()
})
