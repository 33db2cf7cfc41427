import type { Fact } from '@vandrel/shared/wire/documents'
import type { FolderField } from '@vandrel/shared/wire/folders'
import type { Session } from '../core/session'
import { leadsToDeadline, withdrawDeadline } from '../deadlines/deadlines'
import { saveFact, saveFacts } from '../documents/corrections'
import { changeDocument, documents, type DocumentEvent, type StoredDocument } from '../documents/documents'
import { leadingFacts, readFieldFor, typedFact } from '../documents/facts'
import { newField } from '../folders/fieldRoutes'
import { findValue, readFieldValue, sourcesOf } from '../folders/fieldValues'
import { folders, foldersOf, lineageOf } from '../folders/folders'
import { invalid } from '../http/refusal'
import { costColumns } from '../rental/housePapers'
import { followTypedSum, markLikeCopy, savePaid, takeBackPaid } from './paidMark'
import { saveProject } from './projectOfPaper'

/** The built-in columns that can be edited, under the keys by which they are saved. */
const BUILT_IN_FIELDS = [
  newField({ key: 'paid', label: 'Bezahlt', type: 'checkbox', sourceKey: '@paid', order: 0 }),
  newField({ key: 'project', label: 'Projekt', type: 'link', sourceKey: '@case', order: 1 }),
]

/** The columns of its folder, and those that it needs wherever it lies. */
export function columnsOf(session: Session, document: StoredDocument): FolderField[] {
  const own = folders(session).get(document.folderId)?.fields ?? []
  const isMissing = ({ key }: FolderField) => own.every((field) => field.key !== key)
  return [...own, ...costColumns(session, document).filter(isMissing)]
}

/** A row also shows in the tables of the folders above its own and of smart folders, with their columns. */
export function editableField(session: Session, document: StoredDocument, key: string): FolderField {
  const own = folders(session).get(document.folderId)
  const smart = foldersOf(session).filter(({ kind }) => kind === 'smart')
  const fields = [...(own ? lineageOf(session, own) : []), ...smart].flatMap((folder) => folder.fields)
  const field = [...BUILT_IN_FIELDS, ...fields, ...columnsOf(session, document)].find(
    (one) => one.key === key,
  )
  if (!field || field.readOnly) throw invalid(key, 'Dieses Feld lässt sich nicht ändern.')
  return field
}

/** Writes a value to where the column reads it from, so that table, facts and deadlines tell the same. */
export function saveField(session: Session, document: StoredDocument, field: FolderField, given: unknown) {
  const value = readFieldValue(field, given)
  const sources = sourcesOf(field)
  if (sources.includes('@paid'))
    return value === true ? savePaid(session, document, true) : takeBackPaid(session, document)
  if (sources.includes('@case')) return saveProject(session, document, value === null ? null : String(value))

  const { [field.key]: _typedBefore, ...others } = document.fieldValues
  const leading = leadingFacts(document.facts)
  const factId =
    findValue(session, { ...document, fieldValues: others }, field).factId ??
    sources.map((key) => key.startsWith('@') && leading[key]?.id).find(Boolean)
  const fact = document.facts.find(({ id }) => id === factId)
  const typed = typeof value === 'number' ? germanNumber(value) : value
  const event: DocumentEvent = ['document.fields', `${field.label} geändert`]
  const keep = (facts: Fact[]) => {
    documents(session).patch(document.id, { fieldValues: others })
    return saveFacts(session, document.id, facts, event)
  }

  if (typeof typed === 'string' && fact) {
    documents(session).patch(document.id, { fieldValues: others })
    return followTypedSum(session, document, saveFact(session, document.id, fact.id, typed))
  }
  const unread = fact ? undefined : readFieldFor(document.docType, sources)
  if (typeof typed === 'string' && unread)
    return markLikeCopy(session, keep([...document.facts, typedFact(unread, typed)]))

  // Clearing hides what stands on the paper, but takes back what was only typed, and a day that led to a deadline, with
  // all that followed from it.
  if (value === null && fact?.source === 'user' && fact.page === null) {
    withdrawDeadline(session, document, fact)
    return keep(document.facts.filter((one) => one !== fact))
  }
  if (value === null && fact && leadsToDeadline(fact))
    return keep(document.facts.map((one) => (one === fact ? { ...one, status: 'rejected' } : one)))
  return changeDocument(session, document.id, { fieldValues: { ...others, [field.key]: value } }, event)
}

/** At least two decimals and never three, which would read as a group of thousands. */
function germanNumber(value: number): string {
  const digits = Number.isInteger(Number((value * 100).toFixed(6))) ? 2 : 4
  return value.toFixed(digits).replace('.', ',')
}
