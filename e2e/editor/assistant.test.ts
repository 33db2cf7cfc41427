/*
 * Drives the writing help in a browser: it drafts and improves a letter, must not lose a wish that
 * went unanswered, and edits a draft on a canvas beside the chat. The assist endpoint is replaced
 * by routes on the page, while the letters are added through the API, and `letter.savedText` is
 * polled to see what was stored. Routes pile up within a test and the one added last wins, which
 * is how the second test goes from a failing line to a hanging one and on to an answer.
 */
import type { Page } from '@playwright/test'
import { makeText, paragraph } from '@vandrel/shared'
import { chatOn } from '../chat/chatPage'
import { expect, test } from '../testing/fixtures'
import { playAnswer } from '../testing/playedAnswer'
import { addLetter, letterOn } from './openLetter'

/** Lets the writing help answer with these texts, one for each request. Gives the requests as they come. */
async function playWritingHelp(page: Page, ...answers: string[]) {
  // The caller gets this array while it is still empty and the route fills it later, so read it
  // only after the page has shown an answer.
  const requests: Record<string, string>[] = []
  await page.route('**/api/editor/assist', (route) => {
    // `push` returns the new length, so the first request takes answer 0 and the second answer 1;
    // a request beyond the last answer throws here. The lookahead splits before each blank and
    // keeps it: "Mit freundlichen Grüßen" becomes "Mit", " freundlichen" and " Grüßen", which join
    // to the same text again.
    const words = answers[requests.push(route.request().postDataJSON()) - 1]!.split(/(?= )/)
    const events = [...words.map((text) => ({ type: 'token', text })), { type: 'done', text: '' }]
    const body = events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join('')
    return route.fulfill({ contentType: 'text/event-stream', body })
  })
  return requests
}

test('the assistant drafts a letter, one undo takes it back, and it improves a marking', async ({
  page,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), 'Bis bald')
  const draft = '# Kündigung\n\nSehr geehrte Damen und Herren,\n\nhiermit kündigen wir **fristgerecht**.'
  const requests = await playWritingHelp(page, draft, 'Mit freundlichen Grüßen')
  await signIn('owner', `${letter.path}?ki=Kündigung+der+Halle&von=liste`)
  const { text } = letterOn(page)

  await expect(page.getByText('Entwurf fertig – jetzt prüfen und anpassen.')).toBeVisible()
  await expect(page).toHaveURL(`${letter.path}?von=liste`)
  // The array demands exactly three paragraphs. The heading is no `p`, and the second pattern fits
  // only once the stars around the bold word are gone.
  await expect(text.locator('p')).toHaveText([/^Sehr geehrte/, /fristgerecht\.$/, 'Bis bald'])
  expect(requests[0]!.instruction).toMatch(/Auftrag: Kündigung der Halle$/)
  // Undo waits for this save. Otherwise the check further down that the word is gone could pass
  // before the draft was ever stored.
  await expect.poll(letter.savedText).toContain('fristgerecht')

  await text.getByText('Bis bald').click()
  await page.keyboard.press('Control+z')
  await expect(text).toHaveText('Bis bald')
  await expect.poll(letter.savedText).not.toContain('fristgerecht')

  // Opening the panel again doesn't write again.
  await page.getByRole('button', { name: 'Seitenleiste schließen' }).click()
  await text.getByText('Bis bald').click({ clickCount: 3 })
  await expect(page.getByRole('toolbar', { name: 'Auswahl' })).toBeVisible()
  await page.keyboard.press('Control+j')
  await expect(page.getByText('Markiert · 2 Wörter:')).toBeVisible()
  await page.getByRole('button', { name: 'Förmlicher' }).click()
  await page.getByRole('button', { name: 'Auswahl ersetzen' }).click()
  await expect(text).toHaveText('Mit freundlichen Grüßen')
  // The length counts as well: two entries mean that reopening the panel sent no request of its
  // own.
  expect(requests.map(({ selectionText }) => selectionText)).toEqual([undefined, 'Bis bald'])
})

