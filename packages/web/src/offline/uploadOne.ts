import type { UploadAnswer, UploadFields } from '@vandrel/shared/wire/documents'
import { ApiError, errorMessage, isApiError, isUnreached } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { takenUpload, type UploadOptions } from '@/api/uploadDocument'
import { captureFile, type QueuedCapture, type QueueStore } from './queuedCapture'
import {
  classifyUploadError,
  isPlaceGone,
  MAX_ATTEMPTS,
  retryDelay,
  type UploadRetryClass,
} from './uploadRetry'

export type Upload = (file: File, fields: UploadFields, options: UploadOptions) => Promise<UploadAnswer>

export type Attempt =
  { outcome: 'uploaded'; response: UploadAnswer } | { outcome: 'aborted' | UploadRetryClass; error: unknown }

interface AttemptContext {
  queue: QueueStore
  upload: Upload
  options?: UploadOptions
  /** The user and the firm that the file belongs to are still the ones who work here. */
  isOurs: () => boolean
  onStarted: () => Promise<void>
}

/**
 * Sends one captured file. It leaves the device only when the server has taken it or the user has called the
 * upload off; after a failure its record tells how it goes on.
 */
export async function uploadOne(record: QueuedCapture, context: AttemptContext): Promise<Attempt> {
  const { queue, upload, options, isOurs, onStarted } = context
  const { clientId } = record
  try {
    const bytes = await queue.getData(clientId)
    if (!bytes) {
      await queue.delete(clientId)
      const error = new ApiError(0, 'missing', 'Die Datei ist auf diesem Gerät nicht mehr vorhanden.')
      return { outcome: 'fatal', error }
    }
    await queue.update({ ...record, status: 'uploading' })
    await onStarted()
    if (!isOurs()) throw sessionEnded()

    const fields = { ...record.fields, clientId }
    const answer = takenUpload(
      await upload(captureFile(record, bytes), fields, { ...options, fileName: record.fileName }),
    )
    await queue.delete(clientId)
    return { outcome: 'uploaded', response: { ...answer, clientId: answer.clientId ?? clientId } }
  } catch (error) {
    if (!isOurs()) {
      // A refusal was meant for another sign-in, and an abort came from a screen that the logout closed.
      await queue.update({ ...record, status: 'pending' })
      return { outcome: 'auth', error }
    }
    // Databases and servers also speak of aborts, and that must not cost the user the file.
    if (error instanceof ApiError && error.isAborted && error.status === 0) {
      await queue.delete(clientId)
      return { outcome: 'aborted', error }
    }
    const outcome = classifyUploadError(error)
    const fields = { ...record.fields, zoneId: null, folderId: null }
    const next = isPlaceGone(record.fields, error)
      ? { ...record, fields, isPlaceGone: true as const }
      : record
    await queue.update(afterFailure(next, outcome, error))
    return { outcome, error }
  }
}

function afterFailure(record: QueuedCapture, outcome: UploadRetryClass, error: unknown): QueuedCapture {
  const isRetry = outcome === 'retry'
  // A line that only stalls says nothing of the file: given up, it would never go out by itself.
  const isStalled = isApiError(error) && error.isNetwork
  const attempts = record.attempts + (isRetry && !isStalled ? 1 : 0)
  // What a hotel's Wi-Fi answers all night is no word of the server's.
  const isGivenUp = isRetry && attempts >= MAX_ATTEMPTS && !isUnreached(error)
  return {
    ...record,
    status: outcome === 'fatal' || isGivenUp ? 'failed' : 'pending',
    attempts,
    lastError: errorMessage(error),
    nextTryAt: Date.now() + (isRetry ? retryDelay(attempts) : 0),
  }
}
