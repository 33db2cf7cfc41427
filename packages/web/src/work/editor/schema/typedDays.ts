import { Extension, InputRule } from '@tiptap/core'
import { WRITTEN_MONTH } from '@vandrel/shared'

/** "1. März" and "1. 3." begin no list: the day of the next line would stand behind a 2. */
export const typedDays = Extension.create({
  name: 'typedDays',
  addInputRules: () => [
    new InputRule({
      find: new RegExp(`^${WRITTEN_MONTH}[ :,]$`),
      handler({ state, range, chain }) {
        const list = state.doc.resolve(range.from).node(-2)
        if (list?.type.name !== 'orderedList' || list.childCount > 1) return null
        chain().liftListItem('listItem').run()
        state.tr.insertText(`${list.attrs.start}. `, state.tr.mapping.map(range.from))
      },
    }),
  ],
})
