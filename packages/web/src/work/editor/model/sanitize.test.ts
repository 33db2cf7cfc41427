/*
 * Feeds broken, foreign and hostile document pieces to the sanitizer and compares what is left.
 * Most cases run through `cleaned`, which wraps the blocks in a document and has the editor's real
 * schema check the result before it is compared. `marksAfterCleaning` builds on it for the tests
 * of links, styles and overlapping marks. The last two tests call the entry points directly,
 * because they need a title line, extra blocks or metadata.
 */
import { getSchema } from '@tiptap/core'
import { makeNode as node, makeText as text, paragraph, type RichTextNode } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { editorExtensions } from '../schema/extensions'
import { markdownToDoc, sanitizeEditorDoc } from './sanitize'

const schema = getSchema(editorExtensions())
const p = (words: string) => paragraph(text(words))
const mark = (type: string, attrs?: Record<string, unknown>) => ({ type, ...(attrs && { attrs }) })
const picture = (src: string) => node('image', [], { src })
const tableOf = (...blocks: RichTextNode[]) => node('table', [node('tableRow', [node('tableCell', blocks)])])

/** Whatever went in, the editor has to accept what comes out. */
function cleaned(...blocks: unknown[]) {
  const doc = sanitizeEditorDoc({ type: 'doc', content: blocks })
  // `nodeFromJSON` throws on an unknown node or mark, `check` on content or marks in a place where
  // the schema forbids them. A case can therefore fail here although its expected value was
  // written to match.
  schema.nodeFromJSON(doc).check()
  return doc.content
}

it.each<[string, unknown, RichTextNode[]]>([
  ['an unknown wrapper', node('div', [p('a'), p('b')]), [p('a'), p('b')]],
  ['an unknown node with text', node('callout', [text('a')]), [p('a')]],
  ['a document in a document', node('doc', [p('a')]), [p('a')]],
  ['a stray text', text('a'), [p('a')]],
  ['a stray cell', node('tableCell', [p('a')]), [p('a')]],
  ['no node at all', 7, [paragraph()]],
  ['an empty list', node('orderedList'), [paragraph()]],
  [
    'an item that begins with a rule, ticked by a text',
    node('taskList', [node('listItem', [node('horizontalRule')], { checked: 'true' })]),
    [node('taskList', [node('taskItem', [paragraph(), node('horizontalRule')], { checked: false })])],
  ],
  ['a table of empty rows', node('table', [node('tableRow')]), [paragraph()]],
  ['a table in a table', tableOf(tableOf(p('a'))), [tableOf(paragraph())]],
  [
    'a heading too deep',
    node('heading', [text('a')], { level: 5 }),
    [node('heading', [text('a')], { level: 3 })],
  ],
  [
    'formatted code',
    node('codeBlock', [text('a', [mark('bold')]), node('hardBreak'), text('b')]),
    [node('codeBlock', [text('a\nb')])],
  ],
])('cleans %s', (_what, block, expected) => {
  // `toEqual` ignores keys that are undefined, so a node without attributes equals one whose
  // attributes are undefined.
  expect(cleaned(block)).toEqual(expected)
})

it('keeps only pictures from safe sources', () => {
  const safe = ['HTTPS://example.org/a.png', 'data:image/webp;base64,AA'].map(picture)
  const unsafe = ['http://example.org/a.png', 'data:image/svg+xml;base64,AA', 'file:///a.png'].map(picture)
  // The refused pictures stand first and must vanish without leaving an empty paragraph. The
  // upper-case scheme passes because the pattern ignores case, and the address stays as written.
  expect(cleaned(...unsafe, ...safe)).toEqual(safe)
})

const marksAfterCleaning = (...marks: ReturnType<typeof mark>[]) =>
  cleaned(paragraph(text('a', marks)))?.[0]?.content?.[0]?.marks

it.each([
  ['https://example.org', true],
  ['mailto:a@example.org', true],
  ['tel:+497133', true],
  ['/dokument/1', true],
  [' java\nscript:alert(1)', false],
  ['data:text/html,x', false],
  ['//example.org', false],
  ['/\\example.org', false],
])('a link to %j stays: %s', (href, stays) => {
  // The class goes because a link is rebuilt from its address alone, and the mention goes because
  // its type is unknown. With a refused address no mark is left.
  const marks = marksAfterCleaning(mark('link', { href, class: 'e-scrim' }), mark('mention'))
  expect(marks).toEqual(stays ? [mark('link', { href })] : undefined)
})

it('lets only plain colours and point sizes into a style', () => {
  // A refused value becomes null while its mark stays. "9pt; position: fixed" begins like a size,
  // but the pattern has to match to the end of the string.
  expect(
    marksAfterCleaning(
      mark('highlight', { color: 'red; background: url(//example.org)' }),
      mark('textStyle', { color: 'rgb(1, 2, 3)', fontSize: '9pt; position: fixed' }),
    ),
  ).toEqual([
    mark('highlight', { color: null }),
    mark('textStyle', { color: 'rgb(1, 2, 3)', fontSize: null }),
  ])
})

it('keeps overlapping comments and bold code, but one of marks that exclude each other', () => {
  const kept = [
    mark('bold'),
    mark('code'),
    mark('subscript'),
    mark('comment', { id: 'a' }),
    mark('comment', { id: 'b' }),
  ]
  // Subscript and superscript share one place, so the later one goes, as does the second bold.
  // Comments are told apart by id, so both stay.
  expect(marksAfterCleaning(...kept, mark('superscript'), mark('bold'))).toEqual(kept)
})

it('drops the title line of markdown, and puts the given blocks behind it', () => {
  // The line breaks after the title go with it, so no empty paragraph is left in front.
  expect(markdownToDoc('# Titel\n\nText', [p('alt')]).content).toEqual([p('Text'), p('alt')])
  expect(markdownToDoc(null).content).toEqual([paragraph()])
})

it('shows the positions once, also when they were saved inside a quote', () => {
  const quoted = node('doc', [node('blockquote', [p('a'), node('positions')])])
  // The positions in the quote are taken out, and only the block at the top level stays.
  const { content } = sanitizeEditorDoc(quoted, { positions: [{ description: 'Leim' }] })
  expect(content).toEqual([node('blockquote', [p('a')]), node('positions')])
})
