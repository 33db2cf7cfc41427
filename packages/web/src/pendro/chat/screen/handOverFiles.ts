import type { UploadFields } from '@vandrel/shared/wire/documents'
import { explainFailure, isAbortError } from '@/api/errors'
import { sessionOwner, watchSession } from '@/api/session'
import { useChatStore } from '@/stores/chat'
import { MAX_ATTACHMENTS } from '@/stores/chat/messages'
import { addPlace, saveFile, uploadFieldsFor, type SendOptions } from '@/stores/chat/sendingFiles'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { tellRefused } from '@/stores/uploads/tellRefused'

/*
 * The chat takes ten files with a question. Scanned pages exist nowhere else by the time they get here, so what it can't
 * take must go another way.
 */

/** Whoever sends the files afterwards tells of one that can't be kept. */
export async function saveEach(files: readonly File[], fields: UploadFields) {
  const owner = sessionOwner()
  const clientIds: string[] = []
  for (const file of files)
    await saveFile(file, fields, owner).then(
      (id) => clientIds.push(id),
      () => {},
    )
  return clientIds
}

/** Saves every file on the device before the first upload, which may take long. A refused one stops no other. */
export async function captureEach(files: readonly File[], fields: UploadFields) {
  const offline = useOfflineStore()
  const owner = sessionOwner()
  const isSameSession = watchSession()
  const outcome = { documentIds: [] as string[], knownIds: [] as string[], queued: 0 }
  function tell({ name }: File, failure: unknown) {
    const reason = explainFailure(failure)
    if (isSameSession() && !isAbortError(failure)) tellRefused(name, reason)
  }

  const saved = new Map<string, File>()
  for (const file of files)
    await saveFile(file, fields, owner).then(
      (clientId) => saved.set(clientId, file),
      (failure) => tell(file, failure),
    )
  await addPlace([...saved.keys()], fields)
  for (const [clientId, file] of saved) {
    if (!isSameSession()) {
      offline.release(clientId) // it waits for its owner
      continue
    }
    const upload = await offline.uploadQueued(clientId).catch((failure) => tell(file, failure))
    if (upload?.kind === 'uploaded') {
      const { document, duplicate } = upload.response
      outcome[duplicate ? 'knownIds' : 'documentIds'].push(document.id)
    } else if (upload) outcome.queued += 1
  }
  return outcome
}

/** Gives `send` as many of the files as a question carries, and files the rest. */
export async function handOverFiles(
  files: readonly File[],
  fields: UploadFields,
  send: (files: File[]) => Promise<unknown>,
) {
  const isSameSession = watchSession()
  const carried = files.slice(0, MAX_ATTACHMENTS)
  const surplus = files.slice(MAX_ATTACHMENTS)

  if (surplus.length > 0) {
    useToast().info(
      `${MAX_ATTACHMENTS} Dateien gehen mit der Nachricht, ${surplus.length} weitere lege ich direkt ab.`,
    )
    void captureEach(surplus, fields)
  }

  // If the app is closed or the session ends before the question is kept, the queue files them without it.
  const saved = await saveEach(carried, fields)
  try {
    if (isSameSession()) await send(carried)
  } finally {
    saved.forEach(useOfflineStore().release)
  }
}

/** With `caseId` null, the files go to no other project than the one that the question is about. */
export function sendFiles(files: readonly File[], text: string, options: SendOptions) {
  const chat = useChatStore()
  const { context = chat.context } = options
  // A paper that is handed in while one talks about a project belongs there, too.
  const isForProject = files.length > 0 && options.caseId === undefined
  const caseId = context?.caseId ?? (isForProject ? chat.activeConversation?.caseId : null)
  const sent = caseId ? { ...options, context: { ...context, caseId } } : options
  return handOverFiles(files, uploadFieldsFor(text, sent), (carried) => chat.send(text, carried, sent))
}
