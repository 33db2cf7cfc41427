import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import type { FilingZone, FolderNode } from '@vandrel/shared/wire/folders'
import { reactive, ref, watch } from 'vue'
import { errorMessage, isApiError } from '@/api/errors'
import { sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { refreshIfDue } from '@/api/token'
import { newClientId } from '@/offline/clientId'
import { classifyUploadError, isPlaceGone } from '@/offline/uploadRetry'
import { isAppShell, isCoarsePointer } from '@/platform/environment'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { holdWindow } from '@/platform/holdWindow'
import { useOfflineStore } from '../offline'
import { useUpload } from '../uploads/useUpload'
import type { ZoneState } from './zones'

const UPLOADS_SHOWN = 30

export interface UploadTarget {
  label?: string
  zone?: FilingZone | null
  folder?: FolderNode | null
  caseId?: string | null
  /** Just photographed, the pages may exist nowhere else. */
  source?: 'camera' | 'upload'
}

export interface UploadItem {
  id: string
  fileName: string
  size: number
  /** 0 to 1. */
  progress: number
  /** `queued`: kept on the device until there is a network again. */
  status: 'waiting' | 'uploading' | 'done' | 'duplicate' | 'error' | 'queued'
  error: string | null
  documentId: string | null
  target: string
}

interface Job {
  item: UploadItem
  file: File
  target: UploadTarget
  owner: SessionOwner | null
}

export const uploadTargetLabel = ({ label, zone, folder }: UploadTarget) =>
  label || zone?.name || folder?.name || 'Eingang'

const isRunning = ({ status }: UploadItem) => status === 'waiting' || status === 'uploading'

function showArrived(item: UploadItem, { document, duplicate }: UploadAnswer) {
  Object.assign(item, { documentId: document.id, progress: 1, status: duplicate ? 'duplicate' : 'done' })
  // It stays in its folder, which may be open to more people than the one it was dropped on.
  if (duplicate) item.target = document.case ? `liegt in „${document.case.name}“` : 'nicht verschoben'
}

const showProgress = (item: UploadItem) => (part: number) =>
  void (item.progress = Math.max(item.progress, part))

const newItem = (file: File, target: UploadTarget) =>
  reactive<UploadItem>({
    id: newClientId(),
    fileName: file.name || 'Datei',
    size: file.size,
    progress: 0,
    status: 'waiting',
    error: null,
    documentId: null,
    target: uploadTargetLabel(target),
  })

/** Sends files into a folder or through a zone, one after the other. */
export function useUploadList(
  { zonesLoaded, loadZones, zoneForFolder }: ZoneState,
  reloadAll: () => Promise<unknown>,
) {
  const offline = useOfflineStore()
  const capture = useUpload()

  const uploads = ref<UploadItem[]>([])
  /** Counts the runs that have ended. */
  const uploadedTick = ref(0)
  const queue: Job[] = []
  /** The items whose files wait on the device, by their id in its queue. */
  const kept = new Map<string, UploadItem>()
  /** Those whose folder was gone: sent again, they go to the inbox. */
  const placeless = new Set<string>()
  let isSending = false

  /** A folder that has a zone takes its files by that zone's rules. The inbox and smart folders are no places to put things. */
  function wayOf({ zone, folder }: UploadTarget) {
    const folderId = folder && !folder.isInbox && folder.kind !== 'smart' ? folder.id : undefined
    return { zoneId: (zone ?? (folderId ? zoneForFolder(folderId) : null))?.id, folderId }
  }

  const fieldsFor = (target: UploadTarget) => ({
    source: target.source ?? 'upload',
    ...wayOf(target),
    caseId: target.caseId ?? undefined,
  })

  /** Leads the list, also when many later files have pushed it out: nobody else says that it didn't arrive. */
  function showRefused(item: UploadItem, error: string) {
    Object.assign(item, { status: 'error', error })
    uploads.value = [item, ...uploads.value.filter(({ id }) => id !== item.id)]
  }

  async function keepForLater(jobs: Job[], target: UploadTarget) {
    const isSameSession = watchSession()
    const items = new Map(jobs.map(({ file, item }) => [file, item]))
    const { failures } = await capture.upload([...items.keys()], fieldsFor(target), (file, clientId) => {
      const item = items.get(file)!
      item.status = 'uploading'
      kept.set(clientId, item)
      return showProgress(item)
    })
    if (!isSameSession()) return
    showKept(offline.lastUploaded)
    for (const [file, item] of items) {
      const error = failures.get(file)
      if (error) showRefused(item, error)
      else if (isRunning(item)) item.status = 'queued'
    }
    if (offline.online) lookAgain()
  }

  /** Or the list would go on saying that they wait. */
  function showKept(answers: readonly UploadAnswer[]) {
    for (const answer of answers) {
      const clientId = answer.clientId ?? ''
      const item = kept.get(clientId)
      if (item && placeless.delete(clientId)) item.target = uploadTargetLabel({})
      if (item) showArrived(item, answer)
      kept.delete(clientId)
    }
  }
  watch(() => offline.lastUploaded, showKept)
  watch(
    () => offline.items,
    (captures) => {
      for (const { clientId, isPlaceGone, lastError } of captures) {
        const item = kept.get(clientId)
        if (!item || !isPlaceGone) continue
        placeless.add(clientId)
        if (item.status !== 'error') showRefused(item, lastError ?? '')
      }
    },
  )

  /**
   * For a file whose connection broke or whose session ended: a photo just taken exists nowhere else. False when the
   * device refuses it.
   */
  async function keepUnsent({ item, file, target, owner }: Job, clientId = newClientId()) {
    const fields = { ...fieldsFor(target), capturedAt: new Date().toISOString() }
    try {
      await offline.enqueue({ blob: file, clientId, fileName: item.fileName, fields, owner, reserve: true })
    } catch (error) {
      reportUnless(error, isApiError, isStorageFailure)
      return false
    }
    item.status = 'queued'
    kept.set(clientId, item)
    offline.release(clientId)
    return true
  }

  async function send(job: Job, clientId: string) {
    const { item, file, target } = job
    const isSameSession = watchSession()
    item.status = 'uploading'
    await refreshIfDue() // a refused upload is not repeated
    const { zoneId, folderId: chosenId } = wayOf(target)
    if (chosenId && isSameSession()) await ablageApi.folders.get(chosenId)
    if (!isSameSession()) return void (await keepUnsent(job, clientId))

    const folderId = zoneId ? undefined : chosenId
    const fields = {
      source: 'upload',
      clientId,
      capturedAt: new Date().toISOString(),
      caseId: target.caseId,
      folderId, // a confidential paper must not lie in the inbox until it is moved
    }
    const options = { onProgress: showProgress(item) }
    const answer = await (zoneId
      ? ablageApi.dropzones.upload(zoneId, file, fields, options)
      : api.documents.upload(file, fields, options))
    if (folderId && !answer.duplicate && isSameSession()) {
      try {
        await ablageApi.folders.moveDocuments(folderId, [answer.document.id])
      } catch (failure) {
        if (!isApiError(failure) || classifyUploadError(failure) !== 'fatal') throw failure
        return showRefused(item, `Liegt im Eingang. ${errorMessage(failure)}`)
      }
    }
    showArrived(item, answer)
  }

  async function runQueue() {
    isSending = true
    let isSameSession = watchSession()
    for (let job = queue.shift(); job; job = queue.shift()) {
      isSameSession = watchSession()
      const clientId = newClientId()
      try {
        await send(job, clientId)
      } catch (failure) {
        reportUnless(failure, isApiError)
        const mayGoLater =
          isApiError(failure) &&
          (classifyUploadError(failure) !== 'fatal' || isPlaceGone(fieldsFor(job.target), failure))
        const isKept = mayGoLater && (await keepUnsent(job, clientId))
        if (!isKept && isSameSession()) showRefused(job.item, errorMessage(failure))
      }
    }
    isSending = false
    if (isSameSession()) lookAgain()
  }

  function lookAgain() {
    void reloadAll()
    if (zonesLoaded.value) void loadZones({ force: true })
    uploadedTick.value += 1
  }

  /** While other files are being sent it returns at once: the running queue takes these, too. */
  async function upload(files: readonly File[], target: UploadTarget = {}) {
    if (files.length === 0) return []
    const owner = sessionOwner()
    const jobs = files.map((file) => ({ item: newItem(file, target), file, target, owner }))
    const items = jobs.map(({ item }) => item)
    const refused = isSending ? uploads.value.filter(({ status }) => status === 'error') : []
    const shown = [...uploads.value.filter(isRunning), ...items].slice(-UPLOADS_SHOWN)
    uploads.value = [...refused, ...shown]

    // A phone and the desktop app close without asking, and the photo may have been taken just for this.
    if (offline.online && target.source !== 'camera' && !isAppShell && !isCoarsePointer()) {
      queue.push(...jobs)
      if (!isSending) await holdWindow(runQueue)
    } else {
      await keepForLater(jobs, target)
    }
    return items
  }

  function clearUploads() {
    uploads.value = uploads.value.filter(isRunning)
  }

  function resetUploads() {
    for (const job of queue.splice(0)) void keepUnsent(job)
    kept.clear()
    uploads.value = []
  }

  return { uploads, uploadedTick, upload, clearUploads, resetUploads }
}
