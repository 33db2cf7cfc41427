/*
 * Turns the queue's raw state and the log of recent uploads into German texts, counts and actions,
 * holding no state of its own. `uploadStatusModel` picks one status by priority: offline, syncing,
 * failed, waiting, then done. `recentUploadSummary` works on the log alone and leaves failed
 * entries out. Both return null when there is nothing to say.
 */
import { capitalized } from '@vandrel/shared'
import type { CaptureSummary } from '@/offline/captureSummary'
import { documentCountText } from '@/papers/widgets/rows/docLines'
import { ENTRIES_MAX, type UploadCenterEntry, type UploadOrigin } from '@/stores/uploads/uploadCenter'

export interface UploadStatusInput {
  online: boolean
  flushing: boolean
  items: readonly Pick<CaptureSummary, 'status' | 'attempts' | 'lastError'>[]
  /** Uploaded since the running flush began, and pending when it began. */
  done: number
  total: number
  /** Uploaded by the flush that has just ended. */
  justUploaded: number | null
}

export interface UploadStatusModel {
  mode: 'offline' | 'syncing' | 'failed' | 'waiting' | 'done'
  count: number
  /** 0 to 1 */
  progress: number | null
  action: { kind: 'retry' | 'send'; label: string } | null
  title: string
  detail: string
}

const waitingText = (count: number) => `${documentCountText(count)} ${count === 1 ? 'wartet' : 'warten'}`

/** Where the device's queue stands; null when there is nothing to tell. */
export function uploadStatusModel({
  online,
  flushing,
  items,
  justUploaded,
  ...flush
}: UploadStatusInput): UploadStatusModel | null {
  const open = items.filter(({ status }) => status !== 'failed')
  const failed = items.length - open.length
  // An entry counts as tried once it has an attempt or an error behind it. Fresh ones alone give
  // no "waiting" status while online, and [tried, fresh] counts 1.
  const tried = open.filter(({ attempts, lastError }) => attempts > 0 || lastError).length
  const plain = { progress: null, action: null }

  // Being offline outranks failures, but only with open entries: if all have failed, the retry
  // status below shows even without a connection.
  if (!online && open.length > 0) {
    const detail =
      open.length === 1
        ? 'Wird hochgeladen, sobald Du wieder online bist.'
        : 'Werden hochgeladen, sobald Du wieder online bist.'
    return { ...plain, mode: 'offline', count: open.length, title: waitingText(open.length), detail }
  }
  if (flushing && open.length > 0) {
    const done = Math.max(0, flush.done)
    // Documents added during a flush push the total past the count taken at its start: with 2 at
    // the start, 1 done and 2 still open, it becomes 3, the progress 1/3 and the detail "2 von 3".
    // As at least one entry is open here, the total is never 0 and `done + 1` never exceeds it.
    const total = Math.max(flush.total, done + open.length)
    const title = `Lade ${documentCountText(total)} hoch …`
    return {
      ...plain,
      mode: 'syncing',
      count: open.length,
      progress: done / total,
      title,
      detail: `${done + 1} von ${total}`,
    }
  }
  if (failed > 0) {
    return {
      ...plain,
      mode: 'failed',
      count: failed,
      action: { kind: 'retry', label: 'Erneut' },
      title: `${documentCountText(failed)} nicht hochgeladen`,
      detail: 'Tippe für Details – oder versuch es nochmal.',
    }
  }
  if (tried > 0) {
    return {
      ...plain,
      mode: 'waiting',
      count: tried,
      action: { kind: 'send', label: 'Jetzt senden' },
      title: waitingText(tried),
      detail: 'Der Server antwortet gerade nicht – ich versuche es weiter.',
    }
  }
  // Entries still in the queue also suppress the message, since "Alles hochgeladen" would be
  // untrue: one fresh entry with `justUploaded` 2 gives null.
  if (!justUploaded || items.length > 0) return null
  const detail =
    justUploaded === 1 ? '1 Dokument ist angekommen.' : `${justUploaded} Dokumente sind angekommen.`
  return { ...plain, mode: 'done', count: 0, title: 'Alles hochgeladen', detail }
}

export interface UploadSummary {
  title: string
  detail: string
  to: string
  review: { label: string; to: string } | null
}

const ORIGIN_LABELS: Partial<Record<UploadOrigin, string>> = {
  chat: 'Pendro',
  camera: 'Kamera',
  upload: 'Datei-Upload',
}

/** What became of the last uploads; null when none arrived. */
export function recentUploadSummary(
  recent: readonly Pick<UploadCenterEntry, 'origin' | 'state' | 'documentId'>[],
  needsReview: number | null,
): UploadSummary | null {
  const arrived = recent.filter(({ state }) => state !== 'failed')
  if (arrived.length === 0) return null
  // An origin without a label, such as `queue`, becomes an empty array and drops out; the set
  // names each label once.
  const origins = [...new Set(arrived.flatMap(({ origin }) => ORIGIN_LABELS[origin] ?? []))]
  const late = arrived.filter(({ origin }) => origin === 'queue').length
  // One entry can be both late and a duplicate, so the counts may overlap: 3 filed can read as 2
  // late and 1 already known.
  const known = arrived.filter(({ state }) => state === 'duplicate').length
  const atLeast = recent.length < ENTRIES_MAX ? '' : 'mindestens ' // the log holds no more
  const parts = [
    origins.length > 0 && `aus ${new Intl.ListFormat('de').format(origins)}`,
    late > 0 && (origins.length > 0 ? `${atLeast}${late} nachgereicht` : 'nachgereicht'),
    known > 0 && `${atLeast}${known} schon vorhanden`,
  ]
  // Stays falsy for several arrivals or a missing id, and the link then leads to the whole list.
  const onlyId = arrived.length === 1 && arrived[0]!.documentId
  return {
    title:
      arrived.length === 1
        ? 'Dokument abgelegt'
        : capitalized(`${atLeast}${documentCountText(arrived.length)} abgelegt`),
    detail: parts.filter(Boolean).join(' · '),
    to: onlyId ? `/dokument/${encodeURIComponent(onlyId)}` : '/ablage',
    review: needsReview
      ? {
          label: needsReview === 1 ? '1 Rückfrage' : `${needsReview} Rückfragen`,
          to: '/ablage?status=needs_review',
        }
      : null,
  }
}
