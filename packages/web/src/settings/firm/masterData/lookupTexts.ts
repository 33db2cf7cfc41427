/*
 * Gives lookup keys and table imports their German words, icons and tones, and condenses an import
 * preview for the user. The record of row states serves two ends: it labels single rows, and its
 * order is the order in which `importSummary` lists the counts. All functions only read the
 * preview.
 */
import type {
  LookupImportPreview,
  LookupImportRow,
  LookupKeyStatus,
  LookupRowState,
} from '@vandrel/shared/wire/lookups'
import type { Tone } from '@vandrel/shared'

/** What a supplier is recognised by; any other kind shows as it is. */
export const LOOKUP_KEY_KINDS: ReadonlyMap<string, string> = new Map([
  ['iban', 'IBAN'],
  ['vat_id', 'USt-IdNr.'],
  ['tax_no', 'Steuernr.'],
  ['creditor_no', 'Kreditor'],
  ['debtor_no', 'Debitor'],
  ['email', 'E-Mail'],
  ['email_domain', 'Domain'],
  ['customer_no', 'Kundennr.'],
  ['order_no', 'Bestellnr.'],
  ['phone', 'Telefon'],
  ['alias', 'Schreibweise'],
])

interface StatusLook {
  label: string
  icon: string
  tone?: Tone
}

export const LOOKUP_KEY_STATUS: Readonly<Record<LookupKeyStatus, StatusLook>> = {
  proposed: { label: 'vorgeschlagen', icon: 'circle-question' },
  confirmed: { label: 'bestätigt', icon: 'circle-check' },
  suspicious: { label: 'verdächtig', icon: 'triangle-exclamation', tone: 'rose' },
  rejected: { label: 'abgelehnt', icon: 'ban', tone: 'rose' },
  retired: { label: 'alt', icon: 'clock' },
}

/** In the order of the summary. */
export const IMPORT_ROW_STATES: Readonly<Record<LookupRowState, { label: string; tone: Tone }>> = {
  new: { label: 'neu', tone: 'teal' },
  changed: { label: 'geändert', tone: 'blue' },
  unchanged: { label: 'unverändert', tone: 'gray' },
  conflict: { label: 'Konflikt', tone: 'yellow' },
  invalid: { label: 'ungültig', tone: 'rose' },
}

type Counts = LookupImportPreview['counts']

export function importSummary(counts: Counts): string {
  // States without rows are left out, so { new: 2, invalid: 1 } gives "2 neu · 1 ungültig".
  const parts = Object.entries(IMPORT_ROW_STATES).flatMap(([state, { label }]) => {
    const count = counts[state as LookupRowState]
    return count > 0 ? [`${count} ${label}`] : []
  })
  // Duplicates are a count but no row state, so the loop above doesn't reach them.
  if (counts.duplicates > 0) parts.push(`${counts.duplicates} doppelt`)
  return parts.join(' · ') || 'Keine Zeilen'
}

/**
 * A conflict counts as something to import; unchanged, invalid and duplicate rows alone do not.
 */
export const importHasChanges = (counts: Counts) => counts.new + counts.changed + counts.conflict > 0

/** The sample, and after it the problems that it doesn't show yet. */
export function shownRows({ sample, problems }: LookupImportPreview): LookupImportRow[] {
  // Rows are matched by line number, since a problem within the sample comes in both lists.
  const lines = new Set(sample.map(({ line }) => line))
  return [...sample, ...problems.filter(({ line }) => !lines.has(line))]
}
