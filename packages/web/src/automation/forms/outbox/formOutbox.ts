import { isRecord, type FormValues } from '@vandrel/shared'
import { ref } from 'vue'
import { isAbortError, isApiError, isSetupDemanded, isUnreached } from '@/api/errors'
import { isLeftInOtherFirm, isSameOwner, sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { openDeviceDb } from '@/offline/deviceDatabase'
import { plain } from '@/offline/keptDrafts'
import { isFinalRefusal, withDeviceLock } from '@/offline/outbox'
import { onStoredElsewhere, readLocalJson, writeLocalJson } from '@/platform/localText'

const KEY = 'zandro.forms.outbox.v1'
/** After so many failures an entry is given up. */
const MOST_ATTEMPTS = 8

/** A form that was filled in and waits for the network. */
export interface FormOutboxEntry extends Partial<SessionOwner> {
  /** The client id of the filling: the server takes it only once. */
  id: string
  formId: string
  formName: string
  caseId: string | null
  /** The card in a conversation that it was filled in on. */
  cardId?: string
  data: FormValues
  createdAt: number
  attempts: number
  /** Why the last attempt failed. */
  error: string | null
}

export interface FormFlushResult {
  sent: number
  /** Given up, or refused just now. */
  failed: number
  /** The line was gone, so the rest has to wait. */
  offline: boolean
}

export type SendForm = (entry: FormOutboxEntry) => Promise<unknown>

/** No answer came from the server: the submission may wait for a better line. */
export const isOfflineError = (error: unknown) => isUnreached(error) || isAbortError(error)

/** The form is gone from the screen with its session, and its writer is asked to sign in. */
const isSessionOver = (error: unknown) => isApiError(error) && error.status === 401

export const isGivenUp = ({ attempts }: FormOutboxEntry) => attempts >= MOST_ATTEMPTS

/** Runs `work` while no window sends this filling: one that gets through here is no news to a later flush. */
const inTurn = <T>(id: string, work: () => Promise<T>): Promise<T> =>
  withDeviceLock(`forms-outbox-${id}`, work)

const isEntry = (entry: unknown): entry is FormOutboxEntry => isRecord(entry) && typeof entry.id === 'string'

/** Browsers take up to a minute to write their text storage to the disk. A phone that dies before has the form only here. */
const copies = openDeviceDb<FormOutboxEntry>('vandrel-waiting-forms', 'forms', { keyPath: 'id' })

/**
 * The waiting forms of this device, in its storage for all windows and users. Everybody sees, sends and counts only
 * their own. What is read here is reactive.
 */
function createFormOutbox() {
  const changes = ref(0)
  let running: Promise<FormFlushResult> | undefined

  onStoredElsewhere(KEY, () => (changes.value += 1))

  function all(): FormOutboxEntry[] {
    void changes.value
    const stored = readLocalJson(KEY)
    return Array.isArray(stored) ? stored.filter(isEntry) : []
  }

  function write(entries: FormOutboxEntry[]): boolean {
    const isKept = writeLocalJson(KEY, entries)
    changes.value += 1
    return isKept
  }

  const before = all()
  void copies.getAll().then((kept) => {
    const known = [...before, ...all()].map(({ id }) => id) // one may be sent before the database answers
    const lost = kept.filter(({ id }) => !known.includes(id))
    if (lost.length > 0) write([...all(), ...lost])
  })

  /** Older versions noted no owner: such an entry is sent by whoever is signed in. */
  const list = () => all().filter((entry) => !entry.userId || isSameOwner(entry, sessionOwner()))

  function remove(id: string) {
    write(all().filter((entry) => entry.id !== id))
    void copies.delete(id)
  }

  function noteFailure(id: string, error: unknown) {
    write(
      all().map((entry) =>
        entry.id === id
          ? {
              ...entry,
              attempts: isFinalRefusal(error) ? MOST_ATTEMPTS : entry.attempts + 1,
              error: error instanceof Error ? error.message : 'Fehler beim Senden',
            }
          : entry,
      ),
    )
  }

  async function sendOne(entry: FormOutboxEntry, send: SendForm) {
    if (isGivenUp(entry)) return 'failed'
    try {
      await send(entry)
    } catch (error) {
      if (isOfflineError(error) || isSetupDemanded(error)) return 'offline'
      noteFailure(entry.id, error)
      return 'failed'
    }
    remove(entry.id)
    return 'sent'
  }

  async function sendAll(send: SendForm): Promise<FormFlushResult> {
    const isSameSession = watchSession()
    const result = { sent: 0, failed: 0, offline: false }
    for (const { id } of list()) {
      const outcome = await inTurn(id, async () => {
        if (!isSameSession()) return 'offline' // the rest would go out in another name
        const entry = all().find((stored) => stored.id === id)
        return entry ? sendOne(entry, send) : 'gone' // sent or discarded meanwhile
      })
      if (outcome === 'offline') return { ...result, offline: true }
      if (outcome !== 'gone') result[outcome] += 1
    }
    return result
  }

  return {
    list,
    count: () => list().length,
    countForOtherFirms: () => all().filter(isLeftInOtherFirm).length,

    /** False when the device refuses to keep it, or nobody is signed in. It belongs to its `userId`, else to the caller. */
    add(entry: Omit<FormOutboxEntry, 'createdAt' | 'attempts' | 'error'>): boolean {
      const owner = entry.userId ? null : sessionOwner()
      if (!entry.userId && !owner) return false
      const others = all().filter(({ id }) => id !== entry.id)
      const added = { ...entry, ...owner, createdAt: Date.now(), attempts: 0, error: null }
      const isKept = write([...others, added])
      if (isKept) void copies.put(added.id, plain(added))
      return isKept
    },

    remove,

    /**
     * Sends one that was just added, and removes it when the server has answered. It stays when no answer comes, when
     * the session has run out, and when `isRefusalSeen` says that nobody is there any more who could mend what was refused.
     */
    async sendNow<T>(id: string, send: () => Promise<T>, isRefusalSeen: () => boolean): Promise<T | null> {
      const isSameSession = watchSession()
      return inTurn(id, async () => {
        if (!isSameSession()) return null // it would go out in another name
        try {
          const answer = await send()
          remove(id)
          return answer
        } catch (error) {
          if (isOfflineError(error) || isSessionOver(error) || !isRefusalSeen()) return null
          remove(id)
          throw error
        }
      })
    },

    /** Sends what waits, one by one. Of several callers at once, only the first is told what was sent. */
    async flush(send: SendForm): Promise<FormFlushResult> {
      if (running) return { ...(await running), sent: 0 }
      running = withDeviceLock('forms-outbox', () => sendAll(send))
      try {
        return await running
      } finally {
        running = undefined
      }
    },
  }
}

export type FormOutbox = ReturnType<typeof createFormOutbox>

let outbox: FormOutbox | undefined

export const getFormOutbox = () => (outbox ??= createFormOutbox())
