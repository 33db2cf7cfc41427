import type { RichTextMark, RichTextNode } from './richText'
import { makeText } from './richTextNodes'

interface InlineMarkRule {
  readonly mark: string
  /** The first group is the marked text; the second one of a link its target. */
  readonly pattern: RegExp
}

/** Of marks that begin at the same place the one listed first wins. */
const INLINE_MARK_RULES: readonly InlineMarkRule[] = [
  { mark: 'code', pattern: /`([^`\n]+)`/ },
  { mark: 'bold', pattern: /\*\*([^*\n]+)\*\*/ },
  { mark: 'bold', pattern: /__([^_\n]+)__/ },
  { mark: 'strike', pattern: /~~([^~\n]+)~~/ },
  { mark: 'link', pattern: /\[([^\]\n]+)\]\(([^)\s]+)\)/ },
  { mark: 'italic', pattern: /(?<![\w*])\*([^*\s][^*\n]*?)\*(?!\*)/ },
  { mark: 'italic', pattern: /(?<!\w)_([^_\s][^_\n]*?)_(?!\w)/ },
]

/** Web and mail addresses only: a link must not run anything. */
const ALLOWED_TARGET = /^(?:https?:\/\/|mailto:)/i

/** Turns the marks of one line of markdown into text with marks, the outermost first. */
export function parseInlineMarkdown(text: string, active: readonly RichTextMark[] = []): RichTextNode[] {
  const nodes: RichTextNode[] = []
  let rest = text
  for (let found = firstMark(rest); found; found = firstMark(rest)) {
    const { rule, match } = found
    const [marked, inner = '', href] = match
    const mark = makeMark(rule.mark, href)
    const isNew = mark !== null && !active.some(({ type }) => type === mark.type)

    nodes.push(makeText(rest.slice(0, match.index), [...active]))
    nodes.push(...(isNew ? parseInlineMarkdown(inner, [...active, mark]) : [makeText(inner, [...active])]))
    rest = rest.slice(match.index + marked.length)
  }
  return joinEqualMarks([...nodes, makeText(rest, [...active])])
}

function firstMark(text: string): { rule: InlineMarkRule; match: RegExpExecArray } | null {
  let first: { rule: InlineMarkRule; match: RegExpExecArray } | null = null
  for (const rule of INLINE_MARK_RULES) {
    const match = rule.pattern.exec(text)
    if (match && (!first || match.index < first.match.index)) first = { rule, match }
  }
  return first
}

function makeMark(type: string, href: string | undefined): RichTextMark | null {
  if (type !== 'link') return { type }
  return href && ALLOWED_TARGET.test(href) ? { type, attrs: { href } } : null
}

function joinEqualMarks(nodes: readonly RichTextNode[]): RichTextNode[] {
  const joined: RichTextNode[] = []
  for (const node of nodes) {
    const last = joined.at(-1)
    if (!node.text) continue
    if (last && JSON.stringify(last.marks) === JSON.stringify(node.marks)) last.text += node.text
    else joined.push(node)
  }
  return joined
}
