import { getCurrentScope, onScopeDispose } from 'vue'

export interface Run {
  /** Aborts when a later run starts, or when the runs are cancelled. */
  signal: AbortSignal
  isCurrent: () => boolean
}

/** Runs of which only the last one started counts. Made in a store or component, they end with that. */
export function latest() {
  let running: AbortController | undefined

  const cancel = () => running?.abort()

  function start(): Run {
    cancel()
    const { signal } = (running = new AbortController())
    return { signal, isCurrent: () => !signal.aborted }
  }

  if (getCurrentScope()) onScopeDispose(cancel)
  return { start, cancel }
}
