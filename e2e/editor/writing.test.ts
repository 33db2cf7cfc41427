/*
 * Writes in the letter editor as a person would, with keys, menus, toolbars, the clipboard and
 * taps, and checks the result in the page and partly in the saved letter. tool and entry find
 * buttons and menu items by their exact names, and selectLastLetters selects backwards from the
 * caret. The long first test is one chain: its steps hand the caret on to each other, and only the
 * reload at its end shows what was kept. The others cover pasting and replacing, a guest who may
 * only read, and a narrow touch screen.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { addLetter, fileForGuest, letterOn } from './openLetter'

/**
 * Restricted to the one toolbar because the bubble at a selection has buttons of the same name,
 * such as 'Fett'.
 */
const tool = (page: Page, name: string) =>
  page.getByRole('toolbar', { name: 'Formatierung' }).getByRole('button', { name, exact: true })
/**
 * Without exact, a name also matches inside a longer one whatever its case: 'Löschen' would find
 * 'Spalte löschen' too.
 */
const entry = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true })

/** Selects by keys, and waits until the editor has heard of it. */
async function selectLastLetters(page: Page, count: number) {
  // The caret has to stand right behind the wanted letters: a count of 5 behind 'Theke aus Eiche'
  // selects 'Eiche'.
  for (let letter = 0; letter < count; letter += 1) await page.keyboard.press('Shift+ArrowLeft')
  const bubble = page.getByRole('toolbar', { name: 'Auswahl' })
  await expect(bubble).toBeVisible()
  // The browser reports a changed selection a little later than the key press. Waiting for a frame
  // and then for a new task gives that report time to arrive before the next command uses the
  // selection.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))))
  return bubble
}

/**
 * Draws a black PNG of 600 by 120 in the browser, so no picture file is needed. The part of the
 * data URL behind the comma is the Base64 content, which becomes the buffer that setFiles takes.
 * The test later finds the picture by the name 'Theke'.
 */
async function paintPicture(page: Page) {
  const dataUrl = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 120 })
    canvas.getContext('2d')!.fillRect(0, 0, 600, 120)
    return canvas.toDataURL()
  })
  return { name: 'Theke.png', mimeType: 'image/png', buffer: Buffer.from(dataUrl.split(',')[1]!, 'base64') }
}

