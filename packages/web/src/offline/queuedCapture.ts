import type { UploadFields } from '@vandrel/shared/wire/documents'
import { fileBytes } from '@/api/fileBytes'
import { deepCopy } from '@/platform/deepCopy'

export type CaptureStatus = 'pending' | 'uploading' | 'failed'

/** A captured file that waits on this device until the server has it. Its bytes are kept beside it. */
export interface QueuedCapture {
  /** Made on the device; the server recognises a repeated upload by it. */
  clientId: string
  /** Who captured it; null when nobody was signed in. */
  ownerId: string | null
  fileName: string
  mime: string
  size: number
  fields: UploadFields
  status: CaptureStatus
  attempts: number
  lastError: string | null
  nextTryAt: number
  createdAt: number
  /** The firm or private space it was captured for; missing when that was not known. */
  tenantId?: string
  /** Of the plain bytes; only with `enc`. */
  sha256?: string
  /** The stored bytes are encrypted. */
  enc?: true
  /** Its folder or filing zone is gone. It may be confidential: only the user's word brings it to the inbox. */
  isPlaceGone?: true
}

export type QueuedCaptureWithData = QueuedCapture & { data: ArrayBuffer }

/** A place where captures are kept. `all` gives those of every user, in no particular order. */
export interface QueueStore {
  add(record: QueuedCaptureWithData): Promise<void>
  /** Replaces what is known about a capture; one that is gone stays gone. */
  update(record: QueuedCapture): Promise<void>
  get(clientId: string): Promise<QueuedCapture | undefined>
  getData(clientId: string): Promise<ArrayBuffer | undefined>
  delete(clientId: string): Promise<void>
  all(): Promise<QueuedCapture[]>
}

/** Exactly what is stored about a capture, whatever else the given object carries. */
export function queueRecordMeta(record: QueuedCapture): QueuedCapture {
  return {
    clientId: record.clientId,
    ownerId: record.ownerId,
    fileName: record.fileName,
    mime: record.mime,
    size: record.size,
    fields: record.fields,
    status: record.status,
    attempts: record.attempts,
    lastError: record.lastError,
    nextTryAt: record.nextTryAt,
    createdAt: record.createdAt,
    ...(record.tenantId ? { tenantId: record.tenantId } : {}),
    ...(record.sha256 ? { sha256: record.sha256 } : {}),
    ...(record.enc ? { enc: true } : {}),
    ...(record.isPlaceGone ? { isPlaceGone: true } : {}),
  }
}

export interface CaptureInput {
  clientId: string
  ownerId: string | null
  tenantId?: string | null
  blob: Blob
  fileName: string
  mime?: string
  fields: UploadFields
  now?: number
}

export async function buildQueuedCapture(input: CaptureInput): Promise<QueuedCaptureWithData> {
  const now = input.now ?? Date.now()
  return {
    clientId: input.clientId,
    ownerId: input.ownerId,
    fileName: input.fileName,
    mime: input.mime || input.blob.type || 'application/octet-stream',
    size: input.blob.size,
    fields: deepCopy(input.fields),
    status: 'pending',
    attempts: 0,
    lastError: null,
    nextTryAt: now,
    createdAt: now,
    ...(input.tenantId ? { tenantId: input.tenantId } : {}),
    data: await fileBytes(input.blob),
  }
}

export const captureFile = (record: QueuedCapture, bytes: ArrayBuffer) =>
  new File([bytes], record.fileName, { type: record.mime })
