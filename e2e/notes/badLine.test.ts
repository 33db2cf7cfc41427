/*
 * Puts the notes on bad connections and checks that no text gets lost: two windows writing
 * offline, requests that never end, requests that fail, and a page deleted elsewhere. The trouble
 * is made by the browser's offline switch or by routes, and the results are read from the page or
 * from the server's API.
 */
import type { FullNote, NoteVersion } from '@vandrel/shared/wire/notes'
import { expect, test } from '../testing/fixtures'
import { notesOn } from './notesPage'

test('what two windows write on one page without network both reaches the server', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const left = notesOn(page)
  await signIn('owner', '/notizen')
  const id = await left.newPage()
  const second = await context.newPage()
  const right = notesOn(second)
  await second.goto(page.url())
  await expect(right.text).toBeVisible()

  // Cuts off both windows, as they share the context. The left one writes first, the right one
  // last, and that order decides below which title is current and which is an earlier version.
  await context.setOffline(true)
  await left.title.fill('Links gemessen')
  await expect(left.waiting).toBeVisible()
  await right.title.fill('Rechts gemessen')
  await expect(right.waiting).toBeVisible()
  await context.setOffline(false)

  await expect(page.getByText('Der andere Stand liegt im Verlauf')).toBeVisible()
  await expect(left.saved).toBeVisible()
  await expect(right.saved).toBeVisible()
  const api = await apiAs()
  const now: FullNote = await (await api.get(`/api/notes/${id}`)).json()
  const earlier: NoteVersion[] = await (await api.get(`/api/notes/${id}/versions`)).json()
  expect([now, ...earlier].map(({ title }) => title)).toEqual(['Rechts gemessen', 'Links gemessen'])
})

test('on a line that stalls, known pages open and new ones are made', async ({ page, signIn }) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  await notes.book('Baustellen').click()
  await notes.button('Aufmaß Küche Hofer').click()
  await expect(notes.text).toContainText('Fensterwand')

  // Neither answers nor aborts, so requests hang without an error that the app could react to. Set
  // only after the page was opened once, so that its text is on the device.
  await page.route(/\/api\/note/, () => {})
  await page.reload()
  await expect(notes.text).toContainText('Fensterwand')
  await notes.back()
  await expect(notes.titles).toHaveCount(4)
  await notes.newPage()
})

test('a line that comes back without telling brings the pages that were missing', async ({
  page,
  signIn,
}) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  await expect(notes.titles).toHaveCount(1)
  // Aborting leaves the browser "online", so no event tells the app when the line is back. It has
  // to try again by itself, hence the long timeout below.
  await page.route('**/api/**', (route) => route.abort())
  await notes.book('Werkstatt').click()
  await expect(page.getByText('Noch nicht auf dem Gerät')).toBeVisible()

  await page.unrouteAll()
  await expect(notes.button('Maschinen und Wartung')).toBeVisible({ timeout: 60_000 })
})

test('a text for a page that was deleted meanwhile goes onto a new one', async ({ page, signIn, apiAs }) => {
  const notes = notesOn(page)
  await signIn('owner', '/notizen')
  const id = await notes.newPage()
  await expect(await (await apiAs()).delete(`/api/notes/${id}?final=1`)).toBeOK()
  await notes.text.fill('Tür 78 cm')
  await expect(notes.button('Als neue Seite anlegen')).toBeVisible()

  // The offer, and the text with it, must outlive a reload before it is taken up.
  await page.reload()
  await notes.button('Als neue Seite anlegen').click()
  await expect(notes.text).toHaveText('Tür 78 cm')
  await page.goto('/notizen')
  await expect(notes.cards.filter({ hasText: 'Tür 78 cm' })).toHaveCount(1)
})
