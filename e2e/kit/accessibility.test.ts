import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'

/* All families of the kit, also those that come later, as each kind of user sees them. */
const LOOKS = {
  light: '',
  dark: 'theme=dark',
  'more contrast': 'contrast=more',
  'more contrast in the dark': 'theme=dark&contrast=more',
  'text at 150 %': 'textScale=150',
}

for (const [look, query] of Object.entries(LOOKS)) {
  for (const width of [1440, 390]) {
    test(`the kit is accessible: ${look}, ${width} px`, async ({ page }) => {
      test.setTimeout(90_000)
      await page.setViewportSize({ width, height: 900 })
      // Nothing may be caught half faded in.
      await page.emulateMedia({ reducedMotion: 'reduce' })
      await page.goto(`/__design?samples&${query}`)
      await expect(page.locator('main')).toHaveAttribute('data-ready', 'true', { timeout: 60_000 })
      await expect(page.locator('.family__failure')).toHaveCount(0)

      // What stands once on a screen stands here in each of its states, side by side.
      const { violations } = await new AxeBuilder({ page }).disableRules(['landmark-unique']).analyze()
      const found = violations.flatMap(({ id, nodes }) =>
        nodes.map(
          (node) => `${id}: ${node.target.join(' ')} – ${node.failureSummary?.split('\n')[1]?.trim()}`,
        ),
      )
      expect(found).toEqual([])
    })
  }
}
