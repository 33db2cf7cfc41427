import { axeOnSamples } from '../testing/accessibility'
import { expect, test } from '../testing/fixtures'

/* The page shows every family of the kit, so one that comes later is covered as soon as it has samples. */
const looks = [
  ['light', '', 1440],
  ['dark', 'theme=dark', 1440],
  ['with more contrast', 'contrast=more', 1440],
  ['with more contrast in the dark', 'theme=dark&contrast=more', 1440],
  ['with text at 150 %', 'textScale=150', 1440],
  ['on a phone', '', 390],
  ['on a phone with text at 150 %', 'textScale=150', 390],
] as const

for (const [look, query, width] of looks) {
  test(`the kit is accessible ${look}`, async ({ page }) => {
    test.slow()
    await page.setViewportSize({ width, height: 900 })
    // Nothing may be caught half faded in.
    await page.emulateMedia({ reducedMotion: 'reduce' })
    await page.goto(`/__design?samples&${query}`)
    await expect(page.locator('main')).toHaveAttribute('data-ready', 'true', { timeout: 60_000 })
    await expect(page.locator('.family__failure')).toHaveCount(0)

    // Cards have a test of their own.
    const { violations } = await axeOnSamples(page).exclude('#Cards').analyze()
    const found = violations.flatMap(({ id, nodes }) =>
      nodes.map((node) => `${id}: ${node.target.join(' ')} – ${node.failureSummary?.split('\n')[1]?.trim()}`),
    )
    expect(found).toEqual([])
  })
}
