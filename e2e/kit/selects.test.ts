import { expect, test } from '@playwright/test'

test.beforeEach(async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' }) // places are compared: nothing may still be moving
  await page.goto('/__design?family=Selects')
})

test('a closed select changes by arrows and letters; opened, it is chosen from by keys', async ({ page }) => {
  const town = page.getByRole('combobox', { name: 'Ort', exact: true })
  await town.focus()
  await page.keyboard.type('bb')
  await expect(town).toHaveText('Bremen')
  await page.keyboard.press('ArrowUp')
  await expect(town).toHaveText('Bonn')
  await expect(page.getByRole('option', { name: 'Bremen' })).toHaveCount(0)

  await page.keyboard.press('Alt+ArrowDown')
  const list = page.getByRole('listbox', { name: 'Ort' })
  await expect(list).toBeFocused()
  await expect(list.getByRole('option', { name: 'Bonn' })).toHaveAttribute('aria-selected', 'true')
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
  const before = await search.boundingBox()
  await search.fill('kuche p')
  await expect(page.getByRole('listbox', { name: 'Projekt', exact: true }).getByRole('option')).toHaveCount(1)
  expect(await search.boundingBox()).toEqual(before)
  await page.keyboard.press('Enter')
  await expect(project).toHaveText('Küche Praxis Lindner')

  await page.getByRole('button', { name: 'Auswahl leeren' }).click()
  await expect(project).toHaveText('')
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
  await page.getByRole('option', { name: 'Mahnung' }).click({ force: true })
  await expect(type).toHaveText('Vertrag')
  await page.getByRole('option', { name: 'Nicht festgelegt' }).click()
  await expect(type).toHaveText('Nicht festgelegt')
})

test('2,000 options draw only what is seen, and every one can be reached', async ({ page }) => {
  const article = page.getByRole('combobox', { name: '2.000 Artikel' })
  await article.click()
  const options = page.getByRole('listbox', { name: '2.000 Artikel' }).getByRole('option')
  await expect(options.filter({ hasText: 'Artikel 1201' })).toBeInViewport({ ratio: 0.95 })
  expect(await options.count()).toBeLessThan(60)

  const list = page.getByRole('listbox', { name: '2.000 Artikel' })
  await list.evaluate((element) => (element.scrollTop = element.scrollHeight))
  await expect(options.filter({ hasText: 'Artikel 2000' })).toBeInViewport({ ratio: 0.95 })
  await list.press('Home')
  await expect(options.filter({ hasText: 'Artikel 0001' })).toBeInViewport({ ratio: 0.95 })
  await list.press('PageDown')
  await list.press('Enter')
  await expect(article).toHaveText('Artikel 0011')
})

test('on phones the select is a sheet, and the keyboard waits for a tap on the search', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 800 })
  const project = page.getByRole('combobox', { name: 'Projekt', exact: true })
  await project.click()
  await expect(page.getByRole('dialog', { name: 'Projekt' })).toBeVisible()
  await expect(page.getByRole('listbox', { name: 'Projekt', exact: true })).toBeFocused()
  await page.getByRole('option', { name: 'Werkbank' }).last().click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(project).toHaveText('Werkbank')
})

test('a combobox suggests while one types; text of one’s own counts, too', async ({ page }) => {
  const firm = page.getByRole('combobox', { name: 'Firma' })
  const committed = page.locator('output')
  const suggestions = page.getByRole('listbox', { name: 'Firma' }).getByRole('option')

  await firm.pressSequentially('br')
  await expect(suggestions).toHaveCount(2)
  await page.keyboard.press('ArrowDown')
  await expect(firm).toHaveAttribute('aria-activedescendant')
  await firm.press('a') // the same suggestions, but the text is meant again
  await expect(firm).not.toHaveAttribute('aria-activedescendant')
  await page.keyboard.press('Enter')
  await expect(committed).toHaveText('bra')
  await expect(suggestions).toHaveCount(0)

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
  await page.keyboard.press('Escape')
  await expect(suggestions).toHaveCount(0)
  await expect(firm).toHaveValue('bü')
  await page.keyboard.press('Escape')
  await expect(firm).toHaveValue('')
})
