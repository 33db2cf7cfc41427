/*
 * Runs the complete set of editor extensions against small documents: parsing, saving, keys,
 * typing, pasting, copying and the positions block. Most tests load HTML with `open`, act through
 * commands, `press` or `type`, and compare the resulting HTML, attributes or block texts. A few
 * call the paste, outline and picture helpers directly. The bare numbers are document positions,
 * where the start and the end of a node count one each, so the text of a first paragraph begins at
 * 1.
 */
import type { Content, Editor } from '@tiptap/core'
import { expect, it } from 'vitest'
import { blockTexts, editorWith } from '@/testing/richText'
import { newPositionRow, type PositionsStore } from '../model/positions'
import { sanitizeEditorDoc } from '../model/sanitize'
import { changeIndent, setTextAlign } from './blockFormat'
import { findDecorationKey, setDecorationRanges } from './decorations'
import { EDITOR_COMMANDS } from '../tools/commands'
import { editorExtensions } from './extensions'
import { listsFromWord } from './pastedLists'
import { withoutHidden } from './withoutHidden'
import { imageToDataUrl } from './imageToDataUrl'
import { docOutline } from './outline'

const open = (content: Content, positions?: PositionsStore) =>
  editorWith(editorExtensions({ positions }), content)

/**
 * Asks the key handlers directly, without a DOM event. The result is true if one of them took the
 * key, which in a browser would keep it from its default action.
 */
const press = ({ view }: Editor, keys: KeyboardEventInit) =>
  !!view.someProp('handleKeyDown', (handle) => handle(view, new KeyboardEvent('keydown', keys)))

const PICTURE = 'src="https://example.org/a.png"'

// Values out of range are brought to the nearest limit: indent 12 becomes 8, width 150 becomes 100
// and width 5 becomes 10. What isn't a number becomes null, and so does the default alignment,
// left.
it.each([
  ['<p style="text-align: center">a</p>', { textAlign: 'center' }],
  ['<p style="text-align: left" data-indent="12">a</p>', { textAlign: null, indent: 8 }],
  [`<img ${PICTURE} style="width: 150%" alt="12">`, { width: 100, alt: '12' }],
  [`<img ${PICTURE} data-width="5" data-align="right">`, { width: 10, textAlign: 'right' }],
  [`<img ${PICTURE} data-width="abc">`, { width: null, alt: '' }],
])('reads %s', (html, attrs) => {
  expect(open(html).state.doc.firstChild?.attrs).toMatchObject(attrs)
})

// Unwanted addresses and styles are dropped while the document is parsed, so they never reach its
// state. The text around them stays.
it.each([
  '<img src="http://example.org/a.png"><p>a</p>',
  '<p><a href="javascript:alert(1)">a</a></p>',
  '<p><a href="//example.org">a</a></p>',
  '<p><span style="font-size: 90vw; position: fixed">a</span></p>',
])('takes only the text of %s', (html) => {
  expect(open(html).getHTML()).toBe('<p>a</p>')
})

// The link extension is reduced to the attribute `href`, so class, target and rel of the pasted
// element have nowhere to be stored.
it('gives a pasted link our target and rel, and none of its own', () => {
  const { view } = open('<p><a href="tel:+497133" class="e-scrim" target="_top" rel="opener">a</a></p>')
  const attributes = [...view.dom.querySelector('a')!.attributes].map(({ name, value }) => [name, value])
  expect(Object.fromEntries(attributes)).toEqual({
    href: 'tel:+497133',
    target: '_blank',
    rel: 'noopener noreferrer nofollow',
  })
})

