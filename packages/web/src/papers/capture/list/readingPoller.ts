/*
 * Asks the server at intervals about documents that are still being read, and moves an item to
 * `done` when its document no longer is. `follow` enters an item, asks for it at once and starts
 * the passes unless they run already. A pass goes through the entries and returns the delay until
 * the next, or null when none is left. All of it shares `readings`: an item that was taken out
 * there is left alone by answers that come late.
 */
import { isKnownFailure, isRecordGone } from '@/api/errors'
import { poll } from '@/api/poll'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import { ignoring, reportUnless } from '@/platform/failures'
import { useDocumentsStore } from '@/stores/documents'
import { useShellStore } from '@/stores/shell/shell'
import type { CaptureItem } from './captureItem'

export const READING_POLL_MS = 1500
export const READING_MAX_ERRORS = 8
export const READING_MAX_MS = 600_000

const NO_NEWS = 'Ich konnte den Stand gerade nicht abfragen. Das Dokument ist trotzdem gespeichert.'

interface Reading {
  item: CaptureItem
  documentId: string
  since: number
}

/** Follows uploaded items until the server has read their documents. */
export function useReadingPoller() {
  const documents = useDocumentsStore()
  const shell = useShellStore()
  const readings = new Map<string, Reading>()
  const passes = poll(pass, { immediate: false })
  let isRunning = false
  let failedPasses = 0

  function finish({ item }: Reading, notice: string | null = null) {
    if (!readings.delete(item.id)) return
    item.stage = 'done'
    item.error = notice
  }

  async function finishIfRead(reading: Reading) {
    const { documentId } = reading
    // One that was deleted or hidden meanwhile must not end the watch over the others.
    const detail = await documents.loadDetail(documentId, { force: true }).catch(ignoring(isRecordGone))
    if (detail?.status === 'processing') return
    finish(reading)
    void shell.refresh({ tasks: true }) // it may wait for a review now
  }

  /** One list tells of many documents; only those that have left it need a request of their own. */
  async function probablyRead(asked: Reading[], signal: AbortSignal) {
    if (asked.length <= 1) return asked
    const { items } = await api.documents.list({ status: 'processing', limit: 100 }, signal)
    return asked.filter(({ documentId }) => !items.some(({ id }) => id === documentId))
  }

  async function pass(signal: AbortSignal) {
    const asked = [...readings.values()]
    try {
      // One request that fails makes the whole pass count as failed, and only a pass without such
      // a failure sets the count back to 0.
      await Promise.all((await probablyRead(asked, signal)).map(finishIfRead))
      failedPasses = 0
    } catch (failure) {
      if (signal.aborted) return null
      reportUnless(failure, isKnownFailure)
      failedPasses += 1
    }
    if (failedPasses >= READING_MAX_ERRORS) {
      // Only those that this pass set out with; an item that joined meanwhile is followed further.
      for (const reading of asked) finish(reading, NO_NEWS)
      failedPasses = 0
    }
    for (const reading of readings.values()) if (Date.now() - reading.since > READING_MAX_MS) finish(reading)
    // `follow` starts the passes only while this is false, so it has to agree with the null that
    // ends them.
    isRunning = readings.size > 0
    return isRunning ? READING_POLL_MS : null
  }

  function follow(item: CaptureItem, documentId: string) {
    const reading = { item, documentId, since: Date.now() }
    item.stage = 'reading'
    readings.set(item.id, reading)
    // A known failure here isn't counted, as the next pass asks again.
    void finishIfRead(reading).catch(ignoring(isKnownFailure))
    if (isRunning) return
    isRunning = true
    failedPasses = 0
    passes.start(READING_POLL_MS)
  }

  onSessionEnd(() => {
    readings.clear()
    isRunning = false
  })

  return { follow, forget: (itemId: string) => void readings.delete(itemId) }
}
