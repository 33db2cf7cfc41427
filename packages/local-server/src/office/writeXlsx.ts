export interface Sheet {
  name: string
  columns: string[]
  /** The cells as the user saw them. */
  rows: string[][]
}

const SCHEMAS = 'http://schemas.openxmlformats.org'
const MAIN = `${SCHEMAS}/spreadsheetml/2006/main`
const RELATION = `${SCHEMAS}/officeDocument/2006/relationships`
const PART_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml'

/** Places in the list of cell styles; those of the number formats follow. */
const HEAD_STYLE = 1
const FIRST_NUMBER_STYLE = 2
/** The ids below are taken by the built-in formats. */
const FIRST_FORMAT_ID = 164
/** A spreadsheet keeps no more digits of a number. */
const DIGITS_MAX = 15

const GERMAN_NUMBER = /^(-?(?:0|[1-9]\d{0,2}(?:\.\d{3})*))(?:,(\d+))?(\s€)?$/

/**
 * A workbook of one sheet. Numbers and amounts become real numbers that look as they did, so that one can sum
 * them; all else is plain text, and so never a formula.
 */
export async function writeXlsx(sheet: Sheet): Promise<Uint8Array> {
  const { strToU8, zipSync } = await import('fflate')
  const { xml, numberFormats } = worksheetOf(sheet)
  const parts = {
    '[Content_Types].xml': `<Types xmlns="${SCHEMAS}/package/2006/content-types">
      <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
      <Default Extension="xml" ContentType="application/xml"/>
      <Override PartName="/xl/workbook.xml" ContentType="${PART_TYPE}.sheet.main+xml"/>
      <Override PartName="/xl/worksheets/sheet1.xml" ContentType="${PART_TYPE}.worksheet+xml"/>
      <Override PartName="/xl/styles.xml" ContentType="${PART_TYPE}.styles+xml"/>
    </Types>`,
    '_rels/.rels': relationships({ officeDocument: 'xl/workbook.xml' }),
    'xl/workbook.xml': `<workbook xmlns="${MAIN}" xmlns:r="${RELATION}">
      <sheets><sheet name="${escapeXml(sheetName(sheet.name))}" sheetId="1" r:id="worksheet"/></sheets>
    </workbook>`,
    'xl/_rels/workbook.xml.rels': relationships({ worksheet: 'worksheets/sheet1.xml', styles: 'styles.xml' }),
    'xl/worksheets/sheet1.xml': xml,
    'xl/styles.xml': stylesOf(numberFormats),
  }
  const packed = (part: string) => strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${part}`)
  return zipSync(Object.fromEntries(Object.entries(parts).map(([path, part]) => [path, packed(part)])))
}

function worksheetOf({ columns, rows }: Sheet) {
  const numberFormats: string[] = []

  function cellXml(text: string, column: number, line: number) {
    const place = `${columnName(column)}${line + 1}`
    // The first column names its row, also when it holds a year or an invoice number.
    const number = line > 0 && column > 0 ? readShownNumber(text) : null
    if (number) {
      if (!numberFormats.includes(number.format)) numberFormats.push(number.format)
      const style = FIRST_NUMBER_STYLE + numberFormats.indexOf(number.format)
      return `<c r="${place}" s="${style}"><v>${number.value}</v></c>`
    }
    const words = `<is><t xml:space="preserve">${escapeXml(text)}</t></is>`
    return text && `<c r="${place}" s="${line === 0 ? HEAD_STYLE : 0}" t="inlineStr">${words}</c>`
  }

  const lines = [columns, ...rows]
  const widths = columns.map((_, at) => {
    const longest = lines.reduce((most, cells) => Math.max(most, cells[at]?.length ?? 0), 8)
    return `<col min="${at + 1}" max="${at + 1}" width="${Math.min(60, longest + 3)}" customWidth="1"/>`
  })
  const data = lines.map(
    (cells, line) =>
      `<row r="${line + 1}">${cells.map((text, at) => cellXml(text, at, line)).join('')}</row>`,
  )
  const xml = `<worksheet xmlns="${MAIN}">
    <sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" state="frozen"/></sheetView></sheetViews>
    ${widths.length ? `<cols>${widths.join('')}</cols>` : ''}
    <sheetData>${data.join('')}</sheetData>
  </worksheet>`
  return { xml, numberFormats }
}

function readShownNumber(text: string) {
  const [, whole, decimals = '', euro] = GERMAN_NUMBER.exec(text) ?? []
  if (!whole || text.replace(/\D/g, '').length > DIGITS_MAX) return null
  return {
    value: Number(`${whole.replaceAll('.', '')}.${decimals}`),
    format: `#,##0${decimals && `.${'0'.repeat(decimals.length)}`}${euro ? '\\ "€"' : ''}`,
  }
}

function stylesOf(numberFormats: readonly string[]) {
  const formats = numberFormats.map(
    (code, at) => `<numFmt numFmtId="${FIRST_FORMAT_ID + at}" formatCode="${escapeXml(code)}"/>`,
  )
  const styles = numberFormats.map(
    (_, at) => `<xf numFmtId="${FIRST_FORMAT_ID + at}" applyNumberFormat="1"/>`,
  )
  return `<styleSheet xmlns="${MAIN}">
    ${formats.length ? `<numFmts>${formats.join('')}</numFmts>` : ''}
    <fonts><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts>
    <fills><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>
    <borders><border/></borders>
    <cellStyleXfs><xf/></cellStyleXfs>
    <cellXfs><xf/><xf fontId="1" applyFont="1"/>${styles.join('')}</cellXfs>
    <cellStyles><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>
  </styleSheet>`
}

function relationships(targets: Record<string, string>) {
  const links = Object.entries(targets).map(
    ([type, target]) => `<Relationship Id="${type}" Type="${RELATION}/${type}" Target="${target}"/>`,
  )
  return `<Relationships xmlns="${SCHEMAS}/package/2006/relationships">${links.join('')}</Relationships>`
}

/** A, B … Z, AA, AB … */
const columnName = (index: number): string =>
  (index >= 26 ? columnName(Math.floor(index / 26) - 1) : '') + String.fromCharCode(65 + (index % 26))

/** A workbook with another kind of name doesn't open. */
const sheetName = (name: string) =>
  name
    .replace(/[\\/?*[\]:'\s\p{Cc}]+/gu, ' ')
    .slice(0, 31)
    .trim() || 'Tabelle'

/** Control characters, which XML doesn't allow in any spelling, are left out. */
const escapeXml = (text: string) =>
  text
    .replace(/[^\P{Cc}\t\n\r]|[\uFFFE\uFFFF]/gu, '')
    .replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)
