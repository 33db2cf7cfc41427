import { isApiError } from '@/api/errors'
import { poll } from '@/api/poll'
import { reportUnless } from '@/platform/failures'

interface BackoffOptions {
  /** Whether there is still something to wait for. */
  active: () => boolean
  /** A tick is skipped while this is false; the delay grows all the same. */
  canRun?: () => boolean
  tick: () => Promise<unknown>
  minMs?: number
  maxMs?: number
  factor?: number
}

/** Asks again and again, ever more rarely. Made in a component, it ends with that. */
export function backoffPoller({
  active,
  canRun = () => true,
  tick,
  minMs = 2_000,
  maxMs = 30_000,
  factor = 2,
}: BackoffOptions) {
  let delay = minMs
  let running = false

  const ticks = poll(
    async (signal) => {
      if (active() && canRun()) await tick().catch((failure) => reportUnless(failure, isApiError))
      if (signal.aborted) return null
      if (active()) return (delay = Math.min(delay * factor, maxMs))
      stop()
      return null
    },
    { immediate: false },
  )

  function start() {
    if (running || !active()) return
    running = true
    ticks.start(delay)
  }

  function stop() {
    ticks.stop()
    running = false
    delay = minMs
  }

  function restart() {
    stop()
    start()
  }

  return {
    start,
    stop,
    restart,
    get running() {
      return running
    },
    get delay() {
      return delay
    },
  }
}
