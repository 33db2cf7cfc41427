import { randomUUID } from 'node:crypto'
import {
  compactIban,
  compactVatId,
  isValidIban,
  isValidVatId,
  lookupListColumns,
  normalizeSearchText,
} from '@vandrel/shared'
import type {
  LookupImportPreview,
  LookupImportRow,
  LookupKey,
  LookupListKey,
  LookupMapping,
} from '@vandrel/shared/wire/lookups'
import type { CsvTable } from '../imports/readCsv'
import type { StoredEntry } from './lookups'

/** How other programs name the columns; the surest come first. */
const COLUMN_WORDS: Record<LookupListKey, [column: string, words: RegExp][]> = {
  lieferanten: [
    ['iban', /iban/i],
    ['email', /mail/i],
    ['vatId', /ust|umsatzsteuer|vat/i],
    ['creditorNo', /kreditor|konto|nummer|\bnr\b/i],
    ['name', /name|firma|lieferant|bezeichnung/i],
  ],
  kostenstellen: [
    ['code', /nummer|\bnr\b|^(kostenstelle|kst)\.?$|code/i],
    ['name', /name|bezeichnung|text/i],
  ],
}

/** A second one of these in a list of suppliers may be a fraud. */
const UNIQUE_KINDS = new Set(['iban', 'vat_id'])
const LONGEST_VALUE = 200

/** Each column of the file serves once. */
export function guessMapping(list: LookupListKey, columns: readonly string[]): LookupMapping {
  const mapping: LookupMapping = {}
  for (const [key, words] of COLUMN_WORDS[list]) {
    const taken = Object.values(mapping)
    const index = columns.findIndex((column, at) => !taken.includes(at) && words.test(column))
    if (index >= 0) mapping[key] = index
  }
  return mapping
}

export interface ImportPlan {
  rows: LookupImportRow[]
  counts: LookupImportPreview['counts']
  /** The new and the changed entries, as they will be. */
  entries: StoredEntry[]
}

/** Works out what a table changes of a list. Its rows may also repeat or complete one another. */
export function planImport(
  list: LookupListKey,
  present: readonly StoredEntry[],
  table: CsvTable,
  mapping: LookupMapping,
): ImportPlan {
  const book = openBook(present)
  const entries = new Map<string, StoredEntry>()
  const counts = { new: 0, changed: 0, unchanged: 0, conflict: 0, invalid: 0, duplicates: 0 }

  const rows = table.rows.map(({ line, cells }): LookupImportRow => {
    const values = valuesOf(list, cells, mapping)
    const mistake = findMistake(list, values)
    if (mistake) {
      counts.invalid += 1
      return { line, values, state: 'invalid', note: mistake }
    }
    const entry = entryFrom(list, values)
    const known = book.find(entry)
    const next = known ? merge(known, entry) : entry
    if (known && isSame(known, next)) {
      const isRepeated = entries.has(known.id)
      counts[isRepeated ? 'duplicates' : 'unchanged'] += 1
      return {
        line,
        values,
        state: 'unchanged',
        ...(isRepeated && { note: 'Steht schon weiter oben in der Datei.' }),
      }
    }
    book.put(next)
    entries.set(next.id, next)
    const note = known && doubtIn(known, next)
    const state = !known ? 'new' : note ? 'conflict' : 'changed'
    counts[state] += 1
    return { line, values, state, ...(note && { note }) }
  })
  return { rows, counts, entries: [...entries.values()] }
}

function valuesOf(list: LookupListKey, cells: readonly string[], mapping: LookupMapping) {
  const filled = lookupListColumns[list].flatMap(({ key }) => {
    const text = cells[mapping[key] ?? -1]?.trim().replace(/\s+/g, ' ').slice(0, LONGEST_VALUE)
    return text ? [[key, text]] : []
  })
  return Object.fromEntries(filled) as Record<string, string>
}

