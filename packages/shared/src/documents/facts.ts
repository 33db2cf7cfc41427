import { parseDateText } from '../calendar/dates'
import { compactIban, formatIban } from '../firm/bankAccount'
import type { Tone } from '../look/tone'
import { formatAmount, formatIsoDate, formatNumber, formatTwoDecimals } from '../money/germanFormat'
import { parseAmount } from '../money/parseAmount'
import type { DocumentDetail, Fact } from '../wire/documents'
import { DOC_TYPE_IDS, DOC_TYPES, isDocTypeId, requiredFieldKeys } from './documentTypes'

type FactValue = Pick<Fact, 'valueType' | 'valueText' | 'valueNum' | 'valueDate'>

export interface FactSourceInfo {
  label: string
  tone: Tone
  hint: string
}

const FOUND_BY_RULE: FactSourceInfo = {
  label: 'Regel',
  tone: 'gray',
  hint: 'Mit festen Regeln im Text gefunden.',
}

const FACT_SOURCES = new Map<string, FactSourceInfo>([
  ['einvoice', { label: 'E-Rechnung', tone: 'teal', hint: 'Aus den Daten der E-Rechnung gelesen – sicher.' }],
  ['rule', FOUND_BY_RULE],
  ['ai', { label: 'KI', tone: 'violet', hint: 'Von der KI im Text gefunden – bitte kurz prüfen.' }],
  // Whose hand isn't known: colleagues read this, too.
  ['user', { label: 'Von Hand', tone: 'yellow', hint: 'Von Hand eingetragen oder korrigiert.' }],
  ['form', { label: 'Formular', tone: 'teal', hint: 'Aus dem ausgefüllten Formular übernommen.' }],
])

/** Proposals that are less certain ask for a look. */
const CHECK_BELOW = 0.85

export const factSourceInfo = (source: string): FactSourceInfo => FACT_SOURCES.get(source) ?? FOUND_BY_RULE

export const confidencePercent = (confidence: number) =>
  `${Math.round(Math.min(1, Math.max(0, confidence || 0)) * 100)} %`

export function confidenceTone(confidence: number | null | undefined): Tone {
  if (typeof confidence !== 'number') return 'rose'
  if (confidence >= 0.9) return 'teal'
  return confidence >= 0.7 ? 'yellow' : 'rose'
}

/** The facts that are shown: all but those replaced or refused. */
export const activeFacts = <F extends Pick<Fact, 'status'>>(facts: readonly F[]): F[] =>
  facts.filter(({ status }) => status !== 'superseded' && status !== 'rejected')

export const factNeedsCheck = (fact: Pick<Fact, 'status' | 'source' | 'confidence'>) =>
  fact.status === 'proposed' && fact.source !== 'einvoice' && fact.confidence < CHECK_BELOW

export const isTotalAmountFact = ({ valueType, key }: Pick<Fact, 'valueType' | 'key'>) =>
  valueType === 'money' && /total_gross|amount_due|balance|^amount$/.test(key)

const fieldsOf = (docType?: string | null) => (isDocTypeId(docType) ? DOC_TYPES[docType].fields : [])

/** Where several types define a key, the first one names it. */
const FIELD_LABELS = /* @__PURE__ */ (() => {
  const labels = new Map<string, string>()
  for (const { key, label } of DOC_TYPE_IDS.flatMap(fieldsOf)) if (!labels.has(key)) labels.set(key, label)
  return labels
})()

export function factLabel(
  { key, label }: { key: string; label?: string | null },
  docType?: string | null,
): string {
  const own = label?.trim()
  if (own && own !== key) return own
  return fieldsOf(docType).find((field) => field.key === key)?.label ?? FIELD_LABELS.get(key) ?? key
}

