/*
 * Checks the table's pure rules without mounting a card: reading and formatting cells, detecting
 * column types, sorting, filtering, chart labels and bars, and CSV output. Several tests chain the
 * functions as the data would flow, from detected formats through exported cells to the CSV text.
 */
import type { TableCell } from '@vandrel/shared/wire/figureCards'
import { expect, it } from 'vitest'
import { shortChartLabel, tableAsBars } from './tableAsBars'
import { detectColumnFormats, formatTableCell, parseNumericCell } from './tableCells'
import { csvFileName, exportCells, tableAsCsv } from './tableExport'
import { filterTableRows, sortTableRows } from './tableRows'

const rowsOf = (lines: TableCell[][]) => lines.map((cells, index) => ({ cells, index }))
/**
 * German currency formatting puts a hard blank before the euro sign; swapping it lets the expected
 * strings be typed with a plain one.
 */
const plain = (text: string) => text.replaceAll('\u00a0', ' ')

// A point before exactly three digits marks thousands if the part before it starts with 1 to 9:
// "1.234" is 1234, but "0.125" stays a fraction. A lone comma before three digits is a decimal
// mark, so "1,859 €" is 1.859. The sum 0.1 + 0.2 is cut to six decimals, leaves 0.3, and is shown
// as ordinary money.
it.each([
  ['1.234,56 €', 1234.56, '1.234,56 €'],
  ['- 1\u202f234,5 Euro', -1234.5, '-1.234,50 €'],
  ['\u221296,00 €', -96, '-96,00 €'],
  ['–96,00 €', -96, '-96,00 €'],
  ['1,234.56', 1234.56, '1.234,56 €'],
  ['1.234', 1234, '1.234,00 €'],
  ['1,234,567', 1234567, '1.234.567,00 €'],
  ['1,859 €', 1.859, '1,859 €'],
  ['1.001,8500', 1001.85, '1.001,8500 €'],
  ['0.125', 0.125, '0,125 €'],
  [1.859, 1.859, '1,859 €'],
  [0.1 + 0.2, 0.1 + 0.2, '0,30 €'],
  ['01067', null, '01067'],
  ['15.01.2024', null, '15.01.2024'],
  ['4111111111111111111', null, '4111111111111111111'],
  ['12 Stück', null, '12 Stück'],
  ['', null, '–'],
])('reads %j as %j and shows it as %j', (cell, number, shown) => {
  expect(parseNumericCell(cell)).toBe(number)
  expect(plain(formatTableCell(cell, { numeric: true, money: true }))).toBe(shown)
})

it('takes a column for numbers only if all of it is, and never the first', () => {
  const formats = detectColumnFormats({
    columns: ['Jahr', 'Kosten', 'Offen', 'Vorjahr', 'Gemischt', 'Leer'],
    rows: [
      [2024, 5, '3 EUR', 1200, 1, ''],
      [2025, null, 4, '3400', 'viele'],
    ],
  })
  // "Kosten" is money by its header, "Offen" by the "EUR" in one cell. "Vorjahr" is exempt from
  // the headers whose bare digits are names, and the second row's absent last cell counts as
  // empty.
  expect(formats.map(({ numeric, money }) => (money ? 'money' : numeric ? 'number' : 'text')).join(' ')).toBe(
    'text money money number text text',
  )
})

it('leaves digits that name something as they are, in the table as in the chart', () => {
  const columns = ['Lieferant', 'Jahr', 'Rechnungsnr.', 'Gegenkonto', 'Kostenstelle', 'PLZ', 'Steuerjahr']
  const cells = ['Vogt', '1.200,00 €', '4410', 70000, 1200, '74348', 2026]
  // The row appears twice because a chart column needs at least two filled cells.
  const table = { columns, rows: [cells, cells] }
  const [shown] = exportCells(rowsOf(table.rows), detectColumnFormats(table))
  expect(shown!.map(plain)).toEqual(cells.map(String))
  // The search runs from the last column backwards and passes over those whose bare digits are
  // names. "Jahr" is such a header too, but "1.200,00 €" is not bare digits, so it counts as
  // numeric.
  expect(tableAsBars(table)?.valueLabel).toBe('Jahr')
})

