/*
 * Checks the life of a know-how profile on the settings page, and the guided tour for a newcomer.
 * The first test carries one profile through creation, a narrowed choice of tools, a colleague's
 * edit in between, switching off and deletion, so each part relies on the one before. An API
 * client plays the colleague and reads back what was saved. In the tour test it prepares the
 * newcomer's state and confirms that the end was noted.
 */
import { expect, test } from '../testing/fixtures'

test('the owner adds know-how, narrows its tools, switches it off and deletes it; a member only looks', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/einstellungen/pendro')
  await page.getByRole('button', { name: 'Neues Fachwissen' }).click()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  await expect(sheet.getByText('Bitte gib dem Fachwissen einen Namen.')).toBeVisible()

  await sheet.getByLabel('Fachgebiet').fill('Treppenbau-Pendro')
  await sheet
    .getByLabel('Was Vandrel hier wissen')
    .fill('Rechne mit 18 cm Steigung. Frag nach der Geschosshöhe.')
  // The double click must make one profile only: row is used below as a single element, and a
  // second entry with this name would make that locator ambiguous.
  await sheet.getByRole('button', { name: 'Speichern' }).dblclick()
  await expect(page.getByText('Fachwissen „Treppenbau“ ist bereit.')).toBeVisible()
  const row = page.getByRole('listitem').filter({ hasText: 'Treppenbau' })
  // The row shows just the first sentence of the instructions; the question about the storey
  // height is left out before the tools.
  await expect(row).toContainText('Rechne mit 18 cm Steigung. alle Werkzeuge')

  await row.getByRole('button', { name: 'Anpassen' }).click()
  // Leaving the blanket permission starts from ticked tools, not from an empty choice, as the
  // first box of this group shows.
  await sheet.getByRole('switch', { name: 'Alle Werkzeuge erlauben' }).click()
  await expect(
    sheet.getByRole('group', { name: 'Lesen und suchen' }).getByRole('checkbox').first(),
  ).toBeChecked()
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  await expect(sheet).toBeHidden()

  await test.step('a colleague has added something since the page was opened, and the line breaks once', async () => {
    const api = await apiAs('admin')
    const profiles: { id: string; name: string }[] = await (await api.get('/api/pendros')).json()
    const { id } = profiles.find(({ name }) => name.startsWith('Treppenbau'))!
    const theirs = 'Rechne mit 18 cm Steigung. Frag nach der Geschosshöhe.\nHandlauf ab 90 cm.'
    // This change goes past the open page, so the owner edits without knowing of the added
    // handrail line.
    await api.patch(`/api/pendros/${id}`, { data: { instructions: theirs } })

    await row.getByRole('button', { name: 'Anpassen' }).click()
    const box = sheet.getByLabel('Was Vandrel hier wissen')
    await box.fill(`${await box.inputValue()}\nNur Eiche.`)
    let isCut = false
    await page.route(`**/api/pendros/${id}`, (route) => {
      // Cuts only the first PATCH; reads and later saves go on as usual. The request is aborted
      // before it is forwarded, so the server has stored nothing of it when the button is pressed
      // again.
      if (isCut || route.request().method() !== 'PATCH') return route.fallback()
      isCut = true
      return route.abort()
    })
    await sheet.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText('Keine Verbindung')).toBeVisible()
    await sheet.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText('Jemand hat die Anweisungen inzwischen auch geändert.')).toBeVisible()
    const saved = async () => (await (await api.get(`/api/pendros/${id}`)).json()).instructions
    // Both additions must survive, the owner's before the colleague's. The class [^] matches line
    // breaks as well, which a plain dot would not.
    await expect.poll(saved).toMatch(/Nur Eiche\.[^]*Handlauf ab 90 cm\./)
  })

  await row.getByRole('switch').press('Space')
  await expect(page.getByText('„Treppenbau“ ist aus')).toBeVisible()

  await signIn('member', '/einstellungen/pendro')
  // The locator is resolved anew at each use, so the same constant serves the member's page here
  // and the owner's again below.
  await expect(row).toContainText(/aus · \d+ Werkzeuge/)
  await expect(row.getByRole('switch')).toBeDisabled()
  await expect(row.getByRole('button')).toHaveCount(0)

  await signIn('owner', '/einstellungen/pendro')
  await row.getByRole('button', { name: 'Treppenbau löschen' }).click()
  await page.getByRole('button', { name: 'Ja, löschen' }).click()
  await expect(page.getByText('„Treppenbau“ ist gelöscht.')).toBeVisible()
  await expect(row).toHaveCount(0)
})

test('the tour starts by itself for a newcomer, points at its places, and is noted as done', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('member')
  // Set before signing in, because the tour has to open without a click.
  await api.put('/api/profile', { data: { onboarded: true, tourDone: false } })
  await signIn('member')

  // Checks one step and returns the marked place, so that the caller can click it. A null mark
  // means a step that points nowhere: the hint to tap must be missing, and the position isn't
  // compared.
  async function expectStep(title: string, mark: string | null) {
    const bubble = page.getByRole('dialog', { name: title })
    const hole = bubble.locator('.spotlight__hole')
    const marked = page.locator(`[data-guide="${mark}"]:visible`).first()
    await expect(bubble.getByRole('button', { name: /^(Weiter|Fertig)$/ })).toBeFocused()
    await expect(bubble.getByText('Tipp auf die markierte Stelle')).toHaveCount(mark ? 1 : 0)
    if (!mark) return marked
    await expect(marked).toBeInViewport()
    // The hole begins 6 pixels left of and above its target: a target at x 100 needs a hole at x
    // 94, give or take less than half a pixel. Both boxes are measured again on every try, since
    // either may still be moving.
    await expect(async () => {
      const [around, target] = await Promise.all([hole.boundingBox(), marked.boundingBox()])
      expect(around!.x).toBeCloseTo(target!.x - 6, 0)
      expect(around!.y).toBeCloseTo(target!.y - 6, 0)
    }).toPass()
    return marked
  }

  // A click on the marked place moves the tour on, just as the arrow key does in the loop below.
  await (await expectStep('Neuen Pendro anfangen', 'nav-new-chat')).click()
  await page.setViewportSize({ width: 390, height: 844 }) // the actions stand in a row that is wider than a phone
  for (const [title, mark] of [
    ['Datei ablegen', 'composer-plus'],
    ['Aktionen und Durchsuchen', 'actions-browse'],
    ['Arbeitsfläche', 'chat-verlauf'],
    ['Bestätigung', null], // nothing waits for a newcomer
    ['Ansichten', 'views'],
  ] as const) {
    await expectStep(title, mark)
    await page.keyboard.press('ArrowRight')
  }
  await expectStep('Kalender', 'calendar-new')
  await page.getByRole('button', { name: 'Fertig' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Polled, because the dialog may be gone before the server has noted the end.
  await expect.poll(async () => (await (await api.get('/api/profile')).json()).tourDoneAt).toBeTruthy()
})
