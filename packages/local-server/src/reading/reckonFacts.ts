import {
  addDays,
  addMonths,
  docTypeById,
  formatIsoDate,
  localDayOf,
  parseAmount,
  parseDateText,
  todayIso,
  type FieldDef,
} from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import type { StoredDocument } from '../documents/documents'
import { activeFact, newFact } from '../documents/facts'
import { amountsIn, asWritten, lastAmountIn } from './findSums'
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

/** No guess is sure enough to go unchecked. */
export const LIKELY = 0.8
/** Of a day to object by that the notice doesn't name; one that it names is surer. */
const RECKONED = 0.6

const PAYMENT =
  /^(?!.*(?:verzug|mahn|\berhalten\b)).*(?:zahl(?:bar|ung|en)|überweis|begleich|\bausgleich\b|fällig|tagen? netto|skonto)/i
/** „Die Hälfte sofort ohne Abzug, Restbetrag bis 31.01.“ takes nothing off. */
const TAKEN_OFF =
  /(?<!\bohne (?:\p{L}+ )?)\babz|\.\/\.|\b(?:bereits|erhalten|geleistet)|(?<!\S)[-–]\s?\d[\d.]*,\d\d/iu
/** „Restbetrag nach Lieferung“ is another bill's, one „14 Tage nach Rechnungserhalt“ is this one's. */
const REST =
  /\b(?:rest(?:betrag|forderung|summe|zahlung)|verbleib(?:t|en|ende\w*)|auszahlungsbetrag)\b(?!.*\b(?:bei|nach|vor)\b(?! (?:abzug|erhalt|rechnung|zugang)))/i
const MAX_TERM_LINES = 4
/** The next line still belongs to the payment term. */
const TERM_GOES_ON = /^(?:bis (?:zum )?)?\d+(?:\.\s?\d|\s?tage)|skonto|tagen? netto/i
/** In some states one goes to court at once. */
const OBJECTION_MONTH =
  /\b(?:(?:ein|wider)spruch|klage)\b.{0,200}\beine[ns] monats?\b|\beines monats\b.{0,80}\b(?:(?:ein|wider)spruch|klage)\b/i
/** That may have been on the notice's own day; by ordinary post it counts as received four days later. */
const FROM_DELIVERY = /\beines monats (?:nach|ab|seit) (?:\p{L}+ )?zustellung\b/iu
const OBJECTION_WEEKS =
  /\b(?:ein|wider)spruch (?:innerhalb|binnen) (?:von )?zwei wochen\b|\bzwei wochen\b.{0,80}\b(?:ein|wider)spruch\b/i
/** Else it goes on for years. One „zum Ende des Monats“ may always be given. */
const NOTICE =
  /(?<!\p{L})(\d+|\p{L}+) (monat|woche)\p{L}* (?:vor|zum) (?:\p{L}+ )?(?:ablauf(?! de[rs] (?!(?:jeweiligen )?\p{L}*(?:laufzeit|mietzeit|vertrag)))|(?:laufzeit|vertrags)ende|ende der (?:\p{L}+ )?\p{L}*(?:laufzeit|mietzeit))(?!\p{L})/iu
/** New prices are „angekündigt“, a leased car is returned and an option used so long before the end, too. */
const CANCELLING = /(?<!\p{L})(?:ge)?künd(?:ig(?!ung bedarf)|bar)|widersp/iu
const NUMBERS = ' ein zwei drei vier fünf sechs sieben acht neun zehn elf zwölf'.split(' ')

/** What a paper doesn't name, but lets reckon: days out of terms, and a reminder's sum out of its parts. */
export const reckonFacts = (docType: string, lines: readonly TextLine[], facts: readonly FoundFact[]) => [
  ...paymentFacts(docType, lines, facts),
  ...objectionFact(docType, lines, facts),
  ...cancellationFact(docType, lines, facts),
  ...reminderFact(docType, lines, facts),
  ...restFact(docType, lines, facts),
]

