import type { Extensions } from '@tiptap/core'
import { TaskList } from '@tiptap/extension-list'
import { TableKit } from '@tiptap/extension-table'
import { Placeholder } from '@tiptap/extensions'
import { basics } from '@/work/editor/schema/extensions'
import { image } from '@/work/editor/schema/image'
import { LINK_OPTIONS } from '@/work/editor/schema/linkOptions'
import { mention } from './mentionNode'
import { noteTaskItem, noteTodoIds } from './taskItems'

/** Everything that a page of the notes is made of. */
export function noteExtensions(
  placeholder = 'Schreib los … „/“ für Bausteine, „@“ verlinkt Personen, Dokumente, Projekte …',
): Extensions {
  return [
    basics.configure({
      heading: { levels: [1, 2, 3] },
      undoRedo: { depth: 200 },
      link: { ...LINK_OPTIONS, HTMLAttributes: { ...LINK_OPTIONS.HTMLAttributes, target: null } },
      // It would add a paragraph at the first click, and so save pages that were only read.
      trailingNode: false,
    }),
    TableKit.configure({ table: { resizable: false } }),
    TaskList,
    noteTaskItem,
    noteTodoIds,
    image,
    mention,
    Placeholder.configure({ placeholder, showOnlyWhenEditable: true }),
  ]
}
