import { isRecord, type FormValues } from '@vandrel/shared'
import { ref } from 'vue'
import { isApiError } from '@/api/errors'
import { isSameOwner, sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { isFinalRefusal, withDeviceLock } from '@/offline/outbox'
import { readLocalJson, writeLocalJson } from '@/platform/localText'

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
export const isOfflineError = (error: unknown) =>
  isApiError(error) && (error.status === 0 || error.code === 'timeout' || error.code === 'unusable_answer')

export const isGivenUp = ({ attempts }: FormOutboxEntry) => attempts >= MOST_ATTEMPTS

const isEntry = (entry: unknown): entry is FormOutboxEntry => isRecord(entry) && typeof entry.id === 'string'

/**
 * The waiting forms of this device, in its storage for all windows and users. Everybody sees, sends and counts only
 * their own. What is read here is reactive.
 */
function createFormOutbox() {
  const changes = ref(0)
  let running: Promise<FormFlushResult> | undefined

  addEventListener('storage', ({ key }) => {
    if (key === KEY) changes.value += 1 // another window has changed it
  })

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

  /** Older versions noted no owner: such an entry is sent by whoever is signed in. */
  const list = () => all().filter((entry) => !entry.userId || isSameOwner(entry, sessionOwner()))

  const remove = (id: string) => void write(all().filter((entry) => entry.id !== id))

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

  async function sendAll(send: SendForm): Promise<FormFlushResult> {
    const isSameSession = watchSession()
    const result = { sent: 0, failed: 0, offline: false }
    for (const entry of list()) {
      if (!isSameSession()) return { ...result, offline: true } // the rest would go out in another name
      if (!all().some(({ id }) => id === entry.id)) continue // discarded meanwhile
      if (isGivenUp(entry)) {
        result.failed += 1
        continue
      }
      try {
        await send(entry)
        remove(entry.id)
        result.sent += 1
      } catch (error) {
        if (isOfflineError(error)) return { ...result, offline: true }
        noteFailure(entry.id, error)
        result.failed += 1
      }
    }
    return result
  }

  return {
    list,
    count: () => list().length,

    /** False when the device refuses to keep it, or nobody is signed in. It belongs to its `userId`, else to the caller. */
    add(entry: Omit<FormOutboxEntry, 'createdAt' | 'attempts' | 'error'>): boolean {
      const owner = entry.userId ? null : sessionOwner()
      if (!entry.userId && !owner) return false
      const others = all().filter(({ id }) => id !== entry.id)
      return write([...others, { ...entry, ...owner, createdAt: Date.now(), attempts: 0, error: null }])
    },

    remove,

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