/** „Zahlbar in 14 Tagen“ names no day, and of two days in a line one is that of the discount. */
function paymentFacts(
  docType: string,
  lines: readonly TextLine[],
  facts: readonly Pick<FoundFact, 'key' | 'value'>[],
): FoundFact[] {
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
    const value = part && found.find((one) => one[part])?.[part]
    if (!value) return []
    // Of lines that belong together, the last that names it does so by itself.
    const { line } = found.findLast((one) => one[part] === value)!
    return { key, label, type, value, confidence: LIKELY, line }
  })
}

const amountsOf = (facts: readonly FoundFact[], ...keys: string[]) =>
  keys.map((wanted) => parseAmount(facts.find(({ key }) => key === wanted)?.value))

/** „1.190 €, bis 25.01. mit 2 % Skonto zu zahlender Betrag 1.166,20 €“: after that day, the whole sum is owed. */
export function isWithDiscount(facts: readonly FoundFact[]): boolean {
  const [total, percent, asked] = amountsOf(facts, 'total_gross', 'skonto_percent', 'amount_due')
  // Else that is what is debited.
  const isUntil = facts.some(({ key }) => key === 'skonto_date')
  return isUntil && !!total && !!percent && !!asked && Math.abs(total * (1 - percent / 100) - asked) < 0.02
}

/** „Offener Betrag 119,00, Mahngebühr 5,00, zu zahlen 124,00“: a reminder asks for the sum that has its fee in it. */
function reminderFact(docType: string, lines: readonly TextLine[], facts: readonly FoundFact[]): FoundFact[] {
  const field = docTypeById(docType).fields.find(({ key }) => key === 'amount_due')
  const [fee, asked] = amountsOf(facts, 'fee', 'amount_due')
  if (!field || !fee) return []
  const sums = lines.flatMap((line) =>
    amountsIn(line.text).map((amount) => ({ line, value: asWritten(amount) })),
  )
  const withoutFee = asked ? [asked] : sums.map(({ value }) => parseAmount(value)!)
  const withFee = new Set(withoutFee.map((sum) => asWritten(sum + fee)))
  const total = sums.find(({ value }) => withFee.has(value))
  return total ? [{ ...field, ...total, confidence: LIKELY }] : []
}

/** „Gesamtbetrag 9.758,00, abzgl. Abschlag 4.760,00, Restbetrag 4.998,00“: a final bill asks for what is left below its total. */
function restFact(docType: string, lines: readonly TextLine[], facts: readonly FoundFact[]): FoundFact[] {
  const total = facts.find(({ key }) => key === 'total_gross')
  const field = docTypeById(docType).fields.find(({ key }) => key === 'amount_due')
  if (docType !== 'rechnung' || !total || !field || facts.some(({ key }) => key === field.key)) return []
  const below = lines.slice(lines.indexOf(total.line) + 1)
  const takenOff = below.findIndex(({ text }) => TAKEN_OFF.test(text))
  const line = takenOff < 0 ? undefined : below.slice(takenOff).find(({ text }) => REST.test(text))
  const rest = line && lastAmountIn(line.text)
  return line && rest !== undefined && rest < parseAmount(total.value)!
    ? [{ ...field, value: asWritten(rest), confidence: LIKELY, line }]
    : []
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
  const value = objectionDay(lines.map((line) => line.text).join(' '), from)
  const line = lines.find((one) => /(ein|wider)spruch|klage/i.test(one.text))
  return line && value && mayStillObject(value) ? [{ ...field, value, confidence: RECKONED, line }] : []
}

