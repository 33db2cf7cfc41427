/*
 * Opens each kind of floating layer and has axe look for accessibility faults in it. A table pairs
 * a name and a demo page with the steps that open the layer. Every combination of light or dark
 * look and wide or narrow window becomes one test, which goes through the whole table. Faults are
 * gathered along the way and compared with an empty list at the end, so one run reports them for
 * all layers.
 */
import AxeBuilder from '@axe-core/playwright'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

/* What opens only on demand, as each kind of user sees it. */
const LAYERS: [string, string, (page: Page) => Promise<unknown>][] = [
  ['a side sheet', 'Sheets', (page) => page.getByRole('button', { name: 'Formular' }).click()],
  ['a panel', 'Overlays', (page) => page.getByRole('button', { name: 'Betrag' }).click()],
  [
    'a menu with its submenu',
    'Menus',
    async (page) => {
      await page.getByRole('button', { name: 'Dokument' }).click()
      // The submenu opens by key, so it does not depend on where the mouse is, and this works for
      // the phone width too.
      await page.getByRole('menuitem', { name: 'Weitergeben' }).press('ArrowRight')
    },
  ],
  ['a menu of choices', 'Menus', (page) => page.getByRole('button', { name: 'Sortieren' }).click()],
  ['a tooltip', 'Tooltips', (page) => page.getByRole('button', { name: 'Betrag' }).press('Shift')],
  ['a select', 'Selects', (page) => page.getByRole('combobox', { name: 'Dokumenttyp' }).click()],
  ['a long select', 'Selects', (page) => page.getByRole('combobox', { name: '2.000 Artikel' }).click()],
  ['suggestions', 'Selects', (page) => page.getByRole('combobox', { name: '2.000 Vorschläge' }).click()],
  [
    'a question over toasts',
    'Feedback',
    async (page) => {
      // The question comes last: once open, it lies over the page and the buttons for the toasts.
      for (const name of ['Mit Rückgängig', 'Hinweis', 'Fehler', 'Löschen …']) {
        await page.getByRole('button', { name }).click()
      }
    },
  ],
  ['candidates of a mention', 'Mentions', (page) => page.getByLabel('Notiz').pressSequentially('@')],
]

for (const look of ['theme=light', 'theme=dark']) {
  for (const width of [1440, 390]) {
    test(`open layers are accessible: ${look}, ${width} px`, async ({ page }) => {
      // A single test loads and examines ten pages one after the other, hence the longer limit.
      test.setTimeout(120_000)
      await page.setViewportSize({ width, height: 900 })
      await page.emulateMedia({ reducedMotion: 'reduce' }) // nothing may be caught half faded in
      const found: string[] = []
      for (const [layer, family, open] of LAYERS) {
        // Loading anew for each entry also removes the layer before it, so a fault is counted
        // under the right name.
        await page.goto(`/__design?family=${family}&${look}`)
        await expect(page.locator('main')).toHaveAttribute('data-ready', 'true')
        await open(page)
        // The layers have no common sign of being open, and some may come with a delay, so a fixed
        // pause stands in for one.
        await page.waitForTimeout(400)
        // What floats stands outside the landmarks, beside what opened it.
        const axe = new AxeBuilder({ page }).exclude('#app').disableRules('region')
        const { violations } = await axe.analyze()
        for (const { id, nodes } of violations) {
          // One rule can fail at several elements; each gets its own line with the layer, the
          // rule, the element and the reason.
          found.push(
            ...nodes.map((node) => `${layer}, ${id}: ${node.target.join(' ')} – ${node.failureSummary}`),
          )
        }
      }
      expect(found).toEqual([])
    })
  }
}
