/*
 * Writes the figures around a search: corpus size, duration and number of hits.
 */
import { formatNumber } from '@vandrel/shared'

const MILLION = 1_000_000

/** "12.345", "1,3 Mio." */
export function formatCorpusSize(count: number): string {
  if (!Number.isFinite(count) || count < 0) return '–'
  // One decimal is kept: 1,250,000 gives 12.5, rounded to 13, and so '1,3 Mio.'.
  return count < MILLION
    ? formatNumber(count)
    : `${formatNumber(Math.round((count / MILLION) * 10) / 10)} Mio.`
}

export const formatMs = (ms: number) => `${Math.max(0, Math.round(ms))} ms`

/** `digits`: the number as it is to be written. */
export const hitCountText = (total: number, digits = formatNumber(total)) =>
  total === 0 ? 'Keine Treffer' : `${digits} Treffer`
