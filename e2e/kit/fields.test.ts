/*
 * Checks form fields through what a user or a screen reader gets from them: accessible
 * descriptions, focus, values and measured heights. Every test starts on a freshly loaded Fields
 * page. Fields are looked up by their label, so a label that loses its input fails a test before
 * any other check is reached.
 */
import { expect, test } from '../testing/fixtures'

test.beforeEach(({ page }) => page.goto('/__design?family=Fields'))

test('label, error and hint belong to their input', async ({ page }) => {
  const title = page.getByLabel('Titel')
  await expect(title).toHaveAccessibleDescription('So steht es in der Ablage.')

  const due = page.getByLabel('Fällig am')
  await expect(due).toHaveAccessibleDescription(/^Das Datum verstehe ich nicht/)
  await expect(due).toHaveAttribute('aria-invalid', 'true')
  // An error takes the place of the hint, so the hint must be gone from the page, not just from
  // the description.
  await expect(page.getByText('Wird vom Fehler ersetzt.')).toHaveCount(0)

  await title.fill('Neuer Titel')
  await title.press('Enter')
  await expect(page.getByText('Enter: Neuer Titel')).toBeVisible()
})

test('a press beside the text lands in the field', async ({ page }) => {
  const mail = page.getByLabel('E-Mail')
  const box = (await mail.boundingBox())!
  // The point lies 6 px to the right of the input's own box at half its height, so the input
  // cannot take the press itself.
  await page.mouse.click(box.x + box.width + 6, box.y + box.height / 2)
  await expect(mail).toBeFocused()
})

test('the wheel scrolls the page and leaves a focused number as it is', async ({ page }) => {
  // The low window makes sure that there is something to scroll.
  await page.setViewportSize({ width: 600, height: 300 })
  const count = page.getByLabel('Anzahl')
  await count.click()
  // The click may already have scrolled the field into view, so the position after it is the one
  // to compare with.
  const scrolled = await page.evaluate(() => scrollY)
  await page.mouse.wheel(0, 100)
  await page.mouse.wheel(0, 100)
  // The wheel call does not wait for the scrolling it causes, hence the polling.
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(scrolled)
  await expect(count).toHaveValue('12')
})

test('a password can be looked at and is rated', async ({ page }) => {
  const password = page.getByLabel('Neues Passwort')
  const field = page.locator('.e-password').filter({ has: password })
  await expect(password).toHaveAccessibleDescription('Mindestens 10 Zeichen.')

  const toggle = field.getByRole('button', { name: 'Passwort zeigen' })
  await expect(toggle).toHaveAttribute('aria-pressed', 'false')
  await toggle.click()
  await expect(toggle).toHaveAttribute('aria-pressed', 'true')
  await expect(toggle).toHaveAttribute('title', 'Passwort verbergen')
  await expect(password).toHaveAttribute('type', 'text')

  // The hint asks for 10 characters: "abc" has 3 and is too short, "Abcdefgh12" has exactly 10 and
  // passes the limit.
  for (const [text, rating] of [
    ['abc', 'Stärke: Zu kurz'],
    ['Abcdefgh12', 'Stärke: Stark'],
  ] as const) {
    await password.fill(text)
    await expect(field.getByText('Stärke')).toHaveText(rating)
  }
  await password.fill('')
  await expect(field.getByText('Stärke')).toHaveCount(0)
})

test('a text area grows with its text up to its ceiling, then scrolls', async ({ page }) => {
  const note = page.getByLabel('Notiz')
  const measure = () =>
    note.evaluate((area) => {
      // The height is a whole number of pixels while the line height may be a fraction, so sums of
      // the two can be slightly off.
      const { lineHeight, overflowY } = getComputedStyle(area)
      return { height: (area as HTMLElement).offsetHeight, line: parseFloat(lineHeight), overflowY }
    })
  await note.fill('eins\nzwei\ndrei')
  const three = await measure()
  expect(three.overflowY).toBe('hidden')
  await note.fill('eins\nzwei\ndrei\nvier')
  // One more line of text adds one line height. A precision of -0.5 allows a difference of 10^0.5
  // / 2, about 1.6 px, which absorbs the rounding.
  expect((await measure()).height).toBeCloseTo(three.height + three.line, -0.5)

  await note.fill('Zeile\n'.repeat(20))
  const full = await measure()
  // Twenty line breaks make 21 lines, but the height stops at five. With a line height of 20 px
  // that would be 5 * 20 + 24 = 124 px.
  expect(full.height).toBeCloseTo(5 * full.line + 24, -0.5)
  expect(full.overflowY).toBe('auto')

  await note.fill('eins')
  // Growing is not one-way: with less text the area has to shrink again.
  expect((await measure()).height).toBeLessThan(three.height)
})
