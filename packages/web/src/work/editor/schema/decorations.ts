/*
 * Keeps three independent layers of highlighted passages, each in the state of its own plugin.
 * `setDecorationRanges` sends new ranges as transaction meta under the layer's key, and the plugin
 * with that key rebuilds its set from them. Other edits just shift the existing decorations.
 */
import { Extension, type Editor } from '@tiptap/core'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { Decoration, DecorationSet } from '@tiptap/pm/view'

export interface DecorationRange {
  from: number
  to: number
  className: string
}

type LayerKey = PluginKey<DecorationSet>

export const findDecorationKey: LayerKey = new PluginKey('edFind')
export const aiTargetDecorationKey: LayerKey = new PluginKey('edAiTarget')
export const linkTargetDecorationKey: LayerKey = new PluginKey('edLinkTarget')

/** A layer of marked passages that are no part of the document, and move along when it is edited. */
export const decorationPlugin = (key: LayerKey) =>
  new Plugin<DecorationSet>({
    key,
    state: {
      init: () => DecorationSet.empty,
      apply(tr, layer) {
        const ranges = tr.getMeta(key) as readonly DecorationRange[] | undefined
        // An empty array is still truthy, so it goes on to clear the layer, whereas missing meta
        // keeps it.
        if (!ranges) return tr.docChanged ? layer.map(tr.mapping, tr.doc) : layer
        // Ranges that are empty or end past the document are dropped whole, not shortened: 1 to 99
        // in a document of size 14 shows nothing.
        const decorations = ranges
          .filter(({ from, to }) => to > from && to <= tr.doc.content.size)
          .map(({ from, to, className }) => Decoration.inline(from, to, { class: className }))
        return DecorationSet.create(tr.doc, decorations)
      },
    },
    props: { decorations: (state) => key.getState(state) },
  })

export const edDecorations = Extension.create({
  name: 'edDecorations',
  addProseMirrorPlugins: () =>
    [findDecorationKey, aiTargetDecorationKey, linkTargetDecorationKey].map(decorationPlugin),
})

/** Replaces all that a layer shows. */
export function setDecorationRanges(editor: Editor, key: LayerKey, ranges: readonly DecorationRange[]) {
  if (editor.isDestroyed) return
  editor.view.dispatch(editor.view.state.tr.setMeta(key, ranges).setMeta('addToHistory', false))
}
