import { Refusal } from '../http/refusal'

const ALLOWED_FAILURES = 8
const FORGOTTEN_AFTER_MS = 60_000

/**
 * Slows down guessing: after eight wrong tries for one account the next ones are refused until a
 * minute has passed without one.
 */
export function createThrottle(now: () => number = Date.now) {
  const failures = new Map<string, { count: number; lastAt: number }>()

  const current = (key: string) => {
    const entry = failures.get(key)
    if (entry && now() - entry.lastAt < FORGOTTEN_AFTER_MS) return entry
    failures.delete(key)
    return undefined
  }

  return {
    check(key: string) {
      if ((current(key)?.count ?? 0) < ALLOWED_FAILURES) return
      throw new Refusal(
        429,
        'too_many_attempts',
        'Das waren zu viele Versuche. Bitte warte eine Minute und versuche es dann noch einmal.',
      )
    },
    failed(key: string) {
      if (failures.size > 10_000) failures.clear()
      failures.set(key, { count: (current(key)?.count ?? 0) + 1, lastAt: now() })
    },
    succeeded(key: string) {
      failures.delete(key)
    },
  }
}

export type Throttle = ReturnType<typeof createThrottle>
