import { XMLParser } from 'fast-xml-parser'
import { isRecord, parseDateText, toCents } from '@vandrel/shared'
import { foreignCurrency, oneLine, type Statement, type StatementLine } from './booking'

/** Elements that may come more than once, so that one of them is a list too. */
const LISTS = new Set(['Stmt', 'Ntry', 'NtryDtls', 'TxDtls', 'Ustrd', 'AddtlTxInf'])

/** Without `jPath: false` the parser spells out the whole path for every element: long names then cost minutes. */
const parser = new XMLParser({
  removeNSPrefix: true,
  parseTagValue: false,
  ignoreAttributes: false, // the currency is one
  htmlEntities: true,
  jPath: false,
  isArray: (name) => LISTS.has(name),
})

/** Reads account statements in the XML of ISO 20022 (CAMT.053, in all its versions); null for any other text. */
export function readCamt(xml: string): Statement[] | null {
  let tree: unknown
  try {
    tree = parser.parse(xml)
  } catch {
    return null
  }
  const statements = at(tree, 'Document', 'BkToCstmrStmt', 'Stmt')
  if (!Array.isArray(statements)) return null
  return statements.map((statement) => {
    const booked = list(at(statement, 'Ntry')).filter(isBooked)
    const lines = booked.flatMap((entry) => readEntry(entry) ?? [])
    return {
      account: text(at(statement, 'Acct', 'Id', 'IBAN')) ?? text(at(statement, 'Acct', 'Id', 'Othr', 'Id')),
      lines,
      unread: booked.length - lines.length,
    }
  })
}

const isBooked = (entry: unknown) =>
  (text(at(entry, 'Sts', 'Cd')) ?? text(at(entry, 'Sts')) ?? 'BOOK') === 'BOOK'

/** Null for an entry that says no day or no amount. */
function readEntry(entry: unknown): StatementLine | null {
  const booked = text(at(entry, 'BookgDt', 'Dt')) ?? text(at(entry, 'BookgDt', 'DtTm'))
  const day = parseDateText(booked ?? text(at(entry, 'ValDt', 'Dt')) ?? '')
  const amount = Number(text(at(entry, 'Amt')) ?? NaN)
  if (!day || !Number.isFinite(amount)) return null

  // An entry of several payments is one booking: its purposes are joined, but it has no one other side.
  const payments = list(at(entry, 'NtryDtls')).flatMap((details) => list(at(details, 'TxDtls')))
  const isReceived = text(at(entry, 'CdtDbtInd')) !== 'DBIT'
  const side = isReceived ? 'Dbtr' : 'Cdtr'
  const parties = payments.length === 1 ? at(payments[0], 'RltdPties') : undefined
  const purposes = payments.flatMap((payment) => [
    ...list(at(payment, 'RmtInf', 'Ustrd')).map(text),
    text(at(payment, 'RmtInf', 'Strd', 'CdtrRefInf', 'Ref')),
  ])
  const purpose = purposes.filter(Boolean).join(' ') || text(at(entry, 'AddtlNtryInf')) || ''
  return {
    day,
    cents: toCents(isReceived ? amount : -amount),
    name: text(at(parties, side, 'Nm')) ?? text(at(parties, side, 'Pty', 'Nm')),
    iban: text(at(parties, `${side}Acct`, 'Id', 'IBAN')),
    purpose: oneLine(purpose),
    ...foreignCurrency(text(at(entry, 'Amt', '@_Ccy'))),
  }
}

const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

const at = (value: unknown, ...path: string[]): unknown =>
  path.reduce<unknown>((inner, name) => (isRecord(inner) ? inner[name] : undefined), value)

/** An element with attributes is a record that holds its text under this name. */
function text(value: unknown): string | null {
  const inner = isRecord(value) ? value['#text'] : value
  return typeof inner === 'string' ? inner.trim() || null : null
}
