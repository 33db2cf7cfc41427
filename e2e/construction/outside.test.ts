/*
 * Covers what makes the app usable on a phone outdoors: large buttons, a stable position of the
 * page, fields that are not hidden behind bars, and work that is neither lost nor passed on
 * unchecked. Some tests measure boxes in a small window, since an element can count as visible and
 * still lie under another. Others hold back an answer with a promise, look at the page meanwhile
 * and then release it. The rest follow handwriting, the diary and its monthly paper through
 * reloads, questions and a lost network.
 */
import { todayIso } from '@vandrel/shared'
import type { HandwritingReading } from '@vandrel/shared/wire/documentTools'
import { expect, test } from '../testing/fixtures'
import { openSection, siteId } from './sitePage'

test.use({ viewport: { width: 390, height: 844 } })

test('the site mode has four large buttons, covers no button of a screen, and lets itself be switched off', async ({
  page,
  signIn,
  apiAs,
}) => {
  const forms: { id: string; name: string }[] = await (await (await apiAs()).get('/api/forms')).json()
  await signIn('member', '/notizen')
  // The mode is read from the device's storage, so it takes a reload to appear.
  await page.evaluate(() => localStorage.setItem('zandro.baustelle', '1'))
  await page.reload()

  const bar = page.getByRole('navigation', { name: 'Baustellen-Modus' })
  // A list of texts checks number and order as well: these four links and no others.
  await expect(bar.getByRole('link')).toHaveText(['Foto', 'Diktat', 'Mangel', 'Bautagebuch'])
  for (const button of await bar.getByRole('link').all()) {
    const { width, height } = (await button.boundingBox())!
    // The shorter side counts, so a wide but flat button would fail.
    expect(Math.min(width, height)).toBeGreaterThanOrEqual(72)
  }
  // Playwright refuses to click a button that something else covers, so this click is itself the
  // proof that the bar leaves it free.
  await page.getByRole('button', { name: 'Neue Seite' }).first().click()
  await page.keyboard.press('Escape')

  await page.goto(`/formulare/${forms.find(({ name }) => name === 'Stundenzettel')!.id}`)
  const send = page.getByRole('button', { name: 'Stunden abgeben' })
  await expect(send).toBeVisible()
  await page.context().setOffline(true)
  await expect(bar).toContainText('Offline')
  // Measures from the lower edge of the button to the upper edge of the bar. With the button at
  // 640, 48 high, and the bar at 700, the result is 12; a negative number means that they overlap.
  const spaceBelow = async () => {
    const [button, keys] = [(await send.boundingBox())!, (await bar.boundingBox())!]
    return keys.y - button.y - button.height
  }
  // The offline notice can change the bar's height, so the gap is measured until the layout has
  // settled. The upper limit afterwards keeps the button from floating far above the bar.
  await expect.poll(spaceBelow).toBeGreaterThanOrEqual(0)
  expect(await spaceBelow()).toBeLessThan(40)
  await page.context().setOffline(false)

  const site = await siteId(await apiAs())
  await page.goto(`/projekte/${site}`)
  // On a project's page the photo link carries the project's id, so the picture can be assigned to
  // it.
  await expect(bar.getByRole('link', { name: 'Foto' })).toHaveAttribute('href', `/?kamera=1&case=${site}`)
  await bar.getByRole('button', { name: 'Baustellen-Modus aus' }).click()
  await expect(bar).toBeHidden()
  await expect(page.locator('html')).not.toHaveAttribute('data-site')
})

test('a project opened at its site tab begins there, and stays there while its facts arrive', async ({
  page,
  signIn,
  apiAs,
}) => {
  const id = await siteId(await apiAs())
  // The promise runs its function at once, so sendFacts is the real release before the route can
  // be called. Until then the request for the project's facts stays open.
  let sendFacts = () => {}
  const facts = new Promise<void>((resolve) => (sendFacts = resolve))
  await page.route(`**/api/cases/${id}`, async (route) => {
    await facts
    await route.fallback()
  })
  await signIn('member', `/projekte/${id}?tab=bau`)
  const tabs = page.getByRole('tablist', { name: 'Bereich' })
  const top = async () => (await tabs.boundingBox())?.y
  // The tabs have to be near the top while the facts are still missing.
  await expect.poll(top).toBeLessThan(100)
  sendFacts()
  // Being attached is enough, because the facts may well lie outside the visible part. The
  // position is then read once without polling, so content that pushed the tabs down would fail
  // the test.
  await expect(page.getByRole('heading', { name: 'Projektangaben' })).toBeAttached()
  expect(await top()).toBeLessThan(100)
})

