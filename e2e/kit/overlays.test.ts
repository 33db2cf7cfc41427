/*
 * Checks how stacked panels close and where the focus goes when they do. The way out matters:
 * Escape and Tab move the focus to a definite place, while a press elsewhere leaves it away from
 * the trigger. The last test measures positions instead, to see whether a panel follows its
 * trigger when the page scrolls.
 */
import { expect, test } from '../testing/fixtures'

test('layers close from the top: one Escape for each, a press on the page for all', async ({ page }) => {
  await page.goto('/__design?family=Overlays')
  const outer = page.getByRole('dialog', { name: 'Betrag' })
  const inner = page.getByRole('dialog', { name: 'Währung' })
  // Waits for the focus in each panel before going on; a key pressed too early would reach the
  // wrong layer.
  const openBoth = async () => {
    await page.getByRole('button', { name: 'Betrag' }).click()
    await expect(page.getByLabel('Von')).toBeFocused()
    await page.getByRole('button', { name: 'Währung' }).click()
    await expect(page.getByLabel('Kürzel')).toBeFocused()
  }

  await openBoth()
  await page.keyboard.press('Escape')
  await expect(inner).toBeHidden()
  await expect(page.getByRole('button', { name: 'Währung' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(outer).toBeHidden()
  await expect(page.getByRole('button', { name: 'Betrag' })).toBeFocused()

  await openBoth()
  // This field lies outside the inner panel but inside the outer one, so only the inner one may
  // close.
  await page.getByLabel('Von').click()
  await expect(inner).toBeHidden()
  await expect(outer).toBeVisible()
  await page.getByRole('button', { name: 'Währung' }).click()
  await page.mouse.click(700, 700)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // After a press on the page the focus must not jump back to the trigger, as it did after Escape.
  await expect(page.getByRole('button', { name: 'Betrag' })).not.toBeFocused()
  // The page logs a reason for each panel closed: two by Escape, then the inner one by the press
  // on "Von", then both by the press on the page. That makes five.
  await expect(page.getByText('escape escape outside outside outside')).toBeVisible()
})

test('Tab goes on behind the trigger, or round inside a panel that keeps the focus', async ({ page }) => {
  await page.goto('/__design?family=Overlays')
  await page.getByRole('button', { name: 'Betrag' }).press('Enter')
  await expect(page.getByLabel('Von')).toBeFocused()
  // Starting at "Von", the first two presses reach "Bis" and "Währung", and the third leaves the
  // panel and closes it. The names serve just to count.
  for (const _stop of ['Bis', 'Währung', 'hinaus']) await page.keyboard.press('Tab')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByRole('button', { name: 'Geht beim Scrollen' })).toBeFocused()

  await page.getByRole('button', { name: 'Filter' }).press('Enter')
  await expect(page.getByLabel('Absender')).toBeFocused()
  // Going back from the first field has to come out at the last button, because this panel keeps
  // the focus inside.
  await page.keyboard.press('Shift+Tab')
  await expect(page.getByRole('button', { name: 'Anwenden' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Filter' })).toBeFocused()
})

test('Tab out of a panel stays inside the sheet that it belongs to', async ({ page }) => {
  await page.goto('/__design?family=Overlays')
  await page.getByRole('button', { name: 'Im Blatt' }).click()
  await page.getByRole('button', { name: 'Steuer' }).press('Enter')
  await expect(page.getByLabel('Satz')).toBeFocused()
  // The focus has to return to the sheet, not to some control of the page behind it.
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Steuer' })).toBeFocused()
  await page.getByRole('button', { name: 'Steuer' }).press('Enter')
  // Escape takes away the panel alone; the sheet below it needs another one.
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog', { name: 'Steuer' })).toBeHidden()
  await expect(page.getByRole('dialog', { name: 'Rechnung' })).toBeVisible()
})

test('only a panel that asks for it closes when the page scrolls; the other one stays at its anchor', async ({
  page,
}) => {
  await page.goto('/__design?family=Overlays')
  // The padding gives the page room to scroll and keeps the triggers away from the upper edge.
  await page.addStyleTag({ content: 'body { padding: 300px 0 2000px }' })
  await page.getByRole('button', { name: 'Geht beim Scrollen' }).click()
  await expect(page.getByRole('dialog', { name: 'Kurz' })).toBeFocused()
  await page.evaluate(() => scrollBy(0, 40))
  await expect(page.getByRole('dialog', { name: 'Kurz' })).toBeHidden()

  await page.getByRole('button', { name: 'Betrag' }).click()
  // Finds the trigger by its expanded state and takes the first match, so no other expanded
  // control may stand before it on the page.
  const gap = () =>
    page.evaluate(() => {
      const bottom = document.querySelector('[aria-expanded=true]')!.getBoundingClientRect().bottom
      return Math.round(document.querySelector('.e-popover')!.getBoundingClientRect().top - bottom)
    })
  await expect.poll(gap).toBe(6)
  await page.evaluate(() => scrollBy(0, 60))
  // The distance has to be the same after scrolling: if the trigger ends at 340 px the panel
  // starts at 346, and 60 px further up at 280 and 286.
  await expect.poll(gap).toBe(6)
})
