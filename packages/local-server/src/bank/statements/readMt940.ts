import { isCalendarDay, periodDayIso } from '@vandrel/shared'
import { foreignCurrency, joinParts, oneLine, type Statement, type StatementLine } from './booking'

/** Value day, booking day, C or D (R before it takes one back), a letter of the currency, the amount. */
const LINE = /^(\d{2})(\d{2})(\d{2})(\d{4})?(R?)([CD])[A-Z]?(\d+),(\d{0,2})/

const LINE_WIDTH = 65
const PART_WIDTH = 27

/** Reads account statements in SWIFT's MT940, which banks also name .sta; null for any other text. */
export function readMt940(text: string): Statement[] | null {
  const fields = fieldsOf(text)
  if (!fields.some(({ tag }) => tag === '25') || !fields.some(({ tag }) => tag.startsWith('60'))) return null

  const statements: Statement[] = []
  let last: StatementLine | null = null
  let currency = {}
  for (const { tag, value } of fields) {
    if (tag.startsWith('60')) currency = foreignCurrency(/^[CD]\d{6}([A-Z]{3})/.exec(value)?.[1])
    if (tag === '25') statements.push({ account: oneLine(value) || null, lines: [], unread: 0 })
    if (tag === '86' && last) Object.assign(last, readDetails(value))
    last = tag === '61' ? readLine(value) : null
    const statement = statements.at(-1)
    if (last) statement?.lines.push(Object.assign(last, currency))
    else if (tag === '61' && statement) statement.unread += 1
  }
  return statements
}

/** Fields begin with their tag at the start of a line, and run on over the next ones. */
function fieldsOf(text: string) {
  const fields: { tag: string; value: string }[] = []
  for (const line of text.split(/\r?\n/)) {
    const [, tag, value] = /^:(\d{2}[A-Z]?):(.*)$/.exec(line) ?? []
    if (tag) fields.push({ tag, value: value! })
    else if (!/^-\}?$/.test(line) && fields.length > 0) fields.at(-1)!.value += `\n${line}`
  }
  return fields
}

function readLine(value: string): StatementLine | null {
  const [, year, month, day, booked, takenBack, side, euros, cents] = LINE.exec(value) ?? []
  if (!year) return null
  const isReceived = (side === 'C') !== (takenBack === 'R')
  const amount = Number(euros) * 100 + Number(cents!.padEnd(2, '0'))
  return {
    day: bookingDay(Number(year), Number(month), Number(day), booked),
    cents: isReceived ? amount : -amount,
    name: null,
    iban: null,
    purpose: '',
  }
}

/**
 * The booking day bears no year: it is that of the value day, but for the turn of the year. Banks count interest with
 * a 30 February, so the value day may be no day at all; then its month's first one stands in.
 */
function bookingDay(year: number, month: number, day: number, booked?: string): string {
  const value = { y: 2000 + year, m: month, d: day }
  if (!booked) return periodDayIso(isCalendarDay(value) ? value : { ...value, d: 1 })
  const [m, d] = [Number(booked.slice(0, 2)), Number(booked.slice(2))]
  const turn = month === 1 && m === 12 ? -1 : month === 12 && m === 1 ? 1 : 0
  return periodDayIso({ y: value.y + turn, m, d })
}

/** What German banks put into parts: ?20–?29 and ?60–?63 the purpose, ?31 the account, ?32 and ?33 the name. */
function readDetails(value: string): Partial<StatementLine> {
  if (!/^\d{3}\?/.test(value)) return { purpose: joinParts(value.split('\n'), LINE_WIDTH) }
  const parts = [...value.replaceAll('\n', '').matchAll(/\?(\d{2})([^?]*)/g)].map(([, key, text]) => ({
    key: key!,
    text: text!,
  }))
  const join = (wanted: RegExp) =>
    joinParts(
      parts.filter(({ key }) => wanted.test(key)).map(({ text }) => text),
      PART_WIDTH,
    )
  return {
    purpose: join(/^(2\d|6[0-3])$/),
    iban: join(/^31$/) || null,
    name: join(/^3[23]$/) || null,
  }
}
