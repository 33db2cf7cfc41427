/*
 * Signs in as the auditor and visits empty lists, expecting of each just its title, without an
 * invitation to create something.
 */
import { expect, test } from '../testing/fixtures'

const EMPTY = [
  ['/heute', 'Hier ist noch nichts'],
  ['/ablage', 'Noch nichts abgelegt'],
  ['/notizen', 'Noch keine Seiten'],
  ['/team', 'Noch kein Kanal'],
  ['/projekte', 'Noch kein Projekt'],
  ['/aufgaben', 'Nichts offen'],
  ['/dokumente', 'Noch nichts geschrieben'],
  ['/mandanten', 'Noch keine Mandanten'],
] as const

test('an empty list asks a guest for nothing that only others can do', async ({ page, signIn }) => {
  await signIn('auditor')
  for (const [address, title] of EMPTY) {
    await page.goto(address)
    // A soft check lets the remaining addresses run after a failure.
    await expect.soft(page.locator('.e-empty').filter({ hasText: title })).toHaveText(title)
  }

  await page.goto('/')
  await page.getByRole('button', { name: 'Hinzufügen' }).click()
  // A list of patterns also fixes number and order: exactly two entries.
  await expect(page.getByRole('menuitem')).toHaveText([/^Alle Aktionen/, /^Vorlage/])
})
