import type { UploadAnswer, UploadFields } from '@vandrel/shared/wire/documents'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { ApiError } from '@/api/errors'
import { currentSession } from '@/api/session'
import type { UploadOptions } from '@/api/uploadDocument'
import { uploadRoute } from '@/api/uploadRoutes'
import { attemptUpload, type Upload } from '@/offline/attemptUpload'
import { createCaptureClaims } from '@/offline/captureClaims'
import { openQueueStore } from '@/offline/captureQueue'
import { belongsTo, byCreation, summarizeCapture, type CaptureSummary } from '@/offline/captureSummary'
import { newClientId } from '@/offline/clientId'
import { keepStorage } from '@/offline/keepStorage'
import { memoryFallbackStore, memoryQueueStore } from '@/offline/memoryQueueStore'
import { nextPassAt } from '@/offline/nextPassAt'
import { buildQueuedCapture, type QueuedCapture, type QueueStore } from '@/offline/queuedCapture'
import { serverReachable } from '@/offline/serverReachable'
import { unsavedChangesStore } from '@/offline/unsavedChangesStore'
import { isDue, OFFLINE_BACKOFF_MS } from '@/offline/uploadRetry'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { useAuthStore } from './auth'

/** For the user who is uploading at the moment when `storageDegraded` turns true. */
export const STORAGE_FULL_TEXT =
  'Offline-Speicher ist voll – Erfassungen sind erst sicher, wenn sie beim Server angekommen sind. Lass die App bis dahin offen.'

const ROUNDS_OF_A_PASS = 5
const ANSWERS_KEPT = 20
const SHORTEST_WAIT_MS = 1000

export interface EnqueueInput {
  blob: Blob
  clientId?: string
  fileName?: string
  mime?: string
  fields?: UploadFields
  /** The caller uploads the file itself (`uploadQueued`) or hands it over (`release`). */
  reserve?: boolean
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
  const flushing = ref(false)
  const items = shallowRef<CaptureSummary[]>([])
  const uploadedTick = ref(0)
  const lastUploaded = shallowRef<UploadAnswer[]>([])
  const storageDegraded = ref(false)

  const failedCount = computed(() => items.value.filter(({ status }) => status === 'failed').length)
  const pendingCount = computed(() => items.value.length - failedCount.value)
  const hasQueue = computed(() => items.value.length > 0)

  const claims = createCaptureClaims()
  const memory = memoryQueueStore()
  let queue = keptSafe(openQueueStore())
  let upload: Upload = uploadRoute
  let probe = serverReachable

  function keptSafe(store: QueueStore) {
    const onDegraded = () => {
      storageDegraded.value = true
    }
    return unsavedChangesStore(memoryFallbackStore(store, onDegraded, memory))
  }

  // ---- The queue as the current user sees it ----

  const owner = () => ({ userId: auth.user?.id ?? null, tenantId: auth.tenant?.id ?? null })

  /** Tells later whether still the same user works in the same firm, without a sign-in in between. */
  function watchSession() {
    const session = currentSession()
    const { userId, tenantId } = owner()
    const isSame = (before: string | null, now: string | null) => before === null || before === now // null: not known yet
    return () =>
      session === currentSession() && isSame(userId, owner().userId) && isSame(tenantId, owner().tenantId)
  }

  /** The session in which the server told only after the start who is signed in. */
  let namedSession: number | null = null

  async function ownRecords() {
    if (namedSession === currentSession()) await nameOwner().catch(() => {})
    return (await queue.all()).filter((record) => belongsTo(record, owner())).sort(byCreation)
  }

  let lastRead = 0
  let lastShown = 0

  async function refresh() {
    const read = ++lastRead
    const records = await ownRecords().catch(() => [])
    if (read < lastShown) return // a later look at the queue came back first
    lastShown = read
    items.value = records.map(summarizeCapture)
  }

  async function list() {
    await refresh()
    return items.value
  }

  // ---- Passes: what is due, one file after another ----

  /** Set while the server gives no answer. The first pass after that time asks before it sends. */
  let pausedUntil: number | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOver = false
  /** A pass asked for while another ran: it follows, or a file that came in between would be left lying. */
  let wanted: { force: boolean } | null = null

  const pause = () => {
    pausedUntil = Date.now() + OFFLINE_BACKOFF_MS
  }

  function scheduleNextPass() {
    clearTimeout(timer)
    if (!online.value || isOver) return
    const now = Date.now()
    const waiting = items.value.filter((item) => item.status === 'pending' && claims.isFree(item.clientId))
    const next = nextPassAt(waiting, pausedUntil, now)
    if (next !== null) timer = setTimeout(() => void flush(), Math.max(SHORTEST_WAIT_MS, next - now))
  }

