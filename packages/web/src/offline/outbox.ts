import { getCurrentScope, onScopeDispose, watch } from 'vue'
import { isAbortError, isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { reportUnless } from '@/platform/failures'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { OFFLINE_BACKOFF_MS } from './uploadRetry'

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

async function flushIfPossible(flush: () => unknown) {
  try {
    if (sessionOwner() && networkOnline()) await flush()
  } catch (error) {
    reportUnless(error, isAbortError)
  }
}

/**
 * Calls `flush` whenever an outbox may get through: right after this call, at a sign-in, when the network returns and
 * when the app comes to the front; never while signed out or offline. In a store or component, it ends with that.
 */
export function onFlushOccasion(flush: () => unknown): () => void {
  let isReleased = false
  const tryNow = () => (isReleased ? undefined : flushIfPossible(flush))

  const sources = [watch(sessionOwner, tryNow), onNetworkChange(tryNow), onAppResume(tryNow)]
  function release() {
    isReleased = true
    for (const end of sources) end()
  }

  queueMicrotask(tryNow) // the caller may still be setting itself up
  if (getCurrentScope()) onScopeDispose(release)
  return release
}

const MINUTE_MS = 60_000
const LONGEST_PAUSE_MS = 60 * MINUTE_MS

/**
 * Sends an outbox on each such occasion, and looks every few seconds besides: nobody tells when the server is back.
 * `flush` tells whether the server failed at something that still waits. Each try costs one of the few, so such a server
 * is left ever longer in peace, until the next sign-in or return of the network.
 */
export function keepSending(flush: () => Promise<boolean>): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let pausedUntil = 0
  let failures = 0
  let isReleased = false

  async function pass() {
    try {
      if (Date.now() < pausedUntil) return
      failures = (await flush()) ? failures + 1 : 0
      pausedUntil = failures > 0 ? Date.now() + Math.min(MINUTE_MS * 2 ** failures, LONGEST_PAUSE_MS) : 0
    } finally {
      clearTimeout(timer)
      if (!isReleased) timer = setTimeout(() => void flushIfPossible(pass), OFFLINE_BACKOFF_MS)
    }
  }

  const endPause = () => void (pausedUntil = 0)
  const sources = [watch(sessionOwner, endPause), onNetworkChange(endPause), onFlushOccasion(pass)]
  return () => {
    isReleased = true
    clearTimeout(timer)
    for (const end of sources) end()
  }
}

/** A refusal for these reasons may end by itself. */
const PASSING_REFUSALS = [401, 408, 429]

/** The server will never take what it refused in this way, however often it is sent. */
export const isFinalRefusal = (error: unknown) =>
  isApiError(error) && error.status >= 400 && error.status < 500 && !PASSING_REFUSALS.includes(error.status)
