import type { TeamMessage } from '@vandrel/shared/wire/team'
import { shallowRef } from 'vue'
import { ApiError, errorMessage, isAbortError, isApiError, isUnreached } from '@/api/errors'
import { fileBytes } from '@/api/fileBytes'
import { isSameOwner, sessionOwner, watchSession } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { requestPersistentStorage } from '@/offline/captureQueue'
import { newClientId } from '@/offline/clientId'
import { withDeviceLock } from '@/offline/outbox'
import { classifyUploadError } from '@/offline/uploadRetry'
import { ignoring, isStorageFailure, reportUnless } from '@/platform/failures'
import {
  byCreation,
  defaultOutboxStore,
  textToSend,
  type TeamOutboxFile,
  type TeamOutboxRecord,
  type TeamOutboxStore,
  type TeamPendingView,
  type TeamStagedFile,
} from './outboxRecords'

const MAX_ATTEMPTS = 6
/** So often, what was written later waits for a message that fails. */
const ATTEMPTS_IN_ORDER = 3
const FIRST_WAIT_MS = 3000
const LONGEST_WAIT_MS = 300_000
const SOONEST_FLUSH_MS = 500
const HIGHEST_PROGRESS = 0.99

export interface NewTeamText {
  text: string
  files?: readonly TeamStagedFile[]
  replyToId?: string
  mentionIds?: string[]
}

export interface TeamOutboxHost {
  isOnline: () => boolean
  /** The server has stored a message. */
  onPosted: (message: TeamMessage) => void
  /** It goes out no more by itself. */
  onGivenUp: (message: TeamOutboxRecord) => void
}

const outboxBackoff = (attempts: number) => Math.min(FIRST_WAIT_MS * 3 ** (attempts - 1), LONGEST_WAIT_MS)

/** A time further ahead than the longest wait comes from a clock that was wrong. */
const isDue = ({ nextTryAt }: TeamOutboxRecord, now = Date.now()) =>
  nextTryAt <= now || nextTryAt > now + LONGEST_WAIT_MS

async function toOutboxFile({ blob, ...file }: TeamStagedFile): Promise<TeamOutboxFile> {
  const data = await fileBytes(blob)
  return { ...file, peaks: file.peaks && [...file.peaks], size: data.byteLength, data }
}

