/*
 * Works out what a table would change in a list of suppliers or cost centres, without storing
 * anything. Each row becomes an entry, is checked, and is looked up in a book that starts with the
 * present entries. It is then merged into the one found or taken as new, and put back into the
 * book, so a later row can meet an earlier one. Row order therefore matters. New entries get a
 * random id, so two runs over the same input give different ids.
 */
import { randomUUID } from 'node:crypto'
import { compactIban, compactVatId, isValidIban, isValidVatId, lookupListColumns } from '@vandrel/shared'
import type {
  LookupImportPreview,
  LookupImportRow,
  LookupKey,
  LookupListKey,
  LookupMapping,
} from '@vandrel/shared/wire/lookups'
import type { CsvTable } from '../imports/readCsv'
import { knownKeysOf, nameKey, namesOf, type StoredEntry } from './lookups'

/** How other programs name the columns; the surest come first. */
const COLUMN_WORDS: Record<LookupListKey, [column: string, words: RegExp][]> = {
  lieferanten: [
    ['iban', /iban/i],
    ['email', /mail/i],
    ['vatId', /\bust|umsatzsteuer|\bvat/i],
    [
      'creditorNo',
      /^(?!.*(sammel|gegen|bank|inhaber|steuer|kunde|telefon|fax|haus)).*(kreditor|lieferantennr|(?<!s)konto|nummer|\bnr\b)/i,
    ],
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
    // The first free column wins, so the order in COLUMN_WORDS decides. "Lieferantennr" fits both
    // creditorNo and name, but creditorNo is asked first and takes it.
    const index = columns.findIndex((column, at) => !taken.includes(at) && words.test(column))
    if (index >= 0) mapping[key] = index
  }
  return mapping
}

export interface ImportPlan {
  rows: LookupImportRow[]
  /**
   * Repeats have a count of their own, although their rows show the state unchanged.
   */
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
    const entry = entryFrom(list, values)
    const flaw = findMistake(list, values)
    // A row with a flaw is never looked up or put into the book, so no later row can match it.
    const { known, mistake }: Match = flaw ? { mistake: flaw } : book.find(entry)
    if (mistake) {
      counts.invalid += 1
      return { line, values, state: 'invalid', note: mistake }
    }
    const next = known ? merge(known, entry) : entry
    if (known && isSame(known, next)) {
      // entries holds only what earlier rows made or changed. A hit there means that the file
      // repeats itself, otherwise the list knew it all before.
      const isRepeated = entries.has(known.id)
      counts[isRepeated ? 'duplicates' : 'unchanged'] += 1
      return {
        line,
        values,
        state: 'unchanged',
        ...(isRepeated && { note: 'Steht schon weiter oben in der Datei.' }),
      }
    }
    // The merged entry keeps the known id and so replaces the old one in the book. Without this,
    // the next row for the same firm would be merged into the outdated entry and lose what this
    // row added.
    book.put(next)
    entries.set(next.id, next)
    const note = known && doubtIn(known, next)
    // A conflict is still among the entries to be stored; the state only tells that something was
    // added as suspicious.
    const state = !known ? 'new' : note ? 'conflict' : 'changed'
    counts[state] += 1
    return { line, values, state, ...(note && { note }) }
  })
  return { rows, counts, entries: [...entries.values()] }
}