function findMistake(list: LookupListKey, values: Record<string, string>): string | null {
  const missing = lookupListColumns[list].find(({ key, required }) => required && !values[key])
  if (missing) return `${missing.label} fehlt.`
  if (values.iban && !isValidIban(values.iban)) return 'Diese IBAN ist nicht gültig.'
  return values.vatId && !isValidVatId(values.vatId) ? 'Diese USt-IdNr. ist nicht gültig.' : null
}

function entryFrom(list: LookupListKey, values: Record<string, string>): StoredEntry {
  const { name = '', code, creditorNo, vatId, iban, email } = values
  const keys = [
    vatId && { kind: 'vat_id', value: compactVatId(vatId), status: 'confirmed' as const },
    // Anybody can write an account into a file, so it stays a proposal.
    iban && { kind: 'iban', value: compactIban(iban), status: 'proposed' as const },
    email && { kind: 'email', value: email.toLowerCase(), status: 'confirmed' as const },
  ]
  return {
    id: randomUUID(),
    list,
    label: name,
    code: code ?? creditorNo ?? null,
    keys: keys.filter((key) => !!key),
  }
}

const keyName = ({ kind, value }: Pick<LookupKey, 'kind' | 'value'>) => `${kind}/${value}`

/** Finds an entry by its number, else by its VAT id, else by its name. Firms may share an account or an address. */
function openBook(present: readonly StoredEntry[]) {
  const byNumber = new Map<string, StoredEntry>()
  const byKey = new Map<string, StoredEntry>()
  const byName = new Map<string, StoredEntry>()

  function put(entry: StoredEntry) {
    if (entry.code) byNumber.set(entry.code, entry)
    for (const key of entry.keys) if (key.status !== 'suspicious') byKey.set(keyName(key), entry)
    byName.set(normalizeSearchText(entry.label), entry)
  }
  function find({ list, code, label, keys }: StoredEntry) {
    const known = code ? (byNumber.get(code) ?? byKey.get(`creditor_no/${code}`)) : undefined
    if (known || list === 'kostenstellen') return known
    const vatId = keys.find(({ kind }) => kind === 'vat_id')
    const namesake = byName.get(normalizeSearchText(label))
    const isOther = code && namesake?.code // two firms of one name have two numbers
    return (vatId && byKey.get(keyName(vatId))) ?? (isOther ? undefined : namesake)
  }
  present.forEach(put)
  return { put, find }
}

/** What the file leaves open stays. A second account, number or name joins the known one and never replaces it. */
function merge(known: StoredEntry, entry: StoredEntry): StoredEntry {
  const isByNumber = entry.code !== null && entry.code === known.code
  const keys = [...known.keys]
  const add = (key: LookupKey) => keys.some((one) => keyName(one) === keyName(key)) || keys.push(key)

  for (const key of entry.keys) {
    const isRival = UNIQUE_KINDS.has(key.kind) && known.keys.some(({ kind }) => kind === key.kind)
    add(isRival ? { ...key, status: 'suspicious' } : key)
  }
  if (!isByNumber && entry.code && known.code)
    add({ kind: 'creditor_no', value: entry.code, status: 'proposed' })
  if (!isByNumber && normalizeSearchText(entry.label) !== normalizeSearchText(known.label)) {
    add({ kind: 'alias', value: entry.label, status: 'proposed' })
  }
  return { ...known, label: isByNumber ? entry.label : known.label, code: known.code ?? entry.code, keys }
}

const isSame = (a: StoredEntry, b: StoredEntry) =>
  a.label === b.label && a.code === b.code && a.keys.length === b.keys.length

function doubtIn(known: StoredEntry, next: StoredEntry): string | undefined {
  const rival = next.keys.slice(known.keys.length).find(({ status }) => status === 'suspicious')
  const what = rival?.kind === 'iban' ? 'IBAN' : 'USt-IdNr.'
  return (
    rival && `Für „${known.label}“ kenne ich eine andere ${what} – die neue merke ich mir als verdächtig.`
  )
}
