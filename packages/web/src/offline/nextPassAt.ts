import type { CaptureSummary } from './captureSummary'
import { isDue } from './uploadRetry'

/**
 * When the queue has to be looked at again by itself; `null` when nothing waits for a time. `pausedUntil` is set
 * while the server gives no answer.
 */
export function nextPassAt(
  waiting: Pick<CaptureSummary, 'nextTryAt'>[],
  pausedUntil: number | null,
  now: number,
): number | null {
  if (waiting.length === 0) return null
  const times = waiting.map(({ nextTryAt }) => nextTryAt).filter((time) => !isDue(time, now))
  if (pausedUntil !== null) times.push(Math.max(pausedUntil, now))
  return times.length > 0 ? Math.min(...times) : null
}