  async function flush({ force = false }: { force?: boolean } = {}): Promise<void> {
    if (!ready.value || !online.value || !auth.isAuthenticated) return
    if (flushing.value) {
      wanted = { force: force || wanted?.force === true }
      return
    }
    if (force) pausedUntil = null
    else if (pausedUntil !== null && pausedUntil > Date.now()) return scheduleNextPass()

    flushing.value = true
    try {
      await runPass()
    } catch {
      // The queue can't be read at this moment; the files stay in it.
    } finally {
      await refresh() // another window may have sent files, too
      flushing.value = false
      scheduleNextPass()
    }
    const next = wanted
    wanted = null
    if (next) await flush(next)
  }

  async function runPass() {
    const isOurs = watchSession()
    for (let round = 0; round < ROUNDS_OF_A_PASS; round++) {
      const due = (await ownRecords()).filter((record) => isUp(record) && claims.isFree(record.clientId))
      if (due.length === 0) return
      if (pausedUntil !== null && !(await probe())) return pause()

      let attempts = 0
      for (const { clientId } of due) {
        if (!isOurs()) return
        if (claims.isReserved(clientId)) continue
        if (!(await claims.claim(clientId))) {
          claims.onceFree(clientId, lookAgain)
          continue
        }
        const record = await queue.get(clientId).catch(() => undefined)
        if (!record || !isUp(record) || !isOurs()) {
          claims.release(clientId) // another window has dealt with it, or another user has come
          continue
        }
        attempts += 1
        const { outcome } = await uploadOne(record)
        if (outcome === 'offline' || outcome === 'auth') return
      }
      if (attempts === 0) return
    }
    wanted ??= { force: false } // files come in faster than they are sent
  }

  const isUp = ({ status, nextTryAt }: QueuedCapture) => status !== 'failed' && isDue(nextTryAt, Date.now())

  async function lookAgain() {
    await refresh()
    await flush()
  }

  /** Uploads a claimed file and gives the claim back. */
  async function uploadOne(record: QueuedCapture, options?: UploadOptions) {
    const isSame = watchSession()
    const wasOurs = belongsTo(record, owner())
    const isOurs = () => wasOurs && isSame()
    try {
      const attempt = await attemptUpload(record, { queue, upload, options, isOurs, onStarted: refresh })
      if (attempt.outcome === 'offline') pause()
      else if (attempt.outcome !== 'retry' && attempt.outcome !== 'aborted') pausedUntil = null

      if (attempt.outcome === 'uploaded' && isOurs()) {
        lastUploaded.value = [attempt.response, ...lastUploaded.value].slice(0, ANSWERS_KEPT)
        uploadedTick.value += 1
      }
      return attempt
    } finally {
      claims.release(record.clientId)
      await refresh()
    }
  }

  // ---- What screens ask for ----

  /** Writes a file to the device, where it is safe. This alone starts no upload. */
  async function enqueue(input: EnqueueInput): Promise<string> {
    const { blob, mime, fields = {} } = input
    const clientId = input.clientId || newClientId()
    const fileName = input.fileName || (blob instanceof File && blob.name) || 'Erfassung'
    const { userId: ownerId, tenantId } = owner()
    if (input.reserve) await claims.reserve(clientId)
    try {
      await queue.add(await buildQueuedCapture({ clientId, ownerId, tenantId, blob, fileName, mime, fields }))
    } catch (error) {
      claims.unreserve(clientId)
      throw error
    }
    await refresh()
    return clientId
  }

  function stays(clientId: string, reason: QueuedReason): UploadOutcome {
    keepStorage()
    scheduleNextPass()
    return { kind: 'queued', clientId, reason }
  }

