import { Extension } from '@tiptap/core'
import { changeIndent, setTextAlign } from './blockFormat'

/** The keys for paragraph and headings (Mod-Alt-0 to 3) and for the checklist (Mod-Shift-9) come with those nodes. */
export const edShortcuts = Extension.create({
  name: 'edShortcuts',
  addKeyboardShortcuts() {
    const { editor } = this

    /** Outside a table the key is always taken, so that it never moves the focus out of the text. */
    const indentBy = (direction: 1 | -1) => () => {
      if (editor.isActive('table')) return false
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
      Tab: indentBy(1),
      'Shift-Tab': indentBy(-1),
    }
  },
})
