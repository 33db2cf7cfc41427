/*
 * Runs the editing commands on a real editor and checks what they leave behind in the document,
 * its marks and the selection. Each case starts from HTML and a caret or range, calls one or more
 * commands in the order a user would, and reads the result as text pieces, block names or HTML.
 * The link targets are tested apart, since turning typed text into an address needs no editor.
 */
import { describe, expect, it } from 'vitest'
import { blockTexts, editorWith } from '@/testing/richText'
import { editorExtensions } from '../schema/extensions'
import { EDITOR_COMMANDS as run } from './commands'
import { normalizeLinkHref } from './linkTarget'

const PICTURE = 'https://kessler.example/theke.png'

/**
 * Positions count as ProseMirror does: 0 lies before the first block and 1 before its first
 * letter, so 4 in a first paragraph `an:` is behind the colon.
 */
function editorAt(html: string, from: number, to = from) {
  const editor = editorWith(editorExtensions(), html)
  editor.commands.setTextSelection({ from, to })
  return editor
}

/** The pieces of the first block, each with the attributes of its first mark. */
const pieces = ({ state }: ReturnType<typeof editorAt>) =>
  state.doc.child(0).children.map(({ text, marks }) => [text, marks[0]?.attrs])

// The refused rows fail for different reasons: `kessler` has no dot, `------` looks like a phone
// number but has no digit, and `//kessler.example` doesn't begin with a letter, digit, underscore
// or hyphen.
it.each([
  ['  HTTPS://Kessler.example ', 'HTTPS://Kessler.example'],
  ['buero@kessler.example', 'mailto:buero@kessler.example'],
  ['+49 (7133) 20/41-0', 'tel:+49713320410'],
  ['müller.example/preise?a=1', 'https://müller.example/preise?a=1'],
  ['kessler', ''],
  ['kessler.example und mehr', ''],
  ['------', ''],
  ['javascript:alert(1)', ''],
  ['//kessler.example', ''],
])('makes of the typed "%s" the link target "%s"', (typed, target) => {
  expect(normalizeLinkHref(typed)).toBe(target)
})

describe('link', () => {
  it('writes the address at a bare caret, and what follows is not linked', () => {
    const editor = editorAt('<p>an:</p>', 4)
    run.link(editor, 'buero@kessler.example')
    run.text(editor, '!')
    expect(pieces(editor)).toMatchObject([
      ['an:', undefined],
      ['buero@kessler.example', { href: 'mailto:buero@kessler.example' }],
      ['!', undefined],
    ])
  })

  it.each([
    ['neu.example', { href: 'https://neu.example' }],
    ['keine Adresse', undefined],
  ])('applies "%s" to the whole link around the caret', (typed, attrs) => {
    // The caret stands inside the word with nothing selected, so the link must first be widened to
    // its full range. A target that can't be read as an address takes the link away.
    const editor = editorAt('<p><a href="https://alt.example">Preise</a></p>', 3)
    run.link(editor, typed)
    expect(pieces(editor)).toMatchObject([['Preise', attrs]])
  })
})

describe('size and colour', () => {
  it('sizes the whole paragraph from a caret, which stays', () => {
    const editor = editorAt('<p>Eiche</p><p>Buche</p>', 3)
    run.size(editor, 14)
    expect(editor.getHTML()).toMatch(/^<p><span style="font-size: 14pt;?">Eiche<\/span><\/p><p>Buche/)
    expect(editor.state.selection).toMatchObject({ from: 3, to: 3 })
  })

  it('takes the size away and leaves a style only where there is a colour', () => {
    const html =
      '<span style="font-size: 14pt; color: red">rot</span><span style="font-size: 14pt">groß</span>'
    const editor = editorAt(`<p>${html}</p>`, 2)
    // The case holds only while 10.5 is the default size, for then no size is written. `groß`
    // changes as well, though the caret is in `rot`, because the whole paragraph is styled.
    run.size(editor, 10.5)
    expect(pieces(editor)).toEqual([
      ['rot', { color: 'red', fontSize: null }],
      ['groß', undefined],
    ])
  })

  it('goes on without the colour from the caret', () => {
    // At the end of the coloured word the next key would inherit red. Here only the stored marks
    // can change, so this covers the part of the clean-up that works without a range.
    const editor = editorAt('<p><span style="color: red">rot</span></p>', 4)
    run.color(editor, '')
    run.text(editor, '!')
    expect(pieces(editor).at(-1)).toEqual(['!', undefined])
  })
})

describe('inserting', () => {
  it('puts the caret behind a picture, so that nothing replaces it', () => {
    const editor = editorAt('<p></p>', 1)
    run.image(editor, PICTURE, 'x'.repeat(250))
    run.image(editor, PICTURE)
    run.text(editor, 'darunter')
    expect(blockTexts(editor)).toEqual(['<image>', '<image>', 'darunter'])
    expect(editor.state.doc.child(0).attrs.alt).toHaveLength(200)
  })

  it('makes one block of positions, however often it is asked for', () => {
    const editor = editorAt('<p></p><p>Gruß</p>', 1)
    run.positions(editor)
    // Moves the caret to the end of the last paragraph, away from the block, so that the second
    // call has to find it and not insert another.
    editor.commands.setTextSelection(editor.state.doc.content.size - 1)
    run.positions(editor)
    expect(blockTexts(editor)).toEqual(['<positions>', 'Gruß'])
  })

  it('leaves a line below a last table, and the caret in its header', () => {
    const editor = editorAt('<p></p>', 1)
    run.table(editor, 2, 4)
    expect(editor.isActive('tableHeader')).toBe(true)
    expect(editor.state.doc.child(0).children.map((row) => row.childCount)).toEqual([4, 4])
    expect(editor.state.doc.lastChild?.type.name).toBe('paragraph')
  })

  it('takes a date and dictated words as text', () => {
    const editor = editorAt('<p></p>', 1)
    // Months count from 0, so 2 is March. Half past midnight local time would still be the 4th in
    // UTC wherever clocks run ahead of it, so a date taken from UTC would fail there.
    run.date(editor, new Date(2026, 2, 5, 0, 30))
    run.text(editor, ' <b>fett</b> ')
    expect(blockTexts(editor)).toEqual(['05.03.2026 <b>fett</b> '])
  })
})

it('clears the formatting, but leaves a comment its place', () => {
  const editor = editorAt('<h1><b><span data-comment-id="k1">Eiche</span></b></h1>', 1, 6)
  run.clearFormat(editor)
  expect(editor.getHTML()).toMatch(/^<p><span data-comment-id="k1"[^>]*>Eiche<\/span><\/p>$/)
})

it('runs nothing without a living editor', () => {
  const editor = editorAt('<p>Eiche</p>', 1)
  // The three calls below cover null, undefined and a destroyed editor, and pass through different
  // entry points: the plain chain, the alignment and the sizing of a block.
  editor.destroy()
  expect([run.bold(null), run.align(undefined, 'right'), run.size(editor, 12)]).toEqual([false, false, false])
})
