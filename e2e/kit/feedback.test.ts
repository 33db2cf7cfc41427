/*
 * Presses the feedback demo page the way an impatient user would and checks what is still standing
 * afterwards. Toasts, questions and sheets are found by role and accessible name, so those names
 * are part of what is tested. The tests share nothing; each loads the page itself. The phone test
 * also has to bring the clock under control before it measures where things lie.
 */
import { expect, test } from '../testing/fixtures'

test('a toast goes when pressed; its button acts once', async ({ page }) => {
  await page.goto('/__design?family=Feedback')
  await page.getByRole('button', { name: 'Mit Rückgängig' }).click()
  await page.getByRole('button', { name: 'Fehler' }).click()
  await page.getByRole('alert').filter({ hasText: 'Das ging gerade nicht.' }).click()
  await expect(page.getByRole('alert')).toHaveCount(0)
  // The name has to match exactly, since "Mit Rückgängig" contains it too. Both clicks of the pair
  // are sent; an action that ran twice would show "Wieder da." twice and fail the count below.
  await page.getByRole('button', { name: 'Rückgängig', exact: true }).dblclick()
  await expect(page.getByText('In „Rechnungen“ verschoben.')).toBeHidden()
  await expect(page.getByText('Wieder da.')).toHaveCount(1)
})

test('a question stays open while its work runs and tells why it failed', async ({ page }) => {
  await page.goto('/__design?family=Feedback')
  const opener = page.getByRole('button', { name: 'Ablegen …' })
  await opener.click()
  const question = page.getByRole('dialog', { name: 'Drei Dokumente ablegen?' })
  const yes = question.getByRole('button', { name: 'Ablegen' })
  await yes.click()
  await expect(question.getByRole('button', { name: 'Abbrechen' })).toBeDisabled()
  // Escape and a press beside the question are the usual ways out. Both come while the work runs,
  // so the alert inside the question also proves that neither closed it.
  await page.keyboard.press('Escape')
  await page.mouse.click(20, 500)
  await expect(question.getByRole('alert')).toHaveText(
    'Der Ordner ist gesperrt. Versuch es gleich noch einmal.',
  )

  // The pressed button was locked meanwhile and lost the focus: the keys still belong to the question.
  await page.keyboard.press('Tab')
  await expect(question.locator(':focus')).toHaveCount(1)
  await yes.click()
  await expect(question).toBeHidden()
  await expect(page.getByText('Abgelegt.', { exact: true })).toBeVisible()
})

test('a question asked over an open sheet lies on top of it', async ({ page }) => {
  await page.goto('/__design?family=Feedback')
  await page.getByRole('button', { name: 'Eigenes Blatt …' }).click()
  await page.getByRole('dialog', { name: 'Ablauf starten?' }).waitFor()
  // The open sheet lies over this button, and an ordinary Playwright click would wait for it to be
  // uncovered. Calling click() in the page skips that check.
  await page.getByRole('button', { name: 'Löschen …' }).evaluate((button: HTMLElement) => button.click())
  await page.getByRole('dialog', { name: 'Pendro löschen?' }).getByRole('button', { name: 'Löschen' }).click()
  await expect(page.getByText('Gelöscht.')).toBeVisible()
  await expect(page.getByRole('dialog', { name: 'Ablauf starten?' })).toBeVisible()
})

test('on phones toasts keep clear of a question and its buttons', async ({ page }) => {
  // The clock has to be replaced before the page loads, so that the timers of its toasts run on
  // it.
  await page.clock.install()
  await page.setViewportSize({ width: 390, height: 800 })
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto('/__design?family=Feedback')
  await expect(page.locator('main')).toHaveAttribute('data-ready', 'true')
  await page.clock.pauseAt(Date.now() + 600_000) // the toast must not run out on a slow machine
  await page.getByRole('button', { name: 'Mit Rückgängig' }).click()
  await page.getByRole('button', { name: 'Löschen …' }).click()

  const question = (await page.getByRole('dialog', { name: 'Pendro löschen?' }).boundingBox())!
  const toast = (await page.getByRole('status').filter({ hasText: 'verschoben' }).boundingBox())!
  expect(toast.y).toBeGreaterThanOrEqual(0)
  // y grows downwards: the lower edge of the toast must end above the upper edge of the question.
  expect(toast.y + toast.height).toBeLessThan(question.y)
})
