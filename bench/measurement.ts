import { join } from 'node:path'

/** One measured figure. With a `limit`, the run prints beside it what we aim at. */
export interface Measurement {
  what: string
  value: number
  unit: string
  limit?: number
}

export const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

/** The same sequence for the same seed (mulberry32). */
export function seededRandom(seed: number) {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

/**
 * Measurements with papers of real firms, which belong into no repository, run when `VANDREL_PAPERS` names the folder
 * that holds them.
 */
export function realPapers(subfolder: string): string | null {
  const folder = process.env.VANDREL_PAPERS
  if (folder) return join(folder, subfolder)
  console.log('Left out: set VANDREL_PAPERS to a folder with real papers')
  return null
}
