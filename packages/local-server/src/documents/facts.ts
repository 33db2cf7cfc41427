import { randomUUID } from 'node:crypto'
import {
  DOC_TYPES,
  docTypeById,
  docTypeLabel,
  formatIsoDate,
  isValidIban,
  meantYearOf,
  parseAmount,
  parseDateText,
  parseWrittenDay,
  readEuros,
  type DocFieldKind,
  type FieldDef,
} from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import { invalid } from '../http/refusal'

const VALUE_TYPES: Partial<Record<DocFieldKind, Fact['valueType']>> = {
  money: 'money',
  number: 'number',
  percent: 'percent',
  date: 'date',
  iban: 'iban',
  boolean: 'boolean',
}

type Evidence = Pick<Fact, 'confidence' | 'page' | 'bbox' | 'quote'> &
  Partial<Pick<Fact, 'source' | 'status'>>

/** A value of a document type's field, as it was found on the page. */
export function newFact(
  { key, label, type }: Pick<FieldDef, 'key' | 'label' | 'type'>,
  text: string,
  evidence: Evidence,
): Fact {
  const value = parsedValue(VALUE_TYPES[type] ?? 'text', text)
  return { id: randomUUID(), key, label, ...value, status: 'proposed', source: 'rule', ...evidence }
}

/** What a person typed holds, and its place on the page says nothing about it any more. */
export function correctFact(fact: Fact, typed: string, documentDate?: string | null): Fact {
  const value = parsedValue(fact.valueType, typed, (text) => {
    const year = meantYearOf(fact.label)
    // On an old paper, "zahlbar bis 3.1." is long past.
    return parseWrittenDay(text, year, { since: year === 'coming' ? documentDate : null })
  })
  if (fact.valueType === 'date' && !value.valueDate) {
    throw invalid('valueText', 'Bitte gib ein Datum ein, z. B. 16.10.2026.')
  }
  const isOtherMoney = fact.valueType === 'money' && Number.isNaN(readEuros(typed)) // "100 USD" would become euros
  if (isOtherMoney || (['money', 'number', 'percent'].includes(fact.valueType) && value.valueNum === null)) {
    throw invalid('valueText', 'Bitte gib eine Zahl ein, z. B. 1.250,00.')
  }
  if (fact.valueType === 'iban' && !isValidIban(typed)) {
    throw invalid('valueText', 'Diese IBAN ist nicht gültig. Bitte vergleich sie mit dem Dokument.')
  }
  return { ...fact, ...value, source: 'user', status: 'confirmed', confidence: 1 }
}

/** A value that a person typed where none was read. */
export const typedFact = (field: Pick<FieldDef, 'key' | 'label' | 'type'>, typed: string) =>
  correctFact(newFact(field, typed, { confidence: 1, page: null, bbox: null, quote: null }), typed)

function parsedValue(valueType: Fact['valueType'], text: string, readDay = parseDateText) {
  const isNumber = valueType === 'money' || valueType === 'number' || valueType === 'percent'
  const valueDate = valueType === 'date' ? readDay(text) : null
  return {
    valueType,
    valueText: valueDate ? formatIsoDate(valueDate) : text,
    valueNum: isNumber ? parseAmount(text) : null,
    valueDate,
  }
}

export const isActive = ({ status }: Fact) => status === 'proposed' || status === 'confirmed'

export function activeFact(facts: readonly Fact[], keys: readonly string[]): Fact | undefined {
  return keys.flatMap((key) => facts.filter((fact) => fact.key === key && isActive(fact)))[0]
}

interface Amounts {
  facts: readonly Fact[]
  amountGross: number | null
}

/** For sums, which amounts of several currencies don't have: null for other money than euros. */
export const euroAmount = ({ facts, amountGross }: Amounts) =>
  currencyOf(facts) === 'EUR' ? amountGross : null

/** What is to be paid: a final invoice names the whole work, too, and takes off what was billed before. */
export const dueAmount = ({ facts, amountGross }: Amounts) =>
  activeFact(facts, ['amount_due'])?.valueNum ?? amountGross

export const billedAmount = (document: Amounts) =>
  euroAmount({ facts: document.facts, amountGross: dueAmount(document) })

/** A number counts only as a whole: "44" isn't in "4410". Blanks and signs inside it may differ. */
export function wordPattern(number: string): RegExp | null {
  const parts = number.match(/[\p{L}\p{N}]+/gu)
  return parts && new RegExp(`(?<![\\p{L}\\p{N}])${parts.join('[^\\p{L}\\p{N}]*')}(?![\\p{L}\\p{N}])`, 'iu')
}

/** Labels of the fields that the type demands and the facts lack. */
export function missingFields(docType: string, facts: readonly Fact[]): string[] {
  const { fields } = docTypeById(docType)
  return fields.filter(({ key, required }) => required && !activeFact(facts, [key])).map(({ label }) => label)
}

export function currencyOf(facts: readonly Fact[]): string {
  const stated = activeFact(facts, ['currency'])?.valueText ?? ''
  return /^[A-Z]{3}$/.test(stated) ? stated : 'EUR'
}

/** The facts from which a document has its date, its amount and its sender, by the keys of their columns. */
export const leadingFacts = (facts: readonly Fact[]): Record<string, Fact | undefined> => ({
  '@date': facts.find((fact) => isActive(fact) && fact.valueDate && DATE_KEYS.includes(fact.key)),
  '@amount': activeFact(facts, AMOUNT_KEYS),
  '@sender': activeFact(facts, SENDER_KEYS),
})

/**
 * The field that reading would have filled for a column with these sources. A photo is typed off before anybody has said
 * that it is an invoice: then the fields of the other types count, too.
 */
export function readFieldFor(docType: string, sources: readonly string[]): FieldDef | undefined {
  const keys = sources.flatMap((source) => LEADING_KEYS[source] ?? source)
  return [docTypeById(docType), ...Object.values(DOC_TYPES)]
    .flatMap(({ fields }) => keys.map((key) => fields.find((field) => field.key === key)))
    .find((field) => field !== undefined)
}

/** What a list shows of a document: its date, its amount and who sent it. */
export function summarizeFacts(facts: readonly Fact[]) {
  const leading = leadingFacts(facts)
  return {
    documentDate: leading['@date']?.valueDate ?? null,
    amountGross: leading['@amount']?.valueNum ?? null,
    sender: leading['@sender']?.valueText ?? null,
  }
}

interface Titled {
  docType: string
  facts: readonly Fact[]
}

/** Who sent it, and its number; null without a sender. */
export function titleByFacts({ docType, facts }: Titled): string | null {
  const { sender } = summarizeFacts(facts)
  const number = activeFact(facts, ['invoice_number', 'offer_number', 'delivery_note_number'])?.valueText
  return sender && `${sender} ${number ?? docTypeLabel(docType)}`.slice(0, 200)
}

/** A title that was made from what was read follows when that changes; one that somebody gave stays. */
export const titleAfter = (before: Titled & { title: string }, after: Titled) =>
  (before.title === titleByFacts(before) && titleByFacts(after)) || before.title

const DATE_KEYS =
  'invoice order offer confirmation notice letter statement receipt measure entry reported meeting submitted document delivery'
    .split(' ')
    .map((what) => `${what}_date`)
const AMOUNT_KEYS = ['total_gross', 'amount_due', 'amount', 'total_net']
const SENDER_KEYS = ['sender', 'counterparty']
const LEADING_KEYS: Partial<Record<string, string[]>> = {
  '@date': DATE_KEYS,
  '@amount': AMOUNT_KEYS,
  '@sender': SENDER_KEYS,
}
