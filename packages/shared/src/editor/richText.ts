import { isRecord } from '../values/isRecord'
import { makeNode, paragraph } from './richTextNodes'

/** A piece of a document as the editor keeps it. The whole document is a piece of type `doc`. */
export interface RichTextNode {
  type: string
  attrs?: Record<string, unknown>
  content?: RichTextNode[]
  /** The words of a piece of type `text`. */
  text?: string
  marks?: RichTextMark[]
}

export interface RichTextMark {
  type: string
  attrs?: Record<string, unknown>
}

/** Stands where an offer or invoice lists its positions. */
export const POSITIONS_NODE = 'positions'

export const TEXT_ALIGNMENTS = ['left', 'center', 'right', 'justify'] as const

export type TextAlignment = (typeof TEXT_ALIGNMENTS)[number]

const ENDS_LINE: readonly unknown[] = ['paragraph', 'heading', 'codeBlock']

export function emptyDoc(): RichTextNode {
  return makeNode('doc', [paragraph()])
}

/** For a list, where a letter's photos would weigh a thousand times its words. Never to be saved. */
export const withoutPictures = (content: unknown): unknown =>
  JSON.parse(
    JSON.stringify(content ?? null, (_key, value: unknown) =>
      typeof value === 'string' && value.startsWith('data:image/') ? '' : value,
    ),
  )

/** The words of a document or a piece of it, with at most one empty line between two others. */
export function docPlainText(node: unknown): string {
  return plainText(node)
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

function plainText(node: unknown): string {
  if (!isRecord(node)) return ''
  if (node.type === 'text') return typeof node.text === 'string' ? node.text : ''
  if (node.type === 'hardBreak') return '\n'
  const inside = Array.isArray(node.content) ? node.content.map(plainText).join('') : ''
  return ENDS_LINE.includes(node.type) ? `${inside}\n` : inside
}
