import type { Page } from '@playwright/test'
import { axeOnSamples } from '../testing/accessibility'
import { expect, test } from '../testing/fixtures'

/* The design page shows every kind in every state, so a new kind is covered as soon as it has samples. */
const PLACES = [
  ['on a phone', 390, ''],
  ['on a phone with large text and more contrast', 390, '&textScale=150&contrast=more'],
  ['in the narrow column beside the canvas', 1440, '&column=narrow'],
  ['on a desktop', 1440, ''],
] as const

/** What a card shows only after a press. */
const PRESSES = [
  ['mail_draft.ready', 'Senden …'],
  ['request.document', 'Aus der Ablage'],
  ['risk.open', 'Warum?'],
  ['risk.open', 'Auflösen'],
  ['conflict_check.toDecide', 'Entscheiden'],
  ['compare.differing', '2 gleiche Werte zeigen'],
] as const

const sample = (page: Page, name: string) => page.locator(`[data-sample="${name}"]`)

/** The samples that reach out of their column by more than the slip's punched holes do. */
const tooWide = (page: Page) =>
  page
    .locator('[data-sample]')
    .evaluateAll((all) =>
      all.filter((one) => one.scrollWidth > one.clientWidth + 8).map((one) => one.dataset.sample),
    )

for (const [place, width, look] of PLACES) {
  test(`every kind fits and is accessible ${place}, light and dark`, async ({ page }) => {
    test.slow()
    await page.setViewportSize({ width, height: 900 })
    // Nothing may be caught half faded in.
    await page.emulateMedia({ reducedMotion: 'reduce' })

    for (const theme of ['light', 'dark']) {
      await page.goto(`/__design?family=cards&theme=${theme}${look}`)
      for (const [name, button] of PRESSES)
        await sample(page, name).getByRole('button', { name: button }).click()
      await expect(page.locator('[data-sample]:not(:has(.card-slot > *))')).toHaveCount(0)
      await expect(page.getByText(/^Diese Karte (kann|ließ)/)).toHaveCount(0)
      expect(await tooWide(page)).toEqual([])

      const { violations } = await axeOnSamples(page).analyze()
      const found = violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${theme}, ${id}: ${html}`))
      expect(found).toEqual([])
    }
  })
}
