/*
 * Holds the texts of a circulation: its status labels and the words of its button.
 */
import type { Circulation } from '@vandrel/shared/wire/mailroom'

export const CIRCULATION_STATUS_LABELS: Readonly<Record<Circulation['status'], string>> = {
  laeuft: 'läuft',
  mitgezeichnet: 'mitgezeichnet',
  abgelehnt: 'abgelehnt',
  abgebrochen: 'abgebrochen',
}

/** What the button says that takes a circulation on. */
export function moveOnText({ stationen, aktuell }: Circulation): string {
  // Asked first: a refusal at station 0 of two would otherwise offer the next.
  if (stationen[aktuell]?.status === 'abgelehnt') return 'Ablehnung übernehmen'
  const next = stationen[aktuell + 1]
  return next ? `Weiter an ${next.name}` : 'Abschließen'
}
