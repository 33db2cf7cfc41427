/*
 * Covers what frames a page: tabs, sections that fold, the top bar and rows that open. Most checks
 * read ARIA attributes and focus, because these carry the state for keyboard and screen reader
 * users. Locators are resolved anew at each use, which is why the same one still works after a
 * reload, another address or a new window size.
 */
import { expect, test } from '../testing/fixtures'

test('tabs are changed by press and by arrow keys, past the locked one and around', async ({ page }) => {
  await page.goto('/__design?family=Frame')
  const tabs = page.getByRole('tablist', { name: 'Projekt', exact: true })
  const tab = (name: string) => tabs.getByRole('tab', { name })
  const panel = page.getByRole('tabpanel')

  await tab('Aufgaben').click()
  await expect(panel).toHaveAccessibleName('Aufgaben 0')
  await page.keyboard.press('Alt+ArrowLeft') // leads to the page before, where there is one
  // An arrow key with Alt held belongs to the browser, so the tabs must not take it as a step to
  // the next tab.
  await expect(tab('Aufgaben')).toBeFocused()
  await page.keyboard.press('ArrowRight')
  await expect(tab('Verlauf')).toBeFocused()
  await expect(tab('Verlauf')).toHaveAttribute('aria-selected', 'true')
  await expect(panel).toHaveText('Verlauf zum Projekt')
  await page.keyboard.press('ArrowRight')
  await expect(tab('Dokumente')).toBeFocused()
  // The tabs count as one stop for the Tab key: it leads straight to the panel, not to the next
  // tab.
  await page.keyboard.press('Tab')
  await expect(panel).toBeFocused()
})

test('the selected tab is brought into view with room beside it', async ({ page }) => {
  await page.goto('/__design?family=Frame')
  const months = page.getByRole('tablist', { name: 'Monat' })
  const june = months.getByRole('tab', { name: 'Juni' })
  await june.scrollIntoViewIfNeeded()
  await june.press('End')
  // A ratio of 1 asks for the whole tab to be visible; a tab cut off at the edge would not do.
  await expect(months.getByRole('tab', { name: 'September' })).toBeInViewport({ ratio: 1 })
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Home')
  // Zero is stricter than a visible first tab: the room in front of it has to show as well.
  // Polling allows for a row that is still scrolling.
  await expect.poll(() => months.evaluate((row) => row.scrollLeft)).toBe(0)
})

test('a section remembers whether it was open; its other controls do not toggle it', async ({ page }) => {
  await page.goto('/__design?family=Frame')
  const remembered = page.getByRole('button', { name: /^Merkt sich/ })
  await remembered.press('Enter')
  await expect(page.getByRole('region', { name: /^Merkt sich/ })).toBeVisible()
  // Loading the page again drops everything held in memory, so the section can be open afterwards
  // only if its state was stored.
  await page.reload()
  await expect(remembered).toHaveAttribute('aria-expanded', 'true')

  const log = page.getByRole('button', { name: /^Wer hat das gesehen/ })
  await page.getByRole('button', { name: 'Herunterladen' }).click()
  await expect(log).toHaveAttribute('aria-expanded', 'false')
  await expect(page.getByText('Leyla, Tim und Du.')).toBeHidden()
})

test('only phones offer the views in the top bar, and not in embedded pages', async ({ page }) => {
  const views = page.getByRole('button', { name: 'Ansichten' }).first()
  await page.goto('/__design?family=Frame')
  // A check for hidden also passes while nothing has been drawn yet. The visible heading proves
  // that the page is there before the button's absence counts.
  await expect(page.getByRole('heading', { name: 'Ablage' })).toBeVisible()
  await expect(views).toBeHidden()
  await page.setViewportSize({ width: 1023, height: 800 })
  await expect(views).toBeVisible()
  // The width stays at 1023 px, where the button was just visible, so its absence is due to the
  // embedding alone.
  await page.goto('/__design?family=Frame&embed=1')
  await expect(page.getByRole('heading', { name: 'Ablage' })).toBeVisible()
  await expect(views).toBeHidden()
})

test('nested tabs stand in a column on a wide page, and then follow the up and down keys', async ({
  page,
}) => {
  await page.goto('/__design?family=Office')
  const tabs = page.getByRole('tablist', { name: 'Bau' })
  await expect(tabs).toHaveAttribute('aria-orientation', 'vertical')
  await tabs.getByRole('tab', { name: 'Bautagebuch' }).press('ArrowDown')
  await expect(tabs.getByRole('tab', { selected: true })).toContainText('Mängel')
  await page.setViewportSize({ width: 390, height: 800 })
  // In a narrow window the attribute has to go entirely; without it a tablist counts as
  // horizontal.
  await expect(tabs).not.toHaveAttribute('aria-orientation')
})

test('a row opens from anywhere but its own controls', async ({ page }) => {
  await page.goto('/__design?family=Office')
  const row = page.getByRole('listitem').filter({ hasText: 'Lackwerk Süd' })
  await row.getByRole('button', { name: 'Bezahlt' }).dblclick() // the first press disables it
  await expect(row).toContainClass('is-off')
  // Neither the working press nor the one on the disabled button may reach the row and open it.
  await expect(row).not.toContainClass('is-open')
  // The position counts from the upper left corner of the row: 10 px in and 25 px down.
  await row.click({ position: { x: 10, y: 25 } })
  await expect(row).toContainClass('is-open')
})
