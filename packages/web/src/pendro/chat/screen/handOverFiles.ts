import type { UploadFields } from '@vandrel/shared/wire/documents'
import { watch } from 'vue'
import { onSessionEnd, sessionOwner, watchSession } from '@/api/session'
import { useChatStore } from '@/stores/chat'
import { MAX_ATTACHMENTS } from '@/stores/chat/messages'
import { uploadFieldsFor, type SendOptions } from '@/stores/chat/sendingFiles'
import { useOfflineStore } from '@/stores/offline'
import { toastError, useToast } from '@/stores/toasts'

/*
 * The chat takes ten files with a question, and none while Pendro is answering. Scanned pages exist nowhere else by
 * the time they get here, so what it can't take now must wait or go another way.
 */

/** Saves every file on the device before the first upload, which may take long. A refused one stops no other. */
export async function captureEach(files: readonly File[], fieldsOf: () => Promise<UploadFields>) {
  const offline = useOfflineStore()
  const isSameSession = watchSession()
  const owner = sessionOwner()
  const fields = await fieldsOf()
  const outcome = { documentIds: [] as string[], queued: 0, failures: [] as unknown[] }
  const noteFailure = (failure: unknown) => void outcome.failures.push(failure)

  const saved: string[] = []
  for (const blob of files) {
    await offline.enqueue({ blob, fields, owner, reserve: true }).then((id) => saved.push(id), noteFailure)
  }
  for (const clientId of saved) {
    if (!isSameSession()) {
      offline.release(clientId) // it waits for its owner
      continue
    }
    const upload = await offline.uploadQueued(clientId).catch(noteFailure)
    if (upload?.kind === 'uploaded') outcome.documentIds.push(upload.response.document.id)
    else if (upload) outcome.queued += 1
  }
  if (outcome.failures.length > 0) toastError(outcome.failures[0])
  return outcome
}

/** True once the running answer has ended; false when the session ended first. */
function whenFree(): Promise<boolean> {
  const chat = useChatStore()
  return new Promise((resolve) => {
    const settle = (isFree: boolean) => {
      for (const release of releases) release()
      resolve(isFree)
    }
    const releases = [
      watch(
        () => chat.busy,
        () => settle(true),
      ),
      onSessionEnd(() => settle(false)),
    ]
  })
}

/** Gives `send` as many of the files as a question carries, as soon as the chat can take them, and files the rest. */
export async function handOverFiles(
  files: readonly File[],
  fieldsOf: () => Promise<UploadFields>,
  send: (files: File[]) => Promise<unknown>,
) {
  const chat = useChatStore()
  const toast = useToast()
  const owner = sessionOwner()
  const carried = files.slice(0, MAX_ATTACHMENTS)
  const surplus = files.slice(MAX_ATTACHMENTS)

  if (surplus.length > 0) {
    toast.info(
      `${MAX_ATTACHMENTS} Dateien gehen mit der Nachricht, ${surplus.length} weitere lege ich direkt ab.`,
    )
    void captureEach(surplus, fieldsOf)
  }

  if (chat.busy) toast.info('Ich sende das, sobald die Antwort fertig ist.')
  while (chat.busy) {
    if (await whenFree()) continue
    // They wait in the queue for their owner to come back.
    const fields = await fieldsOf()
    for (const blob of carried) await useOfflineStore().enqueue({ blob, fields, owner })
    return
  }
  await send(carried)
}

export const sendFiles = (files: readonly File[], text: string, options: SendOptions) =>
  handOverFiles(
    files,
    () => uploadFieldsFor(text, options),
    (carried) => useChatStore().send(text, carried, options),
  )
