/*
 * Finds what stands in a document's cell, writes it as text and parses what people enter.
 * fieldValue asks findValue for the raw value and its origin, then has valueText format it. In the
 * other direction, readFieldValue parses input with parseFieldValue and refuses what doesn't fit.
 * Throughout, null is an empty cell, while undefined from the parser means invalid input.
 */
import {
  DATA_CLASS_INFO,
  docTypeLabel,
  documentStatusLabel,
  formatAmount,
  formatIsoDate,
  isPaid,
  localDayOf,
  meantYearOf,
  parseAmount,
  parseWrittenDay,
} from '@vandrel/shared'
import type { FolderField } from '@vandrel/shared/wire/folders'
import { cases } from '../cases/cases'
import type { Firm } from '../core/session'
import { senderOf, type CellValue, type StoredDocument } from '../documents/documents'
import { activeFact, currencyOf } from '../documents/facts'
import { invalid } from '../http/refusal'

/**
 * A column may read several sources in turn: "a | b" gives "a" and "b". Without a source it reads
 * its own key.
 */
export const sourcesOf = ({ sourceKey, key }: FolderField) =>
  (sourceKey ?? key).split('|').map((part) => part.trim())

/** One cell of a folder's table. */
export function fieldValue(firm: Firm, document: StoredDocument, field: FolderField) {
  const found = findValue(firm, document, field)
  // A value typed into the cell has no fact behind it, so the currency found in the document
  // doesn't apply to it. A fact whose source is the user has an id and keeps that currency.
  const isOnlyHere = found.source === 'user' && !found.factId
  const currency = isOnlyHere ? 'EUR' : currencyOf(document.facts)
  return { ...found, text: valueText(field.type, found.value, currency), documentId: document.id }
}

export const fieldValuesOf = (firm: Firm, document: StoredDocument, fields: readonly FolderField[]) =>
  Object.fromEntries(fields.map((field) => [field.key, fieldValue(firm, document, field)]))

const NOTHING = { value: null, source: null, confidence: null, factId: null, page: null, status: null }

/** What somebody typed, else the first of the field's sources that has a value. */
export function findValue(firm: Firm, document: StoredDocument, field: FolderField) {
  // The check is for the key, not the value: a stored null means the cell was emptied by hand, and
  // the sources must not fill it again. A typed 0 or false counts as a value, too.
  if (Object.hasOwn(document.fieldValues, field.key)) {
    const value = document.fieldValues[field.key]!
    return value === null
      ? NOTHING
      : { ...NOTHING, value, source: 'user', confidence: 1, status: 'confirmed' as const }
  }
  for (const key of sourcesOf(field)) {
    const own = key.startsWith('@') ? shownValue(firm, document, key) : null
    if (own !== null) return { ...NOTHING, value: own, source: 'document' }
    const fact = activeFact(document.facts, [key])
    if (!fact) continue
    const { id, source, confidence, page, status } = fact
    // A number comes before a date and a date before the text, so the text is used only when the
    // fact has neither.
    const value = fact.valueNum ?? fact.valueDate ?? fact.valueText
    // A checkbox must show yes or no, so the fact is parsed for it: "ja" gives true, and any other
    // wording gives false, not an empty cell.
    return {
      value: field.type === 'checkbox' ? parseFieldValue(field, value) === true : value,
      source,
      confidence,
      factId: id,
      page,
      status,
    }
  }
  return NOTHING
}

/** A property in the words of its cell. */
export function shownValue(firm: Firm, document: StoredDocument, key: string): CellValue {
  // These properties are stored as codes and get their label here; documentValue returns the bare
  // code for the same keys.
  if (key === '@docType') return docTypeLabel(document.docType)
  if (key === '@dataClass') return DATA_CLASS_INFO[document.dataClass].label
  return key === '@status' ? documentStatusLabel(document.status) : documentValue(firm, document, key)
}

/** The document's own properties, as columns name them. */
export function documentValue(firm: Firm, document: StoredDocument, key: string): CellValue {
  switch (key) {
    case '@title':
      return document.title
    case '@docType':
      return document.docType
    case '@sender':
      return senderOf(firm, document)
    case '@date':
      return document.documentDate
    case '@amount':
      return document.amountGross
    case '@case':
      return cases(firm).get(document.caseId)?.name ?? null
    case '@paid':
      return isPaid(document)
    case '@status':
      return document.status
    case '@tags':
      // No tags give null instead of an empty string, so that the column's next source gets its
      // turn.
      return document.tags.join(', ') || null
    case '@created':
      return localDayOf(document.createdAt)
    case '@dataClass':
      return document.dataClass
    default:
      return null
  }
}

const CELL_NUMBER = new Intl.NumberFormat('de-DE', { maximumFractionDigits: 4 })

export function valueText(type: FolderField['type'], value: CellValue, currency = 'EUR'): string {
  // The value's own type is looked at before the field's. A text in a money column is therefore
  // shown as it is, and the currency matters only for numbers in such a column.
  if (value === null) return ''
  if (typeof value === 'boolean') return value ? 'Ja' : 'Nein'
  if (typeof value === 'number')
    return type === 'money' ? formatAmount(value, currency) : CELL_NUMBER.format(value)
  return type === 'date' ? formatIsoDate(value) : value
}

/** A value as the field keeps it; undefined when it is none of the field's type. */
export function parseFieldValue(
  { type, options, label }: FolderField,
  value: unknown,
): CellValue | undefined {
  // Empty input is valid for every type, a checkbox included, and clears the value.
  if (value === null || value === '') return null
  if (typeof value === 'object') return undefined
  const text = String(value).trim().slice(0, 2000)
  // A checkbox takes any text: "ja", "x" and "1" are true, and all else is false, so it is never
  // refused for its wording.
  if (type === 'checkbox') return /^(true|ja|x|1)$/i.test(text)
  // A number is kept as it came; only text goes through the parser.
  if (type === 'money' || type === 'number')
    return typeof value === 'number' ? value : (parseAmount(text) ?? undefined)
  if (type === 'date') return parseWrittenDay(text, meantYearOf(label)) ?? undefined
  // An option must match exactly, capitals included, apart from spaces around it.
  return type === 'select' && !options.includes(text) ? undefined : text
}

/** The same for a request, which is told what the field takes. */
export function readFieldValue(field: FolderField, value: unknown): CellValue {
  const parsed = parseFieldValue(field, value)
  // Null has to pass here, since it is how a request empties a cell.
  if (parsed !== undefined) return parsed
  const hints: Partial<Record<FolderField['type'], string>> = {
    money: 'Bitte gib einen Betrag ein, z. B. 1.250,00.',
    number: 'Bitte gib eine Zahl ein, z. B. 12,5.',
    date: 'Bitte gib ein Datum ein, z. B. 16.10.2026.',
    select: `Bitte wähle: ${field.options.join(', ')}.`,
  }
  throw invalid(field.key, hints[field.type] ?? 'Dieser Wert ist ungültig.')
}
