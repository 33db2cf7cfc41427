import type { DocumentSource, UploadFields } from '@vandrel/shared/wire/documents'
import type { Ref } from 'vue'
import { explainFailure } from '@/api/errors'
import { onSessionEnd, sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { captureLocation } from '@/platform/position'
import { useOfflineStore } from '../offline'
import { toastError } from '../toasts'
import { useUploadCenterStore } from '../uploads/uploadCenter'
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

/** A question as the user wrote it. */
export interface Unasked {
  text: string
  files: readonly File[]
}

export type Send = ReturnType<typeof createSending>['send']

const POSITION_TIMEOUT_MS = 2000

export function uploadFieldsFor(
  text: string,
  { source = 'upload', caseId, context }: SendOptions,
): UploadFields {
  const isSick = isSickNoteText(text)
  // What is said of a project belongs there, but for the sick note of somebody who works on it.
  const ownCase = caseId ?? (isSick ? null : context?.caseId)
  return {
    source,
    capturedAt: new Date().toISOString(),
    ...(ownCase && { caseId: ownCase }),
    ...(isSick && { confidential: 'sick' }),
  }
}

/** Photos tell where they were taken. That takes up to two seconds to find out, so they are safe by then. */
export async function addPlace(clientIds: readonly string[], { source }: UploadFields) {
  const position = source === 'camera' && clientIds.length > 0 && (await captureLocation(POSITION_TIMEOUT_MS))
  if (!position) return
  const geo = JSON.stringify(position)
  for (const clientId of clientIds) await useOfflineStore().addFields(clientId, { geo })
}

const savedIds = new WeakMap<File, string>()

/** Saves a file in the capture queue, reserved for the caller. One that was saved ahead of its question only gets the rest. */
export async function saveFile(file: File, fields: UploadFields, owner: SessionOwner | null) {
  const input = { blob: file, fileName: file.name, fields, owner, reserve: true }
  const offline = useOfflineStore()
  const known = savedIds.get(file)
  if (known) await offline.addFields(known, fields)
  const clientId = known ?? (await offline.enqueue(input))
  savedIds.set(file, clientId)
  return clientId
}

/** A question with files: they go through the capture queue, and it waits for them in the outbox. */
export function createSending({ thread, outbox, asking, uploading, isBusy }: Parts) {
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

  /** The question whose files are on their way. */
  let underWay: { question: Unasked; stopper: AbortController } | null = null

  /** A scan exists nowhere else: once it is saved it gets filed, with or without its question. */
  const isScan = (clientId: string) =>
    offline.items.some((item) => item.clientId === clientId && item.source === 'camera')

  async function upload(key: string, clientId: string, signal: AbortSignal) {
    const isSameSession = watchSession()
    function show(change: Partial<ChatAttachment>) {
      const message = thread.find(key)
      const attachments = message?.attachments.map((file) =>
        file.clientId === clientId && file.status !== 'sent' ? { ...file, ...change } : file,
      )
      changeMessage(message, { attachments })
    }

    try {
      const onProgress = (progress: number) => show({ progress })
      const options = isScan(clientId) ? { onProgress } : { onProgress, signal }
      const outcome = await offline.uploadQueued(clientId, options)
      if (outcome.kind === 'queued') show({ status: 'queued' })
      else await outbox.changeFile(clientId, { documentId: outcome.response.document.id })
    } catch (failure) {
      if (!isSameSession()) return // the file and its question wait for their owner
      if (signal.aborted) return
      show({ status: 'error', error: explainFailure(failure) })
      toastError(failure) // the chip has room for no reason
      await outbox.changeFile(clientId, { failed: true })
    }
  }

  /** The question is on the device before the first byte goes out, so that closing the app loses nothing. */
  async function keepAndUpload(
    entry: ChatOutboxEntry,
    files: readonly File[],
    options: SendOptions,
    signal: AbortSignal,
  ) {
    const isSameSession = watchSession()
    const owner = sessionOwner()
    const fields = uploadFieldsFor(entry.text, { ...options, context: entry.context })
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
    const stopped = new Promise((resolve) => signal.addEventListener('abort', resolve))
    const kept = attachments.flatMap(({ clientId, status }) => (status === 'error' ? [] : [clientId]))
    await Promise.race([addPlace(kept, fields), stopped])
    for (const clientId of kept) {
      if (!isSameSession()) offline.release(clientId)
      else if (!signal.aborted) await Promise.race([upload(entry.id, clientId, signal), stopped])
    }
  }

  /** Files that have arrived stay where they are, and are not sent again with the next question. */
  async function withdraw(entry: ChatOutboxEntry, files: readonly File[]) {
    await outbox.discard(entry.id)
    for (const file of files) {
      const clientId = savedIds.get(file)
      if (!clientId || offline.lastUploaded.some((upload) => upload.clientId === clientId)) continue
      if (isScan(clientId)) {
        offline.release(clientId)
        continue
      }
      savedIds.delete(file)
      await offline.discard(clientId)
    }
  }

  /** Stops the question whose files are on their way, and gives it back to be changed or sent again. */
  function stop(): Unasked | null {
    const stopped = underWay
    underWay = null
    stopped?.stopper.abort()
    return stopped?.question ?? null
  }

  onSessionEnd(() => {
    uploading.value = false
    underWay = null
  })

  /**
   * During an answer the question waits in the outbox: it may stand nowhere else by now. Fails as an aborted request does
   * when it is stopped before it is asked.
   */
  async function send(text: string, files: readonly File[] = [], options: SendOptions = {}) {
    const mustWait = isBusy()
    if (files.length === 0 && !mustWait) return asking.ask(text, options)
    const isSameSession = watchSession()
    const entry = asking.entryFor(text, options)
    const carried = files.slice(0, MAX_ATTACHMENTS)
    const stopper = new AbortController()
    const { signal } = stopper
    if (mustWait) {
      await keepAndUpload(entry, carried, options, signal)
      return outbox.flushIfReady()
    }
    let ready: ChatOutboxEntry | undefined

    uploading.value = true
    underWay = { question: { text: entry.text, files: carried }, stopper }
    try {
      await keepAndUpload(entry, carried, options, signal)
      if (isSameSession() && offline.online && !signal.aborted) ready = await outbox.take(entry.id)
      if (isSameSession() && signal.aborted) await withdraw(entry, carried)
    } finally {
      if (isSameSession()) {
        uploading.value = false
        underWay = null
      }
    }
    signal.throwIfAborted()
    if (ready) await outbox.dispatch(ready)
    else outbox.flushIfReady()
  }

  return { send, stop }
}
