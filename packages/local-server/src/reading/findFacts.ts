import { docTypeById, meantYearOf, parseDateText, parseWrittenDay, type FieldDef } from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { LABELS } from './factLabels'
import { amountsIn, asWritten, findSums, lastAmountIn, type InvoiceSums } from './findSums'
import type { TextLine } from './pdfReader'
import { isWithDiscount, LIKELY, reckonFacts, type FoundFact } from './reckonFacts'

const FIRM =
  /\b(gmbh|mbh|ag|kg|ohg|ug|gbr|amt|finanzamt|(?:landes)?finanzkasse|stadtwerke|sparkasse|bank|versicherung)\b|\be\.\s?k\./i
/** A line with words is no value below its heading, but the first position of a table. */
const POSITION = /(?<!\p{L})(?!euro)\p{L}{4}/iu
const NUMBER = /^[\s:.#-]*((?:[A-Z]{1,4} )?[\p{L}\w./-]*\d[\p{L}\w/-]*)/u
/** „Bad Urach, den 2. Januar 2027“ */
const PLACE_AND_DAY = /^\p{Lu}[\p{L}. -]+, (?:den )?\d{1,2}\.\s?(?:\d{1,2}\.|\p{L}{3,9}\.?)\s?\d{2,4}$/u
/** Of a credit note, which mostly names the day of its bill, too. */
const OWN_DAY = /\b(?:gutschrifts?-?datum|(?<!-)datum)\b|\bgutschrift\b((?!rechnung).)*?\bvom\b/i
const FOREIGN = /\b(?:CHF|USD|GBP|DKK|SEK|NOK|PLN|CZK|HUF)\b/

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
      : (field.key === 'sender' && letterhead) ||
        (docType === 'gutschrift' &&
          field.key === 'invoice_date' &&
          (findByLabel(field, OWN_DAY, lines) ?? findPlacedDay(field, lines))) ||
        findFact(field, lines, own.name)
    return found ? [{ key: field.key, label: field.label, type: field.type, ...found }] : []
  })
  const reckoned = reckonFacts(docType, lines, facts)
  const all = [...facts.filter(({ key }) => !reckoned.some((fact) => fact.key === key)), ...reckoned]
  return isWithDiscount(all) ? all.filter(({ key }) => key !== 'amount_due') : all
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
    const others = lines.filter(({ text }) => !UNTIL.test(text))
    return findPlacedDay(field, lines) ?? firstValue(field, others, 0.6)
  }
  return null
}

const findPlacedDay = (field: FieldDef, lines: readonly TextLine[]) =>
  firstValue(
    field,
    lines.filter(({ text }) => PLACE_AND_DAY.test(text)),
    0.6,
  )

/** A day to come is never a paper's own. */
const UNTIL = /(?<!\p{L})(?:bis|fällig|spätestens)(?!\p{L})/iu

/** How a line goes on where a sentence breaks before the value or its name, by the field; else as long as it has no end. */
const CONTINUATION: Record<string, RegExp> = {
  due_date: /^\p{Ll}/u,
  skonto_percent: /^%?\s?skonto\b/i,
  // „Gewährleistung bis 13.05.2028 | Frist: 14 Tage“ are two.
  fix_by: /^[\p{Ll}\d]/u,
  // „Zahlbar bis 15.02.2027 | Gegen diesen Bescheid ist der Einspruch zulässig“ as well.
  objection_deadline: /^(?:\p{Ll}|\d|(?:Ein|Wider)spruch)/u,
}

/** „Bitte antworten Sie uns | bis zum 15.01.“: in a letter's sentences the day may stand on the next line. */
const wrappedLines = ({ key }: FieldDef, lines: readonly TextLine[]) =>
  ['reply_by', 'fix_by', 'due_date', 'payment_due', 'objection_deadline', 'skonto_percent'].includes(key)
    ? lines.map((line, at) => {
        const next = lines[at + 1]?.text ?? ''
        const goesOn = CONTINUATION[key]?.test(next) ?? !/[.!?]$/.test(line.text)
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
    const named =
      field.type === 'date' ? (dayWithoutYear(field, behind, lines) ?? readValue(field, behind)) : null
    const value = named ?? readValue(field, isWithin ? line.text : behind)
    if (value !== null) return { value, line, confidence: 0.8 }
    // In a table the value may stand below its heading.
    const below = lines[at + 1]
    const isCell = below && field.type !== 'text' && !(field.type === 'money' && POSITION.test(below.text))
    const next = isCell
      ? readValue(field, field.type === 'date' ? dayBelow(line.text, match, below.text) : below.text)
      : null
    if (next !== null && below) return { value: next, line: below, confidence: 0.65 }
  }
  return null
}

