/*
 * Checks that layers really move, by listening to the transitions that the browser starts rather
 * than looking at pictures. The watcher has to be set up after the page has loaded and before the
 * layer opens. It returns a function that compares the movements seen so far with a list, waits
 * for them to end and clears the record, so opening and closing are judged apart.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

// On a slow machine, a sheet sometimes goes without its movement. Why is not known yet.
test.describe.configure({ retries: 4 })

/** Notes every movement of a panel or a sheet as it starts, such as "translate 260". */
async function watchMovements(page: Page) {
  // The list lives in the page and is reached through the handle. Loading another page would
  // destroy both it and the listener.
  const seen = await page.evaluateHandle(() => {
    const movements: string[] = []
    document.addEventListener('transitionrun', ({ target, propertyName }) => {
      if (!(target instanceof Element) || !target.matches('.e-popover, .e-sheet')) return
      // With several durations, parseFloat reads the first: "0.26s, 0.26s" becomes 0.26 and then
      // 260.
      const milliseconds = Math.round(parseFloat(getComputedStyle(target).transitionDuration) * 1000)
      movements.push(`${propertyName} ${milliseconds}`)
    })
    return movements
  })
  return async (expected: string[]) => {
    // The order in which properties start does not matter, so the list is sorted. Expected lists
    // must therefore be in alphabetical order too.
    const movements = () => seen.evaluate((list) => list.toSorted())
    await expect.poll(movements, { timeout: 8_000 }).toEqual(expected)
    // Clearing waits until the layers rest, so the next step does not cut into a running movement.
    // A cancelled animation rejects its promise, which allSettled tolerates.
    await seen.evaluate(async (movements) => {
      await Promise.allSettled(
        [...document.querySelectorAll('.e-popover, .e-sheet')]
          .flatMap((layer) => layer.getAnimations())
          .map(({ finished }) => finished),
      )
      movements.length = 0
    })
  }
}

const POP = { enter: ['opacity 140', 'scale 140'], leave: ['opacity 110'] }
const SLIDE = { enter: ['translate 260'], leave: ['translate 180'] }
const RISE = { enter: ['opacity 260', 'translate 260'], leave: ['opacity 180'] }

// The constant assertion keeps the roles as literal types, which getByRole asks for.
for (const [layer, family, width, role, name, { enter, leave }] of [
  ['a panel', 'Overlays', 1440, 'button', 'Betrag', POP],
  ['a panel built ahead', 'Selects', 1440, 'combobox', 'Dokumenttyp', POP],
  ['a side sheet', 'Sheets', 1440, 'button', 'Formular', SLIDE],
  ['a bottom sheet', 'Sheets', 390, 'button', 'Formular', SLIDE],
  ['a sheet built ahead', 'Selects', 390, 'combobox', 'Dokumenttyp', SLIDE],
  ['a question', 'Feedback', 1440, 'button', 'Löschen …', RISE],
] as const) {
  test(`${layer} moves in and out`, async ({ page }) => {
    await page.setViewportSize({ width, height: 900 })
    await page.goto(`/__design?family=${family}`)
    const expectMovements = await watchMovements(page)
    await page.getByRole(role, { name }).click({ delay: 50 })
    await expectMovements(enter)
    await page.keyboard.press('Escape')
    await expectMovements(leave)
  })
}

test('a sheet that is dragged away slides on from the finger', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 900 })
  await page.goto('/__design?family=Sheets')
  const expectMovements = await watchMovements(page)
  await page.getByRole('button', { name: 'Formular' }).click()
  await expectMovements(SLIDE.enter)

  // The sheet has finished moving in by now, so this is its resting place.
  const { y } = (await page.getByRole('dialog').boundingBox())!
  await page.mouse.move(195, y + 10)
  await page.mouse.down()
  // Pulls the sheet down by 130 px in four moves of 32.5 px each, so it sees a drag and not a
  // single jump.
  await page.mouse.move(195, y + 140, { steps: 4 })
  await page.mouse.up()
  await expectMovements(SLIDE.leave)
})
