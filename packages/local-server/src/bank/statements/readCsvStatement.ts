import { isRecord, parseDateText, parseWrittenDay, parseLooseAmount, toCents } from '@vandrel/shared'
import { CSV_FIELDS, type CsvField, type CsvMapping, type CsvPreview } from '@vandrel/shared/wire/bank'
import { readCsv, type CsvTable } from '../../imports/readCsv'
import { foreignCurrency, oneLine, type Statement, type StatementLine } from './booking'

const SAMPLE_ROWS = 3

/** By what banks call their columns, the likeliest first. */
const HEADERS: [CsvField, RegExp][] = [
  ['bookingDate', /^(buchung(stag|sdatum)?|datum|booking date)$/i],
  ['valueDate', /^(wertstellung|valuta)/i],
  ['side', /^(soll\/haben|s\/h|kennzeichen)/i],
  ['debit', /^(soll|ausgang|belastung)\b/i],
  ['credit', /^(haben|eingang|gutschrift)\b/i],
  ['amount', /^(betrag|umsatz in|umsatz$)/i],
  ['currency', /^w(ä|ae)hrung/i],
  ['iban', /\biban\b|^kontonummer/i],
  ['name', /auftraggeber|beg(ü|ue)nstigte|empf(ä|ae)nger|zahlungspflichtige|^name/i],
  ['purpose', /verwendungszweck|^zweck/i],
  ['purpose', /^buchungstext/i],
]

/** Columns that tell of the firm's own account, and not of the other side. */
const OWN = /auftrag(s|geber)konto|kontoinhaber|^eigene/i

/**
 * What banks write beside a balance, or a booking to come. That comes again once it is made, with another day or purpose.
 */
const NO_BOOKING = /^((umsatz )?vorgemerkt|(anfangs|end)saldo)$/i

/** What the columns of a statement in CSV form seem to hold; null for any other text. */
export function previewCsv(text: string): CsvPreview | null {
  const table = tableOf(text)
  if (!table) return null
  const mapping: CsvMapping = {}
  for (const [field, header] of HEADERS) {
    if (Object.values(mapping).includes(field)) continue
    const free = table.columns.filter(
      (column) => column && !mapping[column] && !OWN.test(column) && header.test(column),
    )
    // Some banks name payer and payee in columns of their own.
    for (const column of field === 'name' ? free : free.slice(0, 1)) mapping[column] = field
  }
  const sample = table.rows.slice(0, SAMPLE_ROWS).map(({ cells }) => cells)
  return { columns: table.columns.slice(0, table.columns.findLastIndex(Boolean) + 1), sample, mapping }
}

/** Rows without a day or an amount are only counted. */
export function readCsvStatement(text: string, mapping: CsvMapping): Statement | null {
  const table = tableOf(text)
  if (!table) return null
  const columnsOf = (field: CsvField) =>
    table.columns.flatMap((column, at) => (mapping[column] === field ? [at] : []))
  const places = Object.fromEntries(CSV_FIELDS.map((field) => [field, columnsOf(field)])) as Places
  const rows = table.rows.filter(({ cells }) => !cells.some((cell) => NO_BOOKING.test(cell.trim())))
  const lines = rows.flatMap(({ cells }) => readRow(cells, places) ?? [])
  return { account: null, lines, unread: rows.length - lines.length }
}

type Places = Record<CsvField, number[]>

function readRow(cells: string[], places: Places): StatementLine | null {
  const all = (field: CsvField) => places[field].map((at) => cells[at]?.trim() ?? '').filter(Boolean)
  const first = (field: CsvField) => all(field)[0] ?? null
  // Some banks name the year only beside the value day.
  const today = parseDateText(first('valueDate') ?? '') ?? undefined
  const day = parseWrittenDay(first('bookingDate') ?? '', today ? 'nearby' : 'past', { today })
  const cents = centsOf(first)
  if (!day || cents === null) return null
  // Of payer and payee, the other side is the one whose money it was, or who got it.
  const name = cents < 0 ? all('name').at(-1) : first('name')
  const iban = first('iban')?.replace(/\s/g, '') ?? null
  const purpose = oneLine(all('purpose').join(' '))
  return { day, cents, name: name ?? null, iban, purpose, ...foreignCurrency(first('currency')) }
}

function centsOf(cell: (field: CsvField) => string | null): number | null {
  const read = (field: CsvField) => {
    const euros = parseLooseAmount(cell(field))
    return euros === null ? null : toCents(euros)
  }
  const amount = read('amount')
  if (amount !== null) return /^(s|soll|d|debit)$/i.test(cell('side') ?? '') ? -Math.abs(amount) : amount
  const [debit, credit] = [read('debit'), read('credit')]
  if (debit === null && credit === null) return null
  return Math.abs(credit ?? 0) - Math.abs(debit ?? 0)
}

/**
 * Banks write a few lines about the account before the table, such as "Saldo;1.000,00;EUR". Its head is the first line of
 * three texts or more, if none names the booking day.
 */
function tableOf(text: string): CsvTable | null {
  const lines = text.replace(/^\uFEFF/, '').split(/\r\n?|\n/)
  const textsOf = (line: string, separator: string) =>
    line.split(separator).flatMap((cell) => cell.replaceAll('"', '').trim() || [])
  const rows = lines.map((line) =>
    [';', '\t', ','].map((separator) => textsOf(line, separator)).find(({ length }) => length >= 3),
  )
  const named = rows.findIndex((texts) => texts?.some((text) => HEADERS[0]![1].test(text)))
  const head = named < 0 ? rows.findIndex((texts) => texts) : named
  const table = head < 0 ? null : readCsv(lines.slice(head).join('\n'))
  return table && { ...table, columns: table.columns.map((name, at) => name || nameOfSides(table, at)) }
}

/** Cooperative banks mark each amount with S or H in a column without a name. */
function nameOfSides({ rows }: CsvTable, at: number) {
  const marks = rows.flatMap(({ cells }) => cells[at]?.trim() || [])
  return marks.length > 0 && marks.every((mark) => /^[SH]$/.test(mark)) ? 'S/H' : ''
}

/** Checks the mapping of a request; columns that the file lacks do no harm. */
export function mappingOf(value: unknown): CsvMapping {
  const entries = Object.entries(isRecord(value) ? value : {})
  return Object.fromEntries(entries.filter((entry): entry is [string, CsvField] => isField(entry[1])))
}

const isField = (value: unknown): value is CsvField => CSV_FIELDS.includes(value as CsvField)
