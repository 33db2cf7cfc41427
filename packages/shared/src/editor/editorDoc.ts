import { isRecord } from '../values/isRecord'
import { stripLetterhead } from './letterhead'
import { markdownToDoc } from './markdownBlocks'
import { positionListOf, readPositions } from '../money/positionLines'
import { docPlainText, emptyDoc, POSITIONS_NODE, type RichTextNode } from './richText'
import { makeNode, paragraph } from './richTextNodes'

/** What the assistant writes where the positions belong. */
const POSITIONS_PLACEHOLDERS: readonly string[] = ['{{positionen}}', '[positionen]']

/**
 * A document for the editor out of whatever a draft holds: markdown, a document or a single piece of one.
 * The letterhead isn't repeated in the text, and the positions stand in one place.
 */
export function normalizeEditorDoc(content: unknown, draft?: unknown): RichTextNode {
  const doc = toDoc(content)
  const given = Array.isArray(doc.content) ? doc.content.filter(isNode) : []
  const blocks = gatherPositions(stripLetterhead(given, draft))

  if (!blocks.some(isPositions) && hasPositionLines(draft)) blocks.push(makeNode(POSITIONS_NODE))
  return makeNode('doc', blocks.length > 0 ? blocks : [paragraph()], doc.attrs)
}

function toDoc(content: unknown): RichTextNode {
  if (typeof content === 'string') return markdownToDoc(content)
  if (!isNode(content)) return emptyDoc()
  return content.type === 'doc' ? content : makeNode('doc', [content])
}

function isNode(value: unknown): value is RichTextNode {
  return isRecord(value) && typeof value.type === 'string'
}

/** One place for the positions, where the first one was. */
function gatherPositions(blocks: readonly RichTextNode[]): RichTextNode[] {
  const first = blocks.findIndex(marksPositions)
  return blocks.flatMap((block, index) => {
    if (!marksPositions(block)) return block
    return index === first ? makeNode(POSITIONS_NODE) : []
  })
}

function marksPositions(block: RichTextNode): boolean {
  return isPositions(block) || isPositionsPlaceholder(block)
}

function isPositions({ type }: RichTextNode): boolean {
  return type === POSITIONS_NODE
}

function isPositionsPlaceholder(block: RichTextNode): boolean {
  return block.type === 'paragraph' && POSITIONS_PLACEHOLDERS.includes(docPlainText(block).toLowerCase())
}

function hasPositionLines(draft: unknown): boolean {
  return isRecord(draft) && readPositions(positionListOf(draft)).length > 0
}
