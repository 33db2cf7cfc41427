import {
  daysBetween,
  docPlainText,
  formatIsoDate,
  isRecord,
  parseInlineMarkdown,
  parseMarkdownBlocks,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { formatClock, passingTime } from '@/platform/time'

const BLOCK_MARKER = /^(#{1,6}\s|[-*+•]\s|\d{1,3}[.)]\s|>|\||```)/

export const isInlineNode = ({ type }: { type?: unknown }) => type === 'text' || type === 'hardBreak'

/** The editor has three levels of headings. */
export const headingLevel = (level: unknown) => Math.min(Math.max(Math.trunc(Number(level)) || 1, 1), 3)

/** Whether a markdown text can flow into a paragraph. */
export function isInlineText(text: string): boolean {
  const line = text.trim()
  return line !== '' && !/[\r\n]/.test(line) && !BLOCK_MARKER.test(line)
}

/** One line of markdown as inline nodes, anything longer as blocks. */
export function textToNodes(text: string): RichTextNode[] {
  return isInlineText(text) ? parseInlineMarkdown(text.trim()) : parseMarkdownBlocks(text)
}

/** The top-level blocks; none when this is no document. */
export function blocksOf(doc: unknown): RichTextNode[] {
  const blocks: unknown[] =
    isRecord(doc) && doc.type === 'doc' && Array.isArray(doc.content) ? doc.content : []
  return blocks.filter((block): block is RichTextNode => isRecord(block) && typeof block.type === 'string')
}

export function nonEmptyBlocks(doc: unknown): RichTextNode[] {
  return blocksOf(doc).filter((block) => block.type !== 'paragraph' || docPlainText(block) !== '')
}

/** What is written after the filing lies in the archive only when it is filed again. */
export const filedLabel = (
  { version, filedVersion = version }: Pick<EditorDoc, 'version' | 'filedVersion'>,
  hasUnsaved = false,
) => (filedVersion === version && !hasUnsaved ? 'als PDF abgelegt' : 'frühere Fassung abgelegt')

export const wordCount = (text: string) => text.match(/\S+/g)?.length ?? 0

export const plainExcerpt = (doc: unknown, max = 160) => docPlainText(doc).replace(/\s+/g, ' ').slice(0, max)

/** "heute 14:05", "gestern", or the date. */
export function savedLabel(time: string, now: Date | number = passingTime()): string {
  const moment = new Date(time)
  if (Number.isNaN(moment.getTime())) return ''
  const day = todayIso(moment)
  const daysAgo = daysBetween(day, todayIso(new Date(now)))
  if (daysAgo <= 0) return `heute ${formatClock(moment)}`
  return daysAgo === 1 ? 'gestern' : formatIsoDate(day)
}
