/*
 * Checks how the buttons and links of the kit behave when they are pressed, locked, loading or
 * asking for confirmation. Each test starts on a fresh page of that family and reads computed
 * styles, widths or running animations where the visible text would not tell.
 */
import { expect, test } from '../testing/fixtures'

test.beforeEach(({ page }) => page.goto('/__design?family=Buttons'))

test('an inactive link goes nowhere, leaves the tab order and keeps its width', async ({ page }) => {
  const link = page.getByRole('link', { name: 'Gesperrter Link' })
  await expect(link).toHaveAttribute('aria-disabled', 'true')
  await expect(link).toHaveAttribute('tabindex', '-1')
  await expect(link.getByRole('status', { name: 'Lädt …' })).toBeVisible()

  const before = page.url()
  // The event goes straight to the element, without the checks by which click() waits for
  // something enabled.
  await link.dispatchEvent('click')
  await page.getByRole('link', { name: 'Gesperrte Adresse' }).dispatchEvent('click')
  expect(page.url()).toBe(before)

  const widthOf = (name: string) =>
    page
      .getByRole('button', { name })
      .evaluateAll((buttons) => buttons.map((button) => (button as HTMLElement).offsetWidth))
  // Two buttons share this name, the idle one first and the loading one second.
  const [idle, loading] = await widthOf('Öffnen')
  expect(loading).toBe(idle)
})

test('a button gives way under the finger and leaves nothing behind', async ({ page }) => {
  const button = page.getByRole('button', { name: 'Ablegen' }).first()
  const scale = () => button.evaluate((element) => getComputedStyle(element).scale)
  // Transitions are left out, so a change of colour under the mouse doesn't count as a leftover of
  // the press.
  const animations = () =>
    button.evaluate(
      (element) =>
        element.getAnimations().filter((animation) => !(animation instanceof CSSTransition)).length,
    )

  await button.hover()
  await page.mouse.down()
  await expect.poll(scale).toBe('0.97')
  await page.mouse.up()
  await expect.poll(animations).toBe(0)
  expect(await scale()).toBe('none')

  await page.mouse.down({ button: 'right' })
  expect(await animations()).toBe(0)
  await page.mouse.up({ button: 'right' })

  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.mouse.down()
  expect(await animations()).toBe(0)
})

test('a double click on a button that asks in its own place has only asked', async ({ page }) => {
  // The second click may land where the confirmation has just appeared. It must not count as the
  // answer, so the question is still there.
  await page.getByRole('button', { name: 'Zurückziehen', exact: true }).dblclick()
  const yes = page.getByRole('button', { name: 'Ja, zurückziehen' })
  await expect(yes).toBeVisible()
  await yes.click()
  await expect(yes).toBeHidden()
})

test('a held key presses a red button once: it may have asked only just now', async ({ page }) => {
  const button = page.getByRole('button', { name: 'Löschen', exact: true }).first()
  // Adds one x to the title for each click event. The key goes down three times without being
  // released, so the last two are repeats and the title must stay at a single x.
  await button.evaluate((element) =>
    element.addEventListener(
      'click',
      () => element.setAttribute('title', `${element.getAttribute('title') ?? ''}x`),
      {
        capture: true,
      },
    ),
  )
  await button.focus()
  for (let times = 0; times < 3; times++) await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await expect(button).toHaveAttribute('title', 'x')
})

test('a badge counts to 99 and hides at none', async ({ page }) => {
  const bells = page.getByRole('button', { name: /^Mitteilungen/ })
  await expect(bells).toHaveText(['', '12', '99+', ''])
})
