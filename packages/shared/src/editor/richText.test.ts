/*
 * Checks the plain words that `docPlainText` draws from a document tree, and that unusable input
 * yields an empty string instead of an error.
 */
import { expect, it } from 'vitest'
import { docPlainText, emptyDoc } from './richText'
import { heading, makeNode, makeText, paragraph } from './richTextNodes'

it('gives the words of a document with its line breaks, but never two empty lines', () => {
  // The end of "b" and the two empty paragraphs give three line breaks in a row, which are cut to
  // two.
  const doc = makeNode('doc', [
    heading(1, makeText('Titel')),
    paragraph(makeText('a'), makeNode('hardBreak'), makeText('b')),
    paragraph(),
    paragraph(),
    paragraph(makeText('c')),
  ])
  expect(docPlainText(doc)).toBe('Titel\na\nb\n\nc')
})

it.each([
  ['nothing', null],
  ['a text in place of a document', 'Hallo'],
  ['a text without words', { type: 'text', text: 5 }],
  ['content that is no list', { type: 'paragraph', content: 'Hallo' }],
  ['an empty document', emptyDoc()],
])('finds no words in %s', (_case, node) => {
  expect(docPlainText(node)).toBe('')
})
