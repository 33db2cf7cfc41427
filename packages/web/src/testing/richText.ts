import { Editor, type Content, type Extensions } from '@tiptap/core'
import { onTestFinished } from 'vitest'

/** An editor without Vue around it, until the test ends. */
export function editorWith(extensions: Extensions, content: Content): Editor {
  const editor = new Editor({ element: document.createElement('div'), extensions, content })
  onTestFinished(() => editor.destroy())
  return editor
}

/** The text of each top-level block, or its type in angle brackets when it can't hold any. */
export function blockTexts({ state }: Editor): string[] {
  return state.doc.children.map((block) => (block.isAtom ? `<${block.type.name}>` : block.textContent))
}
