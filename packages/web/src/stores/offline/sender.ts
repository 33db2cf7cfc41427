import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import { ref, shallowRef } from 'vue'
import { isApiError, isUnreached } from '@/api/errors'
import { watchSession } from '@/api/session'
import { api } from '@/api/tables/api'
import type { UploadOptions } from '@/api/uploadDocument'
import { uploadRoute } from '@/api/uploadRoutes'
import { uploadOne, type Upload } from '@/offline/uploadOne'
import type { QueuedCapture } from '@/offline/queuedCapture'
import { isDue, nextPassAt, OFFLINE_BACKOFF_MS } from '@/offline/uploadRetry'
import { rethrowUnless } from '@/platform/failures'
import { tellIfProjectless } from '../uploads/projectless'
import { whenUnreadable, type OwnQueue } from './ownQueue'

const ROUNDS_OF_A_PASS = 5
const ANSWERS_KEPT = 20
const SHORTEST_WAIT_MS = 1000

/** Whether the firm's server answers, which a network connection alone doesn't tell. */
export async function serverReachable(): Promise<boolean> {
  try {
    await api.health()
    return true
  } catch (error) {
    rethrowUnless(error, isApiError)
    return false
  }
}

const isDueForUpload = ({ status, nextTryAt }: QueuedCapture) =>
  status !== 'failed' && isDue(nextTryAt, Date.now())

/** Sends the files of the queue in passes: all that is due, one file after another. */
export function createSender(queue: OwnQueue, canSend: () => boolean) {
  const { claims } = queue
  const flushing = ref(false)
  const uploadedTick = ref(0)
  const lastUploaded = shallowRef<UploadAnswer[]>([])
  /** The ways to the server; tests put in others. */
  const server = { upload: uploadRoute as Upload, probe: serverReachable }

  /** Ends the upload of each file that is being sent. */
  const stoppers = new Map<string, AbortController>()

  /** Set while the server gives no answer. The first pass after that time asks before it sends. */
  let pausedUntil: number | null = null
  /** A pass that was asked for while another ran. It follows, or a file that came in between would be left lying. */
  let followingPass: { force: boolean } | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  let isStopped = false

  function pause() {
    pausedUntil = Date.now() + OFFLINE_BACKOFF_MS
  }

  function scheduleNextPass() {
    clearTimeout(timer)
    if (!canSend() || isStopped) return
    const now = Date.now()
    const waiting = queue.items.value.filter(
      (item) => item.status === 'pending' && claims.isFree(item.clientId),
    )
    const next = nextPassAt(waiting, pausedUntil, now)
    if (next !== null) timer = setTimeout(() => void flush(), Math.max(SHORTEST_WAIT_MS, next - now))
  }

  /** Runs a pass; with `force` also while paused. */
  async function flush({ force = false }: { force?: boolean } = {}): Promise<void> {
    if (!canSend()) return
    if (flushing.value) {
      followingPass = { force: force || followingPass?.force === true }
      return
    }
    if (force) pausedUntil = null
    else if (pausedUntil !== null && pausedUntil > Date.now()) return scheduleNextPass()

    flushing.value = true
    await runPass().catch(whenUnreadable(undefined))
    await queue.refresh() // another window may have sent files, too
    flushing.value = false
    scheduleNextPass()

    const next = followingPass
    followingPass = null
    if (next) await flush(next)
  }

  async function runPass() {
    const isSameSession = watchSession()
    for (let round = 0; round < ROUNDS_OF_A_PASS; round++) {
      const records = await queue.ownRecords()
      const due = records.filter((record) => isDueForUpload(record) && claims.isFree(record.clientId))
      if (due.length === 0) return
      if (pausedUntil !== null && !(await server.probe())) return pause()

      let attempts = 0
      for (const { clientId } of due) {
        if (!isSameSession()) return
        if (claims.isReserved(clientId)) continue
        if (!(await claims.claim(clientId))) {
          flushOnceFree(clientId)
          continue
        }
        const record = await queue.store.get(clientId).catch(whenUnreadable(undefined))
        if (!record || !isDueForUpload(record) || !isSameSession()) {
          claims.release(clientId) // another window has dealt with it, or another user has come
          continue
        }
        attempts += 1
        const { outcome } = await sendClaimed(record)
        if (outcome === 'offline' || outcome === 'auth') return
      }
      if (attempts === 0) return
    }
    followingPass ??= { force: false } // files come in faster than they are sent
  }

  /** For a file that another window holds. */
  function flushOnceFree(clientId: string) {
    claims.onceFree(clientId, () => void queue.refresh().then(() => flush()))
  }

  /** Uploads a claimed file and gives the claim back. */
  async function sendClaimed(record: QueuedCapture, options?: UploadOptions) {
    const isSameSession = watchSession()
    const stopper = new AbortController()
    stoppers.set(record.clientId, stopper)
    if (options?.signal?.aborted) stopper.abort()
    options?.signal?.addEventListener('abort', () => stopper.abort())
    const wasOwn = queue.isOwn(record)
    const isOurs = () => wasOwn && isSameSession()
    try {
      const attempt = await uploadOne(record, {
        queue: queue.store,
        upload: server.upload,
        options: { ...options, signal: stopper.signal },
        isOurs,
        onStarted: queue.refresh,
      })
      // Each photo of a queue would else go out again and again, only to be turned away at the same door.
      const isTurnedAway = attempt.outcome === 'retry' && isUnreached(attempt.error)
      if (attempt.outcome === 'offline' || isTurnedAway) pause()
      else if (attempt.outcome !== 'retry' && attempt.outcome !== 'aborted') pausedUntil = null

      if (attempt.outcome === 'uploaded' && isOurs()) {
        lastUploaded.value = [attempt.response, ...lastUploaded.value].slice(0, ANSWERS_KEPT)
        uploadedTick.value += 1
        tellIfProjectless(record.fields.caseId, attempt.response)
      }
      return attempt
    } finally {
      stoppers.delete(record.clientId)
      claims.release(record.clientId)
      await queue.refresh()
    }
  }

  /** A file that was discarded must not arrive all the same. */
  const callOff = (clientId: string) => stoppers.get(clientId)?.abort()

  function stop() {
    isStopped = true
    clearTimeout(timer)
    claims.stopWaiting()
  }

  return {
    flushing,
    uploadedTick,
    lastUploaded,
    server,
    flush,
    flushOnceFree,
    scheduleNextPass,
    sendClaimed,
    callOff,
    stop,
  }
}