/** „Verlängert sich um drei Jahre, wenn es nicht zwei Monate vor Ablauf gekündigt wird“ */
function cancellationFact(
  docType: string,
  lines: readonly TextLine[],
  facts: readonly FoundFact[],
): FoundFact[] {
  const field = docTypeById(docType).fields.find(({ key }) => key === 'cancellation_deadline')
  const end = facts.find(({ key }) => key === 'end_date')
  const sentences = lines
    .map(({ text }) => text)
    .join(' ')
    .split(/(?<=\p{L}{3}|\d{4})[.!?;] /u)
  const notice = sentences.find((sentence) => CANCELLING.test(sentence) && NOTICE.test(sentence))
  const [, count = '', unit = ''] = NOTICE.exec(notice ?? '') ?? []
  const number = Number(count) || NUMBERS.indexOf(count.toLowerCase().replace(/^eine[mnr]?$/, 'ein'))
  if (!field || !end || number < 1 || facts.some(({ key }) => key === field.key)) return []
  // Insurances end in the first hour of a day, or at noon: „Ablauf 01.01.“ is to be cancelled in time for 31.12.
  const lastDay = addDays(end.value, addDays(end.value, 1).endsWith('-01') ? 0 : -1)
  const value = /^m/i.test(unit) ? addMonths(lastDay, -number) : addDays(lastDay, -7 * number)
  return value >= todayIso() ? [{ ...field, value, confidence: RECKONED, line: end.line }] : []
}

/** In an old archive nobody can. A weekend and holidays put the end off, at Easter by four days. */
const mayStillObject = (day: string) => addDays(day, 4) >= todayIso()

const laterOf = (...days: string[]) => days.toSorted().at(-1)!

function objectionDay(text: string, noticeDay: string, receivedOn = '') {
  const arrivesAfter = FROM_DELIVERY.test(text) ? 0 : 4
  if (OBJECTION_MONTH.test(text)) return addMonths(laterOf(addDays(noticeDay, arrivesAfter), receivedOn), 1)
  return OBJECTION_WEEKS.test(text) ? addDays(laterOf(noticeDay, receivedOn), 14) : null
}

/**
 * Where somebody has entered that a notice came later, the time to object begins then, also if it seemed to be over. A day
 * that the notice names stays.
 */
export function countFromReceipt(
  { docType, receivedAt, receivedSource }: Pick<StoredDocument, 'docType' | 'receivedAt' | 'receivedSource'>,
  facts: readonly Fact[],
  text: string,
): Fact[] {
  const noticeDay = activeFact(facts, ['notice_date'])?.valueDate
  const receivedOn = receivedSource === 'manual' && receivedAt ? localDayOf(receivedAt) : ''
  const day = noticeDay && objectionDay(text.replaceAll('\n', ' '), noticeDay, receivedOn)
  const field = docTypeById(docType).fields.find(({ key }) => key === 'objection_deadline')
  if (!day || !field) return [...facts]
  if (mayStillObject(day) && facts.every(({ key }) => key !== field.key))
    return [...facts, newFact(field, day, { confidence: RECKONED, page: null, bbox: null, quote: null })]
  return facts.map((fact) => {
    const isReckoned = fact.key === field.key && fact.confidence === RECKONED
    return isReckoned ? { ...fact, valueDate: day, valueText: formatIsoDate(day) } : fact
  })
}

/** The days that were reckoned from the paper's own one, after somebody has corrected that. */
export function countFromOwnDay(document: StoredDocument, facts: readonly Fact[], text: string): Fact[] {
  const lines = text.split('\n').map((line) => ({ text: line, page: 1, box: null }))
  const reckonedBy = (known: readonly Fact[]) => {
    const value = activeFact(known, ['invoice_date'])?.valueDate
    return value ? paymentFacts(document.docType, lines, [{ key: 'invoice_date', value }]) : []
  }
  const [before, now] = [reckonedBy(document.facts), reckonedBy(facts)]
  const followed = facts.map((fact) => {
    const isReckoned = before.some(({ key, value }) => key === fact.key && value === fact.valueDate)
    const day = isReckoned && now.find(({ key }) => key === fact.key)?.value
    return day ? { ...fact, valueDate: day, valueText: formatIsoDate(day) } : fact
  })
  return countFromReceipt(document, followed, text)
}
