import type { UploadFields } from '@vandrel/shared/wire/documents'
import { computed, ref } from 'vue'
import { errorMessage, isAbortError, isKnownFailure } from '@/api/errors'
import { sessionOwner, watchSession } from '@/api/session'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { holdWindow } from '@/platform/holdWindow'
import { useDocumentsStore } from '../documents'
import { STORAGE_FULL_TEXT, useOfflineStore } from '../offline'
import { useToast } from '../toasts'
import { tellRefused } from './tellRefused'

export interface UploadCounts {
  uploaded: number
  /** Those of the uploaded files that the server had already. */
  known: number
  /** Safe on the device, to be sent later. */
  queued: number
  failed: number
}

export interface UploadResult extends UploadCounts {
  /** Each file that failed, with the reason. */
  failures: Map<File, string>
}

/** Told each file before it is sent, with its id in the device's queue. What it gives is told the part that is sent. */
type OnSending = (file: File, clientId: string) => (fraction: number) => void

/** Failed files are not mentioned: each has its own message. */
export function uploadSummaryText({ uploaded, known, queued }: UploadCounts): string {
  const fresh = uploaded - known
  const sentence = (count: number, one: string, many: string) =>
    count > 0 ? [count === 1 ? one : `${count} ${many}`] : []
  return [
    ...sentence(
      fresh,
      '1 Dokument hochgeladen – ich lese es jetzt.',
      'Dokumente hochgeladen – ich lese sie jetzt.',
    ),
    ...sentence(known, 'Ein Dokument hattest Du schon.', 'Dokumente hattest Du schon.'),
    ...sentence(
      queued,
      'Offline gespeichert – wird gesendet, sobald Netz da ist.',
      'offline gespeichert – werden gesendet, sobald Netz da ist.',
    ),
  ].join(' ')
}

/** Sends files through the device's queue and tells the user in one message what became of them. */
export function useUpload() {
  const offline = useOfflineStore()
  const documents = useDocumentsStore()
  const toast = useToast()
  const running = ref(0)

  async function upload(
    files: readonly File[],
    fields: Omit<UploadFields, 'clientId'> = { source: 'upload' },
    onSending?: OnSending,
  ): Promise<UploadResult> {
    const result: UploadResult = {
      uploaded: 0,
      known: 0,
      queued: 0,
      failed: 0,
      failures: new Map(),
    }
    if (files.length === 0) return result
    // At a logout the remaining files wait for their owner. Whoever signs in next must not even read their names.
    const owner = sessionOwner()
    const isSameSession = watchSession()

    function fail(file: File, error: unknown) {
      reportUnless(error, isKnownFailure, isStorageFailure)
      const message = errorMessage(error)
      result.failed += 1
      result.failures.set(file, message)
      if (isSameSession() && !isAbortError(error)) tellRefused(file.name, message)
    }

    async function saveAll() {
      const saved = new Map<string, File>()
      const wasDegraded = offline.storageDegraded
      for (const file of files) {
        if (!owner && !isSameSession()) break
        const stamped = { capturedAt: new Date().toISOString(), ...fields }
        try {
          const input = { blob: file, fileName: file.name, reserve: true, owner, fields: stamped }
          saved.set(await offline.enqueue(input), file)
        } catch (error) {
          fail(file, error)
        }
      }
      if (offline.storageDegraded && !wasDegraded) toast.info(STORAGE_FULL_TEXT)
      return saved
    }

    async function send(clientId: string, file: File) {
      try {
        const outcome = await offline.uploadQueued(clientId, { onProgress: onSending?.(file, clientId) })
        result[outcome.kind] += 1
        if (outcome.kind === 'uploaded' && outcome.response.duplicate) result.known += 1
      } catch (error) {
        fail(file, error)
      }
    }

    running.value += 1
    try {
      // All are saved before the first is sent: a connection that breaks midway loses none.
      for (const [clientId, file] of await holdWindow(saveAll)) {
        if (isSameSession()) await send(clientId, file)
        else offline.release(clientId)
      }
    } finally {
      running.value -= 1
    }

    const summary = uploadSummaryText(result)
    if (summary && isSameSession()) toast.success(summary)
    documents.invalidateLists()
    return result
  }

  return { upload, busy: computed(() => running.value > 0) }
}