test('nothing is said of a site that is not known yet', async ({ page, signIn, apiAs }) => {
  const id = await siteId(await apiAs())
  let tell = () => {}
  const isTold = new Promise<void>((resolve) => (tell = resolve))
  // The pattern ends with the id, so just the request for the site itself is held back and those
  // for its lists go through.
  await page.route(`**/api/bau/projects/${id}`, async (route) => {
    await isTold
    await route.fallback()
  })
  await signIn('member', `/projekte/${id}?tab=bau`)
  const securities = await openSection(page, 'Bürgschaften')
  // The section must be there before the absence of texts is checked, or an empty page would pass.
  await expect(securities.getByRole('button', { name: 'Bürgschaft erfassen' })).toBeVisible()
  // While the site is unknown, the page may neither call its type of contract open nor claim that
  // there are no securities.
  await expect(page.getByText(/Vertragsart offen|Standort|Noch keine Bürgschaft/)).toHaveCount(0)
  tell()
  await expect(securities.getByText('Neckarbank eG')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Standort vom Handy übernehmen' })).toBeAttached()
})

test('a photographed note is checked before the Pendro gets it, and none of it is cut unsaid', async ({
  page,
  signIn,
}) => {
  // The low confidence of 0.69 has to appear as 69 % together with the warning that the note is
  // hard to read.
  const reading: HandwritingReading = {
    text: 'Zarge 86 × 198',
    fields: [{ label: 'Raum', value: 'Labor' }],
    confidence: 0.69,
    source: { fileName: 'zettel.jpg', local: true },
  }
  await page.route('**/api/handwriting/read', (route) => route.fulfill({ json: reading }))
  await signIn('member', '/heute')
  async function openSheet() {
    await page.getByRole('button', { name: 'Neu: Formular, Dokument oder Ablauf' }).click()
    await page.getByText('Handschrift lesen').click()
  }
  await openSheet()

  const sheet = page.getByRole('dialog', { name: 'Handschrift lesen' })
  const isHealth = sheet.getByRole('switch', { name: 'Enthält Gesundheitsdaten' })
  await isHealth.click()
  // Both waits are registered before the click, which stands last in the list for that reason. The
  // chooser is answered as soon as it opens, and the request that follows is what the list returns
  // first.
  const [sent] = await Promise.all([
    page.waitForRequest('**/api/handwriting/read'),
    page
      .waitForEvent('filechooser')
      .then((chooser) =>
        chooser.setFiles({ name: 'zettel.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('photo') }),
      ),
    sheet.getByRole('button', { name: 'Foto aufnehmen' }).click(),
  ])
  // The switch for health data must have an effect on the request and not just on the screen.
  expect(sent.postData()).toContain('health')
  await expect(sheet.getByText('Gelesen aus „zettel.jpg“ mit der lokalen KI · Sicherheit 69 %')).toBeVisible()
  await expect(sheet.getByText('Schwer zu lesen')).toBeVisible()

  const text = sheet.getByLabel('Erkannter Text')
  const handOver = sheet.getByRole('button', { name: 'Vom Pendro ablegen lassen' })
  await page.reload()
  await openSheet()
  // The recognised field is appended to the text as label and value, and both outlast the reload.
  await expect(text).toHaveValue('Zarge 86 × 198\nRaum: Labor')
  await expect(isHealth).toBeChecked() // else the next page would be read by any AI
  // The text cannot be handed over until the person has confirmed having checked it.
  await expect(handOver).toBeDisabled()
  await sheet.getByRole('switch', { name: 'Ich habe den Text geprüft' }).click()

  // These 2500 characters are more than can be handed over. The app has to ask before shortening,
  // and after cancelling the full length must still be in the field.
  await text.fill('x'.repeat(2500))
  await handOver.click()
  const question = page.getByRole('dialog', { name: 'Der Text ist zu lang' })
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  await expect(text).toHaveValue('x'.repeat(2500))

  await text.fill('Zarge 86 × 198')
  await handOver.click()
  await expect(
    page.getByText('Notiz aus Handschrift (von mir geprüft): Zarge 86 × 198').first(),
  ).toBeVisible()
})

// Hours that cannot be read as a number block the save. The page then has to scroll the field to
// where it can really be seen, not just to where the browser considers it visible.
test('hours that keep a day from being saved come out from behind the bars', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  await page.getByRole('button', { name: 'Eigene Leute' }).click()
  const hours = page.getByLabel('Stunden je Person')
  await hours.fill('4 1/2')
  await page.getByLabel('Behinderungen').fill('Kran fehlt')
  // Just below the window's edge, where the browser takes the field for visible.
  await hours.evaluate((field) => window.scrollBy(0, field.getBoundingClientRect().top - 8))
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  // Asks which element lies on top at the centre of the field. If a fixed bar covers it, the
  // answer is the bar and the result false.
  const isSeen = () =>
    hours.evaluate((field) => {
      const { x, y, width, height } = field.getBoundingClientRect()
      return field === document.elementFromPoint(x + width / 2, y + height / 2)
    })
  await expect.poll(isSeen).toBe(true)
})

// The paper and the letter are made from the saved diary, so both have to save open changes first.
// Leaving the day by other ways asks instead, and staying must keep what was typed.
test('a month of the diary becomes a paper, and a hindrance a letter', async ({ page, signIn, apiAs }) => {
  const id = await siteId(await apiAs())
  await signIn('owner', `/projekte/${id}?tab=bau`)
  await page.getByLabel('Ausgeführte Leistungen').fill('Sockelleisten gesetzt')
  await page.getByRole('button', { name: 'Eigene Leute' }).click()
  await page.getByLabel('Anzahl Personen').fill('3')
  await page.getByLabel('Stunden je Person').fill('7,5')
  await page.getByLabel('Behinderungen').fill('Stahl kommt nicht')
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(page.getByText('Bautagebuch gespeichert.')).toBeVisible()
  // The new label shows that the page now treats the day as saved, so the next edit counts as a
  // change to it.
  await expect(page.getByRole('button', { name: 'Änderungen speichern' })).toBeVisible()
  await expect(page.getByLabel('Stunden je Person')).toHaveValue('7,5')

  await page.getByLabel('Stunden je Person').fill('8')
  await page.getByRole('button', { name: 'Monat als PDF ins Projekt' }).click()
  await expect(page.getByText('Bautagebuch aktualisiert.')).toBeVisible() // or the paper would have the old hours
  // The month's name and the number of days depend on the date of the run, so the pattern leaves
  // them open and accepts one day as well as several.
  await expect(
    page.getByText(/^„Bautagebuch Praxis Lindner .*“ liegt im Projekt \(\d+ Tage?\)\.$/),
  ).toBeVisible()

  // With nothing unsaved, changing the day must not raise a question; one would block the click
  // that leads back.
  await page.getByRole('button', { name: 'Tag davor' }).click()
  await expect(page.getByLabel('Ausgeführte Leistungen')).not.toHaveValue('Sockelleisten gesetzt')
  await page.getByRole('button', { name: 'Tag danach' }).click()

  // What is typed goes with the diary, so it is asked for or kept.
  const notes = page.getByLabel('Sonstiges')
  await notes.fill('Kran bis Freitag')
  await page.getByRole('tab', { name: 'Mängel' }).click()
  // The same question guards three ways out: a tab within the site, another tab of the project and
  // another day.
  const question = page.getByRole('dialog', { name: 'Nicht gespeichert' })
  await question.getByRole('button', { name: 'Hierbleiben' }).click()
  await page.getByRole('tab', { name: /^Fristen/ }).click()
  await question.getByRole('button', { name: 'Hierbleiben' }).click()
  await page.getByRole('button', { name: 'Tag davor' }).click()
  await question.getByRole('button', { name: 'Hierbleiben' }).click()
  await expect(notes).toHaveValue('Kran bis Freitag')
  await expect(page.getByText('Bautagebuch aktualisiert.')).toBeHidden() // that was said of the paper
  // Unlike those ways, this one saves the note without asking and then opens the letter with the
  // hindrance filled in.
  await page.getByRole('button', { name: /^Behinderung schriftlich anzeigen/ }).click()
  await expect(page.getByText('Bautagebuch aktualisiert.')).toBeVisible()
  await expect(page.getByRole('dialog').getByRole('textbox').first()).toHaveValue('Stahl kommt nicht')
})

// While the phone is offline, someone else writes the same day and the month is filed. The phone's
// text arrives afterwards, so the filed paper lacks it, and the app has to notice and offer a new
// one.
test('a day that arrives after its month was filed offers to renew the paper', async ({
  page,
  signIn,
  apiAs,
}) => {
  const [api, today] = [await apiAs(), todayIso()]
  const site = `/api/bau/projects/${await siteId(api)}`
  await signIn('member', `/projekte/${await siteId(api)}?tab=bau`)
  await expect(page.getByLabel('Ausgeführte Leistungen')).toBeVisible()
  await page.context().setOffline(true)
  await page.getByLabel('Ausgeführte Leistungen').fill('Geländer gesichert')
  await page.getByRole('button', { name: 'Eintrag speichern' }).click()
  await expect(page.getByText(/^Ohne Netz gespeichert/)).toBeVisible()

  const theirs = { workDone: 'Zargen', deliveries: '', hindrances: '', notes: '', staff: [], photoIds: [] }
  // Both calls are checked for success, because a failed preparation would otherwise show up later
  // as a missing offer.
  await expect(await api.put(`${site}/diary/${today}`, { data: theirs })).toBeOK()
  const month = { month: today.slice(0, 7) }
  await expect(await api.post(`${site}/diary/export`, { data: month })).toBeOK()
  // The network may return no sooner than this: an entry sent before the export would already be
  // in the paper.
  await page.context().setOffline(false)
  await expect(page.getByText(/^In „Bautagebuch .*“ fehlt, was gerade dazukam/)).toBeVisible()
  await page.getByRole('button', { name: 'PDF erneuern' }).click()
  await expect(page.getByText(/^„Bautagebuch .*“ liegt im Projekt/)).toBeVisible()
})
