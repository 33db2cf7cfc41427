import { getCurrentScope, onScopeDispose, watch } from 'vue'
import { isAbortError, isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { reportUnless } from '@/platform/failures'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'

/** The last work under each name, where the browser has no locks. */
const lastInLine = new Map<string, Promise<unknown>>()

function inLine<T>(name: string, work: () => Promise<T>): Promise<T> {
  const result = (lastInLine.get(name) ?? Promise.resolve()).then(work)
  const ended = Promise.allSettled([result]).then(() => {
    if (lastInLine.get(name) === ended) lastInLine.delete(name)
  })
  lastInLine.set(name, ended)
  return result
}

/**
 * Runs `work` when no other work of this name runs in any window of the app. Read the outbox inside it: the window
 * before may have sent it. Where the browser has no locks, only the work of this window waits its turn.
 */
export async function withDeviceLock<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (!navigator.locks) return inLine(name, work)
  let wasGranted = false
  try {
    return await navigator.locks.request(`zandro-${name}`, {}, () => {
      wasGranted = true
      return work()
    })
  } catch (error) {
    if (wasGranted) throw error
    return inLine(name, work) // some private windows refuse locks altogether
  }
}

/**
 * Calls `flush` whenever an outbox may get through: right after this call, at a sign-in, when the network returns and
 * when the app comes to the front; never while signed out or offline. In a store or component, it ends with that.
 */
export function onFlushOccasion(flush: () => unknown): () => void {
  let isReleased = false

  async function flushIfPossible() {
    try {
      if (!isReleased && sessionOwner() && networkOnline()) await flush()
    } catch (error) {
      reportUnless(error, isAbortError)
    }
  }

  const sources = [
    watch(sessionOwner, flushIfPossible),
    onNetworkChange(flushIfPossible),
    onAppResume(flushIfPossible),
  ]
  function release() {
    isReleased = true
    for (const end of sources) end()
  }

  queueMicrotask(flushIfPossible) // the caller may still be setting itself up
  if (getCurrentScope()) onScopeDispose(release)
  return release
}

/** A refusal for these reasons may end by itself. */
const PASSING_REFUSALS = [401, 408, 429]

/** The server will never take what it refused in this way, however often it is sent. */
export const isFinalRefusal = (error: unknown) =>
  isApiError(error) && error.status >= 400 && error.status < 500 && !PASSING_REFUSALS.includes(error.status)
