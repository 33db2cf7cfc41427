/*
 * Turns a stored editor document into the plain blocks that the PDF writer sets: text, tables,
 * pictures, rules, sums and a closing. letterOf gathers letterhead, address window and date line,
 * and sends the normalized content through blocksOfText, which walks the node tree recursively and
 * at the end makes room for a signature. Tables are brought into even columns on the way, by the
 * same code that the spreadsheet export uses through cellsOf. The stored shape is not relied on,
 * so odd or absent attributes fall back to defaults.
 */
import {
  computeInvoiceTotals,
  docPlainText,
  DRAFT_WATERMARK,
  firmLines,
  formatEur,
  formatIsoDate,
  formatQuantity,
  formatUnitPrice,
  isRecord,
  letterFacts,
  looseText,
  normalizeEditorDoc,
  outwardTitle,
  positionSums,
  POSITIONS_NODE,
  recipientText,
  showsAddressBlock,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { EditorDocMeta, Letterhead } from '@vandrel/shared/wire/editor'
import { companyOf } from '../company/company'
import type { Firm } from '../core/session'
import type { Run } from '../pdf/LetterFonts'
import type { Block, Letter, Text } from '../pdf/writeLetters'
import { billingTypeOf, type StoredEditorDoc } from './editorDocs'

/**
 * Gives an empty string for a missing date, which callers use to fall back with `||` or to leave
 * the fact out.
 */
export const dayOf = (value: unknown) => (looseText(value) ? formatIsoDate(looseText(value)) : '')

export function letterheadOf(firm: Firm): Letterhead {
  const { name, street, zip, city, phone, iban, vatId, taxNumber, managingDirector } = companyOf(firm)
  return Object.fromEntries(
    Object.entries({ name, street, zip, city, phone, iban, vatId, taxNumber, managingDirector }).filter(
      ([, text]) => text,
    ),
  )
}

/** What is printed of a document, line by line. */
export function letterOf(firm: Firm, doc: StoredEditorDoc): Letter {
  const { title, kind } = doc
  const billingType = billingTypeOf(doc)
  // The type worked out by billingTypeOf replaces the stored one, so an issued document is printed
  // as what it was issued as, whatever its meta says.
  const meta = { ...doc.meta, ...(billingType && { billingType }) }
  const letterhead = letterheadOf(firm)
  const { sender, contacts, place, printedFoot } = firmLines(letterhead)
  const recipient = recipientText(meta.recipient)
  return {
    title: outwardTitle(doc),
    firm: { name: letterhead.name ?? '', address: sender, contact: contacts.join('\n') },
    window: showsAddressBlock(kind, recipient) ? { recipient, details: letterFacts(kind, meta) } : null,
    dateLine: place + formatIsoDate(looseText(meta.date) || todayIso()),
    subject: looseText(meta.subject) || title,
    blocks: blocksOfText(normalizeEditorDoc(doc.content, meta), meta),
    footer: printedFoot,
    watermark: billingType && !doc.issue ? DRAFT_WATERMARK : null,
  }
}

/** The text is stored as it was sent, so nothing about its shape is sure. */
export const childrenOf = ({ content }: RichTextNode): RichTextNode[] =>
  Array.isArray(content) ? content.filter(isRecord) : []

export function cellsOf(table: RichTextNode): string[][] {
  // One array for the whole table: inColumns notes in it how far merged cells reach down, and
  // needs it again for the next row.
  const covered: number[] = []
  return childrenOf(table).map((row) => inColumns(row, childrenOf(row).map(docPlainText), '', covered))
}

/** A comment splits the words that it stands at, which is nothing for paper. */
function joinAlike(runs: Run[]) {
  const joined: Run[] = []
  for (const run of runs) {
    const before = joined.at(-1)
    // Compares everything but the text. As JSON this depends on the order of keys, which runsOf
    // keeps the same: `text` first, then the styles in a fixed order. Bold "Rech" and bold "nung"
    // become one run, while line breaks stay runs of their own.
    const isAlike = before && JSON.stringify({ ...before, text: run.text }) === JSON.stringify(run)
    if (isAlike && run.text !== '\n' && before.text !== '\n')
      joined.splice(-1, 1, { ...run, text: before.text + run.text })
    else joined.push(run)
  }
  return joined
}

/** The words of a piece with what is bold, italic, underlined or struck out. */
function runsOf(node: RichTextNode): Run[] {
  const { type, text, marks } = node
  if (type === 'hardBreak') return [{ text: '\n' }]
  if (type !== 'text') return joinAlike(childrenOf(node).flatMap(runsOf))
  if (typeof text !== 'string') return []
  const has = (mark: string) =>
    Array.isArray(marks) && marks.some((one) => isRecord(one) && one.type === mark)
  // Filtering this list, not the marks, fixes the order of styles for joinAlike and drops marks
  // that paper doesn't show, such as comments.
  const styles = ['bold', 'italic', 'underline', 'strike'].filter(has)
  return [{ text, ...Object.fromEntries(styles.map((style) => [style, true])) }]
}

/**
 * Has to match a whole line, with one or two words in the middle or in front: "Mit freundlichen
 * Grüßen," and "Viele liebe Grüße" match, "Grüße" alone doesn't.
 */
const GREETING = /^(mit \S+( \S+)? grüßen|\S+( \S+)? grüße|hochachtungsvoll),?$/i

/** A letter is signed between its greeting and the name. */
function withRoomToSign(blocks: Block[]): Block[] {
  const at = blocks.findLastIndex(
    (block) => block.kind === 'text' && GREETING.test(plainOf(block.text).split('\n')[0]!.trim()),
  )
  const [greeting, next] = [blocks[at], blocks[at + 1]]
  // Without a greeting `at` is -1 and `blocks[-1]` undefined, so the text stays as it is.
  if (greeting?.kind !== 'text') return blocks
  const [first, ...rest] = plainOf(greeting.text).split('\n')
  const name = rest.join('\n').trim()
  // The name may follow after a line break in the same paragraph, where one block is replaced, or
  // in the next one, where two are. An empty next paragraph leaves the blocks unchanged.
  if (name) return blocks.toSpliced(at, 1, { kind: 'closing', greeting: first!, name })
  if (next?.kind !== 'text' || !plainOf(next.text).trim()) return blocks
  return blocks.toSpliced(at, 2, { kind: 'closing', greeting: first!, name: next.text })
}

const plainOf = (text: Text) => (typeof text === 'string' ? text : text.map((run) => run.text).join(''))

export const blocksOfText = (text: RichTextNode, meta: EditorDocMeta = {}) =>
  withRoomToSign(childrenOf(text).flatMap((node) => blocksOf(node, meta)))

/**
 * `indent` counts the list items and quotes around a node: a paragraph in a list has 1, in a list
 * within that list 2. Its own `indent` attribute is added on top.
 */
function blocksOf(node: RichTextNode, meta: EditorDocMeta, indent = 0): Block[] {
  const { type, attrs = {} } = node
  const inside = (parent: RichTextNode) =>
    childrenOf(parent).flatMap((child) => blocksOf(child, meta, indent + 1))
  switch (type) {
    case POSITIONS_NODE:
      // One that stands inside another block has been given a place of its own.
      return indent === 0 ? positionBlocks(meta) : []
    case 'table':
      return tableBlocks(node)
    case 'image':
      return [
        {
          kind: 'picture',
          src: looseText(attrs?.src),
          alt: looseText(attrs?.alt),
          percent: Number(attrs?.width) || null,
        },
      ]
    case 'horizontalRule':
      return [{ kind: 'rule' }]
    case 'blockquote':
      return inside(node)
    case 'bulletList':
    case 'orderedList':
    case 'taskList':
      return childrenOf(node).flatMap((item, at) => {
        // A list that starts at 3 gives "3.", "4."; a missing or unreadable start, and also 0,
        // counts as 1.
        const numbered = `${(Number(attrs?.start) || 1) + at}.`
        const marker =
          type === 'bulletList'
            ? '•'
            : type === 'orderedList'
              ? numbered
              : item.attrs?.checked
                ? '[x]'
                : '[  ]'
        // Only the first block of an item carries the marker; further paragraphs are just
        // indented.
        return inside(item).map((block, place) => (place === 0 ? { ...block, marker } : block))
      })
    default:
      return [
        {
          kind: 'text',
          text: runsOf(node),
          level: type === 'heading' ? Number(attrs?.level) || 1 : 0,
          indent: indent + (Number(attrs?.indent) || 0),
          align: looseText(attrs?.textAlign),
        },
      ]
  }
}

/** Only words are set in a cell: its pictures stand above their row, which tells what they show. */
function tableBlocks(table: RichTextNode): Block[] {
  const hasHead = childrenOf(childrenOf(table)[0] ?? table)[0]?.type === 'tableHeader'
  const blocks: Block[] = []
  const covered: number[] = []
  for (const [at, row] of childrenOf(table).entries()) {
    // The indent of 1 marks the content as nested, so a positions node in a cell yields nothing.
    const cells = childrenOf(row).map((cell) => childrenOf(cell).flatMap((block) => blocksOf(block, {}, 1)))
    const pictures = cells.flat().filter((block) => block.kind === 'picture')
    blocks.push(...pictures.map((picture) => ({ ...picture, percent: 50 })))
    const above = blocks.at(-1)
    // Has to run before the row may be skipped, because it also counts down the merged cells from
    // above.
    const words = inColumns(row, cells.map(cellText), [], covered)
    if (pictures.length > 0 && words.every(({ length }) => length === 0)) continue
    // A picture ends the table block, and the row below it begins a new one. Of three rows with a
    // picture in the second, the first stands alone, then come the picture and a table with the
    // other two, without a head.
    if (above?.kind === 'table') above.rows.push(words)
    else blocks.push({ kind: 'table', rows: [words], hasHead: hasHead && at === 0 })
  }
  return blocks
}

/**
 * Keeps a span between 1 and 50: missing, negative or unreadable values give 1, 2.7 gives 2 and
 * 500 gives 50. This bounds the loops over columns.
 */
const spanOf = (value: unknown) => Math.min(Math.max(1, Math.trunc(Number(value) || 1)), 50)

/**
 * Leaves the places empty that merged cells cover, for each value has to stand below its heading. `covered` tells for
 * how many more rows a column is. A title across the whole table keeps its width.
 */
function inColumns<Cell>(row: RichTextNode, cells: Cell[], empty: Cell, covered: number[]): Cell[] {
  if (cells.length === 1 && !covered.some((rows) => rows > 0)) return cells
  const line: Cell[] = []
  const skipCovered = () => {
    for (; covered[line.length]! > 0; line.push(empty)) covered[line.length]! -= 1
  }
  // If A spans two rows beside B, the first row leaves `covered` at [1, 0]. In the next row, with
  // C alone, skipCovered puts an empty place first and counts down to 0, so C lands below B.
  for (const [at, { attrs }] of childrenOf(row).entries()) {
    skipCovered()
    for (let column = 0; column < spanOf(attrs?.colspan); column++) {
      covered[line.length] = spanOf(attrs?.rowspan) - 1
      line.push(column === 0 ? cells[at]! : empty)
    }
  }
  // Columns at the right end may be covered, too, after the row's last cell.
  skipCovered()
  return line
}

/** A cell may hold several paragraphs, and lists. */
const cellText = (blocks: Block[]): Run[] =>
  blocks
    .filter((block) => block.kind === 'text')
    .flatMap(({ text, marker }, at) => [
      ...(at > 0 ? [{ text: '\n' }] : []),
      ...(marker ? [{ text: `${marker} ` }] : []),
      ...(typeof text === 'string' ? [{ text }] : text),
    ])

/**
 * positionRows fills these in the same order, and `shares` and `figures` in positionBlocks go by
 * their position.
 */
export const POSITION_COLUMNS = ['Pos.', 'Bezeichnung', 'Menge', 'Einheit', 'Einzelpreis', 'Gesamt']

export function positionRows(meta: EditorDocMeta): string[][] {
  // An amount that is not given stays blank and is not printed as zero.
  const shown = (value: number | null, format: (value: number) => string) =>
    value === null ? '' : format(value)
  return computeInvoiceTotals(meta).lines.map(({ pos, description, quantity, unit, unitPrice, total }) => [
    pos,
    description,
    shown(quantity, formatQuantity),
    unit,
    shown(unitPrice, formatUnitPrice),
    shown(total, formatEur),
  ])
}

function positionBlocks(meta: EditorDocMeta): Block[] {
  const rows = positionRows(meta)
  if (rows.length === 0) return []
  const sums = positionSums(meta)
  // `shares` has one entry for each column, adding up to 100; `figures` points to "Menge",
  // "Einzelpreis" and "Gesamt", counted from 0.
  return [
    {
      kind: 'table',
      rows: [POSITION_COLUMNS, ...rows],
      hasHead: true,
      shares: [6, 37.5, 12.5, 11, 15.5, 17.5],
      figures: [2, 4, 5],
    },
    { kind: 'sums', lines: sums?.lines.map((line) => ({ ...line, amount: formatEur(line.amount) })) ?? [] },
    ...(sums?.notes ?? []).map((text): Block => ({ kind: 'text', text })),
  ]
}
