import type { ChainedCommands, Editor } from '@tiptap/core'
import { moveFocus } from '@/design/overlays/dismissStack'

/** Tools are on the screen before the editor is, and a moment longer. */
export type MaybeEditor = Editor | null | undefined

type Steps = (chain: ChainedCommands) => ChainedCommands

export const isAlive = (editor: MaybeEditor): editor is Editor => !!editor && !editor.isDestroyed

/** At once, not a frame later as the editor's own command does: the very next key belongs to the text. */
export function focusEditor(editor: MaybeEditor): editor is Editor {
  if (!isAlive(editor)) return false
  if (!editor.view.hasFocus()) {
    moveFocus(editor.view.dom) // a menu that is meant to stay open stays open
    editor.view.focus()
  }
  // In a text that can't be changed, the editor shows its selection only once the browser's lies inside.
  const selection = getSelection()
  if (!editor.isEditable && !editor.view.dom.contains(selection?.anchorNode ?? null)) {
    selection?.collapse(editor.view.dom)
  }
  return true
}

export function runFocused(editor: MaybeEditor, build: Steps): boolean {
  return focusEditor(editor) && build(editor.chain()).run()
}

/** Without a selection the steps apply to the whole block at the caret, and the caret stays. */
export function runOnSelectionOrBlock(editor: MaybeEditor, build: Steps): boolean {
  if (!isAlive(editor)) return false
  const { empty, $from } = editor.state.selection
  if (!empty || !$from.parent.isTextblock || $from.parent.content.size === 0) return runFocused(editor, build)
  const block = { from: $from.start(), to: $from.end() }
  return runFocused(editor, (chain) => build(chain.setTextSelection(block)).setTextSelection($from.pos))
}
