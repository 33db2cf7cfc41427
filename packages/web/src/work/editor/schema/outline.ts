import type { Node } from '@tiptap/pm/model'
import { headingLevel } from '../model/docText'

export interface OutlineItem {
  level: number
  text: string
  /** Right before the heading. */
  pos: number
}

/** All headings, also those in quotes, lists and tables. */
export function docOutline(doc: Node): OutlineItem[] {
  const items: OutlineItem[] = []
  doc.descendants((node, pos) => {
    if (node.type.name === 'heading') {
      items.push({ level: headingLevel(node.attrs.level), text: node.textContent.trim(), pos })
    }
    return !node.isTextblock
  })
  return items
}
