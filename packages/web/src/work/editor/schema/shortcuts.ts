import { Extension } from '@tiptap/core'
import { changeIndent, setTextAlign } from './blockFormat'

/** The keys for paragraph and headings (Mod-Alt-0 to 3) and for the checklist (Mod-Shift-9) come with those nodes. */
export const edShortcuts = Extension.create<unknown, { isLeaving: boolean }>({
  name: 'edShortcuts',
  addStorage: () => ({ isLeaving: false }),
  onTransaction() {
    this.storage.isLeaving = false
  },
  addKeyboardShortcuts() {
    const { editor, storage } = this

    /**
     * Outside a table the key is taken, so that it never moves the focus out of the text by mistake. Who has no mouse
     * leaves with Escape before it.
     */
    const indentBy = (direction: 1 | -1) => () => {
      if (storage.isLeaving || editor.isActive('table')) return false
      changeIndent(editor, direction)
      return true
    }

    return {
      'Mod-Shift-l': () => setTextAlign(editor, 'left'),
      'Mod-Shift-e': () => setTextAlign(editor, 'center'),
      'Mod-Shift-r': () => setTextAlign(editor, 'right'),
      'Mod-Shift-j': () => setTextAlign(editor, 'justify'),
      'Mod-.': () => editor.commands.toggleMark('superscript'),
      'Mod-,': () => editor.commands.toggleMark('subscript'),
      'Mod-\\': () => editor.chain().unsetAllMarks().clearNodes().run(),
      Escape: () => {
        storage.isLeaving = true
        return false
      },
      Tab: indentBy(1),
      'Shift-Tab': indentBy(-1),
    }
  },
})