test('a request comes back into the field when nothing was written', async ({ page, signIn }) => {
  const wish = 'Angebot an die Hausverwaltung Schmid: Treppenhaus Lindenweg 4 bis 8, wöchentlich, je 45 Euro'
  await page.route('**/api/editor/assist', (route) => route.abort())
  await signIn('owner', '/dokumente')
  await page.getByRole('textbox', { name: 'Auftrag an die Schreibhilfe' }).fill(wish)
  await page.getByRole('button', { name: 'Schreiben', exact: true }).click()

  const help = page.getByRole('region', { name: 'Schreibhilfe' })
  const field = help.getByRole('textbox')
  await expect(help.getByRole('alert')).toContainText('Keine Verbindung')
  await expect(field).toHaveValue(wish)

  await page.route('**/api/editor/assist', () => {}) // a line that hangs
  await help.getByRole('button', { name: 'Senden' }).click()
  // The empty field shows that the wish was taken. Without this step, the next check could pass on
  // the text that was there before sending.
  await expect(field).toHaveValue('')
  await help.getByRole('button', { name: 'Stoppen' }).click()
  await expect(field).toHaveValue(wish)

  await help.getByRole('button', { name: 'Senden' }).click()
  await expect(field).toHaveValue('')
  // The request still hangs here, so the wish has to survive the reload without any answer or
  // error having put it back.
  await page.reload()
  await page.getByRole('button', { name: 'Schreibhilfe' }).click()
  await expect(field).toHaveValue(wish)

  await playWritingHelp(page, 'Gern.')
  await help.getByRole('button', { name: 'Senden' }).click()
  await expect(field).toHaveValue('')
  // The answer has to be complete before the failing route is added, as "Nochmal" must repeat a
  // request that went well the first time.
  await expect(help.getByRole('button', { name: 'Nochmal' })).toBeVisible()
  await page.route('**/api/editor/assist', (route) => route.abort())
  await help.getByRole('button', { name: 'Nochmal' }).click()
  await expect(field).toHaveValue(wish)

  await page.getByRole('tab', { name: 'Kommentare' }).click()
  await page.getByRole('tab', { name: 'KI' }).click()
  await expect(field).toHaveValue(wish)
})

test('a draft is edited beside the chat, and goes on at full size', async ({ page, signIn, apiAs }) => {
  const letter = await addLetter(await apiAs(), 'Sehr geehrte Frau Hofer,')
  await signIn('owner')
  await playAnswer(page, { cards: [{ kind: 'draft', id: 'entwurf', editorDocId: letter.id }] })
  await chatOn(page).ask('Schreib Frau Hofer einen Brief')
  await chatOn(page).answer.getByRole('button', { name: 'Bearbeiten' }).click()

  const canvas = page.getByRole('region', { name: /^Arbeitsfläche/ })
  const { text, writeBehind } = letterOn(page)
  // The first words pick the paragraph and the new ones land at its end, behind "Frau Hofer,". No
  // save is awaited before the letter is opened at full size, so the change of view must not drop
  // them.
  await writeBehind('Sehr geehrte', ' die Küche ist fertig.')
  await canvas.getByRole('button', { name: 'Ganz öffnen' }).click()
  await expect(page).toHaveURL(letter.path)
  await expect(canvas).toBeHidden()
  await expect(text).toHaveText('Sehr geehrte Frau Hofer, die Küche ist fertig.')

  await page.getByRole('button', { name: 'Zurück zu den Dokumenten' }).click()
  await chatOn(page).answer.getByRole('button', { name: 'Bearbeiten' }).click()
  await canvas.getByRole('button', { name: 'Mehr' }).click()
  await page.getByRole('menuitem', { name: 'Löschen' }).click()
  await page
    .getByRole('dialog', { name: 'Dokument löschen?' })
    .getByRole('button', { name: 'Löschen' })
    .click()
  await expect(page.getByText('„Brief an Hofer“ gelöscht.')).toBeVisible()
  await expect(canvas).toBeHidden()
})

test('Pendro can be asked at once about a draft with photos, which is sent less often', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const letter = await addLetter(api)
  // One photo of a million characters makes the document's JSON heavy, which is the case where
  // saves come less often.
  const photo = { type: 'image', attrs: { src: `data:image/png;base64,${'A'.repeat(1_000_000)}` } }
  const content = { type: 'doc', content: [photo, paragraph(makeText('Das Dach'))] }
  await api.put(`/api/editor-docs/${letter.id}`, { data: { content, version: 0 } })
  await signIn('owner')
  await playAnswer(page, { cards: [{ kind: 'draft', id: 'entwurf', editorDocId: letter.id }] })
  await chatOn(page).ask('Schreib einen Bericht')
  await chatOn(page).answer.getByRole('button', { name: 'Bearbeiten' }).click()

  const { writeBehind } = letterOn(page)
  await writeBehind('Das Dach', ' ist')
  // The first words have to be stored before the next are typed, so that " dicht." falls into the
  // time after a save.
  await expect.poll(letter.savedText).toContain('ist')
  await writeBehind('Das Dach', ' dicht.')
  // Moves the focus to the chat straight after typing. The words then have eight seconds to reach
  // the saved text.
  await chatOn(page).field.click()
  await expect.poll(letter.savedText, { timeout: 8000 }).toContain('dicht')
})
