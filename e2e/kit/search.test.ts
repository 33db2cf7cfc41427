/*
 * Checks the search field and the file buttons, mostly through a log on the page that gains an
 * entry for each event. Because the log grows within a test, later expectations contain the
 * earlier entries, and an event too many shows up as well. Where waiting matters, the clock is
 * stopped and moved by hand. Every test starts on a freshly loaded Search page.
 */
import { expect, test } from '../testing/fixtures'

test.beforeEach(({ page }) => page.goto('/__design?family=Search'))

test('a search counts once the typing rests, at once on Enter, and empties without waiting', async ({
  page,
}) => {
  const field = page.getByRole('searchbox', { name: 'Dokumente suchen' })
  const log = page.locator('[data-log]')

  // The field has to be there before time stops, or the page might not finish loading.
  await expect(field).toBeVisible()
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000) // time goes on by our steps only

  await page.keyboard.press('/')
  await expect(field).toBeFocused()
  // The slash called up the field a moment ago, but inside it the same key has to be an ordinary
  // character.
  await page.keyboard.type('a/b')
  await expect(field).toHaveValue('a/b')
  // 299 ms after the last key nothing may have happened; one more millisecond completes the pause
  // of 300.
  await page.clock.runFor(299)
  await expect(log).toHaveText('')
  await page.clock.runFor(1)
  await expect(log).toHaveText('suche: a/b')

  await field.press('Enter') // the same once more
  await expect(log).toHaveText('suche: a/b | suche: a/b')
  // The letter starts a new wait, and emptying the field has to cancel it. Otherwise "suche: a/bc"
  // would turn up during the next second.
  await field.press('c')
  await field.fill('')
  await page.clock.runFor(1000)
  await expect(log).toHaveText('suche: a/b | suche: a/b | suche: ')

  await field.fill('x')
  await field.press('Escape')
  await expect(field).toHaveValue('')
  await expect(field).toBeFocused()
  // A pattern is compared without tidying up spaces, so both count here: one ends the empty
  // search, the other belongs to the separator. The pending "x" leaves no entry.
  await expect(log).toHaveText(/suche: {2}\| geleert$/) // nothing had been searched for, so only this
  // With nothing left to empty, a second Escape leaves the field.
  await field.press('Escape')
  await expect(field).not.toBeFocused()
})

test('Escape empties the search before it closes the sheet around it', async ({ page }) => {
  await page.getByRole('button', { name: 'Suche im Blatt' }).click()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: 'Schließen' }).press('/')
  await expect(sheet.locator(':focus')).toBeVisible() // not in the search behind the sheet
  const field = sheet.getByRole('searchbox', { name: 'Ordner suchen' })
  await field.fill('rech')
  await field.press('Escape')
  await expect(field).toHaveValue('')
  await expect(sheet).toBeVisible()
  // The field is empty now, so this Escape is passed on to the sheet.
  await field.press('Escape')
  await expect(sheet).toBeHidden()
})

test('the same file can be chosen twice, from a button and from code', async ({ page }) => {
  const log = page.locator('[data-log]')
  const file = { name: 'rechnung.pdf', mimeType: 'application/pdf', buffer: Buffer.from('x') }
  for (const text of ['rechnung.pdf', 'rechnung.pdf | rechnung.pdf']) {
    // The waiting starts before the press and is awaited after it; the other way round the event
    // could be missed.
    const chooser = page.waitForEvent('filechooser')
    // Choosing the same file again changes nothing for a file input that still holds it, so the
    // second round fails unless the input is emptied in between.
    await page.getByRole('button', { name: 'Datei wählen' }).first().click()
    await (await chooser).setFiles(file)
    await expect(log).toHaveText(text)
  }

  const chooser = page.waitForEvent('filechooser')
  const fromCode = page.getByRole('button', { name: 'Aus dem Code' })
  await fromCode.click()
  // The button stays locked until the chooser has answered, so a second one cannot be opened
  // meanwhile.
  await expect(fromCode).toBeDisabled()
  await (await chooser).setFiles([file, file])
  await expect(log).toHaveText(/gewählt: 2$/)
  await expect(fromCode).toBeEnabled()
})

test('a chooser closed without a word can be opened anew, and its files may still come', async ({ page }) => {
  const waiting = page.waitForEvent('filechooser')
  const fromCode = page.getByRole('button', { name: 'Aus dem Code' })
  await fromCode.click()
  const chooser = await waiting
  await expect(fromCode).toBeDisabled()
  // Imitates the window getting the focus back after the chooser was closed, with no files
  // delivered.
  await page.evaluate(() => setTimeout(() => window.dispatchEvent(new Event('focus')), 100)) // people take longer
  await expect(fromCode).toBeEnabled()
  await chooser.setFiles({ name: 'foto.heic', mimeType: 'image/heic', buffer: Buffer.from('x') })
  await expect(page.locator('[data-log]')).toHaveText(/gewählt: 1$/)
  // The input made for this choice has to outlive the return of the focus to receive late files,
  // and must be gone once they have come.
  await expect(page.locator('body > input[type=file]')).toHaveCount(0)
})
