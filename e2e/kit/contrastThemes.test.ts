/*
 * With forced colours browsers drop box shadows, so the first element of each listed kind has to
 * show a solid border there.
 */
import { expect, test } from '../testing/fixtures'

test('in a contrast theme, what shadows frame elsewhere has real lines', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active' })
  for (const [family, frame] of [
    ['Fields', '.e-input'],
    ['Choices', '.e-check'],
    ['Choices', '.e-switch__track'],
    ['Buttons', '.e-button'],
  ]) {
    await page.goto(`/__design?family=${family}`)
    await expect(page.locator(frame!).first(), frame).toHaveCSS('border-style', 'solid')
  }
})
