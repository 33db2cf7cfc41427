import { Node } from '@tiptap/core'
import { Plugin, PluginKey, type EditorState } from '@tiptap/pm/state'
import { VueNodeViewRenderer } from '@tiptap/vue-3'
import { POSITIONS_NODE } from '@vandrel/shared'
import { ref, type Ref } from 'vue'
import type { PositionsStore } from '../model/positions'
import PositionsBlock from '../positions/PositionsBlock.vue'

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

export function hasNodeType({ doc, schema }: EditorState, name: string): boolean {
  const isInline = schema.nodes[name]?.isInline
  let isFound = false
  doc.descendants((node) => {
    isFound ||= node.type.name === name
    return !isFound && (isInline || !node.isTextblock)
  })
  return isFound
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
    return [
      new Plugin({
        key: new PluginKey('positionsKeep'),
        // Rows without their block would be charged unseen: when an edit takes it away, it returns at the end.
        appendTransaction(transactions, _before, state) {
          const needsBlock = transactions.some((tr) => tr.docChanged) && options.store?.rows.length
          if (!needsBlock || hasNodeType(state, type.name)) return null
          return state.tr.insert(state.doc.content.size, type.create()).setMeta('addToHistory', false)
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
