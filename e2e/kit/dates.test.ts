/*
 * Types, picks and clears dates, times and periods under a clock set to the morning of 12 March
 * 2026. The clock is installed before the page loads, so that relative entries and missing years
 * have known results. Each test then works through the fields by their labels, checking the value,
 * the message and where the focus ends up. A block of its own repeats part of this with touch on a
 * narrow screen.
 */
import { expect, test } from '../testing/fixtures'

test.beforeEach(async ({ page }) => {
  await page.clock.install({ time: new Date('2026-03-12T10:07:00+01:00') })
  await page.goto('/__design?family=Dates')
})

test('a date is typed as it is said, and a wrong one says why', async ({ page }) => {
  const due = page.getByLabel('Zahlbar bis')
  // A missing year is taken from the clock: "17.10." becomes 17.10.2026.
  await due.fill('17.10.')
  await due.press('Enter')
  await expect(due).toHaveValue('17.10.2026')

  // This is 5 January 2027, outside the allowed year. The text stays as typed, neither rewritten
  // nor moved to the nearest allowed day, so that it can be corrected.
  await due.fill('5.1.27')
  await page.keyboard.press('Tab')
  await expect(due).toHaveValue('5.1.27')
  await expect(due).toHaveAttribute('aria-invalid', 'true')
  await expect(due).toHaveAccessibleDescription('Bitte zwischen 01.01.2026 und 31.12.2026.')

  // The clock stands at 12 March, so "morgen" gives the 13th. A valid entry also removes the mark
  // of the earlier error.
  await due.fill('morgen')
  await due.blur()
  await expect(due).toHaveValue('13.03.2026')
  await expect(due).not.toHaveAttribute('aria-invalid')

  await page.locator('.e-date', { has: due }).getByRole('button', { name: 'Datum leeren' }).click()
  await expect(due).toHaveValue('')
  await expect(due).toBeFocused()
})

test('the press that leaves a wrong date hits what it was meant for', async ({ page }) => {
  await page.setViewportSize({ width: 480, height: 800 }) // one field below the other
  const due = page.getByLabel('Zahlbar bis')
  // February has no 31st, so leaving the field brings up a message. That may push the next field
  // down between press and release, and the click must still open its calendar.
  await due.fill('31.2.')
  await page.getByRole('button', { name: 'Monat im Kalender wählen' }).click()
  await expect(page.getByRole('dialog', { name: 'Monat wählen' }).first()).toBeVisible()
  await expect(due).toHaveAccessibleDescription(/\S/)
})

test('the calendar is moved by keys and gives the day back to the field', async ({ page }) => {
  const due = page.getByLabel('Fällig am')
  const calendar = page.getByRole('dialog', { name: 'Datum wählen' })
  const day = (name: string) => calendar.getByRole('gridcell', { name, exact: true })

  await due.press('Alt+ArrowDown')
  await expect(day('Samstag, 17. Oktober 2026')).toBeFocused()
  // From Saturday 17 October the arrow leads to Sunday the 18th, and PageDown to the same day of
  // the next month, a Wednesday.
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('PageDown')
  await expect(day('Mittwoch, 18. November 2026')).toBeFocused()
  await expect(calendar.getByRole('grid', { name: 'November 2026' })).toBeVisible()
  // Home goes to the Monday of that week, 16 November, and Enter takes it over.
  await page.keyboard.press('Home')
  await page.keyboard.press('Enter')
  await expect(calendar).toBeHidden()
  await expect(due).toHaveValue('16.11.2026')
  await expect(due).toBeFocused()

  await due.press('Alt+ArrowDown')
  await page.keyboard.press('ArrowDown')
  // Escape drops the day the keys had moved to; the field keeps its old value and gets the focus
  // back.
  await page.keyboard.press('Escape')
  await expect(calendar).toBeHidden()
  await expect(due).toHaveValue('16.11.2026')
  await expect(due).toBeFocused()
})

test('months and years are one press away', async ({ page }) => {
  const due = page.getByLabel('Fällig am')
  await page
    .locator('.e-date', { has: due })
    .getByRole('button', { name: 'Datum im Kalender wählen' })
    .click()
  const calendar = page.getByRole('dialog', { name: 'Datum wählen' })

  // Each press on the heading goes up one level, from days to months to years. Each choice below
  // leads down again, and only the day closes the calendar.
  await calendar.getByRole('button', { name: 'Oktober 2026 – Monat wählen' }).click()
  await calendar.getByRole('button', { name: '2026 – Jahr wählen' }).click()
  await expect(calendar.getByRole('gridcell', { name: '2026' })).toBeFocused()
  await calendar.getByRole('gridcell', { name: '2027' }).click()
  await calendar.getByRole('gridcell', { name: 'Februar 2027' }).press('Space')
  await calendar.getByRole('gridcell', { name: 'Mittwoch, 17. Februar 2027' }).click()
  await expect(due).toHaveValue('17.02.2027')
  await expect(calendar).toBeHidden()
})

test('a period never ends before it begins', async ({ page }) => {
  const period = page.getByRole('group', { name: 'Zeitraum' })
  const from = period.getByLabel('Zeitraum: Von')
  const to = period.getByLabel('Zeitraum: Bis')
  await from.fill('24.3.26')
  await from.press('Enter')
  // The end moves along to the new start, so the period is one day long.
  await expect(to).toHaveValue('24.03.2026')

  await to.press('Alt+ArrowDown')
  const before = page.getByRole('dialog').getByRole('gridcell', { name: 'Montag, 23. März 2026' })
  await expect(before).toHaveAttribute('aria-disabled', 'true')
  // With force the click skips Playwright's wait for an enabled element and really arrives at the
  // locked day.
  await before.click({ force: true })
  await expect(to).toHaveValue('24.03.2026')
  await page.keyboard.press('Escape')

  const quarter = period.getByRole('button', { name: '1. Quartal' })
  await quarter.click()
  await expect(quarter).toHaveAttribute('aria-pressed', 'true')
  await expect(from).toHaveValue('01.01.2026')
  await expect(to).toHaveValue('31.03.2026')
})

