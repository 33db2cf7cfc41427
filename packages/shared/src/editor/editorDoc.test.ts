/*
 * Runs drafts through the normalizer and checks which blocks come out, above all that the
 * positions appear at most once.
 */
import { expect, it } from 'vitest'
import { normalizeEditorDoc } from './editorDoc'
import { docPlainText } from './richText'

const withPositions = { positions: [{ text: 'Fliesen' }] }

/** The blocks of a document, each as its words or else its type. */
function blocks(content: unknown, draft?: unknown): string[] {
  // Blocks without words, such as positions or images, show up by their type.
  return (normalizeEditorDoc(content, draft).content ?? []).map((block) => docPlainText(block) || block.type)
}

// Placeholders match in any case, and later ones vanish. A position without content is no line, so
// nothing is appended for it.
it.each([
  [
    'in place of the first of several',
    'a\n\n{{Positionen}}\n\nb\n\n[positionen]',
    {},
    ['a', 'positions', 'b'],
  ],
  ['at the end of a draft that has some', 'a', withPositions, ['a', 'positions']],
  ['once, where the text wants them', '[POSITIONEN]\n\na', withPositions, ['positions', 'a']],
  ['nowhere when there are none', 'a', { positions: [{}] }, ['a']],
])('lists the positions %s', (_case, text, draft, expected) => {
  expect(blocks(text, draft)).toEqual(expected)
})

// Entries without a textual type are dropped, but an unfamiliar type like "image" stays. Nothing
// left means one empty paragraph.
it.each([
  ['a single piece', { type: 'heading', content: [{ type: 'text', text: 'Titel' }] }, ['Titel']],
  [
    'a document with rubbish in it',
    { type: 'doc', content: [null, 'a', { type: 5 }, { type: 'image' }] },
    ['image'],
  ],
  ['an empty document', { type: 'doc' }, ['paragraph']],
  ['anything else', 42, ['paragraph']],
])('makes a document of %s', (_case, content, expected) => {
  expect(blocks(content)).toEqual(expected)
})

it('keeps what is set for the whole document and leaves the given one as it is', () => {
  const given = { type: 'doc', attrs: { lang: 'de' }, content: [{ type: 'positions', attrs: { id: 1 } }] }
  // A deep copy, since a shared reference would hide changes to nested nodes. The positions block
  // loses its id because a fresh node replaces it.
  const before = structuredClone(given)
  expect(normalizeEditorDoc(given)).toEqual({
    type: 'doc',
    attrs: { lang: 'de' },
    content: [{ type: 'positions' }],
  })
  expect(given).toEqual(before)
})
