/*
 * Writes the lists for a tax audit as CSV and describes them in an `index.xml`. Both are derived
 * from the same `AuditTable`, so file names, columns and their order agree. Separators and number
 * formats declared in the XML have to match what `csv` writes.
 */
import { csv, type Cell } from '../exports/csv'

/** A list for the auditor. Amounts are numbers, days are written DD.MM.YYYY, everything else is text. */
export interface AuditTable {
  name: string
  /**
   * The order of the keys is the order of the columns, and the cells of each row must follow it.
   */
  columns: Record<string, 'text' | 'amount' | 'day'>
  rows: Cell[][]
}

const COLUMN_TYPES = {
  text: '<AlphaNumeric/>',
  amount: '<Numeric><Accuracy>2</Accuracy></Numeric>',
  day: '<Date><Format>DD.MM.YYYY</Format></Date>',
}

export const fileNameOf = ({ name }: AuditTable) => `${name}.csv`

export const bytesOfTable = ({ columns, rows }: AuditTable) => csv([Object.keys(columns), ...rows])

/**
 * Replaces in a single pass, so the "&" of a new reference isn't escaped again: "A & B" becomes "A
 * &#38; B".
 */
const escaped = (text: string) => text.replace(/[<>&]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The `index.xml` from which the auditor's software learns the columns of each list. */
export function describeTables(supplier: { name: string; city: string }, year: string, tables: AuditTable[]) {
  // The range from 2 skips the heading that `bytesOfTable` puts into the first row. The validity
  // covers the whole calendar year.
  const describeTable = (table: AuditTable) => [
    '    <Table>',
    `      <URL>${fileNameOf(table)}</URL><Name>${table.name}</Name>`,
    `      <Validity><Range><From>01.01.${year}</From><To>31.12.${year}</To></Range></Validity>`,
    '      <UTF8/><DecimalSymbol>,</DecimalSymbol><DigitGroupingSymbol>.</DigitGroupingSymbol>',
    '      <Range><From>2</From></Range>',
    '      <VariableLength>',
    '        <ColumnDelimiter>;</ColumnDelimiter><TextEncapsulator>"</TextEncapsulator>',
    ...Object.entries(table.columns).map(
      ([name, type]) => `        <VariableColumn><Name>${name}</Name>${COLUMN_TYPES[type]}</VariableColumn>`,
    ),
    '      </VariableLength>',
    '    </Table>',
  ]
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<DataSet>',
    '  <Version>1.0</Version>',
    `  <DataSupplier><Name>${escaped(supplier.name)}</Name><Location>${escaped(supplier.city)}</Location><Comment/></DataSupplier>`,
    '  <Media>',
    `    <Name>Belege ${year}</Name>`,
    ...tables.flatMap(describeTable),
    '  </Media>',
    '</DataSet>',
  ].join('\n')
}
