/*
 * Checks the sheets of the design page: how they open, take the focus, lock the page behind them,
 * close and give the focus back. Each test opens the samples itself, because some set the window
 * size first. The samples also show how often the user has closed a sheet, and the tests read that
 * counter to tell a dismissal from a sheet closed by its own button.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const openSamples = (page: Page) => page.goto('/__design?family=Sheets')
/**
 * Reads the inline style of the html element, not the computed one, so a lock set by a stylesheet
 * would go unnoticed.
 */
const isPageLocked = (page: Page) => page.evaluate(() => document.documentElement.style.overflow === 'hidden')

test('sheets lie on one another: each Escape closes one, and the focus goes back where it came from', async ({
  page,
}) => {
  await openSamples(page)
  const opener = page.getByRole('button', { name: 'Formular' })
  await opener.click()
  const form = page.getByRole('dialog', { name: 'Einordnung ändern' })
  await expect(form).toBeFocused()
  await page.getByRole('button', { name: 'Noch ein Blatt' }).click()
  await expect(page.getByLabel('Suchbegriff')).toBeFocused()

  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog', { name: 'Darüber' })).toBeHidden()
  await expect(page.getByRole('button', { name: 'Noch ein Blatt' })).toBeFocused()
  // The lock belongs to all open sheets together: it stays while the form is still there and goes
  // with the last one.
  expect(await isPageLocked(page)).toBe(true)
  await page.keyboard.press('Escape')
  await expect(form).toBeHidden()
  await expect(opener).toBeFocused()
  expect(await isPageLocked(page)).toBe(false)
  // Escape was pressed twice, but only one of the two closings counts here.
  await expect(page.getByText('1-mal vom Nutzer geschlossen')).toBeVisible()
})

test('a double click on what opens a sheet leaves it open', async ({ page }) => {
  await openSamples(page)
  // The second click can already land on the backdrop of the sheet that the first one opened, and
  // it must not be taken as a wish to close it.
  await page.getByRole('button', { name: 'Formular' }).dblclick()
  await expect(page.getByRole('dialog', { name: 'Einordnung ändern' })).toBeFocused()
})

test('Tab goes round inside the sheet', async ({ page }) => {
  await openSamples(page)
  await page.getByRole('button', { name: 'Formular' }).click()
  await expect(page.getByRole('dialog')).toBeFocused()
  // The focus is on the dialog itself, before its first control, so going back wraps round to the
  // last one, and Tab from there to the first.
  await page.keyboard.press('Shift+Tab')
  await expect(page.getByRole('button', { name: 'Speichern' })).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Schließen', exact: true })).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(page.getByRole('button', { name: 'Speichern' })).toBeFocused()
})

test('a sheet that must stay has no way out but its own buttons', async ({ page }) => {
  await openSamples(page)
  await page.getByRole('button', { name: 'Ohne Schließen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Ich lade Deine Dateien hoch' })
  await expect(sheet.getByRole('button', { name: 'Schließen' })).toBeHidden()
  await page.keyboard.press('Escape')
  // This point lies on the backdrop beside the sheet, where a press closes the other sheets.
  await page.mouse.click(20, 400)
  await expect(sheet).toBeVisible()
  await sheet.getByRole('button', { name: 'Anhalten' }).click()
  await expect(sheet).toBeHidden()
  // Closed by its own button, the sheet does not count as dismissed by the user.
  await expect(page.getByText('0-mal vom Nutzer geschlossen')).toBeVisible()
})