/** „bis 08.01.“, „bis zum 8. Januar“; „8. Januar 2027“ has its year. */
const WITHOUT_YEAR = /^\D{0,20}(\d{1,2}\.\s?(?:\d{1,2}\.|\p{L}{3,9}))(?!\p{L}|\s?\d)/u

/** Of a day to come, letters often leave out the year. Else the next full date would pass for it, as that of a visit. */
function dayWithoutYear({ label }: FieldDef, behind: string, lines: readonly TextLine[]): string | null {
  const written = meantYearOf(label) === 'coming' && WITHOUT_YEAR.exec(behind)?.[1]
  const ownDay = lines.map(({ text }) => parseDateText(text)).find((day) => day !== null)
  return written ? parseWrittenDay(written, 'coming', { today: ownDay }) : null
}

const DAY_HEADING = /\p{L}*datum|(?<!\p{L})(?:vom|bis|fällig(?:keit| am)?|liefertermin)(?!\p{L})/giu

/** „Ihre Nachricht vom | Unser Zeichen | Datum“: of several days in the next line, each stands below its own heading. */
function dayBelow(line: string, { 0: label, index }: RegExpExecArray, below: string): string {
  const headings = [...line.matchAll(DAY_HEADING)].map((heading) => heading.index + heading[0].length)
  const days = below.match(/\d{1,2}\.\s?\d{1,2}\.\s?\d{2,4}/g) ?? []
  if (days.length > headings.length) return below
  const column = headings.findIndex((end) => end >= index + label.length)
  return days.at(column - headings.length) ?? below
}

function readValue({ key, type }: FieldDef, text: string): string | null {
  if (type === 'text' && key.endsWith('_number') && key !== 'file_number')
    return NUMBER.exec(text)?.[1] ?? null
  switch (type) {
    case 'money': {
      const amount = lastAmountIn(text)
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
 * id it shows their own, or calls it the customer's. A new firm has told neither: the sender's address stands in one line
 * above the customer's.
 */
function findOwnLetterhead(lines: readonly TextLine[], { name, vatId, taxNumber }: OwnFirm): Found | null {
  const top = lines.filter(({ text }) => text).slice(0, 3)
  const line = top.find(({ text }) => isOwn(text, name) || FIRM.test(text))
  if (!line || !isOwn(line.text, name)) return null
  const issuer = lines.filter(({ text }) => !OF_CUSTOMER.test(text)).map(({ text }) => withoutSpaces(text))
  const shows = (number: string | null) =>
    !!number && issuer.some((text) => text.includes(withoutSpaces(number)))
  const vatIds = issuer.flatMap((text) => text.match(VAT_ID) ?? [])
  const isReturnLine = ({ text }: TextLine) =>
    text.toLowerCase().startsWith(name.toLowerCase()) && /\s[·•|]\s.*\b\d{5}\b/.test(text)
  const isOurs =
    shows(taxNumber) || (shows(vatId) && new Set(vatIds).size < 2) || lines.slice(0, 12).some(isReturnLine)
  return isOurs ? { value: name, line, confidence: LIKELY } : null
}

const OF_CUSTOMER = /\b(ihre?|kunden?|your|customer)\b|empfänger/i
/** Of the countries that bills mostly come from. */
const VAT_ID = /(?:DE\d{9}|(?:ATU|BE|CZ|DK|ES|FI|FR|GB|IE|IT|LU|NL|PL|SE)\w?\d{7,12})(?!\d)/g

const withoutSpaces = (text: string) => text.replaceAll(/\s/g, '')

/** The first line that names a firm or an office, as letterheads do; else the first line of all. */
function findSender(lines: readonly TextLine[], ownName: string): Found | null {
  const head = lines.filter(({ text }) => text && !isOwn(text, ownName)).slice(0, 30)
  const firm =
    head.find(({ text }) => FIRM.test(text) && text.length < 90) ??
    head.find(({ text }) => /^von: /i.test(text))
  if (!firm) return null
  const value = firm.text
    .split(/\s[·|•]\s|,\s|\s{3,}/)[0]!
    .replace(/^\p{L}+\s*:\s*/u, '')
    .replace(/ <[^<>]+>$/, '')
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
