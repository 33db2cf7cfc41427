/*
 * Tests the site diary, the defects and kept plans on a phone-sized screen when the network goes,
 * returns or gives no answer. The usual course is to load the project, wait for the service
 * worker, switch the browser context offline, work on, and then see what shows or arrives. Waiting
 * for the worker comes first because pages opened offline depend on it. Dictation runs on a
 * replacement for the browser's speech recognition that has to be installed before the page is
 * opened. The API client keeps working while the browser is offline, so it can act as the office
 * and look at what the server has.
 */
import type { Page } from '@playwright/test'
import { addDays, todayIso, weekdayOf } from '@vandrel/shared'
import type { CaseDetail } from '@vandrel/shared/wire/cases'
import type { BauDefect, BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { expect, test } from '../testing/fixtures'
import { openSection, siteId } from './sitePage'

// Service workers have to be allowed here, since the tests wait for one and load pages without a
// network.
test.use({ serviceWorkers: 'allow', viewport: { width: 390, height: 844 } })

/** Stands in for the speech model: each dictation is heard as this sentence. */
const playSpeechModel = (page: Page, sentence: string) =>
  page.addInitScript((transcript) => {
    // The script also runs in blank pages, where access to localStorage throws.
    if (location.protocol === 'about:') return
    localStorage.setItem('zandro.voice', JSON.stringify({ dictation: 'browser' }))
    // Has just the parts of the browser's interface that a dictation needs. The sentence is
    // delivered through a timer, so the caller can still set its handlers after start. The field
    // abort copies stop and therefore has to be declared after it.
    class Recognizer {
      onresult?: (event: object) => void
      onend?: () => void
      start = () => setTimeout(() => this.onresult?.({ results: [[{ transcript }]] }))
      stop = () => this.onend?.()
      abort = this.stop
    }
    Object.assign(window, { SpeechRecognition: Recognizer })
  }, sentence)

// A diary entry and a defect are recorded offline, the app is closed, and another page of the same
// context sends them. The checks through the API at the end make sure that neither was stored
// twice.
test('a day and a dictated defect from a site without network arrive once', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const id = await siteId(api)
  const work = page.getByLabel('Ausgeführte Leistungen')
  await playSpeechModel(page, 'Fliese im Bad EG gesprungen, Firma Lindenbau, bis morgen')
  await signIn('member', `/projekte/${id}?tab=bau`)
  await page.evaluate(() => navigator.serviceWorker.ready)
  // The day has to be loaded before the network goes, so that the text is written into a day known
  // to be empty.
  await expect(work).toHaveValue('')

  await context.setOffline(true)
  await work.fill('Bodenplatte betoniert')
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(page.getByText('Ohne Netz gespeichert – der Eintrag geht raus')).toBeVisible()
  await expect(page.getByText('wartet auf Netz', { exact: true })).toBeVisible()
  // An entry that still waits counts as one, so the page must not claim that the day has none.
  await expect(page.getByText('Für heute gibt es noch keinen Eintrag.')).toBeHidden()
  await expect(page.getByText('Ein Eintrag wartet auf Netz.')).toBeVisible()

  const defects = await openSection(page, 'Mängel')
  await defects.getByRole('button', { name: 'Mangel erfassen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Mangel erfassen' })
  await sheet.getByRole('button', { name: 'Mangel diktieren' }).click()
  await sheet.getByRole('button', { name: 'Diktat beenden' }).click()
  // The sentence is taken apart without a network: the place goes into one field, and the firm
  // into another without the word Firma.
  await expect(sheet.getByLabel('Ort / Bauteil')).toHaveValue('Bad EG')
  await expect(sheet.getByLabel('Verantwortlich')).toHaveValue('Lindenbau')
  await sheet.getByRole('button', { name: 'Mangel erfassen' }).click()
  // The diary entry and the defect wait together, which makes two.
  await expect(page.getByText('2 Einträge warten auf Netz.')).toBeVisible()

  await page.goto(`/projekte/${id}`)
  await expect(page.getByRole('tab', { name: 'Bau', exact: true })).toBeVisible()
  await page.close() // the network returns when the app is closed
  await context.setOffline(false)
  const later = await context.newPage()
  await later.goto('/heute') // they go out whatever screen is open
  await expect(later.getByText('2 offline erfasste Einträge sind angekommen.')).toBeVisible()
  await later.goto(`/projekte/${id}?tab=bau`)
  const laterWork = later.getByLabel('Ausgeführte Leistungen')
  await expect(laterWork).toHaveValue('Bodenplatte betoniert')
  await expect(later.getByText('gespeichert', { exact: true })).toBeVisible()
  await later.reload()
  await expect(laterWork).toHaveValue('Bodenplatte betoniert')

  const { items }: { items: BauDefect[] } = await (await api.get(`/api/bau/projects/${id}/defects`)).json()
  expect(items.filter(({ title }) => title === 'Fliese im Bad EG gesprungen')).toHaveLength(1)
  // The Swedish format gives the local date as year, month and day, so 2026-03-12 is cut to
  // 2026-03.
  const month = new Date().toLocaleDateString('sv').slice(0, 7)
  const days: { items: BauDiaryEntry[] } = await (
    await api.get(`/api/bau/projects/${id}/diary?month=${month}`)
  ).json()
  // One match in version 1 means that the entry was created and not written a second time.
  expect(days.items.filter(({ workDone }) => workDone === 'Bodenplatte betoniert')).toMatchObject([
    { version: 1 },
  ])
})

