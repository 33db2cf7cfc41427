import type { UploadFields } from '@vandrel/shared/wire/documents'
import { ApiError } from '@/api/errors'
import { QueueIntegrityError } from './vault'

/**
 * What a failed upload means for the file:
 * - `fatal`: it will never be taken as it is
 * - `retry`: the server or the line failed for a while
 * - `offline`: no answer came at all
 * - `auth`: it waits for a valid sign-in
 */
export type UploadRetryClass = 'fatal' | 'retry' | 'offline' | 'auth'

/** No automatic pass for this long after an upload got no answer. */
export const OFFLINE_BACKOFF_MS = 15_000

/** Failures of class `retry` after which a file is put aside as failed. */
export const MAX_ATTEMPTS = 6

const LONGEST_DELAY_MS = 900_000
const BUSY_STATUS = [408, 425, 429]

/** The wait before the next attempt: 5 s, three times as long after each failure, at most a quarter of an hour. */
export const retryDelay = (attempts: number) =>
  Math.min(5000 * 3 ** Math.max(0, attempts - 1), LONGEST_DELAY_MS)

/** A date further ahead than the longest wait comes from a clock that was wrong; such a file is due at once. */
export const isDue = (nextTryAt: number, now: number) =>
  nextTryAt <= now || nextTryAt > now + LONGEST_DELAY_MS

export function classifyUploadError(error: unknown): UploadRetryClass {
  if (error instanceof QueueIntegrityError) return 'fatal'
  if (!(error instanceof ApiError)) return 'retry'

  const { status, code } = error
  if (code === 'timeout') return 'retry'
  if (code === 'missing') return 'fatal' // the bytes are gone; that has status 0, too
  if (status === 0) return 'offline'
  if (status === 401 || (status === 403 && code === 'setup_required')) return 'auth'
  if (BUSY_STATUS.includes(status) || status >= 500) return 'retry'
  return 'fatal'
}

/** The folder or the filing zone that the file is for was deleted, or closed to the user. */
export const isPlaceGone = ({ zoneId, folderId }: UploadFields, error: unknown) =>
  !!(zoneId || folderId) && error instanceof ApiError && error.status === 404

/**
 * When the queue has to be looked at again by itself; `null` when nothing waits for a time. `pausedUntil` is set
 * while the server gives no answer.
 */
export function nextPassAt(
  waiting: { nextTryAt: number }[],
  pausedUntil: number | null,
  now: number,
): number | null {
  if (waiting.length === 0) return null
  const times = waiting.map(({ nextTryAt }) => nextTryAt).filter((time) => !isDue(time, now))
  const isHeldUp = pausedUntil !== null && times.length < waiting.length
  if (isHeldUp) times.push(Math.max(pausedUntil, now))
  return times.length > 0 ? Math.min(...times) : null
}
