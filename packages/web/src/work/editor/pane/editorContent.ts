import type { Command, Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { TextSelection } from '@tiptap/pm/state'
import type { RichTextNode } from '@vandrel/shared'
import { stepsBetween } from '../model/stepsBetween'

export const contentOf = (editor: Editor) => editor.state.doc.toJSON() as RichTextNode

/** Puts the caret into text. On a picture or the positions, the next key would replace them. */
export const caretNear =
  (pos: number): Command =>
  ({ tr }) => {
    const $pos = tr.doc.resolve(Math.min(pos, tr.doc.content.size))
    tr.setSelection(TextSelection.between($pos, $pos))
    return true
  }

/** Where the caret's place is in another version of the text: the next words belong into the same line or cell. */
function caretIn(next: Node, { state: { doc, selection }, isEmpty }: Editor) {
  const { from, $from } = selection
  if (isEmpty) return from // a letter that is just being opened begins at its top
  const side = $from.parentOffset > 0 ? 1 : -1 // behind what was added at the end of its line
  const steps = stepsBetween(doc, next).reverse()
  return steps.reduce((pos, step) => {
    const map = step.getMap()
    const isInside = map.mapResult(pos).deletedAcross // of words that were corrected, marked, or made a heading
    return isInside ? Math.min(pos, map.map(pos)) : map.map(pos, side)
  }, from)
}

/** Replaces the text without making that an edit or a step to undo. False when the editor refuses it. */
export function showContent(editor: Editor, content: RichTextNode): boolean {
  let caret: number
  try {
    const next = editor.schema.nodeFromJSON(content)
    next.check()
    caret = caretIn(next, editor)
  } catch (error) {
    if (error instanceof RangeError) return false
    throw error
  }
  return editor
    .chain()
    .setMeta('addToHistory', false)
    .setContent(content, { emitUpdate: false, errorOnInvalidContent: true })
    .command(caretNear(caret))
    .run()
}

/** Steps that were made in another version of the text must not be undone in this one. */
export function forgetUndoSteps(editor: Editor) {
  const { plugins } = editor.state
  const history = plugins.find((plugin) => plugin.spec.config?.newGroupDelay !== undefined)
  if (!history?.spec.key) return
  editor.unregisterPlugin(history.spec.key)
  editor.registerPlugin(history, () => [...plugins])
  editor.view.dispatch(editor.state.tr) // the tools learn of a new state only through a transaction
}
