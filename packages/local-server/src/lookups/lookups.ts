import { compactVatId, lookupListColumns, normalizeSearchText } from '@vandrel/shared'
import type { LookupEntry, LookupKey, LookupKeyStatus, LookupListKey } from '@vandrel/shared/wire/lookups'
import { firmTable, staff, type Firm } from '../core/session'
import { notFound, Refusal } from '../http/refusal'

export interface StoredEntry extends LookupEntry {
  list: LookupListKey
  code: string | null
}

export const lookupEntries = firmTable<StoredEntry>('lookups', {
  missing: 'Diesen Eintrag gibt es nicht mehr.',
  visibleTo: staff,
})

/** The list that an address names. */
export function listNamed(key: string): LookupListKey {
  if (!Object.hasOwn(lookupListColumns, key)) throw notFound('Diese Liste gibt es nicht.')
  return key as LookupListKey
}

/** Account numbers are found with and without their blanks. */
const compact = (text: string) => normalizeSearchText(text).replaceAll(' ', '')

/** Suppliers by name, cost centres by number. */
export function findEntries(firm: Firm, list: LookupListKey, query: string): StoredEntry[] {
  const wanted = compact(query)
  const orderOf = ({ label, code }: StoredEntry) => (list === 'kostenstellen' ? (code ?? '') : label)
  return lookupEntries(firm)
    .where('list', list)
    .filter(({ label, code, keys }) =>
      [label, code ?? '', ...keys.map(({ value }) => value)].some((text) => compact(text).includes(wanted)),
    )
    .sort((a, b) => orderOf(a).localeCompare(orderOf(b), 'de', { numeric: true }))
}

/** Sent once more after a lost answer, it is the one there is. */
export function addCostCenter(firm: Firm, code: string, label: string) {
  const rows = lookupEntries(firm)
  const present = rows.where('list', 'kostenstellen').find((one) => one.code === code)
  if (present && present.label !== label)
    throw new Refusal(409, 'code_taken', `Die Nummer ${code} hat schon die Kostenstelle „${present.label}“.`)
  return present ?? rows.add({ list: 'kostenstellen', code, label, keys: [] })
}

/** Names that are spelled alike give the same one. */
export const nameKey = (name: string) => normalizeSearchText(name) || name.trim().toLowerCase()

/** By which a supplier is known: what is suspicious may be another firm's. */
export const knownKeysOf = ({ keys }: StoredEntry, kind: string) =>
  keys.filter((key) => key.kind === kind && key.status !== 'suspicious').map(({ value }) => value)

/** Every spelling of a supplier's name. */
export const namesOf = (entry: StoredEntry) => [entry.label, ...knownKeysOf(entry, 'alias')].map(nameKey)

/** The supplier that a paper comes from: by its VAT id, else by any spelling of a name that only one of them has. */
export function supplierOf(firm: Firm, name: string | null, vatId?: string): StoredEntry | undefined {
  const suppliers = lookupEntries(firm).where('list', 'lieferanten')
  const hasVatId = ({ kind, value, status }: LookupKey) =>
    kind === 'vat_id' && status === 'confirmed' && value === compactVatId(vatId ?? '')
  const byVatId = suppliers.find(({ keys }) => keys.some(hasVatId))
  if (byVatId || name === null) return byVatId
  const [namesake, ...others] = suppliers.filter((one) => namesOf(one).includes(nameKey(name)))
  return others.length > 0 ? undefined : namesake
}

/** The supplier's account, once somebody has checked it. */
export const confirmedAccountOf = (firm: Firm, name: string | null) =>
  supplierOf(firm, name)?.keys.find(({ kind, status }) => kind === 'iban' && status === 'confirmed')?.value

/** Gives a supplier's accounts their states, also those that the list didn't name so far. */
export function markAccounts(firm: Firm, name: string, states: Record<string, LookupKeyStatus>) {
  const supplier = supplierOf(firm, name)
  if (!supplier) return
  const others = supplier.keys.filter(({ kind, value }) => kind !== 'iban' || !states[value])
  const accounts = Object.entries(states).map(([value, status]) => ({ kind: 'iban', value, status }))
  lookupEntries(firm).patch(supplier.id, { keys: [...others, ...accounts] })
}
