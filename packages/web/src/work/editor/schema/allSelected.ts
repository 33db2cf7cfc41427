import { Extension } from '@tiptap/core'
import { AllSelection, Plugin, Selection } from '@tiptap/pm/state'

const ENDS: Partial<Record<string, typeof Selection.atEnd>> = {
  ArrowLeft: Selection.atStart,
  ArrowUp: Selection.atStart,
  Home: Selection.atStart,
  ArrowRight: Selection.atEnd,
  ArrowDown: Selection.atEnd,
  End: Selection.atEnd,
}

/**
 * Whoever has selected the whole text to copy it goes on writing at its end. Where the text begins with a check list,
 * the browser leaves all of it selected, and the next letter would replace it.
 */
export const allSelected = Extension.create({
  name: 'allSelected',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        handleKeyDown({ state, dispatch }, { key, shiftKey }) {
          const end = ENDS[key]
          if (!end || shiftKey || !(state.selection instanceof AllSelection)) return false
          dispatch(state.tr.setSelection(end(state.doc)).scrollIntoView())
          return true
        },
      },
    }),
  ],
})
