export const DEFAULT_TIMEOUT_MS = 30_000
/** A timer that is given more runs out at once. */
export const LONGEST_TIMEOUT_MS = 2 ** 31 - 1

export interface Timeout {
  /** Aborts when the caller aborts or the time has run out. */
  signal: AbortSignal
  /** Whether the time running out was the reason. */
  timedOut: () => boolean
  /** Gives it this much time from now on. */
  extend: (ms: number) => void
  /** Stops the timer and lets go of the caller's signal; may be called again. */
  dispose: () => void
}

export function createTimeout(signal: AbortSignal | null | undefined, ms: number): Timeout {
  const controller = new AbortController()
  let timedOut = false

  const abort = () => controller.abort()
  const runOut = () => {
    if (controller.signal.aborted) return
    timedOut = true
    abort()
  }
  let timer = setTimeout(runOut, ms)
  const extend = (more: number) => {
    clearTimeout(timer)
    timer = setTimeout(runOut, Math.min(more, LONGEST_TIMEOUT_MS))
  }
  const dispose = () => {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }

  if (signal?.aborted) abort()
  else signal?.addEventListener('abort', abort, { once: true })

  return { signal: controller.signal, timedOut: () => timedOut, extend, dispose }
}
