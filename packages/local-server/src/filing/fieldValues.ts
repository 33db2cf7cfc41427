/*
 * Works out what one cell of a folder's table shows, with its display text and where the value
 * came from. `fieldValue` asks three sources in turn: the typed value, then the keys of the field,
 * each read either from the document's facts or, with a leading `@`, from its own properties. The
 * first usable value wins and is formatted by `valueText`.
 */
import { docTypeLabel, formatEur, formatIsoDate, formatNumber } from '@vandrel/shared'
import type { FolderField, StoredDocument } from '../documents/document'
import { activeFact } from '../documents/facts'
import type { Server } from '../server'
import { isPaid } from './savedSearch'

type Value = string | number | boolean | null

/** One cell of a folder's table: what somebody typed, else what the document says. */
export function fieldValue(server: Server, document: StoredDocument, field: FolderField) {
  const typed = document.fieldValues[field.key]
  // A typed null differs from no entry: it keeps the cell empty and stops the search, so the
  // document's own value doesn't come back after somebody has cleared it.
  if (typed !== undefined) {
    const isSet = typed !== null
    return {
      value: typed,
      text: valueText(field.type, typed),
      source: isSet ? 'user' : null,
      confidence: isSet ? 1 : null,
      factId: null,
      page: null,
      status: isSet ? 'confirmed' : null,
      documentId: document.id,
    }
  }
  for (const source of (field.sourceKey ?? field.key).split('|').map((part) => part.trim())) {
    const found = source.startsWith('@') ? fromDocument(server, document, source) : fromFact(document, source)
    // Compared exactly, because 0 and false are real values and must not pass on to the next key.
    if (found.value === null || found.value === '') continue
    return { ...found, text: valueText(field.type, found.value), documentId: document.id }
  }
  return { value: null, text: '', ...NO_ORIGIN, documentId: document.id }
}

const NO_ORIGIN = { source: null, confidence: null, factId: null, page: null, status: null }

function fromFact({ facts }: StoredDocument, key: string) {
  const fact = activeFact(facts, [key])
  if (!fact) return { value: null, ...NO_ORIGIN }
  const { id, source, confidence, page, status, valueNum, valueDate, valueText: text } = fact
  return { value: valueNum ?? valueDate ?? text, source, confidence, factId: id, page, status }
}

function fromDocument(server: Server, document: StoredDocument, key: string) {
  // `source` has to follow the spread, which would otherwise set it back to null.
  return { ...NO_ORIGIN, value: documentValue(server, document, key), source: 'document' }
}

/** The document's own properties, as columns name them. */
export function documentValue({ records }: Server, document: StoredDocument, key: string): Value {
  switch (key) {
    case '@title':
      return document.title
    case '@docType':
      return docTypeLabel(document.docType)
    case '@sender':
      return document.senderId ? (records.get('parties', document.senderId)?.name ?? null) : null
    case '@date':
      return document.documentDate
    case '@amount':
      return document.amountGross
    case '@case':
      return document.caseId ? (records.get('cases', document.caseId)?.name ?? null) : null
    case '@paid':
      return isPaid(document)
    case '@status':
      return document.status
    case '@tags':
      // Without tags the joined text is empty and becomes null.
      return document.tags.join(', ') || null
    case '@created':
      return document.createdAt.slice(0, 10)
    case '@dataClass':
      return document.dataClass
    default:
      return null
  }
}

function valueText(type: FolderField['type'], value: Value): string {
  // Null and booleans go first. A string in a money column comes out unchanged, since formatting
  // as euros needs a number.
  if (value === null) return ''
  if (typeof value === 'boolean') return value ? 'Ja' : 'Nein'
  if (type === 'money' && typeof value === 'number') return formatEur(value)
  if (typeof value === 'number') return formatNumber(value)
  return type === 'date' ? formatIsoDate(value) : value
}
