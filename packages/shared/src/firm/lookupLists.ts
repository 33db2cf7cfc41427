/*
 * Fixes, for each lookup list, the columns that an import knows, with their labels and which of
 * them are required, and sets a size limit for CSV data.
 */
import type { LookupListKey } from '../wire/lookups'

export interface LookupColumn {
  readonly key: string
  readonly label: string
  readonly required?: boolean
}

/** What an import can bring into each list. */
export const lookupListColumns: Readonly<Record<LookupListKey, readonly LookupColumn[]>> = {
  lieferanten: [
    { key: 'name', label: 'Name', required: true },
    { key: 'creditorNo', label: 'Kreditor-Nr.' },
    { key: 'vatId', label: 'USt-IdNr.' },
    { key: 'iban', label: 'IBAN' },
    { key: 'email', label: 'E-Mail' },
  ],
  kostenstellen: [
    { key: 'code', label: 'Nummer', required: true },
    { key: 'name', label: 'Bezeichnung', required: true },
  ],
}

/**
 * Counted in decimal: 2 MiB would be 2,097,152.
 */
export const MAX_CSV_BYTES = 2_000_000
