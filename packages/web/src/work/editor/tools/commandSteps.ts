import { findChildren, findParentNode, type Command } from '@tiptap/core'
import type { Mark } from '@tiptap/pm/model'
import { NodeSelection, TextSelection } from '@tiptap/pm/state'
import { POSITIONS_NODE } from '@vandrel/shared'

const isEmptyStyle = ({ type, attrs }: Mark) => type.name === 'textStyle' && !attrs.color && !attrs.fontSize

/** Takes away the text styles in the selection that have neither a colour nor a size left. */
export const dropEmptyTextStyles: Command = ({ tr }) => {
  const stored = tr.storedMarks?.find(isEmptyStyle)
  if (stored) tr.removeStoredMark(stored)
  for (const { $from, $to } of tr.selection.ranges) {
    tr.doc.nodesBetween($from.pos, $to.pos, (node, pos) => {
      const mark = node.marks.find(isEmptyStyle)
      if (mark) tr.removeMark(Math.max(pos, $from.pos), Math.min(pos + node.nodeSize, $to.pos), mark)
    })
  }
  return true
}

/** A block that was just inserted is selected: the next key, or the next picture, would replace it. */
export const moveBehindBlock: Command = ({ tr, state }) => {
  if (!(tr.selection instanceof NodeSelection)) return true
  const { $to, to, node } = tr.selection
  const next = $to.nodeAfter
  // What is written below a photo is no heading, and no beginning of the sentence that follows.
  const isFree =
    next?.type.name === 'paragraph' && (next.content.size === 0 || node.type.name === POSITIONS_NODE)
  if (!isFree) tr.insert(to, state.schema.node('paragraph'))
  tr.setSelection(TextSelection.create(tr.doc, to + 1))
  return true
}

const tableAt = findParentNode((node) => node.type.name === 'table')

/** Out of a table that was just inserted. */
export const moveBehindTable: Command = (props) => {
  const table = tableAt(props.tr.selection)
  if (table) props.tr.setSelection(NodeSelection.create(props.tr.doc, table.pos))
  return moveBehindBlock(props)
}

/** A document has one list of positions: a second block would show the same rows again. */
export const insertOrFindPositions: Command = ({ tr, commands }) => {
  const [block] = findChildren(tr.doc, ({ type }) => type.name === POSITIONS_NODE)
  return block ? commands.setNodeSelection(block.pos) : commands.insertContent({ type: POSITIONS_NODE })
}

/** Below a table that ends the text, or stands before a heading, there would be no line to tap into. */
export const keepLineBelowTable: Command = ({ tr, state }) => {
  const table = tableAt(tr.selection)
  const end = table && table.pos + table.node.nodeSize
  if (end && tr.doc.resolve(end).nodeAfter?.type.name !== 'paragraph')
    tr.insert(end, state.schema.node('paragraph'))
  return true
}
