/*
 * Holds the labels of a scan protocol and decides whether it may be completed. scanDeviation
 * compares the draft with the number of scanned pages, and isProtocolReady takes that result as an
 * argument. It doesn't work it out again, so the caller must pass one that fits the current draft.
 */
import type { PaperAfterScan, ScanCheck, ScanProtocolDraft } from '@vandrel/shared/wire/scanProtocols'

export const SCAN_CHECKS: Readonly<Record<ScanCheck, string>> = Object.freeze({
  vollstaendig: 'Alle Blätter gescannt',
  lesbar: 'Text und Stempel lesbar',
  rueckseiten: 'Rückseiten mit Inhalt erfasst',
  reihenfolge: 'Reihenfolge wie im Papier',
  farbe: 'Farbe erhalten, wo sie zählt',
})

export const PAPER_AFTER: Readonly<Record<PaperAfterScan, string>> = Object.freeze({
  aufbewahren: 'Papier aufbewahren',
  zurueckgeben: 'Papier zurückgeben',
  vernichten: 'Papier vernichten (nach Frist)',
})

type Checked = Pick<ScanProtocolDraft, 'documentIds' | 'paperPages' | 'checks'>

/** In what the scan differs from its paper; null while nothing is chosen, and when all is well. */
export function scanDeviation({ documentIds, paperPages, checks }: Checked, scanned: number): string | null {
  if (documentIds.length === 0) return null
  if (paperPages !== scanned) return `Seitenzahl weicht ab: Papier ${paperPages}, Scan ${scanned}.`
  // The keys come from SCAN_CHECKS and not from the draft, so a check that the draft lacks counts
  // as open too.
  const open = Object.entries(SCAN_CHECKS).filter(([key]) => !checks[key as ScanCheck])
  return open.length > 0 ? `Noch nicht abgehakt: ${open.map(([, label]) => label).join(', ')}.` : null
}

export function isProtocolReady(draft: ScanProtocolDraft, deviation: string | null): boolean {
  // A reason of blanks alone explains nothing.
  const isExplained =
    deviation === null || (draft.deviations.trim() !== '' && draft.paperAfter !== 'vernichten')
  return draft.name.trim() !== '' && draft.documentIds.length > 0 && isExplained
}
