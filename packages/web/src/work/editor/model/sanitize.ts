import {
  isRecord,
  makeNode,
  normalizeEditorDoc,
  paragraph,
  parseMarkdownBlocks,
  POSITIONS_NODE,
  type RichTextNode,
} from '@vandrel/shared'
import { headingLevel, isInlineNode } from './docText'
import { isAllowedImageSource } from './safeValues'
import { codeContent, inlineContent, recordsIn } from './sanitizeInline'

type Loose = Record<string, unknown>

const TITLE_LINE = /^#[^\S\r\n]+[^\r\n]*[\r\n]*/
/** The editor lays out a cell for every row and column that one spans. */
const WIDEST_SPAN = 100

/** A document that holds only what the editor knows, out of markdown, a document or a piece of one. */
export function sanitizeEditorDoc(input: unknown, meta?: unknown): RichTextNode {
  const blocks = recordsIn(normalizeEditorDoc(input, meta).content)
  const hasPositions = blocks.some(isPositions)
  return makeNode(
    'doc',
    orEmptyParagraph(sanitizeBlocks(hasPositions ? blocks.map(withoutPositionsInside) : blocks)),
  )
}

const isPositions = ({ type }: Loose) => type === POSITIONS_NODE

/** A block that was pushed into a quote, list or table isn't found there, gets a second one, and would stand twice. */
function withoutPositionsInside(node: Loose): Loose {
  const content = recordsIn(node.content).filter((child) => !isPositions(child))
  return { ...node, content: content.map(withoutPositionsInside) }
}

/** The assistant's text before the given blocks. A title line is left out: the title stands above the text. */
export function markdownToDoc(
  text: string | null | undefined,
  extraBlocks: readonly RichTextNode[] = [],
): RichTextNode {
  const blocks = parseMarkdownBlocks((text ?? '').replace(TITLE_LINE, ''))
  return sanitizeEditorDoc(makeNode('doc', [...blocks, ...extraBlocks]))
}

export function sanitizeBlocks(nodes: unknown): RichTextNode[] {
  return recordsIn(nodes).flatMap(cleanBlock)
}

function cleanBlock(node: Loose): RichTextNode | RichTextNode[] {
  const { type, content } = node
  if (typeof type !== 'string') return []
  const attrs = attrsOf(node)

  switch (type) {
    case 'text':
    case 'hardBreak':
      return paragraph(...inlineContent([node]))
    case 'paragraph':
      return makeNode(type, inlineContent(content), attrs)
    case 'heading':
      return makeNode(type, inlineContent(content), { ...attrs, level: headingLevel(attrs?.level) })
    case 'codeBlock':
      return makeNode(type, codeContent(content), attrs)
    case 'bulletList':
    case 'orderedList':
    case 'taskList': {
      const items = recordsIn(content).map(type === 'taskList' ? cleanTask : cleanItem)
      return items.length > 0 ? makeNode(type, items, attrs) : paragraph()
    }
    case 'blockquote':
      return makeNode(type, orEmptyParagraph(sanitizeBlocks(content)), attrs)
    case 'table': {
      const rows = recordsIn(content).flatMap(cleanRow)
      return rows.length > 0 ? makeNode(type, rows, attrs) : []
    }
    case 'image':
      return isAllowedImageSource(attrs?.src) ? makeNode(type, [], attrs) : []
    case 'horizontalRule':
    case POSITIONS_NODE:
      return makeNode(type, [], attrs)
    // Out of their place, these give way to what they hold.
    case 'doc':
    case 'listItem':
    case 'taskItem':
    case 'tableRow':
    case 'tableHeader':
    case 'tableCell':
      return sanitizeBlocks(content)
    default:
      return recordsIn(content).some(isBlock) ? sanitizeBlocks(content) : paragraph(...inlineContent(content))
  }
}

const attrsOf = ({ attrs }: Loose): Loose | undefined => (isRecord(attrs) ? { ...attrs } : undefined)

const isBlock = (node: Loose) => typeof node.type === 'string' && !isInlineNode(node)

const orEmptyParagraph = (blocks: RichTextNode[]) => (blocks.length > 0 ? blocks : [paragraph()])

function itemContent({ content }: Loose): RichTextNode[] {
  const blocks = sanitizeBlocks(content)
  return blocks[0]?.type === 'paragraph' ? blocks : [paragraph(), ...blocks]
}

const cleanItem = (item: Loose) => makeNode('listItem', itemContent(item))

const cleanTask = (item: Loose) =>
  makeNode('taskItem', itemContent(item), { checked: attrsOf(item)?.checked === true })

function cleanRow({ type, content }: Loose): RichTextNode[] {
  const cells = type === 'tableRow' ? recordsIn(content).map(cleanCell) : []
  return cells.length > 0 ? [makeNode('tableRow', cells)] : []
}

function cleanCell(cell: Loose): RichTextNode {
  const blocks = sanitizeBlocks(cell.content).filter(({ type }) => type !== 'table')
  const attrs = attrsOf(cell)
  return makeNode(
    cell.type === 'tableHeader' ? 'tableHeader' : 'tableCell',
    orEmptyParagraph(blocks),
    attrs && { ...attrs, ...cellMeasures(attrs) },
  )
}

/** The widths end up in a style. */
export function cellMeasures({ colspan, rowspan, colwidth }: Loose): Loose {
  const span = (value: unknown) => Math.min(Math.max(Math.trunc(Number(value)) || 1, 1), WIDEST_SPAN)
  const hasWidths = Array.isArray(colwidth) && colwidth.every(Number.isFinite)
  return { colspan: span(colspan), rowspan: span(rowspan), colwidth: hasWidths ? colwidth : null }
}
