/*
 * Walks through the frame around the settings in three steps that share one page, list and search
 * field. On the desk, list and section stand side by side; on a phone they take turns, and the way
 * back leads to the list. The last step signs out, so nothing that needs the session can follow
 * it.
 */
import { expect, test } from '../testing/fixtures'

test('the settings are searched and opened, side by side on the desk and in two steps on a phone', async ({
  page,
  signIn,
}) => {
  const { user } = await signIn('owner', '/einstellungen/wortschatz')
  const list = page.getByRole('complementary', { name: 'Bereiche der Einstellungen' })
  const search = list.getByLabel('Einstellungen durchsuchen')
  const heading = (name: string) => page.getByRole('heading', { name, level: 1, exact: true })
  const current = list.locator('[aria-current=page]')

  await test.step('on the desk', async () => {
    await expect(heading('Wortschatz')).toBeVisible()
    await expect(current).toBeInViewport()
    await expect(page).toHaveTitle('Wortschatz – Vandrel')

    await search.fill('zzz')
    await expect(list.getByText('Nichts gefunden zu „zzz“.')).toBeVisible()
    await search.fill('KÜRZEL')
    // A click in Playwright fails when several elements match, so the search must have left
    // exactly one link. The capitals show that case doesn't matter.
    await list.getByRole('link').click()
    await expect(heading('Tastenkürzel')).toBeVisible()
    await expect(search).toHaveValue('KÜRZEL')
    await current.click() // leads nowhere, and must not bring back the route's own title
    await expect(page).toHaveTitle('Tastenkürzel – Vandrel')

    await page.getByRole('link', { name: 'Ablage', exact: true }).click()
    await expect(page).toHaveTitle('Ablage – Vandrel')
  })

  await test.step('in the private space', async () => {
    // Only the answer about packs is faked, which is enough for the app to show the private
    // wording. It takes effect with the goto that follows.
    await page.route('**/api/packs', (route) => route.fulfill({ json: { packs: [], applied: ['privat'] } }))
    await page.goto('/einstellungen/firma')
    await expect(heading('Meine Daten')).toBeVisible()
    await expect(list.getByRole('heading', { name: 'Haushalt' })).toBeVisible()
    await expect(page).toHaveTitle('Meine Daten – Vandrel')
  })

  await test.step('on a phone', async () => {
    await page.setViewportSize({ width: 390, height: 800 })
    await page.goto('/einstellungen/darstellung')
    await expect(heading('Darstellung')).toBeVisible()
    // The narrow window leaves room for one of the two, so opening a section by its address hides
    // the list.
    await expect(list).toBeHidden()

    await page.getByRole('button', { name: 'Zurück', exact: true }).click()
    await expect(page).toHaveURL('/einstellungen')
    await expect(list.getByRole('region', { name: 'Dein Profil' })).toContainText(user.name)
    await expect(list.getByText(/^Vandrel · Server \S+$/)).toBeVisible()
    await list.getByRole('button', { name: 'Abmelden' }).click()
    await expect(page.getByLabel('Benutzername')).toBeVisible()
  })
})
