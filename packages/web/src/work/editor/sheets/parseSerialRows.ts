import type { SerialRow } from '@vandrel/shared/wire/editor'
import { SALUTATION_PATTERN } from '../model/constants'

const MOST_ROWS = 200
const LONGEST_NAME = 200
const OWN_FIELD = /^([\wäöüÄÖÜß]{1,40})\s*=\s*(.*)$/s

/** A spreadsheet copies a cell of several lines, such as a whole address, between quotation marks. */
const CELL = /(?<![^\t\n])"((?:[^"]|"")*)"(?![^\t\r\n])/g

const cellInLine = (whole: string, cell: string) =>
  cell.includes('\n') ? cell.replaceAll('""', '"').replaceAll('\n', ';') : whole

/** Spreadsheets have street and number, postcode and town in cells of their own; on the letter, two share a line. */
const WITHIN_LINE = /(?<=^\d{4,5})\n|\n(?=\d{1,3} ?[a-z]?( ?[-–/] ?\d{1,3} ?[a-z]?)?$)/gim

/** By itself, it is no name: first and last name have cells of their own, too. */
const TITLE = /^(frau|herrn?|familie|eheleute|firma)( (\p{L}+\.[ -]?)+)?$/iu
const DEGREE = /^(\p{L}+\.[ -]?)+/u
const LAST_NAME = /^(\p{Ll}+ )*[^\s\d=,!]+$/u
const STREET = /^\D+ \d/
const HOUSE = /^\d{1,3}\D*$/
const isLastName = (cell: string) => LAST_NAME.test(cell) && !TITLE.test(cell)

const filledLines = (text: string) =>
  text
    .replace(CELL, cellInLine)
    .split('\n')
    .map((line) =>
      line
        .split(/[;\t]/)
        .map((item) => item.trim())
        .filter(Boolean),
    )
    .filter((items) => items.length > 0)

/** A line is one recipient: the name, then address lines, a salutation and `key=value` in any order. */
export const parseSerialRows = (text: string): SerialRow[] => filledLines(text).slice(0, MOST_ROWS).map(rowOf)

/** So many recipients at the end of the list are too many for one run. */
export const countLeftOut = (text: string) => Math.max(0, filledLines(text).length - MOST_ROWS)

/** How many of the cells make up the name. Before a number stands the street. */
function nameLength([title = '', ...cells]: string[]): number {
  if (!TITLE.test(title)) {
    const [name = '', ...street] = cells.slice(0, 3)
    const isSplit = [title, name.replace(DEGREE, '')].every(isLastName)
    return isSplit && STREET.test(street.join(' ')) ? 2 : 1
  }
  const [first = '', last = ''] = cells.map((cell) => cell.replace(DEGREE, ''))
  if (!first && last) return 1 + nameLength([title, ...cells.slice(1)])
  return !first.includes(' ') && isLastName(last) && !/^\d/.test(cells[2] ?? '') ? 3 : 2
}

function rowOf(given: string[]): SerialRow {
  const [name = '', title = '', next = '', ...rest] = given
  // Some lists have "Frau" behind the name.
  const isBehind = TITLE.test(title) && !TITLE.test(name) && (STREET.test(next) || HOUSE.test(rest[0] ?? ''))
  const cells = isBehind ? [title, name, next, ...rest] : given
  const length = nameLength(cells)
  const row: SerialRow = { name: cells.slice(0, length).join(' ').slice(0, LONGEST_NAME) }
  const others = cells.slice(length)
  // After the firm comes the person there.
  if (TITLE.test(others[0] ?? '')) others.unshift(others.splice(0, nameLength(others)).join(' '))
  for (const item of others) {
    const [, key, value = ''] = OWN_FIELD.exec(item) ?? []
    if (key) row.fields = { ...row.fields, [key.toLowerCase()]: value }
    else if (SALUTATION_PATTERN.test(item)) row.salutation = item
    else row.address = row.address ? `${row.address}\n${item}` : item
  }
  row.address &&= row.address.replace(WITHIN_LINE, ' ')
  return row
}
