import { Refusal } from '../http/refusal'

const ALLOWED_TRIES = 8
const FORGOTTEN_AFTER_MS = 60_000

/**
 * Slows down guessing: after eight wrong tries for one account the next ones are refused until a
 * minute has passed without one. A try counts from its start, so that many at once get no further.
 */
export function createThrottle(now: () => number = Date.now) {
  const tries = new Map<string, { count: number; lastAt: number }>()

  const recentTries = (key: string) => {
    const entry = tries.get(key)
    return entry && now() - entry.lastAt < FORGOTTEN_AFTER_MS ? entry.count : 0
  }

  return {
    begin(key: string) {
      const count = recentTries(key)
      if (count >= ALLOWED_TRIES) {
        throw new Refusal(
          429,
          'too_many_attempts',
          'Das waren zu viele Versuche. Bitte warte eine Minute und versuche es dann noch einmal.',
        )
      }
      // Only what has run out: many made-up names must not wipe the tries for a real one.
      if (tries.size > 10_000) for (const old of tries.keys()) if (!recentTries(old)) tries.delete(old)
      tries.set(key, { count: count + 1, lastAt: now() })
    },
    succeeded(key: string) {
      tries.delete(key)
    },
  }
}

export type Throttle = ReturnType<typeof createThrottle>
