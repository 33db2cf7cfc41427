/*
 * Turns the two typed amounts of the filter into numbers and judges them; null means an open
 * bound.
 */
import { parseAmount } from '@vandrel/shared'
import { MAX_FILTER_AMOUNT } from '@/stores/documents/archiveFilters'

export const AMOUNT_PRESETS = [
  { label: 'ab 100 €', min: 100, max: null },
  { label: 'ab 1.000 €', min: 1000, max: null },
  { label: 'ab 5.000 €', min: 5000, max: null },
  { label: 'unter 500 €', min: null, max: 500 },
] as const

/** The two bounds that were typed, and the first thing that is wrong with them. */
export function readAmountRange(minText: string, maxText: string) {
  const min = parseAmount(minText)
  const max = parseAmount(maxText)
  // Compares with null so that a bound of 0 stays in the checks.
  const bounds = [min, max].filter((bound) => bound !== null)

  function findProblem() {
    // `parseAmount` gives null for unreadable text; the trimmed text tells that from a field left
    // blank, which is allowed.
    if (minText.trim() && min === null) return 'Bitte gib den Mindestbetrag als Zahl ein.'
    if (maxText.trim() && max === null) return 'Bitte gib den Höchstbetrag als Zahl ein.'
    if (bounds.some((bound) => bound < 0)) return 'Bitte gib einen Betrag ab 0 € ein.'
    if (bounds.some((bound) => bound > MAX_FILTER_AMOUNT)) return 'Der Betrag ist zu groß.'
    // Equal bounds pass, such as 0 to 0.
    if (min !== null && max !== null && min > max) return 'Der Mindestbetrag ist größer als der Höchstbetrag.'
    return null
  }

  // The bounds are returned even when there is a problem, so callers must look at `problem` first.
  return { min, max, problem: findProblem() }
}
