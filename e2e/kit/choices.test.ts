/*
 * Operates checkboxes, switches, radios, segments and sliders with mouse and keys, and compares
 * what they show with what their parent accepted. Each test begins on the page of this family; the
 * last one moves on to the dark page. Results are read from the roles and states that assistive
 * technology gets, and positions or colours are measured only where the look itself matters.
 */
import { expect, test } from '../testing/fixtures'

test.beforeEach(({ page }) => page.goto('/__design?family=Choices'))

test('a checkbox tells one click for each press, with its keys', async ({ page }) => {
  const all = page.getByRole('checkbox', { name: 'Alle auswählen' })
  const told = page.getByText(/^\d Klicks/)
  const kinds = ['Rechnungen', 'Verträge', 'Briefe'].map((name) => page.getByRole('checkbox', { name }))
  // The mixed state is a property of the element and has no attribute, so it has to be read in the
  // page.
  expect(await all.evaluate((box) => (box as HTMLInputElement).indeterminate)).toBe(true)

  const label = (await page.locator('label', { has: all }).boundingBox())!
  await page.keyboard.down('Shift')
  // Four pixels inside the right edge this hits the label, not the box. The browser then sends a
  // second click to the input, yet only one may be told, with the Shift key still known.
  await page.mouse.click(label.x + label.width - 4, label.y + label.height / 2)
  await page.keyboard.up('Shift')
  await expect(told).toHaveText('1 Klicks, mit Umschalttaste')
  await expect(all).toBeChecked()
  for (const kind of kinds) await expect(kind).toBeChecked()

  await all.press('Space')
  await expect(told).toHaveText('2 Klicks')
  for (const kind of kinds) await expect(kind).not.toBeChecked()

  // Part of the list again: the mixed state comes back although the browser has cleared it.
  await kinds[1]!.click()
  expect(await all.evaluate((box) => (box as HTMLInputElement).indeterminate)).toBe(true)
})

test('a link in a label opens without choosing', async ({ page }) => {
  const terms = page.getByRole('checkbox', { name: /Bedingungen/ })
  await page.getByRole('link', { name: 'Bedingungen' }).click()
  await expect(page).toHaveURL(/#bedingungen$/)
  await expect(terms).not.toBeChecked()
})

test('a switch shows only what its parent accepts', async ({ page }) => {
  const aloud = page.getByRole('switch', { name: 'Vorlesen' })
  await aloud.click()
  // The first press is not taken over and the second is, so the switch has to follow its parent's
  // value and not the browser's own toggling.
  await expect(aloud).not.toBeChecked()
  await aloud.press('Space')
  await expect(aloud).toBeChecked()

  const refused = page.getByRole('switch', { name: /^Freisprechen/ })
  await refused.click()
  await expect(refused).not.toBeChecked()
})

test('radios follow the arrow keys and pass over what is locked', async ({ page }) => {
  // The group is found with or without the star in its name. The names are exact because "Versand
  // als Pillen" would match as well.
  const group = page
    .getByRole('radiogroup', { name: 'Versand *', exact: true })
    .or(page.getByRole('radiogroup', { name: 'Versand', exact: true }))
  const mail = group.getByRole('radio', { name: 'Per E-Mail' })
  const post = group.getByRole('radio', { name: 'Per Post' })
  await expect(mail).toHaveAccessibleDescription('Sofort, mit Lesebestätigung')

  await mail.focus()
  await page.keyboard.press('ArrowDown')
  await expect(post).toBeFocused()
  await expect(post).toBeChecked()
  // "Per Post" is the last enabled option, as End shows below, so the next arrow wraps around to
  // the first.
  await page.keyboard.press('ArrowRight')
  await expect(mail).toBeChecked()
  await page.keyboard.press('End')
  await expect(post).toBeChecked()

  // Without a choice the first enabled option is the way in.
  const open = page.getByRole('radiogroup', { name: 'Ohne Wahl' }).getByRole('radio')
  // Only one radio of the group may be reached with Tab; the arrow keys lead to the others.
  await expect(open.and(page.locator('[tabindex="0"]'))).toHaveCount(1)
  await expect(open.first()).toHaveAttribute('tabindex', '0')
  await expect(open.first()).not.toBeChecked()
})

test('segments wrap around, and the thumb lies under the chosen one', async ({ page }) => {
  const group = page.getByRole('radiogroup', { name: 'Zeitraum', exact: true })
  const segment = (name: string) => group.getByRole('radio', { name })
  await segment('Tag').click()
  // From the first segment the left arrow goes to the last, and choosing moves along with the
  // focus.
  await page.keyboard.press('ArrowLeft')
  await expect(segment('Agenda')).toBeFocused()
  await expect(segment('Agenda')).toBeChecked()
  await expect(segment('Agenda')).toHaveText(/0$/)

  const thumb = group.locator('.e-segmented__thumb')
  const left = async (locator: typeof thumb) => (await locator.boundingBox())!.x
  // The thumb may still be sliding, so its distance is measured repeatedly. Less than one pixel
  // leaves room for fractions in the layout.
  await expect
    .poll(async () => Math.abs((await left(thumb)) - (await left(segment('Agenda')))))
    .toBeLessThan(1)
})

test('a scale can tell its value only when it is let go', async ({ page }) => {
  const rate = page.getByRole('slider', { name: 'Zinssatz' })
  await expect(rate).toHaveAttribute('aria-valuetext', '0,35 %')
  // One key press moves the value by one step, here from 0.35 to 0.4.
  await rate.press('ArrowRight')
  await expect(rate).toHaveAttribute('aria-valuetext', '0,4 %')

  const share = page.getByRole('slider', { name: 'Anteil' })
  const box = (await share.boundingBox())!
  const bubble = page.locator('.e-range__bubble')
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2)
  await page.mouse.down()
  // The bubble shows the value only while the mouse button is down. The slider must keep 50 after
  // the bubble has gone.
  await expect(bubble).toHaveText('50 %')
  await page.mouse.up()
  await expect(bubble).toHaveCount(0)
  await expect(share).toHaveValue('50')
})

test('what is chosen keeps its colours under the mouse', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto('/__design?theme=dark')
  const chosen = [
    page.getByRole('tablist', { name: 'Projekt als Pillen' }).getByRole('tab', { selected: true }),
    page.getByRole('radiogroup', { name: 'Versand als Pillen' }).locator('label:has(:checked)'),
  ]
  for (const choice of chosen) {
    // Read before the mouse arrives, since this colour is the measure for the one under the mouse.
    const ground = await choice.evaluate((element) => getComputedStyle(element).backgroundColor)
    await choice.hover()
    await expect(choice).toHaveCSS('background-color', ground)
  }
})
