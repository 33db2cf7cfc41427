import { randomUUID } from 'node:crypto'
import { formatIsoDate, parseAmount, parseDateText, type DocFieldKind } from '@vandrel/shared'
import { invalid } from '../http/refusal'
import type { FoundFact } from '../reading/findFacts'
import type { Fact } from './document'

const VALUE_TYPES: Partial<Record<DocFieldKind, Fact['valueType']>> = {
  money: 'money',
  number: 'number',
  percent: 'percent',
  date: 'date',
  iban: 'iban',
  boolean: 'boolean',
}

export function factFrom({ key, label, type, value, confidence, line }: FoundFact): Fact {
  return {
    id: randomUUID(),
    key,
    label,
    ...parsedValue(VALUE_TYPES[type] ?? 'text', value),
    status: 'proposed',
    source: 'rule',
    confidence,
    page: line.page,
    bbox: line.box,
    quote: line.text,
  }
}

/** What a person typed holds, and its place on the page says nothing about it any more. */
export function correctFact(fact: Fact, typed: string): Fact {
  const value = parsedValue(fact.valueType, typed)
  if (fact.valueType === 'date' && !value.valueDate) {
    throw invalid('valueText', 'Bitte gib ein Datum ein, z. B. 16.10.2026.')
  }
  if (['money', 'number', 'percent'].includes(fact.valueType) && value.valueNum === null) {
    throw invalid('valueText', 'Bitte gib eine Zahl ein, z. B. 1.250,00.')
  }
  return { ...fact, ...value, source: 'user', status: 'confirmed', confidence: 1 }
}

function parsedValue(valueType: Fact['valueType'], text: string) {
  const isNumber = valueType === 'money' || valueType === 'number' || valueType === 'percent'
  const valueDate = valueType === 'date' ? parseDateText(text) : null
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

/** What a list shows of a document: its date, its amount and who sent it. */
export function summarizeFacts(facts: readonly Fact[]) {
  const dated = facts.find((fact) => isActive(fact) && fact.valueDate && DATE_KEYS.test(fact.key))
  return {
    documentDate: dated?.valueDate ?? null,
    amountGross: activeFact(facts, AMOUNT_KEYS)?.valueNum ?? null,
    sender: activeFact(facts, ['sender', 'counterparty'])?.valueText ?? null,
  }
}

const DATE_KEYS =
  /^(invoice|delivery|order|offer|confirmation|notice|letter|statement|receipt|measure|entry|reported|meeting|submitted|document)_date$/
const AMOUNT_KEYS = ['total_gross', 'amount_due', 'amount', 'total_net']
