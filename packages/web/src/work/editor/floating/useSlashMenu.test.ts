/*
 * Runs the slash menu on a real editor, with a mock in place of the command that a pick starts.
 * The helper sets the caret, lets the menu read the text once and returns the menu with a way to
 * press keys. The cases then settle which text opens the menu, how keys move through it and what a
 * pick leaves in the document.
 */
import { expect, it, vi } from 'vitest'
import { blockTexts, editorWith } from '@/testing/richText'
import { editorExtensions } from '../schema/extensions'
import { useSlashMenu } from './useSlashMenu'

function menuAtEndOf(html: string, stepsBack = 0) {
  const editor = editorWith(editorExtensions(), html)
  // The last position in the document is behind the closing edge of the last block, so one less is
  // the end of its text. For `<p>/tab</p>` the size is 6 and the caret lands at 5, behind the "b";
  // one step back puts it before the "b", where no menu opens.
  editor.commands.setTextSelection(editor.state.doc.content.size - 1 - stepsBack)
  const run = vi.fn()
  const menu = useSlashMenu(() => editor, run)
  menu.checkSlash()
  return {
    editor,
    run,
    ...menu,
    press: (key: string) => menu.slashKey(new KeyboardEvent('keydown', { key })),
  }
}

it.each([
  ['<p>/</p>', 0, ''],
  ['<p>/über 1</p>', 0, 'über 1'],
  [`<p>/${'a'.repeat(20)}</p>`, 0, 'a'.repeat(20)],
  [`<p>/${'a'.repeat(21)}</p>`, 0, undefined],
  ['<p>und/oder</p>', 0, undefined],
  ['<p>/tab</p>', 1, undefined],
  ['<p>/<br>tab</p>', 0, undefined],
  ['<h1>/tab</h1>', 0, undefined],
])('in %s, %i before the end, asks for %s', (html, stepsBack, query) => {
  expect(menuAtEndOf(html, stepsBack).slash.value?.query).toBe(query)
})

it('goes round the list, and a pick leaves nothing of what was typed', () => {
  const { editor, run, slash, press } = menuAtEndOf('<p>Text</p><p>/tab</p>')
  // With n matches the index goes 0, n - 1, 0, 1 % n. The "x" isn't the menu's key and leaves it
  // open, so Enter can still pick.
  expect(['ArrowUp', 'ArrowDown', 'ArrowDown', 'x', 'Enter'].map(press)).toEqual([
    true,
    true,
    true,
    false,
    true,
  ])
  expect(run).toHaveBeenCalledExactlyOnceWith('liveTable')
  expect(blockTexts(editor)).toEqual(['Text', ''])
  expect(slash.value).toBeNull()
})

it('leaves Enter to the text when nothing matches', () => {
  expect(menuAtEndOf('<p>/xyz</p>').press('Enter')).toBe(false)
})
