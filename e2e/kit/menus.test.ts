/*
 * Works through menus by keyboard, by mouse and as a sheet on phones. Focus is the main witness:
 * it shows which entry is current and where the user lands once the menu is gone. The status line
 * on the page tells which entry was really chosen. Every test loads the page anew and opens its
 * menu from the button.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

/**
 * Covers plain entries only; those with a check mark or a radio dot have roles of their own. The
 * name matches as a part and regardless of case.
 */
const item = (page: Page, name: string) => page.getByRole('menuitem', { name })

test('a menu is walked by arrows and letters, past the locked entries', async ({ page }) => {
  await page.goto('/__design?family=Menus')
  const trigger = page.getByRole('button', { name: 'Dokument' })
  // The up arrow on the button opens the menu at its last entry, so the down arrow after it has to
  // run round to the first.
  await trigger.press('ArrowUp')
  await expect(item(page, 'Ungültig markieren')).toBeFocused()
  await page.keyboard.press('ArrowDown')
  await expect(item(page, 'Herunterladen')).toBeFocused()
  await page.keyboard.press('w')
  await expect(item(page, 'Weitergeben')).toBeFocused()
  await page.keyboard.press('ArrowDown')
  await expect(item(page, 'Alle Bausteine')).toBeFocused()

  await page.keyboard.press('Escape')
  await expect(page.getByRole('menu')).toBeHidden()
  await expect(trigger).toBeFocused()
  await trigger.press('ArrowDown')
  // Tab does not walk the entries: it closes the menu and goes on to the control behind the
  // button.
  await page.keyboard.press('Tab')
  await expect(page.getByRole('menu')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Sortieren' })).toBeFocused()
})

test('a submenu opens to the side; a choice in it closes both', async ({ page }) => {
  await page.goto('/__design?family=Menus')
  const trigger = page.getByRole('button', { name: 'Dokument' })
  await trigger.press('Enter')
  await item(page, 'Weitergeben').press('ArrowRight')
  await expect(item(page, 'Als Link')).toBeFocused()
  // The left arrow closes just the submenu and gives the focus back to the entry it came from.
  await page.keyboard.press('ArrowLeft')
  await expect(item(page, 'Als Link')).toBeHidden()
  await expect(item(page, 'Weitergeben')).toBeFocused()

  await page.keyboard.press('ArrowRight')
  // Opening by the right arrow puts the focus on "Als Link", so one step down reaches "An das
  // Team".
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('menu')).toHaveCount(0)
  await expect(page.getByRole('status')).toHaveText('An das Team')
  await expect(trigger).toBeFocused()
})

test('the mouse opens a submenu, and crosses other entries on its way there', async ({ page }) => {
  await page.goto('/__design?family=Menus')
  await page.getByRole('button', { name: 'Dokument' }).click()
  await item(page, 'Weitergeben').hover()
  await expect(item(page, 'An das Team')).toBeVisible()

  const below = (await item(page, 'Alle Bausteine').boundingBox())!
  // The pointer crosses "Alle Bausteine" close to its right edge, in three moves, as on a slanting
  // way into the submenu. That entry must not take over yet.
  await page.mouse.move(below.x + below.width - 20, below.y + 4, { steps: 3 })
  await expect(item(page, 'An das Team')).toBeVisible()
  // Moving 20 px back to the left is no longer the way to the submenu, so now it closes.
  await page.mouse.move(below.x + below.width - 40, below.y + 8)
  await expect(item(page, 'An das Team')).toBeHidden()

  await item(page, 'Weitergeben').hover()
  await expect(item(page, 'An das Team')).toBeVisible()
  // The same way as before, but the pointer stops halfway. After a while the entry below it has to
  // win, although no further move arrives.
  await page.mouse.move(below.x + below.width - 20, below.y + 4, { steps: 3 }) // and stays there
  await expect(item(page, 'Alle Bausteine')).toBeFocused()
  await expect(item(page, 'An das Team')).toBeHidden()
})

test('a double click on its button leaves a menu open', async ({ page }) => {
  await page.goto('/__design?family=Menus')
  const trigger = page.getByRole('button', { name: 'Dokument' })
  // A button that simply toggled would open the menu with the first click and close it with the
  // second.
  await trigger.dblclick()
  await expect(trigger).toHaveAttribute('aria-expanded', 'true')
})

test('an entry that keeps the menu open can be switched again and again', async ({ page }) => {
  await page.goto('/__design?family=Menus')
  await page.getByRole('button', { name: 'Sortieren' }).click()
  const paid = page.getByRole('menuitemcheckbox', { name: 'Bezahlte zeigen' })
  await paid.click()
  // One press has cleared the mark, so it was set at the start. The next press, by Space, needs
  // the menu still open.
  await expect(paid).not.toBeChecked()
  await paid.press('Space')
  await expect(paid).toBeChecked()
  // A choice among the radio entries does close the menu, unlike the check mark above.
  await page.getByRole('menuitemradio', { name: 'Betrag' }).click()
  await expect(page.getByRole('menu')).toBeHidden()
})

test('on phones the menu is a sheet, and a submenu opens inside it', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' }) // a sliding sheet can take a row away below the mouse
  await page.setViewportSize({ width: 390, height: 800 })
  await page.goto('/__design?family=Menus')
  await page.getByRole('button', { name: 'Dokument' }).click()
  await expect(page.getByRole('dialog', { name: 'Brandner 2026-1187' })).toBeVisible()
  await item(page, 'Weitergeben').click()
  await item(page, 'Als Link').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByRole('status')).toHaveText('Als Link')
  await expect(page.getByRole('button', { name: 'Dokument' })).toBeFocused()
})
