import type { QueuedCapture } from './queuedCapture'

/** A queued file as screens list it. */
export type CaptureSummary = Pick<
  QueuedCapture,
  | 'clientId'
  | 'fileName'
  | 'mime'
  | 'size'
  | 'status'
  | 'attempts'
  | 'lastError'
  | 'createdAt'
  | 'nextTryAt'
  | 'isPlaceGone'
> & { source: unknown; caseId?: string | null }

export const summarizeCapture = (record: QueuedCapture): CaptureSummary => ({
  clientId: record.clientId,
  fileName: record.fileName,
  mime: record.mime,
  size: record.size,
  status: record.status,
  attempts: record.attempts,
  lastError: record.lastError,
  createdAt: record.createdAt,
  nextTryAt: record.nextTryAt,
  isPlaceGone: record.isPlaceGone,
  source: record.fields.source,
  caseId: record.fields.caseId,
})

/** Who works on this device now, and for which firm or private space. */
export interface CaptureOwner {
  userId: string | null
  tenantId: string | null
}

/** Files of other users and other firms stay on the device until those come back. */
export const belongsTo = (record: QueuedCapture, owner: CaptureOwner) =>
  record.ownerId === owner.userId && (!record.tenantId || record.tenantId === owner.tenantId)

export const byCreation = (a: QueuedCapture, b: QueuedCapture) => a.createdAt - b.createdAt
