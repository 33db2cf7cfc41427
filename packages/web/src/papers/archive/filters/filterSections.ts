/**
 * Titles of the filter's sections and, under the same keys, the values that empty each one.
 */
export const FILTER_SECTION_TITLES = {
  type: 'Dokumenttyp',
  party: 'Absender',
  amount: 'Betrag',
  period: 'Zeitraum',
} as const

/**
 * Follows the titles; `CLEARED_SECTION` is not checked against it.
 */
export type FilterSection = keyof typeof FILTER_SECTION_TITLES

/** What each section sets, set to nothing. */
export const CLEARED_SECTION = {
  type: { type: null },
  party: { partyId: null, partyName: null },
  amount: { min: null, max: null },
  period: { from: null, to: null },
} as const
