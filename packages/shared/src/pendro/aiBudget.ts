/** What one request to the assistant is worth. Budgets are kept in euros and shown in requests. */
export const AI_REQUEST_EUR = 0.004

export const AI_BUDGET_LIMITS = {
  /** The most that one person may spend in a month. */
  maxPersonEur: 10_000,
  /** The share of a budget from which on people can be warned. */
  minWarnPercent: 50,
  maxWarnPercent: 95,
} as const

/** The shares from which on the chat can warn. */
export const AI_WARN_PERCENTS = [50, 60, 70, 75, 80, 85, 90, 95] as const

/** Rounded to four decimals, for a single request is less than a cent. */
export function aiRequestsToEur(requests: number): number {
  return Math.round(requests * AI_REQUEST_EUR * 10_000) / 10_000
}

export function aiEurToRequests(eur: number): number {
  return Math.max(Math.round(eur / AI_REQUEST_EUR), 0)
}

/** Who may have long, demanding tasks done, from the fewest to all. */
export const COMPLEX_ACCESS_LEVELS = ['nobody', 'admins', 'everyone'] as const

export type ComplexAccessLevel = (typeof COMPLEX_ACCESS_LEVELS)[number]

export const COMPLEX_ACCESS_LABELS: Readonly<Record<ComplexAccessLevel, string>> = {
  nobody: 'Niemand',
  admins: 'Inhaber und Verwaltung',
  everyone: 'Alle',
}

/** Whether a level stays within another: `admins` does within `everyone`, not within `nobody`. */
export function complexAccessAllows(level: ComplexAccessLevel, within: ComplexAccessLevel): boolean {
  return COMPLEX_ACCESS_LEVELS.indexOf(level) <= COMPLEX_ACCESS_LEVELS.indexOf(within)
}

/** Names of the assistant's models by id. */
export const AI_MODEL_LABELS: Readonly<Record<string, string>> = {
  'claude-haiku-5-5': 'Haiku 5.5',
  'claude-opus-5-5': 'Opus 5.5',
}