/** `currency` is the document's; without one, amounts are euros. */
export function formatFactValue(
  { valueType, valueText, valueNum, valueDate }: FactValue,
  currency?: string | null,
): string {
  switch (valueType) {
    case 'money': {
      const amount = valueNum ?? plainAmountIn(valueText)
      return amount === null ? valueText : formatAmount(amount, currency)
    }
    case 'number':
      return valueNum == null ? valueText : formatNumber(valueNum)
    case 'percent':
      return valueNum == null ? valueText : `${formatNumber(valueNum)} %`
    case 'date':
      return valueDate ? formatIsoDate(valueDate) : valueText
    case 'iban':
      return groupIban(valueText)
    case 'boolean':
      return /^(true|ja|1|yes|wahr)$/i.test(valueText.trim()) ? 'Ja' : 'Nein'
    default:
      return valueText
  }
}

/** "ca. 500" and "500 USD" are no amounts in euros: they stay as they were found. */
const plainAmountIn = (text: string) =>
  /^-?\d[\d.,\s]*(€|euro?)?$/i.test(text.trim()) ? parseAmount(text) : null

/** An IBAN in groups of four; any other text as it is. */
export const groupIban = (text: string) =>
  /^[A-Z]{2}\d{2}[A-Z\d]{8,30}$/.test(compactIban(text)) ? formatIban(text) : text

/** The keyboard for correcting a fact. */
export function factInputMode({ valueType }: Pick<Fact, 'valueType'>): 'decimal' | 'numeric' | 'text' {
  if (valueType === 'money' || valueType === 'percent') return 'decimal'
  return valueType === 'number' ? 'numeric' : 'text'
}

/** The text that a correction starts from. */
export function factInputText({ valueType, valueText, valueNum, valueDate }: FactValue): string {
  if (valueType === 'date' && valueDate) return formatIsoDate(valueDate)
  if (valueType === 'money' && valueNum != null) return formatTwoDecimals(valueNum)
  return valueText
}

/** Whether a text is corrected in a field of several lines: "3,5 m Paneel" and "2 Stk Tür" are two positions. */
export const hasLines = (key: string, text: string) => /^positio(ns|nen)$/.test(key) || text.includes('\n')

/** Whether what somebody has typed means the value that a fact holds, in whatever spelling. */
export const isSameFactValue = (fact: FactValue, typed: string) =>
  formatFactValue(fact) ===
  formatFactValue({
    valueType: fact.valueType,
    valueText: typed,
    valueNum: parseAmount(typed),
    valueDate: parseDateText(typed),
  })

/** "2 zum Prüfen" or "5 erkannt · automatisch abgelegt"; `null` when there is nothing to tell. */
export function factsStatusLine(
  { status, history }: Pick<DocumentDetail, 'status' | 'history'>,
  facts: readonly Fact[],
): string | null {
  const active = activeFacts(facts)
  if (status === 'needs_review') {
    const proposed = active.filter((fact) => fact.status === 'proposed').length
    return proposed > 0 ? `${proposed} zum Prüfen` : null
  }
  if (status !== 'filed' || active.length === 0) return null
  const isFiledByUser = history.find(({ action }) => action === 'document.filed')?.actorKind === 'user'
  return `${active.length} erkannt · ${isFiledByUser ? 'abgelegt' : 'automatisch abgelegt'}`
}

export function factKeyRank(required: ReadonlySet<string>, key: string): number {
  if (required.has(key)) return 0
  if (key === 'amount_due') return 1
  return key === 'prepaid' ? 2 : 3
}

/** The facts to show first: what the type requires, then what is left to pay, then the rest as the type lists it. */
export function topFacts(docType: string, facts: readonly Fact[], max = 6): Fact[] {
  const required = new Set(requiredFieldKeys(docType))
  const positions = new Map(fieldsOf(docType).map(({ key }, position) => [key, position]))
  const score = ({ key }: Fact) => factKeyRank(required, key) * 1000 + (positions.get(key) ?? 999)
  return activeFacts(facts)
    .sort((a, b) => score(a) - score(b))
    .slice(0, max)
}