function valuesOf(list: LookupListKey, cells: readonly string[], mapping: LookupMapping) {
  const filled = lookupListColumns[list].flatMap(({ key }) => {
    // A key without a column reads cells[-1], which is undefined, and drops out like an empty
    // cell. Line breaks inside a cell become single blanks.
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

const vatIdOf = (entry: StoredEntry) => knownKeysOf(entry, 'vat_id')[0]

interface Match {
  known?: StoredEntry
  /** Why it can't be told which entry is meant. */
  mistake?: string
}

/**
 * Finds the entry that a line means: by its VAT id and its number, else by its name. An account or an address tells
 * nothing, since firms may share one.
 */
function openBook(present: readonly StoredEntry[]) {
  const entries = new Map<string, StoredEntry>()
  // One mark can lead to several entries, as firms may share a name, hence a set of ids for each.
  const idsByMark = new Map<string, Set<string>>()

  // The code gets the same kind of mark as a creditor_no key, so a supplier is also found by a
  // second number that merge has added. Suspicious keys give no mark and lead nobody to the entry.
  function marksOf(entry: StoredEntry): string[] {
    const keys = entry.keys.filter(({ status }) => status !== 'suspicious').map(keyName)
    const number = entry.code ? [`creditor_no/${entry.code}`] : []
    return [...number, ...keys, ...namesOf(entry).map((name) => `name/${name}`)]
  }
  function put(entry: StoredEntry) {
    entries.set(entry.id, entry)
    // Marks are added and never taken away, so a renamed entry is still found by its old name
    // during this run.
    for (const mark of marksOf(entry)) {
      idsByMark.set(mark, (idsByMark.get(mark) ?? new Set()).add(entry.id))
    }
  }
  // Ids are resolved at the time of the call, so a changed entry comes back in its latest form.
  const marked = (kind: string, value: string | null | undefined) =>
    value ? [...(idsByMark.get(`${kind}/${value}`) ?? [])].map((id) => entries.get(id)!) : []

  function find(entry: StoredEntry): Match {
    const [byNumber] = marked('creditor_no', entry.code)
    if (entry.list === 'kostenstellen') return { known: byNumber }
    const vatId = vatIdOf(entry)
    const [byVatId] = marked('vat_id', vatId)
    // Comparing the objects is enough, since both come from the same map and an id has one object
    // there.
    if (byNumber && byVatId && byNumber !== byVatId) {
      return {
        mistake: `Die Kreditor-Nr. gehört zu „${byNumber.label}“, die USt-IdNr. zu „${byVatId.label}“.`,
      }
    }
    if (byVatId ?? byNumber) return { known: byVatId ?? byNumber }
    // Two firms of one name have two numbers, and two VAT ids.
    const [namesake, ...others] = marked('name', nameKey(entry.label)).filter(
      (one) => !(entry.code && one.code) && !(vatId && vatIdOf(one)),
    )
    // A line with neither number nor VAT id rules no namesake out, so two of them already make a
    // mistake. A line with a number passes over those that have one, and is new if nobody is left.
    return others.length > 0
      ? { mistake: 'Mehrere Lieferanten heißen so. Ergänze die Kreditor-Nr. oder die USt-IdNr.' }
      : { known: namesake }
  }
  present.forEach(put)
  return { put, find }
}

const LEGAL_FORMS = /\b(gmbh|mbh|ag|kg|kgaa|ohg|ug|gbr|se|e k|e kfr|co)\b/g
/**
 * "brandner holz gmbh" becomes "brandner holz". Expects a name that went through nameKey, since
 * the forms are matched in lower case.
 */
const withoutLegalForm = (name: string) => name.replace(LEGAL_FORMS, '').replace(/ +/g, ' ').trim()

/** A number alone proves nothing: numbers are given anew, and columns mixed up. */
function isSameFirm(known: StoredEntry, entry: StoredEntry): boolean {
  const [knownVatId, vatId] = [vatIdOf(known), vatIdOf(entry)]
  // Two VAT ids settle it either way; name and account only count if one side has none.
  if (knownVatId && vatId) return knownVatId === vatId
  const accounts = knownKeysOf(known, 'iban')
  const name = withoutLegalForm(nameKey(entry.label))
  return (
    namesOf(known).some((one) => withoutLegalForm(one) === name) ||
    knownKeysOf(entry, 'iban').some((iban) => accounts.includes(iban))
  )
}

/**
 * What the file leaves open stays. A second account, number or name joins the known one and never replaces it. What
 * may be another firm's is only remembered as suspicious.
 */
function merge(known: StoredEntry, entry: StoredEntry): StoredEntry {
  if (entry.list === 'kostenstellen') return { ...known, label: entry.label }
  const isDoubtful = !isSameFirm(known, entry)
  // A new label needs the same number and a firm that isn't in doubt. If 70001 changes from "Holz
  // GmbH" to "Holz AG", the label follows; under another number the new spelling becomes an alias.
  const isRenamed = !isDoubtful && entry.code !== null && entry.code === known.code
  const keys = [...known.keys]
  // Kind and value are compared, not the status. A confirmed account that the file names again
  // stays confirmed, and a suspicious one stays suspicious.
  const add = (key: LookupKey) => keys.some((one) => keyName(one) === keyName(key)) || keys.push(key)

  for (const key of entry.keys) {
    // A key equal to the known one counts as a rival here too, but add then leaves it out, so only
    // a different value ends up as suspicious.
    const isRival = UNIQUE_KINDS.has(key.kind) && known.keys.some(({ kind }) => kind === key.kind)
    add(isDoubtful || isRival ? { ...key, status: 'suspicious' } : key)
  }
  if (entry.code && known.code && entry.code !== known.code) {
    add({ kind: 'creditor_no', value: entry.code, status: 'proposed' })
  }
  if (!isRenamed && !namesOf(known).includes(nameKey(entry.label))) {
    add({ kind: 'alias', value: entry.label, status: isDoubtful ? 'suspicious' : 'proposed' })
  }
  return { ...known, label: isRenamed ? entry.label : known.label, code: known.code ?? entry.code, keys }
}

/**
 * Enough for a result of merge, which only appends keys: the same length means that none was
 * added.
 */
const isSame = (a: StoredEntry, b: StoredEntry) =>
  a.label === b.label && a.code === b.code && a.keys.length === b.keys.length

function doubtIn(known: StoredEntry, next: StoredEntry): string | undefined {
  // The known keys stay in front, so the slice holds just the added ones.
  const rivals = next.keys.slice(known.keys.length).filter(({ status }) => status === 'suspicious')
  if (rivals.some(({ kind }) => kind === 'alias')) {
    return `Diese Kreditor-Nr. gehört zu „${known.label}“ – was hier steht, merke ich mir dort als verdächtig.`
  }
  // An entry lists its VAT id before its IBAN, so if both are rivals the note names the VAT id.
  const what = rivals[0]?.kind === 'iban' ? 'IBAN' : 'USt-IdNr.'
  return rivals.length > 0
    ? `Für „${known.label}“ kenne ich eine andere ${what} – die neue merke ich mir als verdächtig.`
    : undefined
}
