/*
 * Describes the questions held on the device and turns them into requests for the server and
 * attachments for the thread. A file is awaited until it has a documentId or has failed, and a
 * question is ready once none of its files is awaited. The helpers that change an entry or a file
 * leave the given object as it is, so a caller has to store what they return.
 */
import { ASKED_ON, isRecord } from '@vandrel/shared'
import type { AskRequest, ChatContext, ModelTier } from '@vandrel/shared/wire/conversations'
import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import { formatDate } from '@/platform/time'
import { MAX_ATTACHMENTS, type ChatAttachment } from './messages'

export interface OutboxFile {
  clientId: string
  fileName: string
  /** Null until the file is uploaded. */
  documentId: string | null
  failed?: boolean
}

/** All that it takes to ask. */
export interface Question {
  text: string
  label: string | null
  /** Null for a new conversation. */
  conversationId: string | null
  /**
   * Goes into the request only while there is no conversationId.
   */
  pendroId: string | null
  /** Null for the fast tier. */
  model: Exclude<ModelTier, 'fast'> | null
  context: ChatContext | null
  documentIds: string[]
  files: OutboxFile[]
  actionId?: string
}

/** A question that the device keeps until it can be asked. */
export interface ChatOutboxEntry extends Question {
  id: string
  ownerId: string | null
  tenantId?: string
  createdAt: number
}

let counter = 0

export function newEntryId() {
  // Two ids made in the same millisecond differ by this count. It wraps from 99,999 to 0.
  counter = (counter + 1) % 100_000
  return `ob-${Date.now().toString(36)}-${counter.toString(36)}`
}

export const isEntry = (stored: unknown): stored is ChatOutboxEntry =>
  isRecord(stored) &&
  typeof stored.id === 'string' &&
  Array.isArray(stored.files) &&
  typeof stored.createdAt === 'number'

export const isAwaited = (file: OutboxFile) => !file.documentId && !file.failed

export const isReady = ({ files }: Question) => !files.some(isAwaited)

/**
 * Ids given directly come before those of uploaded files, a duplicate counts once, and the cut at
 * MAX_ATTACHMENTS drops from the end. The default covers stored entries, as isEntry does not check
 * documentIds.
 */
function documentIdsOf({ documentIds = [], files }: Question): string[] {
  const uploaded = files.flatMap(({ documentId }) => documentId ?? [])
  return [...new Set([...documentIds, ...uploaded])].slice(0, MAX_ATTACHMENTS)
}

export const hasContent = (question: Question) => !!question.text || documentIdsOf(question).length > 0

/** Asked yesterday, "morgen" means today. */
export function withDayAsked(entry: ChatOutboxEntry): ChatOutboxEntry {
  const { text, createdAt } = entry
  const day = formatDate(createdAt)
  // Text that ASKED_ON already matches gets no second date.
  const isClear = !text || day === formatDate(Date.now()) || ASKED_ON.test(text)
  return isClear ? entry : { ...entry, text: `${text} (gefragt am ${day})` }
}

/** The same before and after midnight. */
export const wordsOf = (question: string) => question.replace(ASKED_ON, '').trim()

export function requestFor(question: Question): AskRequest {
  const { text, label, conversationId, pendroId, model, context, actionId } = question
  const attachments = documentIdsOf(question)
  return {
    question: text,
    ...(label && { label }),
    ...(conversationId ? { conversationId } : pendroId && { pendroId }),
    ...(attachments.length > 0 && { attachments }),
    ...(model && { model }),
    ...(context && { context }),
    ...(actionId && { actionId }),
  }
}

export const withFiles = (entry: ChatOutboxEntry, change: (file: OutboxFile) => OutboxFile) => ({
  ...entry,
  files: entry.files.map(change),
})

export function withUpload(file: OutboxFile, uploads: readonly UploadAnswer[]): OutboxFile {
  // A file keeps the document it has. For one without, a late upload also clears failed, so that
  // it still goes along with its question.
  const upload = file.documentId ? undefined : uploads.find(({ clientId }) => clientId === file.clientId)
  return upload ? { ...file, documentId: upload.document.id, failed: false } : file
}

/** How a file stands in the thread. `shown` is what the thread knows of it beyond the outbox. */
export function attachmentOf(file: OutboxFile, shown?: ChatAttachment): ChatAttachment {
  const { clientId, fileName, documentId, failed } = file
  const known: ChatAttachment = shown ?? {
    clientId,
    fileName,
    mime: '',
    size: 0,
    status: 'queued',
    progress: 0,
    documentId: null,
    error: null,
  }
  // A documentId outranks failed. With neither, the status and progress that the thread knows stay
  // untouched.
  if (documentId) return { ...known, status: 'sent', progress: 1, documentId, error: null }
  return failed ? { ...known, status: 'error' } : known
}
