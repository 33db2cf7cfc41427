import { lookupListColumns, normalizeSearchText } from '@vandrel/shared'
import type { LookupEntry, LookupListKey } from '@vandrel/shared/wire/lookups'
import { firmTable, type Firm } from '../core/session'
import { notFound } from '../http/refusal'

export interface StoredEntry extends LookupEntry {
  list: LookupListKey
  code: string | null
}

export const lookupEntries = firmTable<StoredEntry>('lookups', {
  missing: 'Diesen Eintrag gibt es nicht mehr.',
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

/** Gives the entry, and whether it is new. */
export function saveCostCenter(firm: Firm, code: string, label: string) {
  const rows = lookupEntries(firm)
  const present = rows.where('list', 'kostenstellen').find((one) => one.code === code)
  return present
    ? rows.patch(present.id, { label })
    : rows.add({ list: 'kostenstellen', code, label, keys: [] })
}
