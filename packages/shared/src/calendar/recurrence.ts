/** How often a to-do comes back. */
export const RECURRENCE_KINDS = ['daily', 'weekdays', 'weekly', 'monthly'] as const

/**
 * Taken from the list above, so a kind added there won't compile until RECURRENCE_LABELS has words
 * for it.
 */
export type RecurrenceKind = (typeof RECURRENCE_KINDS)[number]

export const RECURRENCE_LABELS: Readonly<Record<RecurrenceKind, string>> = {
  daily: 'jeden Tag',
  weekdays: 'werktags',
  weekly: 'jede Woche',
  monthly: 'jeden Monat',
}
