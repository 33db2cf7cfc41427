/*
 * Checks where showContent leaves the caret: the bar in the expected HTML marks the place, and a
 * bar inserted afterwards must land exactly there.
 */
import { expect, it } from 'vitest'
import { editorWith } from '@/testing/richText'
import { editorExtensions } from '../schema/extensions'
import { contentOf, showContent } from './editorContent'

it.each([
  ['at the top of a letter that is being opened', '', 1, '<p>|Hallo,</p><p></p><p>danke.</p>'],
  ['in words that were marked', '<p>Am Montag</p>', 7, '<p><strong>Am Mon|tag</strong></p>'],
  ['between corrections', '<p>Dre Montag um 9 Urh</p>', 8, '<p>Der Mon|tag um 9 Uhr</p>'],
  ['in a line made a heading', '<p>Werte</p><p>Gruß</p>', 6, '<h2>Werte|</h2><p>Gruß</p>'],
])('leaves the caret %s', (_, before, caret, shown) => {
  // An empty text before takes the branch of caretIn that keeps the old position.
  const editor = editorWith(editorExtensions(), before)
  editor.commands.setTextSelection(caret)
  showContent(editor, contentOf(editorWith(editorExtensions(), shown.replace('|', ''))))
  editor.commands.insertContent('|')
  expect(editor.getHTML()).toBe(shown)
})
