import type { Schema } from '@tiptap/pm/model'
import { docPlainText, makeNode, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import { newClientId } from '@/offline/clientId'
import { safeLinkHref } from '@/work/editor/model/safeValues'
import { cellMeasures } from '@/work/editor/model/sanitize'
import { recordsIn } from '@/work/editor/model/sanitizeInline'

/**
 * A stored text as the editor can show it. The framework opens what it doesn't know as an empty page, and the next
 * key would save that: such a page gives only its words, with `isWhole` false, and must not be written.
 */
export function readableContent(
  stored: unknown,
  schema: Schema,
): { content: RichTextNode; isWhole: boolean } {
  const blocks = recordsIn([stored]).flatMap(({ content }) => cleaned(content, schema))
  const content = makeNode('doc', blocks.length > 0 ? blocks : [paragraph()])
  try {
    schema.nodeFromJSON(content).check()
    return { content, isWhole: true }
  } catch (error) {
    if (!(error instanceof RangeError)) throw error
    const lines = docPlainText(content).split('\n')
    const paragraphs = lines.map((line) => (line ? paragraph(makeText(line)) : paragraph()))
    return { content: makeNode('doc', paragraphs), isWhole: false }
  }
}

/**
 * Without empty texts, unknown marks, and addresses and measures that aren't safe to render. The lines of a template
 * get their ids here: the editor gives them only once the text is changed, not when just the title is typed.
 */
function cleaned(nodes: unknown, schema: Schema): RichTextNode[] {
  return (recordsIn(nodes) as unknown as RichTextNode[])
    .filter(({ type, text }) => type !== 'text' || text)
    .map((node) => ({
      ...node,
      ...(node.content && { content: cleaned(node.content, schema) }),
      ...(Array.isArray(node.marks) && {
        marks: node.marks.filter((mark) =>
          mark?.type === 'link' ? safeLinkHref(mark.attrs?.href) : schema.marks[mark?.type],
        ),
      }),
      ...(node.type === 'taskItem' && { attrs: { todoId: newClientId(), ...node.attrs } }),
      ...((node.type === 'tableCell' || node.type === 'tableHeader') && {
        attrs: cellMeasures(node.attrs ?? {}),
      }),
    }))
}
