import type { UploadAnswer, UploadFields } from '@vandrel/shared/wire/documents'
import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { ApiError } from '@/api/errors'
import { onSessionEnd, type SessionOwner } from '@/api/session'
import type { UploadOptions } from '@/api/uploadDocument'
import type { Upload } from '@/offline/uploadOne'
import { requestPersistentStorage } from '@/offline/captureQueue'
import { newClientId } from '@/offline/clientId'
import { buildQueuedCapture, captureFile, type QueuedCapture, type QueueStore } from '@/offline/queuedCapture'
import { isDue, isPlaceGone } from '@/offline/uploadRetry'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { useAuthStore } from '../auth'
import { confirm } from '../confirm'
import { createOwnQueue, whenUnreadable } from './ownQueue'
import { createSender } from './sender'

/** For the user who is uploading at the moment when `storageDegraded` turns true. */
export const STORAGE_FULL_TEXT =
  'Offline-Speicher ist voll – Erfassungen sind erst sicher, wenn sie beim Server angekommen sind. Lass die App bis dahin offen.'

export interface EnqueueInput {
  blob: Blob
  clientId?: string
  fileName?: string
  mime?: string
  fields?: UploadFields
  /** The caller uploads the file itself (`uploadQueued`) or hands it over (`release`). */
  reserve?: boolean
  /** Whose file it is, for work that may outlast its session; else of whoever is signed in. */
  owner?: SessionOwner | null
}

type WaitingOptions = Pick<UploadOptions, 'onProgress' | 'signal'>

/**
 * Why a file stays on the device. `offline`: there was no network when asked; `network`: no answer came, or the
 * file is being uploaded in the background; `server`: the server is busy or failing.
 */
export type QueuedReason = 'offline' | 'network' | 'server'

export type UploadOutcome =
  | { kind: 'uploaded'; clientId: string; response: UploadAnswer }
  | { kind: 'queued'; clientId: string; reason: QueuedReason }

export interface OfflineOptions {
  store?: QueueStore
  upload?: Upload
  probe?: () => Promise<boolean>
  watchNetwork?: boolean
}

