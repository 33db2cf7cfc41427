/*
 * Adds alignment and indentation as attributes of paragraphs and headings, and changes them for
 * the selection. Values are checked both when HTML is read and when it is written. Both commands
 * share formatBlocks, but pictures and list items take their own way.
 */
import { Extension, type Editor } from '@tiptap/core'
import type { Attrs } from '@tiptap/pm/model'
import type { Transaction } from '@tiptap/pm/state'
import type { TextAlignment } from '@vandrel/shared'
import { safeAlignment } from '../model/safeValues'

const FORMATTED_BLOCKS = ['paragraph', 'heading']
const DEEPEST_INDENT = 8
const INDENT_STEP_CM = 1.25

/**
 * Makes a whole number of at most 8: "3.7" gives 3, 12 gives 8, and undefined gives 0. Negative
 * numbers pass, so callers deal with those.
 */
const readIndent = (value: unknown) => Math.min(Math.trunc(Number(value)) || 0, DEEPEST_INDENT)

/** Alignment and indentation of paragraphs and headings. */
export const blockFormat = Extension.create({
  name: 'blockFormat',
  addGlobalAttributes: () => [
    {
      types: FORMATTED_BLOCKS,
      attributes: {
        textAlign: {
          default: null,
          parseHTML: (element) => safeAlignment(element.style.textAlign),
          renderHTML: ({ textAlign }) =>
            safeAlignment(textAlign) ? { style: `text-align: ${textAlign}` } : null,
        },
        indent: {
          default: 0,
          parseHTML: (element) => readIndent(element.dataset.indent),
          renderHTML({ indent }) {
            // Three steps give a margin of 3.75cm; `data-indent` is what parseHTML reads back.
            const steps = readIndent(indent)
            return steps > 0
              ? { 'data-indent': steps, style: `margin-left: ${steps * INDENT_STEP_CM}cm` }
              : null
          },
        },
      },
    },
  ],
})

/** Gives an attribute a new value in every paragraph and heading that the selection touches. True when one changed. */
function formatBlocks(tr: Transaction, name: string, valueFor: (attrs: Attrs) => unknown): boolean {
  for (const { $from, $to } of tr.selection.ranges) {
    tr.doc.nodesBetween($from.pos, $to.pos, (node, pos) => {
      if (!FORMATTED_BLOCKS.includes(node.type.name)) return true
      const value = valueFor(node.attrs)
      // Equal values are skipped so that docChanged stays false when nothing changes. Setting an
      // attribute moves no positions, so `pos` stays right throughout the walk.
      if (value !== node.attrs[name]) tr.setNodeAttribute(pos, name, value)
      return false
    })
  }
  return tr.docChanged
}

/** Aligns the selected picture, or else the selected paragraphs and headings. */
export function setTextAlign(editor: Editor, align: TextAlignment): boolean {
  const textAlign = safeAlignment(align)
  const chain = editor.chain().focus()
  if (editor.isActive('image')) return chain.updateAttributes('image', { textAlign }).run()
  chain.command(({ tr }) => formatBlocks(tr, 'textAlign', () => textAlign)).run()
  return true
}

/** In a list it nests or lifts the item. True when something changed. */
export function changeIndent(editor: Editor, direction: 1 | -1): boolean {
  const item = ['taskItem', 'listItem'].find((type) => editor.isActive(type))
  if (item) return direction > 0 ? editor.commands.sinkListItem(item) : editor.commands.liftListItem(item)

  // The inner readIndent makes a number before adding, as "2" + 1 would be "21". At 8, one more
  // step stays 8 and the command returns false.
  return editor.commands.command(({ tr }) =>
    formatBlocks(tr, 'indent', ({ indent }) => Math.max(readIndent(readIndent(indent) + direction), 0)),
  )
}
