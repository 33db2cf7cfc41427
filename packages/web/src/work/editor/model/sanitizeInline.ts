import { isRecord, makeNode, makeText, type RichTextMark, type RichTextNode } from '@vandrel/shared'
import { safeColor, safeFontSize, safeLinkHref } from './safeValues'

type Loose = Record<string, unknown>

const PLAIN_MARKS = ['bold', 'italic', 'underline', 'strike', 'code', 'subscript', 'superscript']

export const recordsIn = (list: unknown): Loose[] => (Array.isArray(list) ? list.filter(isRecord) : [])

/** Text and line breaks of these nodes and of all inside them, with the marks that the editor knows. */
export function inlineContent(nodes: unknown): RichTextNode[] {
  return recordsIn(nodes).flatMap(({ type, text, marks, content }) => {
    if (type === 'hardBreak') return makeNode(type)
    if (type !== 'text') return inlineContent(content)
    return typeof text === 'string' && text ? makeText(text, cleanMarks(marks)) : []
  })
}

/** A code block holds nothing but bare text. */
export function codeContent(nodes: unknown): RichTextNode[] {
  const code = inlineContent(nodes)
    .map(({ text }) => text ?? '\n')
    .join('')
  return code ? [makeText(code)] : []
}

/** Of marks that exclude each other the first stays: the editor would refuse the whole document. */
function cleanMarks(marks: unknown): RichTextMark[] {
  const known = recordsIn(marks).flatMap((mark) => cleanMark(mark) ?? [])
  return known.filter((mark, index) => known.findIndex((other) => placeOf(other) === placeOf(mark)) === index)
}

function placeOf({ type, attrs }: RichTextMark): string {
  if (type === 'comment') return `comment ${String(attrs?.id)}`
  return type === 'subscript' ? 'superscript' : type
}

function cleanMark({ type, attrs }: Loose): RichTextMark | null {
  if (typeof type !== 'string') return null
  const { href, color, fontSize, id }: Loose = isRecord(attrs) ? attrs : {}
  switch (type) {
    case 'link':
      return safeLinkHref(href) ? { type, attrs: { href } } : null
    case 'highlight':
      return { type, attrs: { color: safeColor(color) } }
    case 'textStyle':
      return { type, attrs: { color: safeColor(color), fontSize: safeFontSize(fontSize) } }
    case 'comment':
      return { type, attrs: { id: typeof id === 'string' ? id : null } }
    default:
      return PLAIN_MARKS.includes(type) ? { type } : null
  }
}
