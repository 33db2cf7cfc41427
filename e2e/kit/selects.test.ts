/*
 * Drives the sample selects and comboboxes of the design page in a browser, by keyboard, mouse and
 * touch. The hook loads that page before each test, which then finds a field by role and name,
 * acts on it and reads back the text, the focus and the rows. Role locators see only what is
 * exposed to assistive technology, whereas the tests of lists built ahead use CSS locators to find
 * a list that exists but is still hidden. Those tests run at a desktop and a phone width.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

test.beforeEach(async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' }) // places are compared: nothing may still be moving
  await page.goto('/__design?family=Selects')
})

test('a closed select changes by arrows and letters; opened, it is chosen from by keys', async ({ page }) => {
  const town = page.getByRole('combobox', { name: 'Ort', exact: true })
  await town.focus()
  // The same letter twice steps on through the options that begin with it and is not a search for
  // "bb". It ends on Bremen, and ArrowUp then takes the row before it, Bonn.
  await page.keyboard.type('bb')
  await expect(town).toHaveText('Bremen')
  await page.keyboard.press('ArrowUp')
  await expect(town).toHaveText('Bonn')
  // Role locators skip hidden elements, so this says that no list is open, even if one is already
  // built.
  await expect(page.getByRole('option', { name: 'Bremen' })).toHaveCount(0)

  await page.keyboard.press('Alt+ArrowDown')
  const list = page.getByRole('listbox', { name: 'Ort' })
  await expect(list).toBeFocused()
  await expect(list.getByRole('option', { name: 'Bonn' })).toHaveAttribute('aria-selected', 'true')
  // Bremen is the last row, so End reaches it from Bonn, and Enter takes it, closes the list and
  // hands the focus back.
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await expect(list).toBeHidden()
  await expect(town).toBeFocused()
  await expect(town).toHaveText('Bremen')
})

test('the search in a long select finds without accents and keeps its place', async ({ page }) => {
  const project = page.getByRole('combobox', { name: 'Projekt', exact: true })
  await project.click()
  const search = page.getByRole('combobox', { name: 'Suchen …' }).last()
  await expect(search).toBeFocused()
  // Measured before filtering, because the list is about to shrink to one row and the field must
  // not jump while somebody types in it. The comparison below is exact in position and size.
  const before = await search.boundingBox()
  // Finds "Küche Praxis Lindner": ü counts as u, capitals do not matter and the beginning of a
  // word is enough.
  await search.fill('kuche prax')
  await expect(page.getByRole('listbox', { name: 'Projekt', exact: true }).getByRole('option')).toHaveCount(1)
  expect(await search.boundingBox()).toEqual(before)
  await page.keyboard.press('Enter')
  await expect(project).toHaveText('Küche Praxis Lindner')

  await page.getByRole('button', { name: 'Auswahl leeren' }).click()
  await expect(project).toHaveText('')
  // The button vanishes together with the value it clears, so the focus has to be put on the
  // select or it would be lost with the button.
  await expect(project).toBeFocused()
  await expect(page.getByRole('button', { name: 'Auswahl leeren' })).toHaveCount(0)
})

test('a choice can be taken back with the first row; locked options are passed over', async ({ page }) => {
  const type = page.getByRole('combobox', { name: 'Dokumenttyp' })
  await type.focus()
  for (const label of ['Rechnung', 'Angebot', 'Vertrag']) {
    await page.keyboard.press('ArrowDown')
    await expect(type).toHaveText(label)
  }
  await type.click()
  // Without force, Playwright would wait for the locked option to become enabled until the test
  // timed out. The press must change nothing and leave the list open, since the next click picks a
  // row without opening it again.
  await page.getByRole('option', { name: 'Mahnung' }).click({ force: true })
  await expect(type).toHaveText('Vertrag')
  await page.getByRole('option', { name: 'Nicht festgelegt' }).click()
  await expect(type).toHaveText('Nicht festgelegt')
})

test('2,000 options draw only what is seen, and every one can be reached', async ({ page }) => {
  const article = page.getByRole('combobox', { name: '2.000 Artikel' })
  await article.click()
  const options = page.getByRole('listbox', { name: '2.000 Artikel' }).getByRole('option')
  // The list opens scrolled to its current value, which has 1,200 rows before it.
  await expect(options.filter({ hasText: 'Artikel 1201' })).toBeInViewport({ ratio: 0.95 })
  expect(await options.count()).toBeLessThan(60)

  const list = page.getByRole('listbox', { name: '2.000 Artikel' })
  // The browser caps scrollTop at the largest possible value, so this goes to the very end. It
  // only shows Artikel 2000 if the scroll height stands for all rows, drawn or not, and if
  // scrolling alone draws the new ones.
  await list.evaluate((element) => (element.scrollTop = element.scrollHeight))
  await expect(options.filter({ hasText: 'Artikel 2000' })).toBeInViewport({ ratio: 0.95 })
  await list.press('Home')
  await expect(options.filter({ hasText: 'Artikel 0001' })).toBeInViewport({ ratio: 0.95 })
  // PageDown goes ten rows on: from 0001 to 0011.
  await list.press('PageDown')
  await list.press('Enter')
  await expect(article).toHaveText('Artikel 0011')
})

test('on phones the select is a sheet, and the keyboard waits for a tap on the search', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 800 })
  const project = page.getByRole('combobox', { name: 'Projekt', exact: true })
  await project.click()
  await expect(page.getByRole('dialog', { name: 'Projekt' })).toBeVisible()
  // On a wide screen the search has the focus at once. Here the list takes it, since a focused
  // text field would bring up the on-screen keyboard over the sheet.
  await expect(page.getByRole('listbox', { name: 'Projekt', exact: true })).toBeFocused()
  await page.getByRole('option', { name: 'Werkbank' }).last().click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(project).toHaveText('Werkbank')
})

test('a combobox suggests while one types; text of one’s own counts, too', async ({ page }) => {
  const firm = page.getByRole('combobox', { name: 'Firma' })
  // Shows the value that the combobox has handed over, which can differ from the text still being
  // typed.
  const committed = page.locator('output')
  const suggestions = page.getByRole('listbox', { name: 'Firma' }).getByRole('option')

  await firm.pressSequentially('br')
  await expect(suggestions).toHaveCount(2)
  await page.keyboard.press('ArrowDown')
  // Without a second argument only the presence of the attribute is checked, that is, that some
  // suggestion is active.
  await expect(firm).toHaveAttribute('aria-activedescendant')
  await firm.press('a') // the same suggestions, but the text is meant again
  await expect(firm).not.toHaveAttribute('aria-activedescendant')
  // No suggestion is active any more, so Enter commits the typed "bra" and not the first match.
  await page.keyboard.press('Enter')
  await expect(committed).toHaveText('bra')
  await expect(suggestions).toHaveCount(0)

  // The list was closed by Enter, and this press opens it again for the same text. After the next
  // two, Tab takes the active suggestion and still moves on to the next field.
  await page.keyboard.press('ArrowDown')
  await expect(suggestions).toHaveCount(2)
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Tab')
  await expect(firm).toHaveValue('Brandt & Söhne')
  await expect(committed).toHaveText('Brandt & Söhne')
  await expect(page.getByRole('combobox', { name: 'Nur aus der Liste' })).toBeFocused()

  await firm.fill('bü')
  await expect(suggestions).toHaveCount(1)
  // Escape works in two steps: the first closes the list and keeps the text, the second empties
  // the field and does not bring back the name taken before.
  await page.keyboard.press('Escape')
  await expect(suggestions).toHaveCount(0)
  await expect(firm).toHaveValue('bü')
  await page.keyboard.press('Escape')
  await expect(firm).toHaveValue('')
})

test('a combobox that was left before its search began stays closed', async ({ page }) => {
  await page.clock.install()
  const firm = page.getByRole('combobox', { name: 'Firma' })
  await firm.focus()
  // From here on the page's timers fire only through runFor, so Tab surely comes before the
  // delayed search. The minute ahead is needed because the clock can only be paused at a time it
  // has not yet passed.
  await page.clock.pauseAt(Date.now() + 60_000)
  await page.keyboard.type('br')
  await page.keyboard.press('Tab')
  await page.clock.runFor(1000)
  await expect(firm).toHaveAttribute('aria-expanded', 'false')

  // The counter-check: the text "br" is still there and the search does work under this clock, so
  // the list stayed closed above because the field had been left.
  await firm.click()
  await page.clock.runFor(1000)
  await expect(page.getByRole('listbox', { name: 'Firma' }).getByRole('option')).toHaveCount(2)
})

test('a press beside the rows of a combobox leaves the caret in its field', async ({ page }) => {
  const town = page.getByRole('combobox', { name: 'Nur aus der Liste' })
  await town.fill('x')
  // A mouse press on plain text normally takes the focus away from an input, so the popover has to
  // prevent that.
  await page.locator('.e-popover').getByText('Nichts gefunden.').click()
  await expect(town).toBeFocused()
})

for (const width of [1440, 390]) {
  test.describe(`a list that is built before it opens, ${width} px`, () => {
    // tap() throws in a context without touch, so the wide window needs hasTouch as well.
    test.use({ viewport: { width, height: 900 }, hasTouch: true })

    const select = (page: Page) => page.getByRole('combobox', { name: '2.000 Artikel' })
    // A CSS locator also matches hidden elements, which getByRole would leave out.
    const builtList = (page: Page) => page.locator('[role=listbox][aria-label="2.000 Artikel"]')
    const activeRow = (page: Page) => builtList(page).locator('.is-active')

    test('is not there for anybody until the click, and then it is the one that shows', async ({ page }) => {
      await select(page).hover()
      await page.mouse.down()
      // Waits until the list is in the document and holds on to this very node. The check at the
      // end fails if opening builds a second list instead of showing this one.
      const list = await builtList(page).elementHandle()
      await expect(builtList(page)).toBeHidden()
      await expect(select(page)).toHaveAttribute('aria-expanded', 'false')
      await expect(page.locator('[aria-modal]')).toHaveCount(0) // the back button of a phone would go to it
      await expect(page.locator('html')).not.toHaveCSS('overflow', 'hidden')

      await page.mouse.up()
      await expect(activeRow(page)).toContainText('Artikel 1201')
      await expect(activeRow(page)).toBeInViewport({ ratio: 0.95 })
      expect(await list!.isVisible()).toBe(true)
    })

    test('goes when the pointer slips off, the finger scrolls or the focus moves on', async ({ page }) => {
      await select(page).hover()
      await page.mouse.down()
      await expect(builtList(page)).toBeAttached()
      // Released away from the select, the press makes no click there, so the list built for it
      // has to go.
      await page.mouse.move(1, 1)
      await page.mouse.up()
      await expect(builtList(page)).not.toBeAttached()

      await select(page).dispatchEvent('pointerdown', { pointerType: 'touch' })
      await expect(builtList(page)).toBeAttached()
      // The browser sends pointercancel when it takes a touch over for scrolling, and then no
      // click follows.
      await select(page).dispatchEvent('pointercancel')
      await expect(builtList(page)).not.toBeAttached()

      await page.keyboard.press('Shift+Tab')
      await page.keyboard.press('Tab')
      await expect(builtList(page)).toBeAttached()
      await page.keyboard.press('Tab')
      await expect(builtList(page)).not.toBeAttached()
    })

    test('starts from the value of the moment, and without the search of last time', async ({ page }) => {
      await select(page).focus()
      // The list is built while the value is still Artikel 1201. The End press changes the value
      // of the closed select, and the list must open at 2000 and not at the row it was built for.
      await expect(builtList(page)).toBeAttached()
      await page.keyboard.press('End')
      await page.keyboard.press('Enter')
      await expect(activeRow(page)).toContainText('Artikel 2000')

      await page.locator('.e-select__panel input').fill('0007')
      await page.keyboard.press('Escape')
      await select(page).tap()
      await expect(page.locator('.e-select__panel input')).toHaveValue('')
      await expect(activeRow(page)).toContainText('Artikel 2000')
      await expect(activeRow(page)).toBeInViewport({ ratio: 0.95 })
    })
  })
}

test('a list built ahead opens at its field, also when that has moved since', async ({ page }) => {
  const town = page.getByRole('combobox', { name: 'Ort', exact: true })
  await town.focus()
  await expect(page.locator('.e-popover')).toBeAttached()
  // Shifts the field after the list has been placed, so a position kept from building would be 120
  // px off.
  await page.addStyleTag({ content: 'main { margin-top: 120px }' })
  await page.keyboard.press('Enter')
  const field = (await town.boundingBox())!
  const panel = (await page.locator('.e-popover').boundingBox())!
  // The 6 is the gap below the field. The second argument counts decimal digits, and the tolerance
  // is half of 10 to the power of 0.3, so just under 1 px.
  expect(panel.y).toBeCloseTo(field.y + field.height + 6, -0.3)
})

test('a screen can draw the rows in its own way', async ({ page }) => {
  await page.getByRole('combobox', { name: 'Status' }).focus()
  const chip = await page.locator('.e-popover .e-chip').first().elementHandle()
  await page.keyboard.press('Enter')
  const rows = page.getByRole('listbox', { name: 'Status' }).getByRole('option')
  // Given an array, toHaveText checks the number and the order of the chips as well as their
  // texts.
  await expect(rows.locator('.e-chip')).toHaveText(['Braucht Dich', 'Abgelegt', 'Storniert'])
  expect(await chip!.isVisible()).toBe(true) // not built again each time the select is drawn
  await rows.last().click()
  await expect(page.getByRole('combobox', { name: 'Status' })).toHaveText('Storniert')
})