/** The captured files of this device: keeps them safe and sends them as soon as the server can be reached. */
export const useOfflineStore = defineStore('offline', () => {
  const auth = useAuthStore()

  const online = ref(networkOnline())
  const ready = ref(false)

  const queue = createOwnQueue()
  const { items, storageDegraded, claims, refresh } = queue
  const sender = createSender(queue, () => ready.value && online.value && auth.isAuthenticated)
  const { flushing, uploadedTick, lastUploaded, flush, scheduleNextPass } = sender

  const failedCount = computed(() => items.value.filter(({ status }) => status === 'failed').length)
  const pendingCount = computed(() => items.value.length - failedCount.value)
  const hasQueue = computed(() => items.value.length > 0)

  async function list() {
    await refresh()
    return items.value
  }

  /** Writes a file to the device, where it is safe. This alone starts no upload. */
  async function enqueue(input: EnqueueInput): Promise<string> {
    const { blob, mime, fields = {} } = input
    const clientId = input.clientId || newClientId()
    const fileName = input.fileName || (blob instanceof File && blob.name) || 'Erfassung'
    const { userId: ownerId, tenantId } = input.owner ?? queue.owner()
    if (input.reserve) await claims.reserve(clientId)
    try {
      await queue.store.add(
        await buildQueuedCapture({ clientId, ownerId, tenantId, blob, fileName, mime, fields }),
      )
    } catch (error) {
      claims.unreserve(clientId)
      throw error
    }
    await refresh()
    return clientId
  }

  /** For what is known only after the file is safe. What it has already stays, and one that is being sent goes as it is. */
  async function addFields(clientId: string, fields: UploadFields) {
    const record = await queue.store.get(clientId).catch(whenUnreadable(undefined))
    if (!record || record.status === 'uploading') return
    await queue.store.update({ ...record, fields: { ...fields, ...record.fields } })
    await refresh()
  }

  function leaveQueued(clientId: string, reason: QueuedReason): UploadOutcome {
    requestPersistentStorage()
    scheduleNextPass()
    return { kind: 'queued', clientId, reason }
  }

  /**
   * Uploads a queued file for a waiting user. One that the server will never take fails and leaves the queue, unless
   * it came from the camera or the microphone: it exists nowhere else. One whose folder is gone may still go to the inbox.
   */
  async function uploadQueued(clientId: string, options?: WaitingOptions): Promise<UploadOutcome> {
    if (!online.value) {
      claims.unreserve(clientId)
      return leaveQueued(clientId, 'offline')
    }
    const isClaimed = await claims.claim(clientId)
    claims.unreserve(clientId)
    if (!isClaimed) {
      sender.flushOnceFree(clientId)
      return leaveQueued(clientId, 'network')
    }

    const record = await queue.store.get(clientId).catch(whenUnreadable(null))
    if (!record) {
      claims.release(clientId)
      if (record === null) return leaveQueued(clientId, 'network') // the device can't read it at this moment
      const response = lastUploaded.value.find((answer) => answer.clientId === clientId)
      if (response) return { kind: 'uploaded', clientId, response }
      throw new ApiError(0, 'missing', 'Die Erfassung konnte nicht zwischengespeichert werden.')
    }

    const attempt = await sender.sendClaimed(record, options)
    if (attempt.outcome === 'uploaded') {
      void flush()
      return { kind: 'uploaded', clientId, response: attempt.response }
    }
    if (attempt.outcome === 'offline') return leaveQueued(clientId, 'network')
    if (attempt.outcome === 'retry') return leaveQueued(clientId, 'server')
    const isOnlyCopy = ['camera', 'voice'].includes(record.fields.source ?? '')
    if (attempt.outcome === 'fatal' && !isOnlyCopy && !isPlaceGone(record.fields, attempt.error)) {
      await queue.store.delete(clientId)
      await refresh()
    }
    throw attempt.error
  }

  /** Keeps a file safe on the device, then uploads it at once. */
  async function capture(
    blob: Blob,
    fields?: UploadFields,
    options: WaitingOptions & { fileName?: string } = {},
  ): Promise<UploadOutcome> {
    const { fileName, ...waiting } = options
    return uploadQueued(await enqueue({ blob, fields, fileName, reserve: true }), waiting)
  }

  /** Gives a reserved file to the background. */
  function release(clientId: string) {
    if (!claims.unreserve(clientId)) return
    scheduleNextPass()
    void flush()
  }

  async function sendAgain(records: QueuedCapture[]) {
    const placeless = records.filter((record) => record.isPlaceGone)
    const isInboxRight =
      placeless.length === 0 ||
      (await confirm({
        title: 'In den Eingang legen?',
        text: 'Den Ordner oder die Ablagezone dafür gibt es nicht mehr. Im Eingang können es auch andere sehen.',
        details: placeless.map(({ fileName }) => fileName),
        confirmLabel: 'In den Eingang',
      }))
    const fresh = { status: 'pending', attempts: 0, lastError: null, isPlaceGone: undefined } as const
    for (const record of records)
      if (isInboxRight || !record.isPlaceGone)
        await queue.store.update({ ...record, ...fresh, nextTryAt: Date.now() })
    await refresh()
    void flush({ force: true })
  }

  async function retry(clientId: string) {
    const record = await queue.store.get(clientId)
    if (record) await sendAgain([record])
  }

  const retryAll = async () =>
    sendAgain((await queue.ownRecords()).filter(({ status }) => status === 'failed'))

  /** With `force` ("send now"), also sends the files that wait for a later attempt. */
  async function flushByHand({ force = false }: { force?: boolean } = {}) {
    const waits = (record: QueuedCapture) =>
      record.status === 'pending' && !isDue(record.nextTryAt, Date.now()) && queue.isOwn(record)
    if (force) await queue.changeWhere(waits, { nextTryAt: Date.now() }).catch(whenUnreadable(undefined))
    await flush({ force })
  }

  /** What the server refuses may exist nowhere else. */
  async function fileOf(clientId: string) {
    const [record, bytes] = await Promise.all([queue.store.get(clientId), queue.store.getData(clientId)])
    return record && bytes && captureFile(record, bytes)
  }

  async function discard(clientId: string) {
    claims.unreserve(clientId)
    sender.callOff(clientId)
    await queue.store.delete(clientId)
    await refresh()
  }

  function setOnline(isOnline: boolean) {
    online.value = isOnline
    if (isOnline) void flush({ force: true })
    else scheduleNextPass()
  }

  let subscriptions: (() => void)[] = []
  let starting: Promise<void> | undefined

  const init = (options: OfflineOptions = {}) => (starting ??= start(options))

  async function start(options: OfflineOptions) {
    if (options.upload) sender.server.upload = options.upload
    if (options.probe) sender.server.probe = options.probe
    await queue.open(options.store)
    ready.value = true
    online.value = networkOnline()
    if (options.watchNetwork !== false) {
      subscriptions = [onNetworkChange(setOnline), onAppResume(() => void flush())]
    }
    void flush()
  }

  function dispose() {
    subscriptions.forEach((end) => end())
    subscriptions = []
    sender.stop()
  }

  onSessionEnd(() => {
    items.value = []
    lastUploaded.value = []
  })

  watch(
    [() => auth.user, () => auth.isAuthenticated, () => auth.setupPending], // files wait for the setup, too
    async ([user], [formerUser, wasSignedIn]) => {
      if (user && !formerUser && wasSignedIn) queue.adoptOwnerless()
      if (!ready.value) return
      await refresh()
      await flush({ force: true })
    },
  )

  return {
    online,
    ready,
    flushing,
    items,
    uploadedTick,
    lastUploaded,
    storageDegraded,
    pendingCount,
    failedCount,
    hasQueue,
    init,
    enqueue,
    addFields,
    uploadQueued,
    capture,
    release,
    list,
    flush: flushByHand,
    retry,
    retryAll,
    fileOf,
    discard,
    countForOtherFirms: queue.countForOtherFirms,
    refresh,
    dispose,
    setOnline,
  }
})