/** Messages on their way: kept on the device until the server has them. */
export function createTeamOutbox({ isOnline, onPosted, onGivenUp }: TeamOutboxHost) {
  let storage = defaultOutboxStore()
  /** The signed-in user's, in the firm of this moment. */
  const records = new Map<string, TeamOutboxRecord>()
  /** Those that the device has taken: when it no longer has one, another window has sent or removed it. */
  const kept = new Set<string>()
  const refused = new Set<string>()
  /** The device may still list these for a moment. */
  const ended = new Set<string>()
  const sending = new Set<string>()
  const pending = shallowRef<TeamPendingView[]>([])
  let timer: ReturnType<typeof setTimeout> | undefined
  let newest = 0

  function refresh(changedId?: string, changedProgress: number | null = null) {
    const progressOf = new Map(pending.value.map(({ clientId, progress }) => [clientId, progress]))
    if (changedId) progressOf.set(changedId, changedProgress)
    pending.value = [...records.values()].sort(byCreation).map((record) => {
      const { clientId, channelId, text, replyToId, files, status, lastError, createdAt } = record
      const progress = progressOf.get(clientId) ?? null
      const waiting = status === 'pending' && !isOnline()
      const inMemory = refused.has(clientId) && !kept.has(clientId)
      const shown = { clientId, channelId, text, replyToId, files, status, lastError, createdAt }
      return { ...shown, progress, waiting, inMemory }
    })
  }

  async function keep(record: TeamOutboxRecord) {
    const isKept = await storage.put(record).then(() => true, ignoring(isStorageFailure))
    const set = isKept ? kept : refused
    set.add(record.clientId)
    refresh()
  }

  /** Nothing for a record that has ended meanwhile: it is not brought back. */
  function change(clientId: string, patch: Partial<TeamOutboxRecord>): TeamOutboxRecord | undefined {
    const record = records.get(clientId)
    if (!record) return undefined
    const changed = { ...record, ...patch }
    records.set(clientId, changed)
    return changed
  }

  /** The server has the message, or the user doesn't want it any more. */
  function end(clientId: string) {
    if (!records.delete(clientId)) return
    ended.add(clientId)
    refresh()
    schedule() // another may have waited for it
    void storage.delete(clientId).catch(ignoring(isStorageFailure))
  }

  /** Also takes over what another window has written and left behind. */
  async function readStored() {
    const isSameSession = watchSession()
    const stored = (await storage.all().catch(ignoring(isStorageFailure))) ?? []
    if (!isSameSession()) return
    for (const record of stored) {
      const { clientId } = record
      if (records.has(clientId) || ended.has(clientId) || !isSameOwner(record, sessionOwner())) continue
      records.set(clientId, record.status === 'sending' ? { ...record, status: 'pending' } : record)
      kept.add(clientId)
    }
    refresh()
  }

  async function uploadFiles(clientId: string, channelId: string) {
    const files = records.get(clientId)?.files ?? []
    const total = files.reduce((sum, file) => sum + (file.attachmentId ? 0 : file.size), 0) || 1
    let uploaded = 0
    for (const { key, data, name, mime, kind, size, durationMs, transcript, attachmentId } of files) {
      if (attachmentId) continue
      const blob = new Blob([data], { type: mime || 'application/octet-stream' })
      const fields = { kind: kind === 'voice' ? kind : undefined, durationMs, transcript }
      const onProgress = (fraction: number) => {
        const progress = Math.min(HIGHEST_PROGRESS, (uploaded + fraction * size) / total)
        if (records.has(clientId)) refresh(clientId, progress)
      }
      const { attachment } = await teamApi.upload(channelId, blob, fields, { fileName: name, onProgress })
      uploaded += size
      const changed = change(clientId, {
        files: records
          .get(clientId)
          ?.files.map((file) => (file.key === key ? { ...file, attachmentId: attachment.id } : file)),
      })
      if (!changed) return // its writer has signed out: the rest must not go out under the next one's name
      await keep(changed)
    }
  }

  async function post(clientId: string) {
    const record = records.get(clientId)
    if (!record) return
    const { channelId, replyToId, mentionIds, files } = record
    const attachmentIds = files.flatMap(({ attachmentId }) => attachmentId ?? [])
    const { message, pendro } = await teamApi.post(channelId, {
      text: textToSend(record),
      attachmentIds,
      replyToId,
      mentionIds,
      clientId,
    })
    onPosted(message)
    if (pendro) onPosted(pendro)
    end(clientId)
  }

  async function afterFailure(clientId: string, failure: unknown) {
    reportUnless(failure, isApiError)
    const record = records.get(clientId)
    if (!record) return // its message has come by another way, or its writer has signed out
    if (isAbortError(failure)) {
      change(clientId, { status: 'pending' })
      return refresh()
    }
    const kind = classifyUploadError(failure)
    const attempts = record.attempts + 1
    // On a dead line its writer has put the phone away: given up, the message would never go out.
    const isFinal = kind === 'fatal' || (attempts >= MAX_ATTEMPTS && !isUnreached(failure))
    const changed = change(clientId, {
      attempts,
      status: isFinal ? 'failed' : 'pending',
      lastError: !isFinal && kind === 'offline' ? null : errorMessage(failure),
      nextTryAt: isFinal ? 0 : Date.now() + outboxBackoff(attempts),
    })
    refresh()
    if (changed && isFinal) onGivenUp(changed)
    if (changed) await keep(changed)
  }

  /** Whether another window has sent or removed the message. A device that can't tell doesn't count. */
  async function isGone(clientId: string) {
    if (!kept.has(clientId)) return false
    return storage.get(clientId).then((record) => !record, ignoring(isStorageFailure))
  }

  async function attempt(clientId: string) {
    if (await isGone(clientId)) return end(clientId)
    const record = change(clientId, { status: 'sending' })
    if (!record) return
    refresh(clientId, record.files.some(({ attachmentId }) => !attachmentId) ? 0 : null)
    try {
      await uploadFiles(clientId, record.channelId)
      await post(clientId)
    } catch (failure) {
      await afterFailure(clientId, failure)
    }
  }

  /** What goes next: a channel is read in the order in which it was written. */
  function nextOf(channelId: string) {
    const waiting = [...records.values()]
      .filter((record) => record.channelId === channelId && record.status !== 'failed')
      .sort(byCreation)
    return waiting.find((record) => isDue(record) || record.attempts < ATTEMPTS_IN_ORDER) ?? waiting[0]
  }

  async function sendChannel(channelId: string, tried?: string) {
    const next = nextOf(channelId)
    if (!next || next.clientId === tried || !isDue(next) || sending.has(next.clientId)) return
    if (!isOnline()) return refresh()
    const { clientId } = next
    sending.add(clientId)
    try {
      await withDeviceLock(`team-${clientId}`, () => attempt(clientId))
    } finally {
      sending.delete(clientId)
      schedule()
    }
    await sendChannel(channelId, clientId)
  }

  async function flush({ force = false }: { force?: boolean } = {}) {
    if (!isOnline() || !sessionOwner()) return
    await readStored()
    if (force) for (const clientId of records.keys()) change(clientId, { nextTryAt: 0 })
    const channels = new Set([...records.values()].sort(byCreation).map(({ channelId }) => channelId))
    for (const channelId of channels) await sendChannel(channelId)
    schedule()
  }

  function schedule() {
    clearTimeout(timer)
    const times = [...records.values()]
      .filter((record) => record === nextOf(record.channelId) && !sending.has(record.clientId))
      .map((record) => (isDue(record) ? 0 : record.nextTryAt))
    if (times.length === 0) return
    timer = setTimeout(() => void flush(), Math.max(SOONEST_FLUSH_MS, Math.min(...times) - Date.now()))
  }

  /** Resolves once the message is safe on the device; sending goes on by itself. */
  async function send(channelId: string, { text, files = [], replyToId, mentionIds }: NewTeamText) {
    const trimmed = text.trim()
    if (!trimmed && files.length === 0) throw new Error('Schreib etwas oder hänge etwas an.')
    const owner = sessionOwner()
    if (!owner?.tenantId) throw new ApiError(401, 'unauthorized', 'Bitte melde Dich neu an.')

    const isSameSession = watchSession()
    newest = Math.max(Date.now(), newest + 1) // two messages of one moment keep their order
    const record: TeamOutboxRecord = {
      clientId: newClientId(),
      tenantId: owner.tenantId,
      userId: owner.userId,
      channelId,
      text: trimmed,
      replyToId,
      mentionIds: mentionIds?.length ? [...mentionIds] : undefined,
      createdAt: newest,
      files: await Promise.all(files.map(toOutboxFile)),
      attempts: 0,
      status: 'pending',
      lastError: null,
      nextTryAt: 0,
    }
    if (isSameSession()) records.set(record.clientId, record)
    refresh()
    await keep(record)
    if (!isOnline()) requestPersistentStorage()
    void sendChannel(channelId)
    return record.clientId
  }

  async function retry(clientId: string) {
    if (sending.has(clientId)) return
    const changed = change(clientId, { status: 'pending', attempts: 0, lastError: null, nextTryAt: 0 })
    if (!changed) return
    refresh()
    await keep(changed)
    await sendChannel(changed.channelId)
  }

  return {
    pending,
    refresh,
    flush,
    send,
    retry,
    end,
    discard: (clientId: string) => (sending.has(clientId) ? undefined : end(clientId)),
    async open(store: TeamOutboxStore = defaultOutboxStore()) {
      storage = store
      await readStored()
    },
    stop: () => clearTimeout(timer),
    /** What is stored stays, and is read at the next start. */
    forget() {
      clearTimeout(timer)
      records.clear()
      kept.clear()
      pending.value = []
    },
  }
}
