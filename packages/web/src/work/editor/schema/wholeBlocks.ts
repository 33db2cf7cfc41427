import { Extension, type Command } from '@tiptap/core'
import { joinBackward, joinForward } from '@tiptap/pm/commands'
import type { Node } from '@tiptap/pm/model'
import { NodeSelection, Plugin, TextSelection, type Selection, type Transaction } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { heldBlockIn } from './blockLock'

/** A photo, a line or the price table. */
const isWhole = (node: Node | null | undefined): node is Node => !!node?.isAtom && node.isBlock

const isMarked = (selection: Selection) => selection instanceof NodeSelection && isWhole(selection.node)

/** What stands before or after the line in which the caret is at the beginning or end. */
function neighbour({ selection, doc }: Transaction, side: 'before' | 'after') {
  const { $from, empty } = selection
  const { parent, parentOffset } = $from
  const isAtEdge = parentOffset === (side === 'before' ? 0 : parent.content.size)
  if (!empty || !parent.isTextblock || parent.content.size === 0 || !isAtEdge) return null
  const $edge = doc.resolve($from[side]())
  const node = side === 'before' ? $edge.nodeBefore : $edge.nodeAfter
  return isWhole(node) ? { pos: $edge.pos - (side === 'before' ? node.nodeSize : 0) } : null
}

const writeAt = (tr: Transaction, pos: number, text = '') => {
  const { schema } = tr.doc.type
  tr.insert(pos, schema.node('paragraph', null, text ? schema.text(text) : undefined))
  return tr.setSelection(TextSelection.create(tr.doc, pos + 1 + text.length))
}

/**
 * For what is put in at the caret: it has its place below the marked block, not instead of it, and below one that a
 * colleague holds, which would refuse it.
 */
export const makeRoom: Command = ({ tr, state }) => {
  const taken = heldBlockIn(state, tr.selection) ?? (isMarked(tr.selection) && tr.selection)
  if (taken) writeAt(tr, taken.to)
  return true
}

function pastedEnd(tr: Transaction) {
  let end = 0
  tr.mapping.maps.at(-1)?.forEach((_from, _to, _newFrom, newTo) => (end = newTo))
  return end
}

function stepAside(view: EditorView) {
  const { selection, tr } = view.state
  if (isMarked(selection)) view.dispatch(writeAt(tr, selection.to))
  return false
}

/** What can't be typed anew never goes by a key that was meant for the text beside it. */
export const wholeBlocks = Extension.create({
  name: 'wholeBlocks',

  /** All keys that delete, with Ctrl or Shift too, end in these when there is nothing left in the line. */
  addCommands() {
    const marking =
      (side: 'before' | 'after', join: typeof joinBackward) =>
      (): Command =>
      ({ tr, state, dispatch, commands }) => {
        const block = neighbour(tr, side)
        return block ? commands.setNodeSelection(block.pos) : join(state, dispatch)
      }
    return { joinBackward: marking('before', joinBackward), joinForward: marking('after', joinForward) }
  },

  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        /** A phone's keyboard writes into the page by itself. */
        handleDOMEvents: { compositionstart: stepAside },
        handlePaste: stepAside,
        handleTextInput(view, _from, _to, text) {
          const { selection, tr } = view.state
          if (!isMarked(selection)) return false
          view.dispatch(writeAt(tr, selection.to, text).scrollIntoView())
          return true
        },
      },
      /** After a paste, the caret has its place between what has come and the block below. */
      appendTransaction(transactions, _before, { selection, tr }) {
        const paste = transactions.find((one) => one.getMeta('paste'))
        if (!paste || !isMarked(selection)) return null
        return writeAt(tr, selection.from < pastedEnd(paste) ? selection.to : selection.from)
      },
    }),
  ],
})
