/*
 * Turns a Word file or a workbook into simple blocks for display. previewOf unpacks the bytes and
 * branches on the MIME type: Word text goes through blocksOf and runsOf, anything else is read as
 * a workbook through sheetsOf and cellsOf. A file without its main part is refused, while long
 * content is cut to the limits below.
 */
import { posix } from 'node:path'
import { DOCX_MIME } from '@vandrel/shared'
import type { OfficeBlock, OfficePreviewContent, OfficeRun } from '@vandrel/shared/wire/office'
import type { Unzipped } from 'fflate'
import { findAll, readPart, textIn, unpack, unreadable, type XmlElement } from './officeFile'

const MOST_BLOCKS = 500
const MOST_ROWS = 200
/**
 * A to Z, which lets cellsOf work with single-letter columns only.
 */
const MOST_COLUMNS = 26

export function previewOf(bytes: Uint8Array, mime: string): OfficePreviewContent {
  const parts = unpack(bytes)
  if (mime !== DOCX_MIME) {
    const note = `Nur die Werte ohne Zahlenformat, je Blatt bis Zeile ${MOST_ROWS} und Spalte Z.`
    return { kind: 'xlsx', blocks: sheetsOf(parts), note }
  }
  if (!parts['word/document.xml']) throw unreadable()
  const blocks = findAll(readPart(parts, 'word/document.xml'), 'p', 'tbl').flatMap(blocksOf)
  // Measured before the cut: 501 blocks are announced as the beginning only, 500 as the whole
  // text.
  const note = `Nur ${blocks.length > MOST_BLOCKS ? 'der Anfang des Textes' : 'der Text'}, ohne Bilder und Layout.`
  return { kind: 'docx', blocks: blocks.slice(0, MOST_BLOCKS), note }
}

function runsOf(paragraph: XmlElement): OfficeRun[] {
  const runs = findAll(paragraph, 'r').map((run) => {
    // A mark without a value is on, so a bare b element means bold; "0", "false" and "none" switch
    // it off.
    const is = (mark: string) =>
      findAll(run, mark).some(({ attributes }) => !/^(0|false|none)$/.test(attributes.val ?? ''))
    const pieces = findAll(run, 't', 'tab', 'br').map(
      (one) => ({ tab: '\t', br: '\n' })[one.name] ?? textIn(one),
    )
    return { text: pieces.join(''), b: is('b'), i: is('i'), u: is('u') }
  })
  return runs.filter(({ text }) => text)
}

const wordsOf = (paragraph: XmlElement) =>
  runsOf(paragraph)
    .map(({ text }) => text)
    .join('')

function blocksOf(element: XmlElement): OfficeBlock[] {
  if (element.name === 'tbl') {
    const cellText = (cell: XmlElement) => findAll(cell, 'p').map(wordsOf).join(' ')
    return [{ t: 'table', rows: findAll(element, 'tr').map((row) => findAll(row, 'tc').map(cellText)) }]
  }
  const text = wordsOf(element)
  if (!text.trim()) return []
  // A German Word drops the umlaut from the id of its style "Überschrift".
  const heading = /^(?:Title|Titel|(?:Heading|berschrift)(\d))$/.exec(
    findAll(element, 'pStyle')[0]?.attributes.val ?? '',
  )
  // "Heading2" gives level 2; a title has no digit and becomes level 1.
  if (heading) return [{ t: 'h', level: Number(heading[1] ?? 1), text }]
  return [{ t: 'p', list: findAll(element, 'numPr').length > 0, runs: runsOf(element) }]
}

function sheetsOf(parts: Unzipped): OfficeBlock[] {
  if (!parts['xl/workbook.xml']) throw unreadable()
  // Cells of type "s" hold an index into this list, so its order must stay that of the file.
  const words = findAll(readPart(parts, 'xl/sharedStrings.xml'), 'si').map(cellWords)
  const links = findAll(readPart(parts, 'xl/_rels/workbook.xml.rels'), 'Relationship')

  return findAll(readPart(parts, 'xl/workbook.xml'), 'sheet').map(({ attributes: { name, id } }) => {
    const target = links.find(({ attributes }) => attributes.Id === id)?.attributes.Target ?? ''
    // "sheets/1.xml" becomes "/xl/sheets/1.xml", while an absolute target stays as it is; archive
    // paths have no leading slash.
    const sheet = readPart(parts, posix.resolve('/xl', target).slice(1))
    const rows = findAll(sheet, 'row')
      .slice(0, MOST_ROWS)
      .map((row) => cellsOf(row, words))
      .filter((cells) => cells.length > 0)
    // The zero covers a sheet without rows. Shorter rows and gaps are then filled with empty
    // strings up to the widest row.
    const length = Math.max(0, ...rows.map((cells) => cells.length))
    return { t: 'table', name, rows: rows.map((cells) => Array.from({ length }, (_, at) => cells[at] ?? '')) }
  })
}

const cellWords = (holder: XmlElement) => findAll(holder, 't').map(textIn).join('')

/** Empty cells are not in the file, so each takes its place from its name ("C7"). */
function cellsOf(row: XmlElement, words: string[]) {
  const cells: string[] = []
  for (const [position, cell] of findAll(row, 'c').entries()) {
    const { r: name, t: type } = cell.attributes
    // "C7" gives 67 - 65 = 2. "AA1" fails the pattern and gets 26, which the check below drops; a
    // cell without a name takes its position in the row.
    const column = name ? (/^[A-Z]\d/.test(name) ? name.charCodeAt(0) - 65 : MOST_COLUMNS) : position
    const value = textIn(findAll(cell, 'v')[0])
    const text = type === 's' ? words[Number(value)] : type === 'inlineStr' ? cellWords(cell) : value
    if (text && column < MOST_COLUMNS) cells[column] = text
  }
  return cells
}
