/*
 * Turns a copied slice into plain text. The slice is first serialized to DOM, then `textOf` walks
 * it recursively and hands lists to `listText` and table rows to `rowText`. Both come back to it
 * through `linesOf`, so nested content follows the same rules.
 */
import { Extension } from '@tiptap/core'
import { DOMSerializer } from '@tiptap/pm/model'
import { Plugin } from '@tiptap/pm/state'

const LIST = /^[uo]l$/
const BLOCK = /^([uo]l|p|h\d|div|blockquote|pre|table)$/

function markerOf(item: Element, at: number): string {
  const list = item.parentElement
  if (item.hasAttribute('data-checked')) return item.getAttribute('data-checked') === 'true' ? '☑' : '☐'
  // With `start` 3, the item at index 1 gets "4.".
  return list?.localName === 'ol' ? `${(Number(list.getAttribute('start')) || 1) + at}.` : '•'
}

const linesOf = (parent: Node) => [...parent.childNodes].map(textOf).filter(Boolean).join('\n')

function listText({ children }: Element): string {
  const items = [...children].map(linesOf)
  if (items.length === 1) return items[0]! // some words of it were marked
  // Further lines of an item are indented by three blanks, so that a nested list stands below its
  // parent's text.
  return items
    .map((text, at) => `${markerOf(children[at]!, at)} ${text.replaceAll('\n', '\n   ')}`)
    .join('\n')
}

/**
 * A line break inside a cell would begin a new row, so it becomes a blank.
 */
const rowText = ({ children }: Element) =>
  [...children].map((cell) => linesOf(cell).replaceAll('\n', ' ')).join('\t')

function textOf(node: Node): string {
  if (!(node instanceof Element)) return node.textContent ?? ''
  if (node.localName === 'br') return '\n'
  if (node.localName === 'table') return [...node.querySelectorAll('tr')].map(rowText).join('\n')
  if (LIST.test(node.localName)) return listText(node)
  // Blocks go on lines of their own, while inline pieces are joined without a gap so that words
  // stay whole.
  const hasBlocks = [...node.children].some(({ localName }) => BLOCK.test(localName))
  return hasBlocks ? linesOf(node) : [...node.childNodes].map(textOf).join('')
}

/** What chats and spreadsheets take of a copied page: lists with their ticks and numbers, and tables with tabs. */
export const copiedText = Extension.create({
  name: 'copiedText',
  priority: 200, // before the one that every editor has
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        clipboardTextSerializer({ content }, view) {
          const serializer =
            view.someProp('clipboardSerializer') ?? DOMSerializer.fromSchema(view.state.schema)
          const page = serializer.serializeFragment(content)
          return [...page.childNodes].map(textOf).join('\n\n')
        },
      },
    }),
  ],
})