// Dates become sortable numbers: 28.12.2025 is 20251228 and 1.2.2026 is 20260201; "März 2026" is
// 20260300. Empty cells tie with each other, as do "öl" and "Öl" after lowercasing, so the stable
// sort keeps their delivered order in both directions.
it.each<[TableCell[], TableCell[], TableCell[]]>([
  [
    ['–', '900,00 €', null, '1.200,00 €'],
    ['900,00 €', '1.200,00 €', '–', null],
    ['1.200,00 €', '900,00 €', '–', null],
  ],
  [
    ['1.2.2026', '28.12.2025'],
    ['28.12.2025', '1.2.2026'],
    ['1.2.2026', '28.12.2025'],
  ],
  [
    ['April 2026', 'Dezember 2025', 'März 2026'],
    ['Dezember 2025', 'März 2026', 'April 2026'],
    ['April 2026', 'März 2026', 'Dezember 2025'],
  ],
  [
    ['Zange', 'öl', 3, 'Öl'],
    [3, 'öl', 'Öl', 'Zange'],
    ['Zange', 'öl', 'Öl', 3],
  ],
])('sorts %j both ways', (cells, up, down) => {
  const sorted = (direction: 'asc' | 'desc') =>
    sortTableRows(rowsOf(cells.map((cell) => [cell])), { column: 0, direction }).map((row) => row.cells[0])
  expect([sorted('asc'), sorted('desc')]).toEqual([up, down])
})

it('filters by every word, with or without accents, and by sums as they are shown', () => {
  const rows = rowsOf([
    ['Lackwerk Süd', 1234.5],
    ['Café Süd', null],
  ])
  const formats = [
    { numeric: false, money: false },
    { numeric: true, money: true },
  ]
  const found = (text: string) => filterTableRows(rows, text, formats)
  expect(found(' SUD cafe')).toEqual([rows[1]])
  // An empty cell is searched as the dash it shows, never as the word null.
  expect(found('null')).toEqual([])
  expect(found('1.234,50')).toEqual([rows[0]])
})

// There is no thirteenth month, so "2024-13" stays as it is. A name that is nothing but a legal
// form is kept, since removing it would leave no label. The last name has 20 characters and is cut
// to 17 plus the ellipsis.
it.each([
  ['2024-03', 'Mär'],
  ['März', 'Mär'],
  ['2024-13', '2024-13'],
  ['Vogt GmbH & Co. KG', 'Vogt'],
  ['Huber, UG (haftungsbeschränkt)', 'Huber'],
  ['Mayr e. K.', 'Mayr'],
  ['SEHAG Bau AG', 'SEHAG Bau'],
  ['GmbH', 'GmbH'],
  ['Beschlagzentrum Vogt', 'Beschlagzentrum V…'],
])('labels the bar of %j with %j', (text, label) => expect(shortChartLabel(text)).toBe(label))

it('draws the last column that has anything to show, for 2 to 36 rows', () => {
  const columns = ['Wer', 'Summe', 'Offen']
  const tableOf = (length: number) => ({
    columns,
    rows: Array.from({ length }, (_, at) => ['Vogt', at - 0.5, 0]),
  })
  expect(tableAsBars(tableOf(2))).toMatchObject({
    valueLabel: 'Summe',
    unit: 'eur',
    bars: [{ value: -0.5 }, { value: 0.5 }], // also in their sum
  })
  expect([1, 36, 37].map((length) => !!tableAsBars(tableOf(length)))).toEqual([false, true, false])
})

it('draws no bar for the row in which a table is added up', () => {
  // The sum row is recognised through its asterisks and colon, while "Summer & Sohn" stays because
  // a letter follows "Summe".
  const rows = [
    ['Holz', 1200],
    ['Summer & Sohn', 800],
    ['**Summe:**', 2000],
  ]
  expect(tableAsBars({ columns: ['Wer', 'Betrag'], rows })?.bars.map(({ value }) => value)).toEqual([
    1200, 800,
  ])
})

it('writes a CSV in which no text runs as a formula and numbers stay numbers', () => {
  const table = {
    columns: ['=Wer', 'Menge', 'Preis'],
    rows: [
      ['=1+1', -1200.5, 1200.5],
      ['-2+3; "x"', null],
      ['+49 171 5', '@'],
    ],
  }
  const cells = exportCells(rowsOf(table.rows), [
    { numeric: false, money: false },
    { numeric: true, money: false },
    { numeric: true, money: true },
  ])
  // Numbers stay unquoted, and the amount's hard blank has become a plain one. The "@" stands in a
  // numeric column but cannot be read as a number, so it is treated as text. The last empty entry
  // comes from the closing line break.
  expect(tableAsCsv(table.columns, cells).split('\r\n')).toEqual([
    `\uFEFF"'=Wer";"Menge";"Preis"`,
    `"'=1+1";-1.200,5;1.200,50 €`,
    `"'-2+3; ""x""";"";""`,
    `"'+49 171 5";"'@";""`,
    '',
  ])
  expect([csvFileName('Umsätze 2024 / Q1'), csvFileName('€'), csvFileName()]).toEqual([
    'umsaetze-2024-q1.csv',
    'tabelle.csv',
    'tabelle.csv',
  ])
})
