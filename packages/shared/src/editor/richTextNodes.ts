/*
 * Builds rich text nodes as plain objects. The block builders all go through makeNode, while marks
 * come in only with makeText; task and list items first wrap their inline content in a paragraph.
 */
import type { RichTextMark, RichTextNode } from './richText'

/** Empty content is left out, as the editor does. */
export function makeNode(
  type: string,
  content: RichTextNode[] = [],
  attrs?: Record<string, unknown>,
): RichTextNode {
  // Spreading undefined or false adds no key, so absent attrs leave no trace.
  return { type, ...(attrs && { attrs }), ...(content.length > 0 && { content }) }
}

export function makeText(text: string, marks: RichTextMark[] = []): RichTextNode {
  return { type: 'text', text, ...(marks.length > 0 && { marks }) }
}

export const paragraph = (...content: RichTextNode[]) => makeNode('paragraph', content)

export const heading = (level: number, ...content: RichTextNode[]) => makeNode('heading', content, { level })

export const taskItem = (checked: boolean, ...content: RichTextNode[]) =>
  makeNode('taskItem', [paragraph(...content)], { checked })

export const listItem = (...content: RichTextNode[]) => makeNode('listItem', [paragraph(...content)])
