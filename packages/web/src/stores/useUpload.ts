/*
 * Saves a batch of files in the device's queue, then sends them one by one and counts how each
 * ended. A file that fails in either step goes through `fail` and doesn't stop the others. At the
 * end the counts become one summary toast, and the document lists are invalidated so that they
 * load anew.
 */
import type { UploadFields } from '@vandrel/shared/wire/documents'
import { computed, ref } from 'vue'
import { errorMessage, isAbortError, isKnownFailure } from '@/api/errors'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { useDocumentsStore } from './documents'
import { STORAGE_FULL_TEXT, useOfflineStore } from './offline'
import { useToast } from './toasts'

export interface UploadCounts {
  uploaded: number
  /** Those of the uploaded ones that the server had already. */
  known: number
  /** Kept on the device, to be sent later. */
  queued: number
  failed: number
}

export interface UploadResult extends UploadCounts {
  /** Each file that failed, with the reason. */
  failures: Map<File, string>
}

/** Failed files are left out: each had a message of its own. */
export function uploadSummaryText({ uploaded, known, queued }: UploadCounts) {
  // Gives false for a count of 0, which the filter below removes before the sentences are joined.
  const sentence = (count: number, one: string, several: string) =>
    count > 1 ? `${count} ${several}` : count === 1 && one
  return [
    sentence(
      uploaded - known,
      '1 Dokument hochgeladen – ich lese es jetzt.',
      'Dokumente hochgeladen – ich lese sie jetzt.',
    ),
    sentence(known, 'Ein Dokument hattest Du schon.', 'Dokumente hattest Du schon.'),
    sentence(
      queued,
      'Offline gespeichert – wird gesendet, sobald Netz da ist.',
      'offline gespeichert – werden gesendet, sobald Netz da ist.',
    ),
  ]
    .filter(Boolean)
    .join(' ')
}

/** Sends files through the capture queue and tells in one toast how it went. */
export function useUpload() {
  const documents = useDocumentsStore()
  const offline = useOfflineStore()
  const toast = useToast()
  // A count instead of a flag: when two uploads overlap, `busy` holds until the later one ends.
  const running = ref(0)

  async function upload(files: readonly File[], fields: UploadFields = { source: 'upload' }) {
    const result: UploadResult = { uploaded: 0, known: 0, queued: 0, failed: 0, failures: new Map() }
    if (files.length === 0) return result

    function fail(file: File, failure: unknown) {
      reportUnless(failure, isKnownFailure, isStorageFailure)
      result.failed += 1
      result.failures.set(file, errorMessage(failure))
      // An aborted file still counts as failed, but gets no toast.
      if (!isAbortError(failure)) toast.error(`${file.name}: ${errorMessage(failure)}`)
    }

    running.value += 1
    try {
      // All are safe on the device before the first is sent.
      const wasDegraded = offline.storageDegraded
      // A map keeps the order of insertion, so files are sent in the order in which they were
      // given.
      const saved = new Map<string, File>()
      for (const file of files) {
        // A `capturedAt` among the given fields wins over the current time, since they are spread
        // last.
        const capture = {
          blob: file,
          fileName: file.name,
          reserve: true,
          fields: { capturedAt: new Date().toISOString(), ...fields },
        }
        await offline.enqueue(capture).then(
          (clientId) => saved.set(clientId, file),
          (failure: unknown) => fail(file, failure),
        )
      }
      // Told only when the storage became degraded during this batch.
      if (!wasDegraded && offline.storageDegraded) toast.info(STORAGE_FULL_TEXT)

      for (const [clientId, file] of saved) {
        try {
          const outcome = await offline.uploadQueued(clientId)
          // The kind of the outcome is the name of the counter. A duplicate adds to `known` as
          // well: three sent files with one duplicate give `uploaded` 3 and `known` 1, told as two
          // new documents and one known.
          result[outcome.kind] += 1
          if (outcome.kind === 'uploaded' && outcome.response.duplicate) result.known += 1
        } catch (failure) {
          fail(file, failure)
        }
      }
    } finally {
      running.value -= 1
    }

    const summary = uploadSummaryText(result)
    if (summary) toast.success(summary)
    documents.invalidateLists()
    return result
  }

  return { upload, busy: computed(() => running.value > 0) }
}