it('links an address while it is typed, but no two words without a blank', () => {
  const editor = open('<p></p>')
  // The blank at the end matters, since an address is linked once the word is finished.
  // "Fertig.Es" looks like a domain but has to stay text.
  type(editor, 'Fertig.Es steht auf www.Holz-Ehret.example.org ')
  expect(editor.getHTML().match(/href="[^"]*"/g)).toEqual(['href="https://www.Holz-Ehret.example.org"'])
})

it('shows after saving and loading what it showed before, overlapping comments included', () => {
  const written = open(
    '<h2 data-indent="2">a</h2><p><span data-comment-id="x"><span data-comment-id="y"><code>b</code></span></span>' +
      '<mark data-color="#ffeca6"><span style="color: #be123c; font-size: 12pt"><sub>c</sub></span></mark></p>' +
      '<ul data-type="taskList"><li data-type="taskItem" data-checked="true"><p>d</p></li></ul>' +
      '<table data-live-folder="f"><tr><th colspan="2">e</th></tr></table><div data-positions></div>',
  )
  const html = written.getHTML()
  // Counting first proves that loading kept these attributes. Otherwise the comparison below would
  // also pass if both documents had lost them.
  expect(html.match(/data-comment-id|12pt|#ffeca6|data-live-folder|2\.5cm/g)).toHaveLength(7)
  expect(open(sanitizeEditorDoc(written.getJSON())).getHTML()).toBe(html)
})

it('indents with Tab up to eight steps, and never lets the key leave the text', () => {
  const editor = open('<p data-indent="7">a</p><h1 data-indent="-3">b</h1>')
  const indents = () => editor.state.doc.children.map(({ attrs }) => attrs.indent)
  // The first Tab goes from 7 to 8. The second changes nothing but still counts as handled, or the
  // focus would leave the text.
  expect([press(editor, { key: 'Tab' }), press(editor, { key: 'Tab' })]).toEqual([true, true])
  expect([indents(), changeIndent(editor, 1)]).toEqual([[8, -3], false])
  // With both blocks selected, Shift+Tab takes 8 to 7 and lifts the stray -3 to 0.
  editor.commands.selectAll()
  press(editor, { key: 'Tab', shiftKey: true })
  expect(indents()).toEqual([7, 0])
})

it('nests an item with Tab, and goes to the next cell in a table', () => {
  const list = open('<ul><li>a</li><li>b</li></ul>')
  // 8 is right before "b": the list, its first item with the paragraph "a", and the two openings
  // of the second item come before it.
  list.commands.setTextSelection(8)
  press(list, { key: 'Tab' })
  expect(list.getHTML()).toBe('<ul><li><p>a</p><ul><li><p>b</p></li></ul></li></ul>')

  // No selection is set here, as the caret of a new editor starts in the first cell.
  const table = open('<table><tr><td>a</td><td>b</td></tr></table>')
  press(table, { key: 'Tab' })
  expect(table.state.selection.$from.parent.textContent).toBe('b')
})

it('aligns the selected picture or else the paragraph, and stores left as nothing', () => {
  const editor = open(`<p style="text-align: right">a</p><img ${PICTURE}>`)
  setTextAlign(editor, 'left')
  // The paragraph takes up 0 to 3, so the picture begins at 3.
  editor.commands.setNodeSelection(3)
  setTextAlign(editor, 'center')
  expect(editor.state.doc.children.map(({ attrs }) => attrs.textAlign)).toEqual([null, 'center'])
})

it('brings the positions back at the end for as long as there are rows', () => {
  // The cast allows a store with nothing but rows, which is enough for these tests.
  const store = { rows: [newPositionRow()] } as PositionsStore
  const editor = open('<div data-positions></div><p>a</p>', store)
  const replaceAll = () => editor.chain().selectAll().insertContent('<p>b</p>').run()
  replaceAll()
  expect(blockTexts(editor)).toEqual(['b', '<positions>'])
  // The editor holds this same store object, so the next edit finds it without rows and the block
  // isn't brought back.
  store.rows = []
  replaceAll()
  expect(blockTexts(editor)).toEqual(['b'])
})

it('leaves the positions where they are, and shows them once', () => {
  const store = { rows: [newPositionRow()] } as PositionsStore
  const editor = open('<p>a</p><div data-positions></div><p>b</p><p>c</p>', store)
  // Position 3 is the positions block, right behind "a". Deleting it has to bring it back there,
  // not at the end.
  editor.chain().setNodeSelection(3).deleteSelection().run()
  expect(blockTexts(editor)).toEqual(['a', '<positions>', 'b', 'c'])
  editor.commands.undo()
  expect(blockTexts(editor)).toEqual(['a', '<positions>', 'b', 'c'])

  // Now there are two such blocks for a moment. The inserted one stays and the earlier one goes.
  editor.commands.insertContentAt(editor.state.doc.content.size, '<p>d</p><div data-positions></div>')
  expect(blockTexts(editor)).toEqual(['a', 'b', 'c', 'd', '<positions>'])
})

it('moves found words along with an edit, and keeps them out of the undo history', () => {
  const editor = open('<p>Eiche massiv</p>')
  // "massiv" spans 7 to 13. The second range ends past the document and must be left out, not cut
  // to fit.
  setDecorationRanges(editor, findDecorationKey, [
    { from: 7, to: 13, className: 'ed-find' },
    { from: 1, to: 99, className: 'ed-find' },
  ])
  // Checked before the insertion, which can itself be undone.
  expect(editor.can().undo()).toBe(false)
  editor.commands.insertContentAt(1, 'Rot')
  expect([...editor.view.dom.querySelectorAll('.ed-find')].map((hit) => hit.textContent)).toEqual(['massiv'])
})

it('outlines headings wherever they stand', () => {
  const { state } = open('<h1>a</h1><p>b</p><blockquote><h3>c</h3></blockquote>')
  // `pos` is where the heading itself begins. The quote starts at 6, so the heading inside it is
  // at 7.
  expect(docOutline(state.doc)).toEqual([
    { level: 1, text: 'a', pos: 0 },
    { level: 3, text: 'c', pos: 7 },
  ])
})

// 26,214,401 is one byte more than 25 times 1024 times 1024. Plain objects can stand for files,
// because size and type are checked before any content is read.
it.each([
  [{ size: 26_214_401, type: 'image/png' }, 'Das Bild ist zu groß (höchstens 25 MB).'],
  [{ size: 1, type: 'application/pdf' }, 'Das ist kein Bild.'],
])('refuses %o as a picture before reading it', async (file, message) => {
  await expect(imageToDataUrl(file as Blob)).rejects.toThrow(message)
})

it('keeps Tab for the text, and lets it go after Escape until the next change or move', () => {
  const editor = open('<p>Theke</p>')
  const takesTab = () => press(editor, { key: 'Tab' })
  expect(takesTab()).toBe(true)
  press(editor, { key: 'Escape' })
  expect(takesTab()).toBe(false)
  // The caret was at 1, so this is a real move and ends the release by Escape.
  editor.commands.setTextSelection(2)
  expect(takesTab()).toBe(true)
})

/** As a user would, key by key, with Enter between the lines. */
function type(editor: Editor, text: string) {
  // The selection is read anew for each key, since an input rule may have changed the document and
  // moved the caret. A handler that takes the key does the insertion itself; otherwise the plain
  // text is inserted here.
  for (const key of text) {
    const { view } = editor
    const { from } = view.state.selection
    const insert = () => view.state.tr.insertText(key)
    // Enter has to go through the key handlers, as they split paragraphs and list items.
    if (key === '\n') press(editor, { key: 'Enter' })
    else if (!view.someProp('handleTextInput', (handle) => handle(view, from, from, key, insert)))
      view.dispatch(insert())
  }
}

// What stands between the signs in "40 * 50 * 20" is " 50 ", with blanks at its edges, so
// `exceptForSigns` leaves it alone. "Eiche" has none and is formatted.
it.each([
  ['Maße: 40 * 50 * 20 mm, ** 2 ** Stück', 'Maße: 40 * 50 * 20 mm, ** 2 ** Stück'],
  ['Nur *Eiche* oder **Buche**!', 'Nur <em>Eiche</em> oder <strong>Buche</strong>!'],
])('keeps the signs of a size, and formats what stands between them: %s', (text, html) => {
  const typed = open('<p></p>')
  type(typed, text)
  expect(typed.getHTML()).toBe(`<p>${html}</p>`)

  // Typing runs the input rules and pasting runs the paste rules, so the same text is tried both
  // ways.
  const pasted = open('<p></p>')
  pasted.view.pasteText(text)
  expect(pasted.getHTML()).toBe(`<p>${html}</p>`)
})

it('makes a list of typed points, but none of sums, days and floors', () => {
  const sums = open('<p></p>')
  // "+ " and "> " would each be swallowed by a rule for lists or quotes. "- " is still meant to
  // begin a list.
  type(sums, '+ 19 % MwSt.\n> 10 Stück\n- Griffe')
  expect(sums.getHTML()).toBe('<p>+ 19 % MwSt.</p><p>&gt; 10 Stück</p><ul><li><p>Griffe</p></li></ul>')
  const days = open('<p></p>')
  // `exceptForSigns` stops "12. " and "3. " but lets "1. " through, so for "1. Apr." and "1. 3."
  // the text behind the number has to decide.
  type(days, '12. März Abnahme\n1. Apr. Rest\n1. 3. Miete\n3. OG links')
  expect(days.getHTML()).toBe(
    '<p>12. März Abnahme</p><p>1. Apr. Rest</p><p>1. 3. Miete</p><p>3. OG links</p>',
  )
  // "Maier" merely begins like a month, and the "Mai " in the second item doesn't follow a typed
  // number, so both stay items.
  const points = open('<p></p>')
  type(points, '1. Maier\nMai ')
  expect(points.getHTML()).toBe('<ol><li><p>Maier</p></li><li><p>Mai </p></li></ol>')
})

it('makes lists of what a word processor pastes as paragraphs with markers', () => {
  // Imitates the markup of Word, where a list item is a paragraph with its level in `mso-list` and
  // its marker as text in a span marked `Ignore`.
  const line = (level: number, marker: string, text: string) =>
    `<p style='text-indent:-18pt;mso-list:l0 level${level} lfo1'><span style='font-family:Symbol'><span style='mso-list:Ignore'>${marker}<span>&nbsp;&nbsp; </span></span></span>${text}</p>`
  const html = `<p>Davor</p>${line(1, '·', 'Tür')}${line(2, 'o', 'Griff')}${line(1, '·', 'Zarge')}<p>Dann</p>${line(1, '1.', 'Messen')}`
  // Spans left empty without their marker are removed here, as they don't matter for the
  // structure.
  expect(listsFromWord(html).replace(/<span[^>]*><\/span>/g, '')).toBe(
    '<p>Davor</p><ul><li>Tür<ul><li>Griff</li></ul></li><li>Zarge</li></ul><p>Dann</p><ol><li>Messen</li></ol>',
  )
  // "I.", "§ 4" and a bare "5" make no list and stay as text, so that no numbering is lost. The
  // paragraph between splits the numbered points, and the second list therefore starts at 2.
  const pleading = `${line(1, 'I.', 'Antrag')}${line(2, '1.', 'Zahlung')}<p>Zu 1.</p>${line(2, '2.', 'Zinsen')}${line(2, '3.', 'Kosten')}${line(1, '§ 4', 'Frist')}${line(1, '5', 'Ort')}`
  expect(open(listsFromWord(pleading)).getHTML()).toBe(
    '<p>I. Antrag</p><ol><li><p>Zahlung</p></li></ol><p>Zu 1.</p><ol start="2"><li><p>Zinsen</p></li><li><p>Kosten</p></li></ol><p>§ 4 Frist</p><p>5 Ort</p>',
  )
})

it('leaves out what is hidden in the spreadsheet or letter that something is pasted from', () => {
  const html = `<table><colgroup><col><col style='display:none'><col></colgroup>
    <tr><td colspan=3>Beschläge</td></tr><tr><td>Band</td><td>2,10 €</td><td>4,50 €</td></tr>
    <tr><td rowspan=3>Griff</td><td>3,10 €</td><td>6,50 €</td></tr><tr><td>3,20 €</td><td>6,60 €</td></tr>
    <tr style='display: none'><td>Marge</td><td>60 %</td></tr></table>
    <p>Festpreis<span style='mso-hide:all'>, notfalls 800 €</span></p>`
  const page = document.createElement('div')
  // The second column and the last row are hidden. In the row of "3,20 €" that column is the first
  // cell, because "Griff" reaches down from the row above.
  page.innerHTML = withoutHidden(html)
  expect(page.textContent!.replace(/\s/g, '')).toBe('BeschlägeBand4,50€Griff6,50€6,60€Festpreis')
  // The spans must shrink along: the heading covers two columns instead of three, and "Griff" two
  // rows instead of three.
  const spans = [...page.querySelectorAll('td')].map(({ colSpan, rowSpan }) => `${colSpan} ${rowSpan}`)
  expect(spans).toEqual(['2 1', '1 1', '1 1', '1 2', '1 1', '1 1'])

  // Word puts comments into the copied HTML twice, as a mark in the text and as a list at the end.
  // Both have to go.
  const commented = `<p>Seit März.<span class=MsoCommentReference><a href="#_msocom_1">[K1]</a></span></p>
    <div style='mso-element:comment-list'><hr><div style='mso-element:comment'><p>Stimmt das?</p></div></div>`
  expect(open(withoutHidden(commented)).getHTML()).toBe('<p>Seit März.</p>')
})

it('marks a photo before Backspace or Delete takes it, and writes on beside it', () => {
  const editor = open(`<p>Keller:</p><img ${PICTURE}><p>nass</p>`)
  // Unlike `type`, it inserts nothing when no handler takes the text, so what appears comes from a
  // handler.
  const typeKey = (text: string) =>
    editor.view.someProp('handleTextInput', (handle) =>
      handle(editor.view, 0, 0, text, () => editor.state.tr),
    )
  // The photo is at 9, between the end of "Keller:" at 8 and the start of "nass" at 11. With Ctrl
  // the keys delete a whole word, which must not take the photo either.
  for (const [keys, caret] of [
    [{ key: 'Backspace' }, 11],
    [{ key: 'Backspace', ctrlKey: true }, 11],
    [{ key: 'Delete' }, 8],
    [{ key: 'Delete', ctrlKey: true }, 8],
  ] as const) {
    editor.commands.setTextSelection(caret)
    expect(press(editor, keys)).toBe(true)
    expect(blockTexts(editor)).toEqual(['Keller:', '<image>', 'nass'])
    expect(editor.state.selection.toJSON()).toMatchObject({ type: 'node' })
  }
  // The loop has left the photo selected, where typing would normally replace it.
  typeKey('D')
  expect(blockTexts(editor)).toEqual(['Keller:', '<image>', 'D', 'nass'])

  for (const put of [
    () => EDITOR_COMMANDS.dictated(editor, 'Diktat'),
    () => editor.view.pasteText('Kopie'),
  ]) {
    // Both go right behind the photo, so the later "Kopie" ends up before "Diktat ".
    editor.commands.setNodeSelection(9)
    put()
  }
  expect(blockTexts(editor)).toEqual(['Keller:', '<image>', 'Kopie', 'Diktat ', 'D', 'nass'])
})

it('leaves the photo below a pasted table alone, and makes an item of each line pasted into a list', () => {
  const pasted = open(`<p>Maße</p><p></p><img ${PICTURE}>`)
  // 7 is inside the empty paragraph, directly above the photo.
  pasted.commands.setTextSelection(7)
  pasted.view.pasteHTML('<table><tr><td>1,20</td></tr></table>')
  // Shows where the paste left the selection. Had it been on the photo, this text would have
  // replaced it.
  pasted.commands.insertContent('Danke')
  expect(blockTexts(pasted).slice(-3)).toEqual(['1,20', 'Danke', '<image>'])

  const list = open('<ul data-type="taskList"><li data-type="taskItem"><p></p></li></ul>')
  // List, item and paragraph each open with one position, so the caret stands in the empty item at
  // 3.
  list.commands.setTextSelection(3)
  list.view.pasteText('Leim\nDübel 8 mm\nAkku laden')
  expect(list.state.doc.firstChild!.children.map(({ textContent }) => textContent)).toEqual([
    'Leim',
    'Dübel 8 mm',
    'Akku laden',
  ])
})

it('copies prices, ticks and numbers for mails and chats, and pastes the positions as their block', () => {
  // One piece at 50 with 19 % tax gives 9,50 and a total of 59,50 in the copied text.
  const rows = [{ ...newPositionRow(), description: 'Regal', unitPrice: '50' }]
  const store = { rows, vatRate: 19, editable: true, extras: {}, changed() {}, remove() {} }
  const page =
    '<p>Guten Tag</p><ul data-type="taskList"><li data-type="taskItem" data-checked="true"><p>Leim</p></li>' +
    '<li data-type="taskItem"><p>Griffe</p></li></ul><ol start="3"><li><p>a</p><ul><li><p>b</p></li></ul></li>' +
    '<li><p>c</p></li></ol><div data-positions></div>'
  const editor = open(page, store)
  const { view, state } = editor
  const { dom, text } = view.serializeForClipboard(state.doc.slice(0, state.doc.content.size))
  // `copiedText` puts an empty line between top-level blocks, so splitting there gives one entry
  // for each. The inner list has a single item and hence no marker: "b" is just indented.
  expect(text.replaceAll('\u00a0', ' ').split('\n\n')).toEqual([
    'Guten Tag',
    '☑ Leim\n☐ Griffe',
    '3. a\n   b\n4. c',
    'Pos.\tBezeichnung\tMenge\tEinheit\tEinzelpreis\tGesamt\n1\tRegal\t1\tStk\t50,00 €\t50,00 €\n' +
      'Nettosumme\t50,00 €\nzzgl. 19 % USt.\t9,50 €\nGesamtbetrag\t59,50 €',
  ])
  expect(dom.textContent).toContain('Gesamtbetrag')
  // Pasting the copy over everything must restore the positions as their own block, not as an
  // ordinary table.
  editor.commands.selectAll()
  view.pasteHTML(dom.innerHTML)
  expect(blockTexts(editor)).toEqual(['Guten Tag', 'LeimGriffe', 'abc', '<positions>', ''])

  // `state` is still the document from before the paste, where "Leim" begins at 14. A slice within
  // one item comes with its list around it but must be copied without the tick.
  const words = state.doc.slice(14, 16, true)
  expect(view.serializeForClipboard(words).text).toBe('Le')
})
