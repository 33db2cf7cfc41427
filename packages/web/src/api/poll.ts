import { getCurrentScope, onScopeDispose } from 'vue'
import { reportUnless } from '@/platform/failures'
import { latest, type Run } from '@/platform/latest'
import { isAbortError, isNetworkFailure, isUnreached } from './errors'
import { onSessionEnd } from './session'

const RETRY_MS = 5_000

/** Gives the milliseconds until the next step, or null when there is nothing more to wait for. */
type Step = (signal: AbortSignal) => Promise<number | null> | number | null

/**
 * Repeats a step, one at a time, until it gives null, the session ends, or the component or store that made the poll
 * does. A step that didn't reach the server is repeated; any other failure that it lets through ends the poll.
 */
export function poll(step: Step, { immediate = true } = {}) {
  const runs = latest()
  let timer: ReturnType<typeof setTimeout> | undefined
  let releaseSession: (() => void) | undefined
  let isDisposed = false

  function stop() {
    runs.cancel()
    clearTimeout(timer)
    releaseSession?.()
  }

  function schedule(run: Run, delayMs: number) {
    timer = setTimeout(() => void takeStep(run), delayMs)
  }

  async function takeStep(run: Run) {
    let delayMs: number | null = null
    try {
      delayMs = await step(run.signal)
    } catch (error) {
      if (isNetworkFailure(error) || isUnreached(error)) delayMs = RETRY_MS
      else reportUnless(error, isAbortError)
    }
    if (!run.isCurrent()) return
    if (delayMs === null) stop()
    else schedule(run, delayMs)
  }

  /** Begins anew, with the first step after `delayMs`. */
  function start(delayMs = 0) {
    stop()
    if (isDisposed) return
    releaseSession = onSessionEnd(stop)
    schedule(runs.start(), delayMs)
  }

  if (getCurrentScope()) {
    onScopeDispose(() => {
      isDisposed = true
      stop()
    })
  }
  if (immediate) start()
  return { start, stop }
}
