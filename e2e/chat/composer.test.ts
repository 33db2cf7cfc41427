/*
 * Works the chat's input field and the places elsewhere in the app that hand a question to it.
 * Most scenes act on the page and then read the body of the request to /api/ask, because the text
 * on screen and what is sent can differ: a person is shown by name but sent as a reference, and
 * documents or folders travel separately as context. composerOn holds the shared locators and the
 * wait for that request.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const composerOn = (page: Page) => ({
  field: page.getByRole('textbox', { name: 'Frag oder sag etwas …' }),
  context: page.getByRole('list', { name: 'Bezug der Frage' }).getByRole('listitem'),
  plus: page.getByRole('button', { name: 'Hinzufügen' }),
  // Resolves with the parsed body of the next request to /api/ask. It has to be called before the
  // key press or click that sends, otherwise the request is missed; callers therefore put it first
  // in a Promise.all.
  nextQuestion: async () => (await page.waitForRequest('**/api/ask')).postDataJSON(),
})

test('"@" and "/" are worked by keyboard alone', async ({ page, signIn }) => {
  const { field, context, nextQuestion } = composerOn(page)
  const mentions = page.getByRole('listbox', { name: 'Bezug' })
  const actions = page.getByRole('listbox', { name: 'Aktionen' })
  await signIn('owner', '/')

  await test.step('a document becomes what the question is about', async () => {
    // Types key by key, since the list of mentions has to react to the input as it grows.
    await field.pressSequentially('Zeig @40-1187')
    await expect(mentions.getByRole('option', { selected: true })).toHaveAccessibleName(/^Brandner 40-1187/)
    // Enter takes the selected option, so the search has to be finished before the list can be
    // relied on.
    await expect(page.getByText('Suche …')).toBeHidden()
    await field.press('Enter')
    await expect(field).toHaveValue('Zeig ')
    await expect(context).toHaveText([/40-1187/])
  })

  await test.step('a person stays in the text, and travels as a reference', async () => {
    // Typed without a click: the focus has to be still in the field after the choice.
    await page.keyboard.type('das @Jonas')
    await expect(mentions.getByRole('option', { selected: true })).toContainText('Jonas')
    await expect(page.getByText('Suche …')).toBeHidden()
    await page.keyboard.press('Tab')
    // No blank is typed before 'bitte', yet one is expected below: choosing a person adds it
    // behind the name.
    await page.keyboard.type('bitte')
    await expect(field).toHaveValue(/^Zeig das @Jonas \S+ bitte$/)
    await expect(mentions).toBeHidden()

    const [asked] = await Promise.all([nextQuestion(), page.keyboard.press('Enter')])
    expect(asked.question).toMatch(/^Zeig das @\[person:[\da-f-]{36}\] bitte$/)
    expect(asked.context.documentIds).toHaveLength(1)
    await expect(field).toHaveValue('')
    await expect(page.getByRole('button', { name: 'Senden' })).toBeVisible()
    // The document stays attached after sending, so it has to be taken off by hand, here with the
    // keyboard as well.
    await context.getByRole('button', { name: /lösen$/ }).press('Enter')
    await expect(context).toHaveCount(0)
  })

  await test.step('the arrows go round the actions, Escape closes them, Enter starts one', async () => {
    const options = actions.getByRole('option')
    await field.press('/')
    await expect(options.first()).toHaveAttribute('aria-selected', 'true')
    // Up from the first option leads round to the last.
    await field.press('ArrowUp')
    await expect(options.last()).toHaveAttribute('aria-selected', 'true')
    // The focus stays in the field while the arrows move; the field names the selected option by
    // its id, which is how assistive technology learns of it.
    await expect(field).toHaveAttribute('aria-activedescendant', (await options.last().getAttribute('id'))!)
    await field.press('Escape')
    // The text is now '/e', which could match actions, but after Escape the list must stay closed.
    await field.press('e')
    await expect(actions).toBeHidden()

    await field.clear()
    await field.press('/')
    // Read before Enter, since the list closes and its options are gone afterwards.
    const title = await options.first().locator('b').innerText()
    await field.press('Enter')
    await expect(field).toHaveValue('')
    // An action asks for its inputs first, or stands in the thread at once.
    const started = page.getByRole('dialog', { name: title }).or(page.getByRole('article', { name: title }))
    await expect(started.first()).toBeVisible()
  })
})

