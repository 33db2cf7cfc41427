/*
 * Tests the open letter as a page: moving about in it, leaving it with unsaved text, and printing
 * it. Letters are created over the API and opened by their path, then edited through letterOn.
 * What was kept is checked outside the editor, by asking the server for the saved text or by
 * reading the printed PDF.
 */
import { makeNode, makeText, paragraph } from '@vandrel/shared'
import { expect, test } from '../testing/fixtures'
import { addLetter, letterOn } from './openLetter'
import { printToPdf, textsOnPaper } from './printed'

const heading = (words: string) => ({ ...makeNode('heading', [makeText(words)]), attrs: { level: 2 } })
/**
 * Forty lines on either side push the second heading out of view, so that the outline has to
 * scroll to it.
 */
const filler = Array.from({ length: 40 }, (_, index) => paragraph(makeText(`Zeile ${index}`)))
const link = makeText('unsere Seite', [{ type: 'link', attrs: { href: 'https://example.org/' } }])

test('follows a link only with Ctrl, jumps by the outline, and takes dropped pictures', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const letter = await addLetter(api)
  const content = makeNode('doc', [
    heading('Anfang'),
    paragraph(link),
    ...filler,
    heading('Preise'),
    ...filler,
  ])
  // The letter starts without paragraphs and gets its content here, sent with the version just
  // read.
  const { version } = await (await api.get(`/api/editor-docs/${letter.id}`)).json()
  await api.put(`/api/editor-docs/${letter.id}`, { data: { content, version } })
  // Set on the context, since the link opens in a new page that a route on this page would not
  // cover. It also keeps the test off the network.
  await context.route('https://example.org/', (route) => route.fulfill({ body: 'Seite' }))
  await signIn('owner', letter.path)
  const { text } = letterOn(page)

  await test.step('a link', async () => {
    // A plain click only places the cursor. Had it opened the link too, the count below would be
    // three pages instead of two.
    await text.getByText('unsere Seite').click()
    // Listening starts before the click, as the new page could otherwise open unnoticed.
    const opening = context.waitForEvent('page')
    await text.getByText('unsere Seite').click({ modifiers: ['ControlOrMeta'], position: { x: 5, y: 5 } })
    const opened = await opening
    await expect(opened).toHaveURL('https://example.org/')
    expect(context.pages()).toHaveLength(2)
    await opened.close()
    // Back from the link, the next key must not replace its paragraph.
    await page.keyboard.type('!')
    await expect(text).toContainText(/!.*Zeile 0/)
    // Only the end of the link text is checked, because the "!" may land inside the link.
    await expect(text.locator('a')).toContainText(['ite'])
  })

  await test.step('the outline', async () => {
    await page.getByRole('button', { name: 'Gliederung anzeigen' }).click()
    const entry = page.getByRole('navigation', { name: 'Gliederung' }).getByRole('button', { name: 'Preise' })
    await entry.click()
    await expect(entry).toHaveAttribute('aria-current', 'location')
    await expect(text).toBeFocused()
    // Typing without a further click shows where the jump left the cursor: in front of "Preise".
    await page.keyboard.type('Unsere ')
    await expect(text.getByRole('heading', { name: 'Unsere Preise' })).toBeInViewport()
  })

  await test.step('two pictures', async () => {
    await text.getByRole('heading', { name: 'Unsere Preise' }).evaluate(async (target) => {
      const canvas = new OffscreenCanvas(60, 40)
      canvas.getContext('2d')!.fillRect(0, 0, 50, 30)
      const png = await canvas.convertToBlob()
      const dataTransfer = new DataTransfer()
      // The blob serves as the options of File as well, which reads its type from there;
      // convertToBlob yields a PNG by default.
      for (const name of ['Tür.png', 'Zarge.png']) dataTransfer.items.add(new File([png], name, png))
      // Five pixels in from the right edge, at the height of the heading, so the pictures are
      // dropped behind its words.
      const { right, top } = target.getBoundingClientRect()
      const at = { clientX: right - 5, clientY: top + 8, dataTransfer, bubbles: true, cancelable: true }
      // The order is that of a real drag. The events are cancelable so that the page can take over
      // the drop from the browser.
      for (const type of ['dragenter', 'dragover', 'drop']) target.dispatchEvent(new DragEvent(type, at))
    })
    await expect(text.getByRole('img')).toHaveCount(2)
    await page.keyboard.type('So sieht es aus.')
    // The s flag lets the pattern run across line breaks between heading, pictures and new text.
    await expect.poll(letter.savedText).toMatch(/Unsere Preise.*So sieht es aus\./s)
    await expect(page.locator('.over-frame')).toHaveCount(0)
    // Counted again after typing, since a picture left selected would have been replaced by the
    // first key.
    await expect(text.getByRole('img')).toHaveCount(2)
  })
})

test('asks before leaving when neither the server nor the device takes the text', async ({
  page,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), 'Guten Tag')
  await signIn('owner', letter.path)
  const { text, writeBehind } = letterOn(page)
  await expect(text).toBeVisible()
  // Set only once the text is visible, because the same pattern would also stop the letter from
  // loading.
  await page.route('**/api/editor-docs/*', (route) => route.abort())
  // Turns storing into a no-op for local and session storage alike, so no copy stays on the device
  // through them.
  await page.evaluate(() => (Storage.prototype.setItem = () => {}))
  await writeBehind('Guten Tag', ', Frau Hofer')
  await expect(page.getByText('Offline – noch nicht gespeichert')).toBeVisible()

  const back = page.getByRole('button', { name: 'Zurück zu den Dokumenten' })
  await back.click()
  await page.getByRole('button', { name: 'Hierbleiben' }).click()
  // Staying must leave the unsaved words in place; only the second answer gives them up.
  await expect(text).toHaveText('Guten Tag, Frau Hofer')
  await back.click()
  await page.getByRole('button', { name: 'Trotzdem verlassen' }).click()
  await expect(page).toHaveURL('/dokumente')
})

test('a letter that was open while the firm changed its bank prints with the new account', async ({
  page,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs('member'), 'Hallo Anna')
  await signIn('member', letter.path)
  await expect(page.getByLabel('Fußzeile')).toContainText('DE02120300000000202051')
  const iban = 'DE89370400440532013000'
  // The change comes from another session while the letter stays open. Nothing reloads the page
  // before printing, so the PDF shows whether the new account still reaches it.
  expect(await (await apiAs()).patch('/api/settings/company', { data: { iban } })).toBeOK()
  const pdf = await printToPdf(page, () => page.keyboard.press('ControlOrMeta+p'))
  expect((await textsOnPaper(pdf)).map(({ text }) => text).join(' ')).toContain(iban)
})