test('a time is typed or taken from the list, whatever came last', async ({ page }) => {
  const start = page.getByRole('combobox', { name: 'Beginn' })
  const list = page.getByRole('listbox', { name: 'Beginn' })
  // The focus stays in the field while the list is open; the marked option is known only by the id
  // in this attribute. Quoting the id in an attribute selector works for characters that "#" would
  // not accept.
  const activeTime = async () =>
    page.locator(`[id="${await start.getAttribute('aria-activedescendant')}"]`).textContent()

  await start.click()
  await expect(list.getByRole('option', { selected: true })).toBeInViewport()
  expect(await activeTime()).toBe('09:30')
  // From 09:30 the arrow goes one quarter of an hour on to 09:45, and PageDown a whole hour to
  // 10:45.
  await start.press('ArrowDown')
  await start.press('PageDown')
  await start.press('Enter')
  await expect(start).toHaveValue('10:45')
  await expect(list).toBeHidden()
  await expect(start).toBeFocused()

  // The arrow marks an option, but the typing comes later and therefore counts: Enter must judge
  // "14:1" and not take the marked time.
  await start.press('ArrowUp')
  await start.fill('14:1')
  await start.press('Enter')
  await expect(list).toBeHidden()
  await expect(start).toHaveValue('14:1')
  await expect(start).toHaveAccessibleDescription('Die Uhrzeit verstehe ich nicht – z. B. 9:30.')

  await start.fill('1745')
  await start.press('Enter')
  await expect(start).toHaveValue('17:45')

  await start.click()
  await list.getByRole('option', { name: '18:00' }).click()
  await expect(start).toHaveValue('18:00')
  await expect(start).toBeFocused()

  await page.getByRole('combobox', { name: 'Nichts frei' }).click()
  await expect(page.getByText('Keine Uhrzeit frei.')).toBeVisible()
})

test('day and time are bounded together, and half an entry stays', async ({ page }) => {
  const reminder = page.getByRole('group', { name: 'Erinnerung' })
  const date = reminder.getByLabel('Datum', { exact: true })
  const time = reminder.getByLabel('Uhrzeit', { exact: true })
  await date.fill('17102026')
  await date.press('Enter')
  // A day alone brings a time with it, so the entry is complete at once.
  await expect(time).toHaveValue('10:00')

  // Emptying the time must neither clear the day nor bring the suggested time back.
  await time.fill('')
  await time.press('Tab')
  await expect(date).toHaveValue('17.10.2026')
  await expect(time).toHaveValue('')
})

test.describe('on a phone', () => {
  // Without hasTouch, tap() would throw.
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })

  test('times come up in a sheet that keys can move through', async ({ page }) => {
    const start = page.getByLabel('Beginn', { exact: true })
    await page
      .locator('.e-time', { has: start })
      .getByRole('button', { name: 'Uhrzeit aus Liste wählen' })
      .tap()
    const sheet = page.getByRole('dialog', { name: 'Beginn wählen' })
    // In the sheet the options themselves take the focus, whereas the list under the field leaves
    // it in the input.
    await expect(sheet.getByRole('option', { name: '09:30' })).toBeFocused()
    await page.keyboard.press('ArrowUp')
    await expect(sheet.getByRole('option', { name: '09:15' })).toBeFocused()
    await page.keyboard.press('Enter')
    await expect(sheet).toBeHidden()
    await expect(start).toHaveValue('09:15')
  })

  test('a typed time replaces the one that came with the day, and both can be read', async ({ page }) => {
    const reminder = page.getByRole('group', { name: 'Erinnerung' })
    const date = reminder.getByLabel('Datum', { exact: true })
    const time = reminder.getByLabel('Uhrzeit', { exact: true })
    await date.tap()
    await page.keyboard.type('18102026')
    await time.tap()
    // The day has already put a time into this field. The digits have to replace it, not join it,
    // so that 14:30 comes out.
    await page.keyboard.type('1430')
    await page.keyboard.press('Tab')
    await expect(date).toHaveValue('18.10.2026')
    await expect(time).toHaveValue('14:30')
    for (const field of [date, time]) {
      // Any difference would mean that the text is wider than its field and partly cut off.
      expect(await field.evaluate((input) => input.scrollWidth - input.clientWidth)).toBe(0)
    }
  })
})

test('a date inside a sentence is as wide as its text, also without field-sizing', async ({ page }) => {
  // Switches off sizing by content, as in a browser that doesn't know it, so the width has to come
  // from elsewhere.
  await page.addStyleTag({ content: 'input { field-sizing: fixed !important }' })
  const date = page.getByLabel('Briefdatum')
  await date.fill('28.10.2026')
  // The width is measured in multiples of the font size: at 16 pixels the limit of 7 would be 112
  // pixels. The two checks belong together, because a narrow field could otherwise pass by cutting
  // the date.
  const { width, isCut } = await date.evaluate((input) => ({
    width: input.clientWidth / parseFloat(getComputedStyle(input).fontSize),
    isCut: input.scrollWidth > input.clientWidth,
  }))
  expect(width).toBeLessThan(7)
  expect(isCut).toBe(false)
})