test('a letter gets a list, a link, a comment, a picture and a table, and keeps them', async ({
  page,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), 'Sehr geehrte Frau Hofer,')
  await signIn('owner', letter.path)
  const { text, writeBehind } = letterOn(page)
  const { keyboard } = page

  await test.step('a list, with a word in bold', async () => {
    // A line break in typed text is pressed as Enter, so the last one opens an empty paragraph for
    // the list to begin in.
    await writeBehind('Frau Hofer', '\nwir liefern:\n')
    await tool(page, 'Aufzählung').click()
    await keyboard.type('Theke aus Eiche')
    const bubble = await selectLastLetters(page, 5)
    await bubble.getByRole('button', { name: 'Fett' }).click()
    await expect(tool(page, 'Fett')).toHaveAttribute('aria-pressed', 'true')
    // Opening the colours with the mouse must leave the focus in the text, and Escape must keep
    // the word selected, since the highlighting that follows applies to it.
    await tool(page, 'Textfarbe').click()
    await expect(text).toBeFocused()
    await keyboard.press('Escape')
    // The same kind of menu opened by key takes the focus to its first entry, 'Ohne'. One step to
    // the right picks a colour, and Enter applies it and gives the focus back to the text.
    await tool(page, 'Markieren').press('Enter')
    await expect(entry(page, 'Ohne')).toBeFocused()
    await keyboard.press('ArrowRight')
    await keyboard.press('Enter')
    await expect(text.locator('mark')).toHaveText('Eiche')
    await expect(text).toBeFocused()
    // The colour is already there, so the button takes it off again.
    await bubble.getByRole('button', { name: 'Gelb markieren' }).click()
    await expect(text.locator('mark')).toHaveCount(0)
    await keyboard.press('End')
    await expect(bubble).toBeHidden()
    // Ends the bold that would otherwise carry on from 'Eiche'. After the reload, 'Eiche' must be
    // the only bold text.
    await keyboard.press('Control+b')
    // The first Enter begins the second item, the next one an empty third, and the last one leaves
    // the list from there. Two items remain.
    await keyboard.type('\nRegal\n\n')
  })

  await test.step('a link', async () => {
    await keyboard.type('Mehr auf ')
    await keyboard.press('Control+k')
    await expect(page.getByLabel('Link-Adresse')).toBeFocused()
    await keyboard.type('kessler')
    await expect(page.getByRole('form', { name: 'Link' })).toContainText('Bitte eine Web-Adresse')
    await keyboard.type('.example/theken')
    await keyboard.press('Tab')
    await keyboard.type('unserer Seite\n')
    // Typed right behind the new link and must not become part of it: the link's text is later
    // expected to be just 'unserer Seite'.
    await keyboard.type(', Montage im Mai')
  })

  await test.step('a comment', async () => {
    await selectLastLetters(page, 3)
    await keyboard.press('Control+k') // a slip: the words stay marked through it
    await expect(text.locator('.ed-link-target')).toHaveText('Mai')
    await keyboard.press('Escape')
    await expect(text.locator('.ed-link-target')).toHaveCount(0)
    await keyboard.press('Control+Alt+m')
    await expect(page.getByPlaceholder('Dein Kommentar')).toBeFocused()
    await keyboard.type('Schaffen wir das?\n')
    await expect(page.getByRole('button', { name: '„Mai“' })).toBeVisible()
    await expect(text).toBeFocused()
    // Drops the selection, and without marked words there is nothing to comment on.
    await keyboard.press('End')
    await expect(page.getByRole('button', { name: 'Kommentar', exact: true })).toBeDisabled()
  })

  await test.step('a picture from the menu bar, at half the width', async () => {
    const chooser = page.waitForEvent('filechooser') // early: listening for it takes a moment to begin
    await keyboard.type('.\n')
    await page.getByRole('button', { name: 'Datei', exact: true }).click()
    // Once one menu is open, hovering over another name is enough to switch, and the focus goes
    // along to the first entry. The left arrow then leads to the neighbouring menu with the
    // picture.
    await page.getByRole('button', { name: 'Format', exact: true }).hover()
    await expect(page.getByRole('menuitemcheckbox', { name: 'Fett' })).toBeFocused()
    await keyboard.press('ArrowLeft')
    await expect(entry(page, 'Bild …')).toBeFocused()
    await keyboard.press('Enter')
    await (await chooser).setFiles(await paintPicture(page))
    await expect(text.getByRole('img', { name: 'Theke' })).toBeVisible()
    // Must land beside the new picture and not replace it, as the picture is clicked next.
    await keyboard.type('Die Maße:')
    await text.getByRole('img', { name: 'Theke' }).click()
    await page.getByRole('toolbar', { name: 'Bild' }).getByRole('button', { name: '50 %' }).click()

    // The picture is still selected here, and its toolbar must not stay in view while the dialog
    // is open.
    await page.getByRole('button', { name: 'Datei', exact: true }).click()
    await entry(page, 'Löschen').click()
    await expect(page.getByRole('dialog', { name: 'Dokument löschen?' })).toBeVisible()
    await expect(page.getByRole('toolbar', { name: 'Bild' })).toBeHidden()
    await page.getByRole('button', { name: 'Abbrechen' }).click()
  })

  await test.step('a table from the slash menu, one column less', async () => {
    await text.getByText('Die Maße:').click()
    await expect(page.getByRole('toolbar', { name: 'Bild' })).toBeHidden()
    await keyboard.type('\n/tab')
    const commands = page.getByRole('listbox', { name: 'Befehle' }).getByRole('option')
    await expect(commands).toHaveCount(3)
    // The focus stays in the text while the commands are open, so this attribute is what tells a
    // screen reader which one is chosen. It has to go when the list closes.
    await expect(text).toHaveAttribute('aria-activedescendant', (await commands.first().getAttribute('id'))!)
    await keyboard.press('Enter')
    await expect(text).not.toHaveAttribute('aria-activedescendant')
    await tool(page, 'Tabelle').click()
    await entry(page, 'Spalte löschen').click()
    // Tab moves on cell by cell. With two columns left, 'Teil' and 'Länge' fill the heading row,
    // 'Theke' and 'vier Meter' the row below.
    for (const cell of ['Teil', 'Länge', 'Theke', 'vier Meter']) {
      await keyboard.type(cell)
      await keyboard.press('Tab')
    }
  })

  // 'vier Meter' was typed last, so once it is saved, the reload cannot overtake any of the
  // writing before it.
  await expect.poll(letter.savedText).toContain('vier Meter')
  await expect(page.getByText(/Version \d+ · gespeichert/)).toBeVisible()
  await page.reload()
  await expect(text.getByRole('listitem')).toHaveText(['Theke aus Eiche', 'Regal'])
  await expect(text.locator('strong')).toHaveText('Eiche')
  await expect(text.getByRole('link')).toHaveText('unserer Seite')
  await expect(text.getByRole('link')).toHaveAttribute('href', 'https://kessler.example/theken')
  await expect(text.getByRole('img', { name: 'Theke' })).toHaveAttribute('data-width', '50')
  await expect(text.locator('th')).toHaveText(['Teil', 'Länge'])
  await expect(text).not.toContainText('/tab')

  await page.getByRole('button', { name: 'Kommentare' }).click()
  await expect(page.getByText('Schaffen wir das?')).toBeVisible()
  await expect(text.locator('.ed-comment')).toHaveText('Mai')
  await page.getByRole('button', { name: 'Erledigt' }).click()
  await expect(text.locator('.ed-comment')).toHaveCount(0)
})