  /** Uploads a queued file for a waiting user. One that the server will never take fails and leaves the queue. */
  async function uploadQueued(clientId: string, options?: WaitingOptions): Promise<UploadOutcome> {
    if (!online.value) {
      claims.unreserve(clientId)
      return stays(clientId, 'offline')
    }
    const isClaimed = await claims.claim(clientId)
    claims.unreserve(clientId)
    if (!isClaimed) {
      claims.onceFree(clientId, lookAgain)
      return stays(clientId, 'network')
    }

    const record = await queue.get(clientId).catch(() => null)
    if (!record) {
      claims.release(clientId)
      if (record === null) return stays(clientId, 'network') // the device can't read it at this moment
      const response = lastUploaded.value.find((answer) => answer.clientId === clientId)
      if (response) return { kind: 'uploaded', clientId, response }
      throw new ApiError(0, 'missing', 'Die Erfassung konnte nicht zwischengespeichert werden.')
    }

    const attempt = await uploadOne(record, options)
    if (attempt.outcome === 'uploaded') {
      void flush()
      return { kind: 'uploaded', clientId, response: attempt.response }
    }
    if (attempt.outcome === 'offline') return stays(clientId, 'network')
    if (attempt.outcome === 'retry') return stays(clientId, 'server')
    if (attempt.outcome === 'fatal') {
      await queue.delete(clientId)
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

  const startAnew = (record: QueuedCapture) =>
    queue.update({ ...record, status: 'pending', attempts: 0, lastError: null, nextTryAt: Date.now() })

  async function retry(clientId: string) {
    const record = await queue.get(clientId)
    if (!record) return
    await startAnew(record)
    await refresh()
    void flush({ force: true })
  }

  async function retryAll() {
    const failed = (await ownRecords()).filter(({ status }) => status === 'failed')
    await Promise.all(failed.map(startAnew))
    await refresh()
    void flush({ force: true })
  }

  /** Who presses "send now" means also the files that wait for a later attempt; the network coming back doesn't. */
  async function flushByHand({ force = false }: { force?: boolean } = {}) {
    const waits = (record: QueuedCapture) =>
      record.status === 'pending' && !isDue(record.nextTryAt, Date.now()) && belongsTo(record, owner())
    if (force) await changeWhere(waits, { nextTryAt: Date.now() }).catch(() => {})
    await flush({ force })
  }

  async function discard(clientId: string) {
    claims.unreserve(clientId)
    await queue.delete(clientId)
    await refresh()
  }

  function setOnline(isOnline: boolean) {
    online.value = isOnline
    if (isOnline) void flush({ force: true })
    else scheduleNextPass()
  }

  // ---- From start to end ----

  let subscriptions: (() => void)[] = []
  let starting: Promise<void> | undefined

  const init = (options: OfflineOptions = {}) => (starting ??= start(options))

  async function start(options: OfflineOptions) {
    if (options.store) queue = keptSafe(options.store)
    upload = options.upload ?? upload
    probe = options.probe ?? probe

    await putBackInterrupted()
      .catch(putBackInterrupted) // phones fail to open a database for a moment, and then it works
      .catch(() => {
        queue = unsavedChangesStore(memory)
      })
    await refresh()
    ready.value = true
    online.value = networkOnline()
    if (options.watchNetwork !== false) {
      subscriptions = [onNetworkChange(setOnline), onAppResume(() => void flush())]
    }
    void flush()
  }

  /** Changes all files for which the test holds, except those that are being sent now, here or in another window. */
  async function changeWhere(test: (record: QueuedCapture) => boolean, change: Partial<QueuedCapture>) {
    for (const { clientId } of (await queue.all()).filter(test)) {
      if (!(await claims.claim(clientId))) continue
      try {
        const record = await queue.get(clientId)
        if (record && test(record)) await queue.update({ ...record, ...change })
      } finally {
        claims.release(clientId)
      }
    }
  }

  /** Files that were on their way when the app ended. */
  const putBackInterrupted = () => changeWhere(({ status }) => status === 'uploading', { status: 'pending' })

  /**
   * After a start without network the app may know that someone is signed in, but not who. What they captured in that
   * time is theirs as soon as the server tells their name, also what was being written or sent at that moment.
   */
  async function nameOwner() {
    const { userId: ownerId, tenantId } = owner()
    await changeWhere((record) => record.ownerId === null, { ownerId, tenantId: tenantId ?? undefined })
  }

  function dispose() {
    subscriptions.forEach((end) => end())
    subscriptions = []
    isOver = true
    clearTimeout(timer)
    claims.stopWaiting()
  }

  watch(
    [
      () => auth.user?.id,
      () => auth.tenant?.id,
      () => auth.isAuthenticated,
      () => auth.setupPending, // files wait for the setup, too
    ],
    async ([userId, tenantId], [formerUser, formerTenant, wasSignedIn]) => {
      if (userId !== formerUser || tenantId !== formerTenant) lastUploaded.value = []
      if (userId && !formerUser && wasSignedIn) namedSession = currentSession()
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
    uploadQueued,
    capture,
    release,
    list,
    flush: flushByHand,
    retry,
    retryAll,
    discard,
    refresh,
    dispose,
    setOnline,
  }
})