test('the plus menu starts a letter, attaches files and files into a zone', async ({ page, signIn }) => {
  const { field, plus } = composerOn(page)
  const note = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(`Notiz ${name}`) })
  // The wait for the file chooser starts before the click that opens it. The files exist in memory
  // alone, so nothing has to lie on disk.
  async function chooseFiles(entry: string | RegExp, names: string[]) {
    await plus.click()
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('menuitem', { name: entry }).first().click(),
    ])
    await chooser.setFiles(names.map(note))
  }
  await signIn('owner', '/')

  async function begin(template: string) {
    await plus.click()
    await page.getByRole('menuitem', { name: 'Vorlage / Brief' }).click()
    await page.getByRole('menuitem', { name: template, exact: true }).click()
    await expect(field).toBeFocused()
  }
  await begin('Angebot')
  // Goes on typing without a click, so the template has to leave the cursor at its end.
  await page.keyboard.type('Hofer')
  await expect(field).toHaveValue('Schreib ein Angebot für Hofer')
  // Changing the template keeps the recipient: 'Hofer' moves from the offer's sentence into the
  // invoice's.
  await begin('Rechnung')
  await expect(field).toHaveValue('Schreib eine Rechnung an Hofer')

  // One character above the limit of 2000, the smallest input that has to be refused.
  await field.fill('x'.repeat(2001))
  await expect(page.getByText('Bitte kürzer fassen – höchstens 2000 Zeichen (2001).')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Senden' })).toBeDisabled()
  await field.clear()

  // Twelve files, a to l: ten are taken and two stay out. With a.txt removed, nine are left.
  await chooseFiles(
    'Datei oder Fotos',
    [...'abcdefghijkl'].map((letter) => `${letter}.txt`),
  )
  await expect(page.getByText('Höchstens 10 Dateien je Nachricht – 2 blieben draußen.')).toBeVisible()
  await page.getByRole('button', { name: 'a.txt entfernen' }).click()
  await expect(page.getByRole('list', { name: 'Anhänge' }).getByRole('listitem')).toHaveCount(9)
  // The field is empty at this point, so attachments alone have to be enough to send.
  await expect(page.getByRole('button', { name: 'Senden' })).toBeEnabled()

  // The name of the zone is left open in the pattern, as it is part of the menu entry.
  await chooseFiles(/^In „.+“ ablegen/, ['zone.txt'])
  const report = page.getByText(/^In die Ablagezone „.+“ gelegt/)
  await expect(report).toBeVisible()

  await report.selectText()
  await page.getByRole('button', { name: 'Als Zitat' }).click()
  // The quote is one line after '> ', followed by an empty line, so that the user's own words
  // start below it.
  await expect(field).toHaveValue(/^> In die Ablagezone .+Regeln\.\n\n$/)
})

test('archive, document and search hand their questions to the chat', async ({ page, signIn }) => {
  const { nextQuestion } = composerOn(page)
  const sheet = page.getByRole('dialog', { name: 'Pendro fragen' })
  const askButton = page.getByRole('button', { name: 'Pendro fragen' })
  // Promise.all calls nextQuestion first, so it is listening when press runs. The first result is
  // the body of the request.
  const askedBy = async (press: () => Promise<void>) => (await Promise.all([nextQuestion(), press()]))[0]
  await signIn('owner', '/ablage')

  await test.step('a folder, with a suggestion', async () => {
    await page
      .getByRole('navigation', { name: 'Ordner', exact: true })
      .getByText('Rechnungen', { exact: true })
      .first()
      .click()
    await askButton.click()
    await expect(sheet).toContainText('Zu „Ordner Rechnungen“')
    const asked = await askedBy(() => sheet.getByRole('button', { name: 'Was ist hier noch offen?' }).click())
    expect(asked.question).toBe('Zu „Ordner Rechnungen“: Was ist hier noch offen?')
    // toEqual allows no further keys with a value, so a folder must not bring document ids along.
    expect(asked.context).toEqual({ folderId: expect.any(String) })
  })

  await test.step('a document, in own words', async () => {
    await page.goto('/suche?q=40-1187')
    await page
      .getByRole('option', { name: /40-1187/ })
      .first()
      .click()
    await expect(page).toHaveURL(/\/dokument\//)
    // The last part of the path is the document's id, the same one that has to arrive as context.
    const id = new URL(page.url()).pathname.split('/').at(-1)
    await expect(page.getByRole('button', { name: 'Teilen' })).toBeVisible()
    await askButton.click()
    // The sheet puts the focus into its text box, which the typing below depends on.
    await expect(sheet.getByRole('textbox', { name: 'Deine Frage' })).toBeFocused()
    await page.keyboard.type('Wann ist das fällig?')
    const asked = await askedBy(() => page.keyboard.press('Enter'))
    expect(asked.question).toMatch(/^Zu „.*40-1187.*“: Wann ist das fällig\?$/)
    expect(asked.context).toEqual({ documentIds: [id] })
  })

  await test.step('on a phone, the bar of the search takes the place of the way back', async () => {
    await page.setViewportSize({ width: 390, height: 800 })
    await page.goto('/suche')
    const bar = page.getByRole('textbox', { name: 'Frage oder Anweisung' })
    await bar.fill('Welche Rechnungen sind offen?')
    await expect(page.getByRole('navigation', { name: 'Pendro' })).toBeHidden()
    // No 'Zu …' stands in front here, since this question belongs to neither a folder nor a
    // document.
    expect((await askedBy(() => bar.press('Enter'))).question).toBe('Welche Rechnungen sind offen?')
  })
})
