/*
 * Polls the server until it has finished reading a document, and hands each answer to the store.
 * Screens that watch share one poll for each document, which ends when the last of them lets go; a
 * wait runs a poll of its own and returns the document. Every poll hangs on an abort signal, so a
 * session's end can stop them all.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { API_MESSAGES, ApiError, isAbortError, isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { ignoring, rethrowUnless } from '@/platform/failures'
import { useShellStore } from '../shell/shell'

export const PROCESSING_POLL_MS = 1500
export const PROCESSING_POLL_MAX_ERRORS = 8
export const PROCESSING_POLL_MAX_MS = 600_000

/** Ends early when the signal aborts. */
function pause(ms: number, signal: AbortSignal) {
  // An abort resolves the promise instead of rejecting it, so the polling loop must look at the
  // signal itself after each pause. Either way both the timer and the listener are removed.
  return new Promise<void>((resolve) => {
    const timer = setTimeout(end, ms)
    function end() {
      clearTimeout(timer)
      signal.removeEventListener('abort', end)
      resolve()
    }
    signal.addEventListener('abort', end)
  })
}

/** Follows documents while the server reads them. */
export function useProcessingWatches(
  heldDetail: (id: string) => DocumentDetail | undefined,
  applyDetail: (detail: DocumentDetail) => void,
) {
  const shell = useShellStore()
  const watches = new Map<string, { control: AbortController; subscribers: number }>()

  /** Tells whether the document has been read. Throws when the server has failed too often in a row. */
  async function pollUntilRead(
    id: string,
    signal: AbortSignal,
    intervalMs: number,
    { atOnce }: { atOnce: boolean },
  ) {
    // Limits the whole poll by time, whatever the answers. With pauses of 1500 ms, ten minutes
    // allow about 400 requests at most.
    const deadline = Date.now() + PROCESSING_POLL_MAX_MS
    let failures = 0
    if (!atOnce) await pause(intervalMs, signal)
    while (!signal.aborted && Date.now() < deadline) {
      try {
        const detail = await api.documents.get(id, signal)
        applyDetail(detail)
        if (detail.status !== 'processing') return true
        // Only failures in a row count: seven errors, one good answer and seven more errors don't
        // end the poll.
        failures = 0
      } catch (failure) {
        // An abort is an expected end, not a failure. Errors that don't come from the API are
        // passed on at once, without being counted.
        if (isAbortError(failure)) return false
        rethrowUnless(failure, isApiError)
        if (++failures === PROCESSING_POLL_MAX_ERRORS) throw failure
      }
      await pause(intervalMs, signal)
    }
    return false
  }

  function startWatch(id: string, intervalMs: number) {
    const watch = { control: new AbortController(), subscribers: 0 }
    watches.set(id, watch)
    // The shell's tasks are refreshed only if the document was really read, not after an abort or
    // a timeout. The entry is removed only if it is still this watch, since a new one may have
    // taken its place under the same id.
    void pollUntilRead(id, watch.control.signal, intervalMs, { atOnce: false })
      .then((isRead) => void (isRead && shell.refresh({ tasks: true })), ignoring(isApiError))
      .finally(() => watches.get(id) === watch && watches.delete(id))
    return watch
  }

  /** All who watch one document share one poll. Gives the function that lets go of it. */
  function watchProcessing(id: string, intervalMs = PROCESSING_POLL_MS) {
    // The interval of the first watcher holds for all who join later.
    const watch = watches.get(id) ?? startWatch(id, intervalMs)
    watch.subscribers += 1
    // Makes a second call harmless. Without it, one of two watchers letting go twice would bring
    // the count from 2 to 0 and stop the poll for the other.
    let isReleased = false
    return () => {
      if (isReleased) return
      isReleased = true
      if (--watch.subscribers > 0) return
      watch.control.abort()
      if (watches.get(id) === watch) watches.delete(id)
    }
  }

  // Waits aren't shared, so each has its own controller here, by which a reset can reach it.
  const waits = new Set<AbortController>()

  /** The document once it is read; when aborted or out of patience, as it was last known. */
  async function waitUntilProcessed(id: string, signal?: AbortSignal, intervalMs = PROCESSING_POLL_MS) {
    const control = new AbortController()
    const abort = () => control.abort()
    // A signal that was aborted earlier sends no further event, so its state is checked before
    // listening.
    if (signal?.aborted) abort()
    signal?.addEventListener('abort', abort)
    waits.add(control)
    try {
      await pollUntilRead(id, control.signal, intervalMs, { atOnce: true })
    } finally {
      signal?.removeEventListener('abort', abort)
      waits.delete(control)
    }
    // The result is read from the store, not from the poll, so there is something to return after
    // a timeout too. If nothing is held, as after a reset, the wait ends in an error.
    const detail = heldDetail(id)
    if (!detail) throw new ApiError(0, 'aborted', API_MESSAGES.aborted)
    return detail
  }

  function stopWatches() {
    for (const { control } of watches.values()) control.abort()
    // These remove themselves from the set when their poll ends.
    for (const control of waits) control.abort()
    watches.clear()
  }

  return { watchProcessing, waitUntilProcessed, stopWatches }
}