test('on phones the sheet follows the finger: it springs back after 110 px and closes beyond', async ({
  page,
}) => {
  // 1023 px is the widest window that still gets the phone layout.
  await page.setViewportSize({ width: 1023, height: 800 })
  await openSamples(page)
  await page.getByRole('button', { name: 'Formular' }).click()
  const sheet = page.getByRole('dialog', { name: 'Einordnung ändern' })
  const top = () => sheet.evaluate((panel) => Math.round(panel.getBoundingClientRect().top))
  const resting = await page.evaluate(async () => {
    const panel = document.querySelector<HTMLElement>('[role=dialog]')!
    // The sheet is still sliding in when it appears. Measured before these animations end, its top
    // would be a passing value and every distance below would be wrong.
    await Promise.all(
      panel.parentElement!.getAnimations({ subtree: true }).map((animation) => animation.finished),
    )
    return Math.round(panel.getBoundingClientRect().top)
  })

  async function drag(distance: number) {
    // Grabs the sheet in the middle of the window, 10 px below its upper edge.
    await page.mouse.move(511, resting + 10)
    await page.mouse.down()
    await page.mouse.move(511, resting + 10 + distance, { steps: 4 })
    // Checked while the button is still down: the sheet follows the pointer pixel for pixel.
    expect(await top()).toBe(resting + distance)
    await page.mouse.up()
  }
  // The two drags enclose the limit: 110 px still springs back, 111 px closes. Springing back
  // takes time, hence the poll.
  await drag(110)
  await expect.poll(top).toBe(resting)
  await drag(111)
  await expect(sheet).toBeHidden()
  await expect(page.getByText('1-mal vom Nutzer geschlossen')).toBeVisible()
})

for (const width of [1440, 390]) {
  test(`a sheet opened from a menu gives the focus back to the menu's button, ${width} px`, async ({
    page,
  }) => {
    await page.setViewportSize({ width, height: 800 })
    await openSamples(page)
    const opener = page.getByRole('button', { name: 'Aus dem Menü' })
    await opener.press('Enter')
    // The menu item that opened the sheet is gone by the time the sheet closes, so the focus has
    // to return to the button that opened the menu.
    await page.getByRole('menuitem', { name: 'Einordnung ändern' }).press('Enter')
    await expect(page.getByRole('dialog', { name: 'Einordnung ändern' })).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(opener).toBeFocused()
    expect(await isPageLocked(page)).toBe(false)
  })
}

test('a press on the backdrop closes an open list first, and only the next one the sheet', async ({
  page,
}) => {
  await openSamples(page)
  await page.getByRole('button', { name: 'Formular' }).click()
  await page.getByRole('combobox', { name: 'Ordner' }).click()
  await expect(page.getByRole('listbox')).toBeVisible()

  await page.mouse.click(20, 400)
  await expect(page.getByRole('listbox')).toBeHidden()
  // The first press was used up by the list, so the sheet is not yet dismissed. The second press
  // at the same point is.
  await expect(page.getByText('0-mal vom Nutzer geschlossen')).toBeVisible()
  await page.mouse.click(20, 400)
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a long sheet without controls is scrolled by keyboard', async ({ page }) => {
  await openSamples(page)
  await page.getByRole('button', { name: 'Liste bis zum Rand' }).click()
  await expect(page.getByRole('button', { name: 'Schließen', exact: true })).toBeInViewport()
  await page.keyboard.press('Tab')
  // End acts on what has the focus, so Tab has to reach the scrolling content itself, though it
  // holds no controls.
  await page.keyboard.press('Tab')
  await page.keyboard.press('End')
  await expect(page.getByText('Auszug 40 / 2026')).toBeInViewport()
})

test('on a low screen, as beside an open keyboard, a field is seen as a whole', async ({ page }) => {
  await page.setViewportSize({ width: 844, height: 190 })
  await openSamples(page)
  await page.getByRole('button', { name: 'Formular' }).click()
  const fields = page.getByRole('dialog', { name: 'Einordnung ändern' }).getByRole('textbox')
  // Last field first, so that the sheet has to scroll down and then up again. Ratio 1 allows no
  // cut-off edge.
  for (const field of [fields.last(), fields.first()]) {
    await field.focus()
    await expect(field).toBeInViewport({ ratio: 1 })
  }
})