// Sorting a dictation into fields takes a request that is first left hanging. The spoken words
// must reach the field anyway when the day is saved, survive a reload, and not be overwritten by a
// later dictation.
test('a dictated day is not saved without its words, which outlast a page closed while they are sorted', async ({
  page,
  signIn,
  apiAs,
}) => {
  const words = 'Estrich geschliffen, Strom fehlt im Keller'
  const work = page.getByLabel('Ausgeführte Leistungen')
  await playSpeechModel(page, words)
  await page.context().route('**/diary/dictate', () => {}) // a line on which no answer comes
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  await page.getByRole('button', { name: 'Tag diktieren' }).click()
  await expect(page.getByText(words)).toBeVisible()
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(page.getByText('Ich schreibe erst Dein Diktat auf')).toBeVisible()
  await expect(work).toHaveValue(words)
  await page.waitForTimeout(1000) // the device writes down what was dictated
  await page.reload()
  await expect(work).toHaveValue(words)

  await page.context().unroute('**/diary/dictate')
  // The answer splits the sentence: the floor goes to the work done, and the power cut to the
  // hindrances.
  const fields = { workDone: 'Estrich geschliffen', hindrances: 'Strom fehlt', deliveries: '', notes: '' }
  await page
    .context()
    .route('**/diary/dictate', (route) =>
      route.fulfill({ json: { fields: { ...fields, staff: [], weatherText: '' }, via: 'ai' } }),
    )
  const typed = `${words} und Flur\nBus beladen`
  await work.fill(typed)
  await page.getByRole('button', { name: 'Tag diktieren' }).click()
  await page.getByRole('button', { name: 'Diktat beenden' }).click()
  await expect(page.getByLabel('Behinderungen')).toHaveValue('Strom fehlt')
  // The sorted text is added on a line of its own below what stands there, even though the typed
  // text already contains similar words.
  await expect(work).toHaveValue(`${typed}\nEstrich geschliffen`)
})

test('a day typed in the evening and not saved is offered again the next morning', async ({
  page,
  signIn,
  apiAs,
}) => {
  const work = page.getByLabel('Ausgeführte Leistungen')
  // Sunday goes back two days and Monday three, both to Friday; any other day goes back one.
  const daysBack = { 0: 2, 1: 3 }[weekdayOf(todayIso())] ?? 1 // nobody was there at the weekend
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  for (let day = 0; day < daysBack; day++) await page.getByRole('button', { name: 'Tag davor' }).click()
  // The day reached must already have a saved entry, which is also why the button below speaks of
  // changes.
  await expect(page.getByText('gespeichert', { exact: true })).toBeVisible()
  await work.fill('Estrich im Flur')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  const goOn = page.getByRole('button', { name: 'Weiterschreiben' })
  await goOn.click()
  await expect(work).toHaveValue('Estrich im Flur')
  await page.getByRole('button', { name: 'Änderungen speichern' }).click()
  await page.getByRole('button', { name: 'Tag danach' }).click()
  await expect(work).toHaveValue('')
  // Once the text is saved, there is nothing left to offer.
  await expect(goOn).toBeHidden()
})

test('what the office has entered shows once the network is back, and leaves what I am typing', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const id = await siteId(api)
  await signIn('member', `/projekte/${id}?tab=bau`)
  await page.evaluate(() => navigator.serviceWorker.ready)
  const deliveries = page.getByLabel('Lieferungen')
  await expect(deliveries).toBeVisible()
  const lastState = page.getByText(/^Kein Netz – /)

  // The index sets the day: round 0 takes yesterday and types nothing, round 1 the day before and
  // types Zement. The office enters Kies both times, which has to appear in the first round and
  // give way to the typed word in the second.
  for (const [daysAgo, typed] of ['', 'Zement'].entries()) {
    const day = `/api/bau/projects/${id}/diary/${addDays(todayIso(), -daysAgo - 1)}`
    await context.setOffline(true)
    await page.getByRole('button', { name: 'Tag davor' }).click()
    await expect(lastState).toBeVisible()
    if (typed) await deliveries.fill(typed)
    await api.put(day, { data: { deliveries: 'Kies', staff: [] } })
    await context.setOffline(false)
    await expect(lastState).toBeHidden()
    await expect(deliveries).toHaveValue(typed || 'Kies')
  }
})

test('a day and the defects that the phone never had don’t pass for empty ones', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  await page.evaluate(() => navigator.serviceWorker.ready)
  // Matches a button labelled with day and month, such as 11.03., in the list of latest entries.
  const latestEntry = page.getByRole('button', { name: /^\d\d\.\d\d\.$/ }).first()
  await expect(latestEntry).toBeVisible()

  await context.setOffline(true)
  // The list knows of this entry, but its content was not loaded while there was a network. The
  // page must say so and not show blank fields.
  await latestEntry.click()
  await expect(page.getByText('eingetragen ist, liegt nicht auf diesem Gerät')).toBeVisible()
  await openSection(page, 'Mängel')
  await expect(page.getByText('die Mängelliste liegt nicht auf diesem Gerät')).toBeVisible()
})

test('a plan kept on the phone lies in its project when that can’t be loaded', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('member')
  const id = await siteId(api)
  const site: CaseDetail = await (await api.get(`/api/cases/${id}`)).json()
  // The project needs at least one document, or the test stops at the next use of plan.
  const plan = site.documents![0]!
  await signIn('member', `/dokument/${plan.id}`)
  await page.getByRole('button', { name: 'Offline behalten' }).click()
  await expect(page.getByText('Offline auf diesem Gerät')).toBeVisible()
  await page.evaluate(() => navigator.serviceWorker.ready)

  await context.setOffline(true)
  // The project's own data is not on the phone, so the plan has to be listed from what the device
  // has kept.
  await page.goto(`/projekte/${id}`)
  const kept = page.getByRole('region', { name: 'Offline auf diesem Gerät' })
  await kept.getByRole('link', { name: plan.title }).click()
  await expect(page.getByRole('heading', { name: plan.title, level: 1 })).toBeVisible()
})
