import { Node } from '@tiptap/core'
import { DOMSerializer, type Node as DocNode } from '@tiptap/pm/model'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { VueNodeViewRenderer } from '@tiptap/vue-3'
import { POSITIONS_NODE } from '@vandrel/shared'
import { ref, type Ref } from 'vue'
import { positionsTableHtml } from '../letter/positionsTableHtml'
import { positionTotals, shownSums, type PositionsStore } from '../model/positions'
import PositionsBlock from '../positions/PositionsBlock.vue'
import { FieldsStep } from './fieldsStep'

interface PositionsStorage {
  /** The editor's own flag, which Vue can't watch. */
  isEditable: Ref<boolean>
}

declare module '@tiptap/core' {
  interface Storage {
    positions: PositionsStorage
  }
}

const CONTROLS = 'input, textarea, button, .e-input'

/** Where the blocks of positions begin. */
function positionsIn(doc: DocNode): number[] {
  const found: number[] = []
  doc.descendants((node, pos) => {
    if (node.type.name === POSITIONS_NODE) found.push(pos)
    return !node.isTextblock
  })
  return found
}

/** Elsewhere there is no store: a mail gets the table itself. Pasted here, the block is one like any other. */
function copiedBlock(store: PositionsStore | null) {
  const block = document.createElement('div')
  block.dataset.positions = ''
  if (!store) return block
  block.innerHTML = positionsTableHtml(positionTotals(store.rows, store.vatRate), shownSums(store))
  for (const table of block.querySelectorAll('table')) table.cellPadding = '4'
  return block
}

/** Stands for the positions of an offer or invoice, whose rows live in the store. */
export const positionsNode = Node.create<{ store: PositionsStore | null }, PositionsStorage>({
  name: POSITIONS_NODE,
  group: 'block',
  atom: true,
  selectable: true,
  draggable: false,

  addOptions: () => ({ store: null }),
  addStorage: () => ({ isEditable: ref(false) }),

  parseHTML: () => [{ tag: 'div[data-positions]' }],
  renderHTML: () => ['div', { 'data-positions': '' }, 'Positionen'],

  addNodeView: () =>
    VueNodeViewRenderer(PositionsBlock, {
      stopEvent: ({ event }) => event.target instanceof Element && event.target.closest(CONTROLS) !== null,
      // The node never changes, but a lock comes as a decoration.
      update({ oldNode, newNode, updateProps }) {
        if (oldNode.type !== newNode.type) return false
        updateProps()
        return true
      },
    }),

  addProseMirrorPlugins() {
    const { type, options, storage } = this
    const nodes = DOMSerializer.nodesFromSchema(type.schema)
    const marks = DOMSerializer.marksFromSchema(type.schema)
    return [
      new Plugin({
        key: new PluginKey('positionsKeep'),
        props: {
          clipboardSerializer: new DOMSerializer(
            { ...nodes, [type.name]: () => copiedBlock(options.store) },
            marks,
          ),
        },
        // Rows without their block would be charged unseen, and a second block would show the same rows again.
        appendTransaction(transactions, before, { doc, tr }) {
          if (!transactions.some(({ docChanged }) => docChanged)) return null
          const blocks = positionsIn(doc)
          const change = transactions
            .flatMap(({ steps }) => steps)
            .findLast((step) => step instanceof FieldsStep)
          const { rows = [] } = change?.fields ?? options.store ?? {}
          if (blocks.length === 1 || (blocks.length === 0 && rows.length === 0)) return null
          const [former] = positionsIn(before.doc)
          const formerEnd = former === undefined ? before.doc.content.size : former + 1
          const end = transactions.reduce((pos, { mapping }) => mapping.map(pos), formerEnd)
          if (blocks.length === 0) {
            const $end = doc.resolve(end)
            return tr.insert($end.depth > 0 ? $end.after(1) : end, type.create())
          }
          const kept = blocks.find((pos) => pos + 1 !== end) // cut out and pasted, it moves
          for (const pos of blocks.reverse()) if (pos !== kept) tr.delete(pos, pos + 1)
          return tr
        },
        view(view) {
          const update = () => void (storage.isEditable.value = view.editable)
          update()
          return { update }
        },
      }),
    ]
  },
})
