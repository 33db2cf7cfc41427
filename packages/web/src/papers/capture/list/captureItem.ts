import type { DocumentSource, UploadFields } from '@vandrel/shared/wire/documents'
import { sessionOwner, watchSession } from '@/api/session'
import type { GeoFix } from '@/platform/position'

/** `waiting`: safe on the device, about to be uploaded. `queued`: safe on the device, to be sent later. */
export type CaptureStage = 'saving' | 'waiting' | 'uploading' | 'queued' | 'reading' | 'done' | 'failed'

/** One file on its way from the device to a document that has been read. */
export interface CaptureItem {
  id: string
  fileName: string
  size: number
  mime: string
  previewUrl: string | null
  stage: CaptureStage
  /** Of the upload, 0 to 1. */
  progress: number
  /** Its id in the device's queue. */
  clientId: string | null
  documentId: string | null
  /** The server had the file already. */
  duplicate: boolean
  /** Why it failed, or a notice on a finished item. */
  error: string | null
  /** The user will look at it later. */
  dismissed: boolean
  createdAt: number
  /** It was captured for a project, for a filing zone or expressly for none, and stays there. */
  hasPlace: boolean
  /** Else the first project that was chosen after that. */
  laterCaseId: string
  /** The queue's count of uploads when the item was left to it. */
  tickAtQueue: number
}

export interface CaptureOptions {
  source: DocumentSource
  caseId?: string | null
  /** No project that is chosen later is meant for it. */
  isNoneChosen?: boolean
  zoneId?: string | null
  /** Else the moment at which it was handed in. */
  capturedAt?: string
  /** Looked up while the file is being saved. */
  geo?: Promise<GeoFix | null>
  /** Ids of files that lie in the device's queue already. */
  queued?: ReadonlyMap<File, string>
}

/** Who captures now. Their session may end before the files are saved; the files stay theirs. */
export const captorNow = () => ({ owner: sessionOwner(), isSameSession: watchSession() })
export type Captor = ReturnType<typeof captorNow>

export const isUnderWay = ({ stage }: CaptureItem) =>
  stage === 'saving' || stage === 'waiting' || stage === 'uploading'
export const isActive = (item: CaptureItem) => isUnderWay(item) || item.stage === 'reading'
export const isFinished = ({ stage }: CaptureItem) => stage === 'done' || stage === 'failed'

export function newCaptureItem(
  file: File,
  tickAtQueue: number,
  { caseId, isNoneChosen, zoneId }: CaptureOptions,
): CaptureItem {
  const createdAt = Date.now()
  return {
    id: `c${createdAt.toString(36)}${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`,
    fileName: file.name || 'Erfassung',
    size: file.size,
    mime: file.type,
    previewUrl: file.type.startsWith('image/') ? URL.createObjectURL(file) : null,
    stage: 'saving',
    progress: 0,
    clientId: null,
    documentId: null,
    duplicate: false,
    error: null,
    dismissed: false,
    createdAt,
    hasPlace: !!(caseId || isNoneChosen || zoneId),
    laterCaseId: '',
    tickAtQueue,
  }
}

export const uploadFieldsOf = (
  { createdAt }: Pick<CaptureItem, 'createdAt'>,
  { source, caseId, zoneId, capturedAt = new Date(createdAt).toISOString() }: CaptureOptions,
): UploadFields => ({
  source,
  capturedAt,
  ...(caseId && { caseId }),
  ...(zoneId && { zoneId }),
})
