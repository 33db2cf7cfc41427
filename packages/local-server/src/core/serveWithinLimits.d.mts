/**
 * Gives types to `serveWithinLimits.mjs`, which is plain JavaScript and has none.
 */
export function serveWithinLimits<Question>(answer: (question: Question) => Promise<unknown>): void
