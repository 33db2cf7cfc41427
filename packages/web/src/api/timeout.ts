export const DEFAULT_TIMEOUT_MS = 30_000

export interface Timeout {
  /** Aborts when the caller aborts or the time has run out. */
  signal: AbortSignal
  /** Whether the time running out was the reason. */
  timedOut: () => boolean
  /** Stops the timer and lets go of the caller's signal; may be called again. */
  dispose: () => void
}

export function createTimeout(signal: AbortSignal | null | undefined, ms: number): Timeout {
  const controller = new AbortController()
  let timedOut = false

  const abort = () => controller.abort()
  const timer = setTimeout(() => {
    if (controller.signal.aborted) return
    timedOut = true
    abort()
  }, ms)
  const dispose = () => {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }

  if (signal?.aborted) abort()
  else signal?.addEventListener('abort', abort, { once: true })

  return { signal: controller.signal, timedOut: () => timedOut, dispose }
}
