/*
 * Checks which keys count as lost in a paragraph somebody else holds, and that the message isn't
 * repeated for the next key.
 */
import { expect, it } from 'vitest'
import { useToast } from '@/stores/toasts'
import { editorWith } from '@/testing/richText'
import { blockLock, setBlockLocks } from '../schema/blockLock'
import { editorExtensions } from '../schema/extensions'
import { warnOfLostKey } from './heldPlaces'

it('says once that a key is lost where a colleague is writing', () => {
  const editor = editorWith([...editorExtensions(), blockLock], '<p>a</p><p>b</p>')
  setBlockLocks(editor, [{ block: 'p1', name: 'Leyla Demir', userId: 'leyla' }], 'Ich')
  // Returns every toast shown so far, so an unchanged list after a second lost key proves that no
  // new one came.
  const press = (at: number, init: KeyboardEventInit) => {
    editor.commands.setTextSelection(at)
    const isLost = warnOfLostKey(editor, new KeyboardEvent('keydown', init))
    return [isLost, ...useToast().toasts.map(({ text }) => text)]
  }
  // Position 1 is in the free first paragraph, 4 in the held second one. Arrows and Ctrl shortcuts
  // type nothing.
  expect(press(1, { key: 'x' })).toEqual([false])
  expect(press(4, { key: 'ArrowUp' })).toEqual([false])
  expect(press(4, { key: 'c', ctrlKey: true })).toEqual([false])
  const told = [true, 'Leyla Demir schreibt gerade hier – was Du tippst, kommt nicht an.']
  expect(press(4, { key: 'x' })).toEqual(told)
  expect(press(4, { key: ' ' })).toEqual(told)
})
