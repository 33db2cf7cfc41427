/*
 * Writes a note offline in one browser, closes it, and checks that a second browser started on the
 * same profile delivers it to the server exactly once. The profile folder is all that links the
 * two, so whatever arrives was kept on the device.
 */
import { chromium } from '@playwright/test'
import type { Note } from '@vandrel/shared/wire/notes'
import { expect, test } from '../testing/fixtures'
import { signInByForm } from '../testing/signInForm'
import { notesOn } from './notesPage'

// The offline reload below depends on the service worker to deliver the app itself.
test.use({ serviceWorkers: 'allow' })

test('a page made and written without network arrives once when the browser is next started', async ({
  apiAs,
  baseURL,
  launchOptions,
}, testInfo) => {
  // Launched by hand, since the usual contexts forget everything when closed; the options have to
  // be passed on for the same reason.
  const startBrowser = () =>
    chromium.launchPersistentContext(testInfo.outputPath('profile'), {
      ...launchOptions,
      baseURL,
      locale: 'de-DE',
    })

  const inCellar = await startBrowser()
  try {
    const page = await inCellar.newPage()
    const notes = notesOn(page)
    await signInByForm(page)
    // Going offline before the worker is active would leave the reload with nothing to load.
    await page.evaluate(() => navigator.serviceWorker.ready)
    await page.goto('/notizen')
    await expect(notes.titles.first()).toBeVisible()

    await inCellar.setOffline(true)
    await notes.newPage()
    await notes.title.fill('Heizungskeller')
    await notes.title.press('Enter')
    await page.keyboard.type('Tür 78 cm')
    await expect(notes.waiting).toBeVisible()

    await page.reload()
    await expect(notes.text).toHaveText('Tür 78 cm')
    await notes.back()
    await notes.button('Heizungskeller').click()
    await notes.text.click()
    await page.keyboard.press('End')
    await page.keyboard.type(', Sturz 192 cm')
    await notes.back()
    await expect(notes.cards.filter({ hasText: 'Heizungskeller' })).toContainText('Sturz 192 cm')
    await notes.button('Heizungskeller').click()
    await expect(notes.text).toHaveText('Tür 78 cm, Sturz 192 cm')
    await expect(notes.waiting).toBeVisible()

    await notes.back()
    const search = page.getByRole('searchbox', { name: 'In Notizen suchen' })
    await search.fill('sturz 192')
    await expect(page.getByRole('list', { name: 'Treffer' })).toContainText('Heizungskeller')
    await search.fill('Dachboden')
    await expect(page.getByText('Nichts gefunden.')).toBeVisible()
    await expect(page.getByText('nur in den Seiten auf diesem Gerät')).toBeVisible()
  } finally {
    // Has to happen before the second start, as two browsers can't use one profile at a time.
    await inCellar.close()
  }

  const inOffice = await startBrowser()
  try {
    // Opens another part of the app, so delivery must not depend on visiting the notes.
    await (await inOffice.newPage()).goto('/heute')
    const api = await apiAs()
    const arrived = async () => {
      const { items }: { items: Note[] } = await (await api.get('/api/notes')).json()
      // Untitled pages are counted too, so that a half-made copy of the note would show up as a
      // second entry.
      return items.filter(({ title }) => ['Heizungskeller', ''].includes(title)).map(({ excerpt }) => excerpt)
    }
    await expect.poll(arrived).toEqual(['Tür 78 cm, Sturz 192 cm'])
  } finally {
    await inOffice.close()
  }
})
