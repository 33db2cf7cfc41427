import { WRITTEN_MONTH } from '../calendar/dates'
import { parseInlineMarkdown } from './inlineMarkdown'
import { emptyDoc, type RichTextNode } from './richText'
import { heading, listItem, makeNode, makeText, paragraph, taskItem } from './richTextNodes'

/** What a line can be; the first pattern that fits decides, and a line that fits none is plain text. */
const MARKDOWN_LINE_PATTERNS = {
  blank: /^\s*$/,
  fence: /^\s*```/,
  heading: /^ {0,3}(#{1,6})\s+(\S.*)$/,
  hr: /^ {0,3}([-*_])(?: *\1){2,} *$/,
  tableRow: /^\s*\|.*\|\s*$/,
  quote: /^ {0,3}> ?(.*)$/,
  task: /^\s*[-*+]\s+\[([ xX])\]\s+(.*)$/,
  bullet: /^\s*[-*+•]\s+(.*)$/,
  ordered: new RegExp(String.raw`^\s*(\d{1,3})[.)](?!\s+${WRITTEN_MONTH})\s+(.*)$`),
} as const

/** Stands between the head of a table and its rows. */
const TABLE_SEPARATOR = /^[\s:|-][\s:-]*\|[\s:|-]*$/

/** Nobody quotes this deep: a long row of angle brackets is no reason to run out of memory. */
const MAX_QUOTE_DEPTH = 50

interface Line {
  readonly text: string
  readonly kind: keyof typeof MARKDOWN_LINE_PATTERNS | 'text'
  /** What its pattern found: the mark, where it matters, and the words behind it. */
  readonly parts: readonly string[]
}

/** A whole document out of markdown; one empty paragraph when there is nothing in it. */
export function markdownToDoc(text: string | null | undefined): RichTextNode {
  const blocks = parseMarkdownBlocks(text)
  return blocks.length > 0 ? makeNode('doc', blocks) : emptyDoc()
}

/** Turns markdown, as the assistant writes it, into the blocks of a document. */
export function parseMarkdownBlocks(text: string | null | undefined): RichTextNode[] {
  return typeof text === 'string' ? parseBlocks(text.split(/\r\n?|\n/), 0) : []
}

function parseBlocks(texts: readonly string[], quoteDepth: number): RichTextNode[] {
  const lines = texts.map(readLine)
  const blocks: RichTextNode[] = []
  let start = 0
  while (start < lines.length) {
    const end = endOfBlock(lines, start)
    if (lines[start]?.kind !== 'blank') blocks.push(makeBlock(lines.slice(start, end), quoteDepth))
    start = end
  }
  return blocks
}

function readLine(text: string): Line {
  for (const [kind, pattern] of Object.entries(MARKDOWN_LINE_PATTERNS)) {
    const match = pattern.exec(text)
    if (match) return { text, kind: kind as Line['kind'], parts: match.slice(1) }
  }
  return { text, kind: 'text', parts: [text] }
}

/** The index behind the last line that belongs to the block. Its first line always does. */
function endOfBlock(lines: readonly Line[], start: number): number {
  const kind = lines[start]?.kind
  switch (kind) {
    case 'blank':
    case 'heading':
    case 'hr':
      return start + 1
    case 'fence':
      return nextLine(lines, start + 1, (line) => line.kind === 'fence') + 1
    case 'tableRow':
      return isTable(lines, start)
        ? nextLine(lines, start + 2, (line) => line.kind !== 'tableRow')
        : nextLine(lines, start + 1, (line) => line.kind !== 'text')
    default:
      return nextLine(lines, start + 1, (line) => line.kind !== kind)
  }
}

/** The index of the first line that ends something, or the one behind the last line. */
function nextLine(lines: readonly Line[], from: number, ends: (line: Line) => boolean): number {
  let index = from
  for (let line = lines[index]; line && !ends(line); line = lines[index]) index++
  return index
}

function isTable(lines: readonly Line[], start: number): boolean {
  return lines[start]?.kind === 'tableRow' && TABLE_SEPARATOR.test(lines[start + 1]?.text ?? '')
}

function makeBlock(lines: readonly Line[], quoteDepth: number): RichTextNode {
  const [first] = lines
  switch (first?.kind) {
    case 'fence':
      return codeBlock(lines.slice(1))
    case 'heading':
      return heading(Math.min(first.parts[0]!.length, 3), ...parseInlineMarkdown(headingText(first)))
    case 'hr':
      return makeNode('horizontalRule')
    case 'quote':
      return blockquote(lines, quoteDepth)
    case 'task':
      return makeNode(
        'taskList',
        lines.map(({ parts: [box, text = ''] }) =>
          taskItem(box !== ' ', ...parseInlineMarkdown(text.trim())),
        ),
      )
    case 'bullet':
      return makeNode('bulletList', lines.map(toListItem))
    case 'ordered':
      return makeNode('orderedList', lines.map(toListItem), { start: Number(first.parts[0]) })
    default:
      return isTable(lines, 0) ? table(lines) : textParagraph(lines.map(({ text }) => text))
  }
}

/** Marks behind the words close the heading and say nothing. */
function headingText({ parts: [, text = ''] }: Line): string {
  return text.trimEnd().replace(/#+$/, '').trimEnd() || text.trim()
}

function codeBlock(lines: readonly Line[]): RichTextNode {
  const code = lines
    .filter(({ kind }) => kind !== 'fence')
    .map(({ text }) => text)
    .join('\n')
  return makeNode('codeBlock', code ? [makeText(code)] : [])
}

function blockquote(lines: readonly Line[], depth: number): RichTextNode {
  const texts = lines.map(({ parts }) => parts[0] ?? '')
  const blocks = depth < MAX_QUOTE_DEPTH ? parseBlocks(texts, depth + 1) : [textParagraph(texts)]
  return makeNode('blockquote', blocks.length > 0 ? blocks : [paragraph()])
}

function toListItem({ parts }: Line): RichTextNode {
  return listItem(...parseInlineMarkdown(parts.at(-1)?.trim() ?? ''))
}

function textParagraph(texts: readonly string[]): RichTextNode {
  const words = texts.map((text) => parseInlineMarkdown(text.trim()))
  const withBreaks = words.flatMap((line, index) => (index > 0 ? [makeNode('hardBreak'), ...line] : line))
  return makeNode('paragraph', withBreaks)
}

/** Every row gets exactly as many cells as the head. */
function table([head, , ...rows]: readonly Line[]): RichTextNode {
  const titles = cellTexts(head)
  const row = (type: string, texts: readonly string[]) =>
    makeNode(
      'tableRow',
      titles.map((_title, column) =>
        makeNode(type, [paragraph(...parseInlineMarkdown(texts[column] ?? ''))]),
      ),
    )
  return makeNode('table', [
    row('tableHeader', titles),
    ...rows.map((line) => row('tableCell', cellTexts(line))),
  ])
}

function cellTexts(line: Line | undefined): string[] {
  return (line?.text ?? '')
    .trim()
    .slice(1, -1)
    .split('|')
    .map((cell) => cell.trim())
}
