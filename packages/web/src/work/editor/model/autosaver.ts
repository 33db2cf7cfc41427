export type SaveFailure = 'error' | 'offline' | 'conflict'
export type SaveState = 'idle' | 'dirty' | 'saving' | 'saved' | SaveFailure

export interface AutosaverOptions {
  /** Sends the content as it is now, and throws when that fails. */
  save: () => Promise<unknown>
  /** The pause after the last edit. */
  delayMs?: number
  /** At least so long after a save, the next one waits. */
  restMs?: () => number
  classify?: (error: unknown) => SaveFailure
  onState?: (state: SaveState, error?: unknown) => void
}

/**
 * Saves when the user pauses, one save at a time. A failed save waits for the next edit or flush; after a conflict
 * nothing is sent until `resume` or `discard`.
 */
export function createAutosaver({
  save,
  delayMs = 1200,
  restMs = () => 0,
  classify = () => 'error',
  onState,
}: AutosaverOptions) {
  let state: SaveState = 'idle'
  let dirty = false
  let blocked = false
  let disposed = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let inFlight: Promise<void> | null = null
  let endedAt = -Infinity

  function report(next: SaveState, error?: unknown) {
    state = next
    onState?.(next, error)
  }

  function schedule() {
    clearTimeout(timer)
    const wait = Math.max(delayMs, endedAt + restMs() - Date.now())
    if (!disposed) timer = setTimeout(() => void saveNow(), wait)
  }

  async function saveNow() {
    clearTimeout(timer)
    if (disposed || blocked) return
    if (!inFlight && dirty) {
      // Cleared before the save reads the content, so that every later edit leads to another save.
      dirty = false
      report('saving')
      inFlight = send().then(succeed, fail)
    }
    await inFlight
  }

  /** Also turns a `save` that throws at once into a failed one. */
  async function send() {
    try {
      await save()
    } finally {
      endedAt = Date.now()
    }
  }

  function succeed() {
    inFlight = null
    reportPending()
  }

  function fail(error: unknown) {
    inFlight = null
    dirty = true
    const failure = classify(error)
    blocked = failure === 'conflict'
    report(failure, error)
  }

  function reportPending() {
    if (dirty) schedule()
    report(dirty ? 'dirty' : 'saved')
  }

  return {
    get state() {
      return state
    },
    /** Whether there are changes that no save has taken along yet. */
    get dirty() {
      return dirty
    },

    touch() {
      if (disposed) return
      dirty = true
      if (blocked || inFlight) return
      schedule()
      if (state !== 'dirty') report('dirty')
    },

    /** Resolves after a failed save, too: `state` tells how it went. */
    async flush() {
      if (disposed) return
      if (inFlight) await inFlight
      await saveNow()
    },

    resume() {
      blocked = false
      reportPending()
    },

    discard() {
      clearTimeout(timer)
      dirty = blocked = false
      report('idle')
    },

    /** A save that is under way still reports how it ends. */
    dispose() {
      disposed = true
      clearTimeout(timer)
    },
  }
}
