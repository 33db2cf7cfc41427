/*
 * Puts locks on a three-paragraph editor and checks which blocks get a label, which edits the lock
 * turns away and where blocked insertions go. `lockedAt` builds the editor and acts as the user
 * 'Ich', so locks under that name have no effect. The edits go through commands or hand-made
 * transactions, and the results are read from the DOM labels, the HTML or the block texts.
 */
import type { Editor } from '@tiptap/core'
import { expect, it } from 'vitest'
import { blockTexts, editorWith } from '@/testing/richText'
import { EDITOR_COMMANDS } from '../tools/commands'
import { setTextAlign } from './blockFormat'
import { blockIdAt, blockLock, setBlockLocks } from './blockLock'
import { editorExtensions } from './extensions'

const lockOf = (block: string, name = 'Jonas Weber') => ({ block, name, userId: name })

/** The paragraphs span 0 to 3, 3 to 6 and 6 to 9. */
function lockedAt(...locks: ReturnType<typeof lockOf>[]) {
  const editor = editorWith([...editorExtensions(), blockLock], '<p>a</p><p>b</p><p>c</p>')
  setBlockLocks(editor, locks, 'Ich')
  return editor
}

const labels = ({ view }: Editor) =>
  [...view.dom.children].map((block) => block.getAttribute('data-locked-by'))
const type = ({ view }: Editor, text: string) => view.dispatch(view.state.tr.insertText(text))

it('labels a block with the first who holds it, by its number', () => {
  // Covers one's own lock, two on the same block, an id that fits no block, and a number past the
  // last block.
  const editor = lockedAt(
    lockOf('p0', 'Ich'),
    lockOf('p1'),
    lockOf('p1', 'Leyla'),
    lockOf('x2'),
    lockOf('p9'),
  )
  expect(labels(editor)).toEqual([null, 'Jonas schreibt hier', null])
  // The label stays with number 1, which is now the block "a".
  editor.commands.insertContentAt(0, '<p>neu</p>')
  expect(labels(editor)).toEqual([null, 'Jonas schreibt hier', null, null])
})

// p1 spans 3 to 6, and each edit reaches into it. The last one first inserts four letters, so its
// position 8 is 4 in the old document.
it.each<[string, (editor: Editor) => unknown]>([
  ['typing in it', (editor) => editor.commands.insertContentAt(4, 'x')],
  ['deleting into it', (editor) => editor.commands.deleteRange({ from: 1, to: 5 })],
  ['making it bold', (editor) => editor.chain().selectAll().setMark('bold').run()],
  ['aligning it', (editor) => editor.commands.selectAll() && setTextAlign(editor, 'center')],
  ['a key after selecting all', (editor) => editor.commands.selectAll() && type(editor, 'x')],
  [
    'deleting all the text',
    (editor) => editor.chain().setTextSelection({ from: 1, to: 8 }).deleteSelection().run(),
  ],
  [
    'a second step that reaches it',
    ({ view }) => view.dispatch(view.state.tr.insertText('lang', 1).insertText('x', 8)),
  ],
])('protects a held block from %s', (_what, edit) => {
  const editor = lockedAt(lockOf('p1'))
  const before = editor.getHTML()
  edit(editor)
  expect(editor.getHTML()).toBe(before)
})

it('lets the other blocks be edited, a block be put right behind, and the whole be loaded anew', () => {
  const editor = lockedAt(lockOf('p1'))
  editor.commands.insertContentAt(6, '<p>neu</p>')
  // Position 5 counts after "lang" was inserted. Mapped back it is 1, in the free first block,
  // though 5 itself would fall into the held one.
  editor.view.dispatch(editor.state.tr.insertText('lang', 1).insertText('er', 5))
  expect(blockTexts(editor)).toEqual(['langera', 'b', 'neu', 'c'])

  // Even with everything selected, `setContent` passes because it sets the `preventUpdate` meta.
  editor.commands.selectAll()
  editor.commands.setContent('<p>geladen</p>', { emitUpdate: false })
  expect(blockTexts(editor)).toEqual(['geladen'])
})

it('puts what was dictated or picked for a held block right behind it', () => {
  // The next block is held too, but an insertion at their boundary, 6, touches neither.
  const editor = lockedAt(lockOf('p1'), lockOf('p2'))
  editor.commands.setTextSelection(4)
  EDITOR_COMMANDS.dictated(editor, 'Bitte nüchtern kommen.')
  expect(blockTexts(editor)).toEqual(['a', 'b', 'Bitte nüchtern kommen. ', 'c'])

  editor.commands.setTextSelection(4)
  EDITOR_COMMANDS.image(editor, 'https://kessler.example/theke.png')
  expect(editor.getJSON().content.map(({ type }) => type)[2]).toBe('image')
})

it('counts a boundary to the earlier block, and what lies beyond to the last', () => {
  // 99 is cut to the document's size, 9.
  const { doc } = lockedAt().state
  expect([0, 3, 4, 9, 99].map((pos) => blockIdAt(doc, pos))).toEqual(['p0', 'p0', 'p1', 'p2', 'p2'])
})
