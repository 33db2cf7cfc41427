/* The small markdown dialect of Pendro's answers. It gives records, never markup: an answer can't put a tag on the page. */
import { WRITTEN_MONTH } from '@vandrel/shared'
import { parseLiteInline, type LitePart } from './markdownInline'

export { parseLiteInline, type LitePart }

export type LiteBlock =
  | { kind: 'p' | 'quote'; lines: LitePart[][] }
  | { kind: 'h'; level: 1 | 2 | 3; content: LitePart[] }
  | { kind: 'ul'; items: LitePart[][] }
  | { kind: 'ol'; start: number; items: LitePart[][] }
  | { kind: 'code'; text: string }
  | { kind: 'table'; head: LitePart[][]; rows: LitePart[][][]; align: ('left' | 'right')[] }

const HEADING = /^(#{1,3})\s+(.*)$/
const QUOTE_MARK = /^\s*>\s?/
const LIST_MARK = new RegExp(String.raw`^\s*(?:(\d{1,3})[.)](?!\s+${WRITTEN_MONTH})|[-•*])\s`)

const linesOf = (text: string) => text.split(/\r\n?|\n/)
const isBlank = (line: string) => line.trim() === ''
const isFence = (line: string) => line.trimStart().startsWith('```')
const isTableRow = (line: string) => /^\|.*\|$/.test(line.trim())

const cellsOf = (row: string) =>
  row
    .trim()
    .replace(/^\||\|$/g, '')
    .split('|')
    .map((cell) => cell.trim())

const isDelimiterRow = (line = '') => cellsOf(line).every((cell) => /^:?-{2,}:?$/.test(cell))

/** The first line from `start` on that passes the test; the end of the text when none does. */
function findLine(lines: string[], start: number, test: (line: string) => boolean): number {
  let index = start
  while (index < lines.length && !test(lines[index]!)) index++
  return index
}

function tableOf([headRow = '', delimiterRow = '', ...bodyRows]: string[]): LiteBlock {
  const parseRow = (row: string) => cellsOf(row).map(parseLiteInline)
  const head = parseRow(headRow)
  const delimiters = cellsOf(delimiterRow)
  const align = head.map((_cell, column) => (delimiters[column]?.endsWith('-:') ? 'right' : 'left'))
  return { kind: 'table', head, rows: bodyRows.map(parseRow), align }
}

function headingOf(line: string): LiteBlock | null {
  const [, marks, title = ''] = HEADING.exec(line) ?? []
  if (!marks) return null
  const content = parseLiteInline(title.trimEnd().replace(/#+$/, '').trimEnd())
  return { kind: 'h', level: marks.length as 1 | 2 | 3, content }
}

/** A line of a quote, a list or a paragraph, as a block of its own. */
function runningBlockOf(line: string): LiteBlock {
  if (QUOTE_MARK.test(line)) return { kind: 'quote', lines: [parseLiteInline(line.replace(QUOTE_MARK, ''))] }
  const [mark, number] = LIST_MARK.exec(line) ?? []
  const content = [parseLiteInline(line.slice(mark?.length).trim())]
  if (!mark) return { kind: 'p', lines: content }
  return number ? { kind: 'ol', start: Number(number), items: content } : { kind: 'ul', items: content }
}

const entriesOf = (block: LiteBlock) => ('lines' in block ? block.lines : 'items' in block ? block.items : [])

export function parseMarkdownLite(text: string): LiteBlock[] {
  const lines = linesOf(text)
  const blocks: LiteBlock[] = []
  /** The paragraph, list or quote that a next line of its kind goes on with. */
  let open = null as LiteBlock | null

  for (let index = 0; index < lines.length; index++) {
    const line = lines[index]!
    const above: LiteBlock | null = open
    open = null
    if (isBlank(line)) continue

    const heading = headingOf(line)
    if (heading) {
      blocks.push(heading)
    } else if (isFence(line)) {
      const end = findLine(lines, index + 1, isFence)
      blocks.push({ kind: 'code', text: lines.slice(index + 1, end).join('\n') })
      index = end
    } else if (isTableRow(line) && isDelimiterRow(lines[index + 1])) {
      const end = findLine(lines, index + 2, (row) => !isTableRow(row))
      blocks.push(tableOf(lines.slice(index, end)))
      index = end - 1
    } else {
      const block = runningBlockOf(line)
      open = above?.kind === block.kind ? above : block
      if (open === block) blocks.push(block)
      else entriesOf(open).push(...entriesOf(block))
    }
  }
  return blocks
}

/** Cuts a text at the blank lines outside of code. Nothing reaches over them, so each section can be parsed alone. */
export function splitSections(text: string): string[] {
  const sections: string[][] = [[]]
  let isInCode = false
  for (const line of linesOf(text)) {
    if (isFence(line)) isInCode = !isInCode
    if (isInCode || !isBlank(line)) sections.at(-1)!.push(line)
    else sections.push([])
  }
  return sections.filter((lines) => lines.length > 0).map((lines) => lines.join('\n'))
}

/** The target when it leads to a web page or a mail, else null. */
export const safeLinkHref = (href: string) => (/^(?:https?:\/\/|mailto:)/i.test(href) ? href : null)

/** The answer without its marks, for the clipboard. */
export const answerPlainText = (text: string) =>
  text
    .replaceAll('**', '')
    .replaceAll('`', '')
    .replace(/\s*\[\d{1,2}\](?!\()/g, '')
    .replace(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