test('a web page is pasted without what it could do, and a word in it is replaced', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const letter = await addLetter(await apiAs(), 'Zur Eiche:')
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await signIn('owner', letter.path)
  const { text, writeBehind } = letterOn(page)
  const { keyboard } = page

  await writeBehind('Zur Eiche', '\n')
  const html = `<div class="shop" style="position: fixed"><h2>Pflege</h2>
    <p onclick="alert(1)"><b>Eiche</b> braucht <a href="https://holz.example/oel">Öl</a>,
      <a href="javascript:alert(1)">kein Wasser</a>.</p>
    <img src="http://holz.example/zaehler.gif"><iframe src="https://holz.example"></iframe>
    <ul><li>eiche hell</li><li>Nussbaum</li></ul></div>`
  // Puts real HTML on the clipboard, so that Control+v goes through the editor's own pasting. The
  // text is passed as an argument because the function runs in the browser and cannot reach
  // variables of the test.
  await page.evaluate(
    (html) =>
      navigator.clipboard.write([
        new ClipboardItem({ 'text/html': new Blob([html], { type: 'text/html' }) }),
      ]),
    html,
  )
  await keyboard.press('Control+v')
  await expect(text.getByRole('heading', { level: 2 })).toHaveText('Pflege')
  await expect(text.getByRole('listitem')).toHaveCount(2)
  await expect(text).toContainText('Eiche braucht Öl, kein Wasser.')
  // Of the two links only the one with a web address remains. The other one's words are kept as
  // plain text.
  await expect(text.locator('a')).toHaveText(['Öl'])
  await expect(text.locator('img[src], iframe, [onclick], .shop')).toHaveCount(0)

  await keyboard.press('Control+h')
  const bar = page.getByRole('search', { name: 'Im Dokument suchen' })
  await expect(bar.getByLabel('Suchen')).toBeFocused()
  // Enter moves on from the first match to the second. Case is ignored, so there are three: 'Zur
  // Eiche', 'Eiche braucht' and 'eiche hell'.
  await keyboard.type('eiche\n')
  await expect(bar).toContainText('2 von 3')
  await expect(text.locator('.ed-find')).toHaveCount(3)
  await bar.getByLabel('Ersetzen durch').fill('Esche')
  // Replaces only the current match, the bold one, and it stays bold. 'Alle' then takes the other
  // two.
  await keyboard.press('Enter')
  await expect(text.locator('strong')).toHaveText('Esche')
  await bar.getByRole('button', { name: 'Alle' }).click()
  await expect(bar).toContainText('Keine Treffer')
  await expect.poll(letter.savedText).toMatch(/Zur Esche.*Esche braucht.*Esche hell/s)

  await keyboard.press('Escape')
  await expect(bar).toBeHidden()
  // One undo takes back both replacements made by 'Alle', while the single one before it stays.
  await keyboard.press('Control+z')
  await expect(text).toContainText(/Zur Eiche.*Esche braucht.*eiche hell/s)
  await expect(text.locator('.ed-find')).toHaveCount(0)
})

test('a guest selects and searches the text, and changes nothing', async ({ page, signIn, apiAs }) => {
  const api = await apiAs()
  const letter = await addLetter(api, 'Theke aus Eiche')
  await fileForGuest(api, letter)
  await signIn('guest', letter.path)

  await page.getByRole('button', { name: 'Bearbeiten', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Alles auswählen' }).click()
  await expect.poll(() => page.evaluate(() => String(getSelection()).trim())).toBe('Theke aus Eiche')
  // The whole text is selected, so a Backspace that worked would empty the letter. The '1 von 1'
  // below shows that the words are still there to be found.
  for (const key of ['Control+b', 'Backspace', 'Control+h']) await page.keyboard.press(key)
  await expect(page.getByRole('search', { name: 'Im Dokument suchen' })).toContainText('1 von 1')
  await expect(page.getByLabel('Ersetzen durch')).toBeHidden()
  await expect(letterOn(page).text.locator('strong')).toHaveCount(0)
})

test.describe('on a phone', () => {
  // tap() needs a context with touch, which hasTouch provides.
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })

  test('the further tools stay open for several taps', async ({ page, signIn, apiAs }) => {
    const letter = await addLetter(await apiAs(), 'Aufmaß nehmen')
    await signIn('owner', letter.path)
    const { text } = letterOn(page)

    await tool(page, 'Weitere Werkzeuge').tap()
    await page.getByRole('menuitemcheckbox', { name: 'Zentriert' }).tap()
    // Tapped without opening the menu again, which is the point of the test. Both commands must
    // reach the same paragraph, so the text in the numbered list is centred.
    await page.getByRole('menuitemcheckbox', { name: 'Nummerierung' }).tap()
    await expect(text.locator('ol p')).toHaveCSS('text-align', 'center')
    await expect(text).toBeFocused()
    await entry(page, 'Suchen').tap()
    await expect(page.getByPlaceholder('Im Dokument suchen')).toBeFocused()
    await page.getByRole('button', { name: 'Suche schließen' }).tap()

    await page.getByRole('button', { name: 'Mehr', exact: true }).tap()
    await entry(page, 'Kommentare').tap()
    await expect(page.getByText('Kommentare stehen nie im PDF.')).toBeVisible()
  })
})
