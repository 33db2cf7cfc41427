import {
  addDays,
  addMonths,
  docTypeById,
  parseAmount,
  parseDateText,
  todayIso,
  type FieldDef,
} from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { LABELS } from './factLabels'
import { amountsIn, findSums, type InvoiceSums } from './findSums'
import { readPaymentTerms } from './paymentTerms'
import type { TextLine } from './pdfReader'

export interface FoundFact {
  key: string
  label: string
  type: FieldDef['type']
  /** As it is shown and edited: an ISO date, an amount with a decimal comma, else the text itself. */
  value: string
  confidence: number
  line: TextLine
}

const FIRM =
  /\b(gmbh|mbh|ag|kg|ohg|ug|gbr|amt|finanzamt|(?:landes)?finanzkasse|stadtwerke|sparkasse|bank|versicherung)\b|\be\.\s?k\./i
/** A line with words is no value below its heading, but the first position of a table. */
const POSITION = /(?<!\p{L})(?!euro)\p{L}{4}/iu
const NUMBER = /^[\s:.#-]*((?:[A-Z]{1,4} )?[\p{L}\w./-]*\d[\p{L}\w/-]*)/u
const PAYMENT =
  /^(?!.*(?:verzug|mahn|\berhalten\b)).*(?:zahl(?:bar|ung|en)|überweis|begleich|\bausgleich\b|fällig|tagen? netto|skonto)/i
const MAX_TERM_LINES = 4
/** The next line still belongs to the payment term. */
const TERM_GOES_ON = /^\d+(?:\.\s?\d|\s?tage)|skonto|tagen? netto/i
const OBJECTION_MONTH =
  /\b(?:ein|wider)spruch\b.{0,200}\beine[ns] monats?\b|\beines monats\b.{0,80}\b(?:ein|wider)spruch\b/i
const OBJECTION_WEEKS =
  /\b(?:ein|wider)spruch (?:innerhalb|binnen) (?:von )?zwei wochen\b|\bzwei wochen\b.{0,80}\b(?:ein|wider)spruch\b/i
/** „Bad Urach, den 2. Januar 2027“ */
const PLACE_AND_DAY = /^\p{Lu}[\p{L}. -]+, (?:den )?\d{1,2}\.\s?(?:\d{1,2}\.|\p{L}{3,9}\.?)\s?\d{2,4}$/u
const FOREIGN = /\b(?:CHF|USD|GBP|DKK|SEK|NOK|PLN|CZK|HUF)\b/
/** No guess is sure enough to go unchecked. */
const LIKELY = 0.8

/** The firm that reads, by what its letterhead shows. */
export type OwnFirm = Pick<CompanyRecord, 'name' | 'vatId' | 'taxNumber'>

/** Courts and offices set a day to answer, too. */
const REPLY_BY = docTypeById('brief').fields.find(({ key }) => key === 'reply_by')!

/** Guesses what the schema of a type asks for. */
export function findFacts(docType: string, lines: readonly TextLine[], own: OwnFirm): FoundFact[] {
  const sums = findSums(lines)
  // Offices put our tax number on all they send.
  const letterhead = ['rechnung', 'gutschrift', 'mahnung'].includes(docType)
    ? findOwnLetterhead(lines, own)
    : null
  const { fields } = docTypeById(docType)
  const facts = (docType === 'bescheid' ? [...fields, REPLY_BY] : fields).flatMap((field): FoundFact[] => {
    const sum = sums?.[field.key as keyof InvoiceSums]
    const found = sum
      ? { value: asWritten(sum.amount), line: sum.line, confidence: LIKELY }
      : (field.key === 'sender' && letterhead) || findFact(field, lines, own.name)
    return found ? [{ key: field.key, label: field.label, type: field.type, ...found }] : []
  })
  const reckoned = [
    ...paymentFacts(docType, lines, facts),
    ...objectionFact(docType, lines, facts),
    ...reminderFact(docType, lines, facts),
  ]
  return [...facts.filter(({ key }) => !reckoned.some((fact) => fact.key === key)), ...reckoned]
}

type Found = Pick<FoundFact, 'value' | 'confidence' | 'line'>

function findFact(field: FieldDef, lines: readonly TextLine[], ownName: string): Found | null {
  if (field.key === 'sender' || field.key === 'counterparty') return findSender(lines, ownName)
  if (field.key === 'currency') return findCurrency(lines)
  const pattern = LABELS[field.key]
  const byLabel =
    pattern && (findByLabel(field, pattern, lines) ?? findByLabel(field, pattern, wrappedLines(field, lines)))
  if (byLabel) return byLabel
  if (field.type === 'iban') return findPattern(lines, /\b[A-Z]{2}\d{2}(?: ?\w{4}){3,7}(?: ?\w{1,3})?\b/)
  if (field.type === 'vat_id') return findPattern(lines, /\bDE ?\d{9}\b/)
  // A document that names no date by its label mostly carries only its own, or names the place before it.
  if (field.type === 'date' && field.required) {
    const placed = lines.filter(({ text }) => PLACE_AND_DAY.test(text))
    return firstValue(field, placed, 0.6) ?? firstValue(field, lines, 0.6)
  }
  return null
}

/** „Bitte antworten Sie uns | bis zum 15.01.“: in a letter's sentences the day may stand on the next line. */
const wrappedLines = ({ key }: FieldDef, lines: readonly TextLine[]) =>
  ['reply_by', 'due_date', 'payment_due', 'objection_deadline'].includes(key)
    ? lines.map((line, at) => {
        const next = lines[at + 1]?.text ?? ''
        const goesOn = key === 'due_date' ? /^\p{Ll}/u.test(next) : !/[.!?]$/.test(line.text)
        return goesOn ? { ...line, text: `${line.text} ${next}` } : line
      })
    : []

function findByLabel(field: FieldDef, pattern: RegExp, lines: readonly TextLine[]): Found | null {
  for (const [at, line] of lines.entries()) {
    const match = pattern.exec(line.text)
    if (!match) continue
    // „fällig 5.3.“, „2 % Skonto“: dates and percentages may be part of the words that name them.
    const isWithin = field.type === 'date' || field.type === 'percent'
    // „Rechnungsdatum 5.3., fällig 19.3.“: of several dates in a line, each stands behind its own words.
    const behind = line.text.slice(match.index + match[0].length)
    const named = field.type === 'date' ? readValue(field, behind) : null
    const value = named ?? readValue(field, isWithin ? line.text : behind)
    if (value !== null) return { value, line, confidence: 0.8 }
    // In a table the value may stand below its heading.
    const below = lines[at + 1]
    const isCell = below && field.type !== 'text' && !(field.type === 'money' && POSITION.test(below.text))
    const next = isCell ? readValue(field, below.text) : null
    if (next !== null && below) return { value: next, line: below, confidence: 0.65 }
  }
  return null
}

const asWritten = (amount: number) => amount.toFixed(2).replace('.', ',')

function readValue({ key, type }: FieldDef, text: string): string | null {
  if (type === 'text' && key.endsWith('_number') && key !== 'file_number')
    return NUMBER.exec(text)?.[1] ?? null
  switch (type) {
    case 'money': {
      const amount = amountsIn(text).at(-1)
      return amount ? asWritten(amount) : null
    }
    case 'date':
      return parseDateText(text)
    case 'percent':
      return /(?<!\d)(\d+(?:,\d+)?)\s*%/.exec(text)?.[1] ?? null
    case 'number':
      return /\d+/.exec(text)?.[0] ?? null
    case 'text':
      return (
        /^[\s:.#-]*(\S.*)$/
          .exec(text)?.[1]
          ?.split(/\s{3,}|\s(?=\p{L}[\p{L}-]*:)/u)[0]
          ?.trim()
          .slice(0, 120) || null
      )
    default:
      return null
  }
}

/**
 * Our name often stands on top of what others send us, too. But no bill of theirs shows our tax number, and beside our VAT
 * id it shows their own, or calls it the customer's.
 */
function findOwnLetterhead(lines: readonly TextLine[], { name, vatId, taxNumber }: OwnFirm): Found | null {
  const top = lines.filter(({ text }) => text).slice(0, 3)
  const line = top.find(({ text }) => isOwn(text, name) || FIRM.test(text))
  if (!line || !isOwn(line.text, name)) return null
  const issuer = lines.filter(({ text }) => !OF_CUSTOMER.test(text)).map(({ text }) => withoutSpaces(text))
  const shows = (number: string | null) =>
    !!number && issuer.some((text) => text.includes(withoutSpaces(number)))
  const vatIds = issuer.flatMap((text) => text.match(/DE\d{9}(?!\d)/g) ?? [])
  const isOurs = shows(taxNumber) || (shows(vatId) && new Set(vatIds).size < 2)
  return isOurs ? { value: name, line, confidence: LIKELY } : null
}

const OF_CUSTOMER = /\b(ihre?|kunden?)\b|empfänger/i

const withoutSpaces = (text: string) => text.replaceAll(/\s/g, '')

/** The first line that names a firm or an office, as letterheads do; else the first line of all. */
function findSender(lines: readonly TextLine[], ownName: string): Found | null {
  const head = lines.filter(({ text }) => text && !isOwn(text, ownName)).slice(0, 30)
  const firm = head.find(({ text }) => FIRM.test(text) && text.length < 90)
  if (!firm) return null
  const value = firm.text
    .split(/\s[·|•]\s|,\s|\s{3,}/)[0]!
    .replace(/^(absender|name|firma|von|from)\s*:\s*/i, '')
  return { value: value.trim(), line: firm, confidence: 0.7 }
}

const isOwn = (text: string, ownName: string) =>
  ownName !== '' && text.toLowerCase().includes(ownName.toLowerCase())

function findPattern(lines: readonly TextLine[], pattern: RegExp): Found | null {
  for (const line of lines) {
    const value = pattern.exec(line.text)?.[0]
    if (value) return { value, line, confidence: 0.8 }
  }
  return null
}

/** Other money than euros, on a paper that names no euros beside it. */
function findCurrency(lines: readonly TextLine[]): Found | null {
  if (lines.some(({ text }) => /€|\beuro?\b/i.test(text))) return null
  const [line] = lines.filter(({ text }) => amountsIn(text).length > 0 && FOREIGN.test(text))
  const value = line && FOREIGN.exec(line.text)?.[0]
  return value ? { value, line, confidence: LIKELY } : null
}

function firstValue(field: FieldDef, lines: readonly TextLine[], confidence: number): Found | null {
  for (const line of lines) {
    const value = readValue(field, line.text)
    if (value !== null) return { value, line, confidence }
  }
  return null
}

/** „Zahlbar in 14 Tagen“ names no day, and of two days in a line one is that of the discount. */
function paymentFacts(docType: string, lines: readonly TextLine[], facts: readonly FoundFact[]): FoundFact[] {
  // A reminder counts from its own day, the first on it.
  const ownDay = docType === 'mahnung' && lines.map(({ text }) => parseDateText(text)).find(Boolean)
  const from = facts.find(({ key }) => key === 'invoice_date')?.value || ownDay
  if (!from) return []
  const found = lines.flatMap((line, at) => {
    if (!PAYMENT.test(line.text)) return []
    const terms = lines.slice(at, at + MAX_TERM_LINES).map(({ text }) => text)
    const end = terms.findIndex((text, index) => index > 0 && !TERM_GOES_ON.test(text))
    return { line, ...readPaymentTerms(terms.slice(0, end < 0 ? undefined : end).join(' '), from) }
  })
  return docTypeById(docType).fields.flatMap(({ key, label, type }) => {
    const part = ({ due_date: 'due', skonto_date: 'discount' } as const)[key]
    const term = part && found.find((one) => one[part])
    return term ? { key, label, type, value: term[part]!, confidence: LIKELY, line: term.line } : []
  })
}

/** „Offener Betrag 119,00, Mahngebühr 5,00, zu zahlen 124,00“: a reminder asks for the sum that has its fee in it. */
function reminderFact(docType: string, lines: readonly TextLine[], facts: readonly FoundFact[]): FoundFact[] {
  const field = docTypeById(docType).fields.find(({ key }) => key === 'amount_due')
  const [fee, asked] = ['fee', 'amount_due'].map((wanted) =>
    parseAmount(facts.find(({ key }) => key === wanted)?.value),
  )
  if (!field || !fee) return []
  const sums = lines.flatMap((line) =>
    amountsIn(line.text).map((amount) => ({ line, value: asWritten(amount) })),
  )
  const withoutFee = asked ? [asked] : sums.map(({ value }) => parseAmount(value)!)
  const withFee = new Set(withoutFee.map((sum) => asWritten(sum + fee)))
  const total = sums.find(({ value }) => withFee.has(value))
  return total ? [{ ...field, ...total, confidence: LIKELY }] : []
}

/**
 * Most notices name no day, but a month from when they count as received: four days after their own. A court or a fine
 * gives two weeks from the delivery, which may have been on that very day.
 */
function objectionFact(
  docType: string,
  lines: readonly TextLine[],
  facts: readonly FoundFact[],
): FoundFact[] {
  const field = docTypeById(docType).fields.find(({ key }) => key === 'objection_deadline')
  const from = facts.find(({ key }) => key === 'notice_date')?.value
  if (!field || !from || facts.some(({ key }) => key === field.key)) return []
  const text = lines.map((line) => line.text).join(' ')
  const isMonth = OBJECTION_MONTH.test(text)
  const line =
    (isMonth || OBJECTION_WEEKS.test(text)) && lines.find((one) => /(ein|wider)spruch/i.test(one.text))
  const value = isMonth ? addMonths(addDays(from, 4), 1) : addDays(from, 14)
  // In an old archive nobody can object any more.
  return line && value >= todayIso() ? [{ ...field, value, confidence: 0.6, line }] : []
}
