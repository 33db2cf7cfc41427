import type { DocumentSource, UploadFields } from '@vandrel/shared/wire/documents'
import type { Ref } from 'vue'
import { explainFailure } from '@/api/errors'
import { onSessionEnd, sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { captureLocation } from '@/platform/position'
import { useOfflineStore } from '../offline'
import { useUploadCenterStore } from '../uploadCenter'
import type { Asking, AskOptions } from './asking'
import { isSickNoteText } from './isSickNoteText'
import { changeMessage, makeQuestion, MAX_ATTACHMENTS, type ChatAttachment } from './messages'
import type { Outbox } from './outbox'
import type { ChatOutboxEntry } from './outboxEntries'
import type { Thread } from './thread'

export interface SendOptions extends AskOptions {
  source?: DocumentSource
  caseId?: string | null
}

interface Parts {
  thread: Thread
  outbox: Outbox
  asking: Asking
  uploading: Ref<boolean>
  isBusy: () => boolean
}

export type Send = ReturnType<typeof createSend>

const POSITION_TIMEOUT_MS = 2000

export async function uploadFieldsFor(
  text: string,
  { source = 'upload', caseId }: SendOptions,
): Promise<UploadFields> {
  const capturedAt = new Date().toISOString()
  const position = source === 'camera' && (await captureLocation(POSITION_TIMEOUT_MS))
  return {
    source,
    capturedAt,
    ...(caseId && { caseId }),
    ...(position && { geo: JSON.stringify(position) }),
    ...(isSickNoteText(text) && { confidential: 'sick' }),
  }
}

const savedIds = new WeakMap<File, string>()

/** Saves a file in the capture queue, reserved for the caller. One that was saved ahead of its question is there already. */
export async function saveFile(file: File, fields: UploadFields, owner: SessionOwner | null) {
  const input = { blob: file, fileName: file.name, fields, owner, reserve: true }
  const clientId = savedIds.get(file) ?? (await useOfflineStore().enqueue(input))
  savedIds.set(file, clientId)
  return clientId
}

/** A question with files: they go through the capture queue, and it waits for them in the outbox. */
export function createSend({ thread, outbox, asking, uploading, isBusy }: Parts) {
  const offline = useOfflineStore()
  const uploadCenter = useUploadCenterStore()

  async function enqueue(file: File, at: number, fields: UploadFields, owner: SessionOwner | null) {
    const { name: fileName, type: mime, size } = file
    const shown = { fileName, mime, size, progress: 0, documentId: null }
    try {
      const clientId = await saveFile(file, fields, owner)
      uploadCenter.tag(clientId, fields.source === 'camera' ? 'camera' : 'chat')
      const previewUrl = mime.startsWith('image/') ? URL.createObjectURL?.(file) : undefined
      return { ...shown, clientId, status: 'uploading', error: null, previewUrl } satisfies ChatAttachment
    } catch (failure) {
      const error = explainFailure(failure)
      return { ...shown, clientId: `x-${at}`, status: 'error', error } satisfies ChatAttachment
    }
  }

  async function upload(key: string, clientId: string) {
    const isSameSession = watchSession()
    function show(change: Partial<ChatAttachment>) {
      const message = thread.find(key)
      const attachments = message?.attachments.map((file) =>
        file.clientId === clientId && file.status !== 'sent' ? { ...file, ...change } : file,
      )
      changeMessage(message, { attachments })
    }

    try {
      const outcome = await offline.uploadQueued(clientId, { onProgress: (progress) => show({ progress }) })
      if (outcome.kind === 'queued') show({ status: 'queued' })
      else await outbox.changeFile(clientId, { documentId: outcome.response.document.id })
    } catch (failure) {
      if (!isSameSession()) return // the file and its question wait for their owner
      show({ status: 'error', error: explainFailure(failure) })
      await outbox.changeFile(clientId, { failed: true })
    }
  }

  /** The question is on the device before the first byte goes out, so that closing the app loses nothing. */
  async function keepAndUpload(entry: ChatOutboxEntry, files: readonly File[], options: SendOptions) {
    const isSameSession = watchSession()
    const owner = sessionOwner()
    const fields = await uploadFieldsFor(entry.text, options)
    const attachments: ChatAttachment[] = []
    for (const file of files) attachments.push(await enqueue(file, attachments.length, fields, owner))

    if (isSameSession() && thread.activeId.value === entry.conversationId) {
      thread.openError.value = null
      thread.append(
        makeQuestion({ text: entry.text, label: entry.label, attachments, pending: true }, entry.id),
      )
    }
    await outbox.add({
      ...entry,
      files: attachments.map(({ clientId, fileName, status }) => ({
        clientId,
        fileName,
        documentId: null,
        failed: status === 'error',
      })),
    })
    for (const { clientId } of attachments.filter(({ status }) => status !== 'error')) {
      if (isSameSession()) await upload(entry.id, clientId)
      else offline.release(clientId)
    }
  }

  onSessionEnd(() => (uploading.value = false))

  return async function send(text: string, files: readonly File[] = [], options: SendOptions = {}) {
    if (files.length === 0) return asking.ask(text, options)
    if (isBusy()) return
    const isSameSession = watchSession()
    const entry = asking.entryFor(text, options)
    let ready: ChatOutboxEntry | undefined

    uploading.value = true
    try {
      await keepAndUpload(entry, files.slice(0, MAX_ATTACHMENTS), options)
      if (isSameSession() && offline.online) ready = await outbox.take(entry.id)
    } finally {
      if (isSameSession()) uploading.value = false
    }
    if (ready) await outbox.dispatch(ready)
    else outbox.flushIfReady()
  }
}
