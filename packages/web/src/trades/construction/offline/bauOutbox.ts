import { isRecord } from '@vandrel/shared'
import type { BauDiaryEntry, BauDiarySave, NewBauDefect } from '@vandrel/shared/wire/construction'
import { isAbortError, isApiError, isRecordGone, isSetupDemanded, isUnreached } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { isLeftInOtherFirm, isSameOwner, sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { newClientId } from '@/offline/clientId'
import { isFinalRefusal, withDeviceLock } from '@/offline/outbox'
import { reportUnless } from '@/platform/failures'
import { writtenOf, type DayBefore } from '../diary/saveDay'
import { bauStorage, type BauStorage } from './bauStorage'

export const BAU_OUTBOX_KEY = 'zandro.bau.outbox.v1'
/** After so many failures an entry is no longer sent. */
const MOST_ATTEMPTS = 8

interface WaitingEntry extends Partial<SessionOwner> {
  /** The client id: the server recognises a repetition by it. */
  id: string
  caseId: string
  createdAt: number
  attempts: number
  /** Why the last attempt failed. */
  error?: string
  /** Its project was deleted, or closed to its writer, who can't open it there any more. */
  isHomeless?: boolean
}

export interface WaitingDiary extends WaitingEntry, DayBefore {
  kind: 'diary'
  date: string
  body: BauDiarySave
}

export interface WaitingDefect extends WaitingEntry {
  kind: 'defect'
  body: NewBauDefect
}

/** A diary day or a new defect that the server may not have yet. */
export type BauOutboxEntry = WaitingDiary | WaitingDefect

export interface BauFlushResult {
  sent: number
  /** Refused just now, or given up before. */
  failed: number
  /** The line was gone, so the rest has to wait. */
  offline: boolean
}

export type SendBauEntry = (entry: BauOutboxEntry) => Promise<unknown>

export const isExhausted = ({ attempts, error }: BauOutboxEntry) => !!error && attempts >= MOST_ATTEMPTS

const isEntry = (entry: unknown): entry is BauOutboxEntry =>
  isRecord(entry) &&
  typeof entry.id === 'string' &&
  typeof entry.caseId === 'string' &&
  typeof entry.attempts === 'number' &&
  isRecord(entry.body) &&
  (entry.kind === 'defect' || (entry.kind === 'diary' && typeof entry.date === 'string'))

/** Whether the stored entry is still this one: a day that is saved again keeps its id. */
const isUnchanged = (stored: BauOutboxEntry, entry: BauOutboxEntry) =>
  JSON.stringify(stored) === JSON.stringify(entry)

/** Older versions noted what was tried in another form. */
const withReadableTries = (entry: BauOutboxEntry): BauOutboxEntry =>
  entry.kind === 'diary' ? { ...entry, tried: entry.tried?.filter(isRecord) } : entry

/** Runs `work` while no window sends this entry, so that no older text arrives after a newer one. */
const inTurn = <T>(id: string, work: () => Promise<T>): Promise<T> => withDeviceLock(`bau-outbox-${id}`, work)

/** What was saved on a building site, until the server has it. Everybody sees and sends only their own. */
export function bauOutbox(storage: BauStorage = bauStorage()) {
  function all(): BauOutboxEntry[] {
    try {
      const stored: unknown = JSON.parse(storage.get(BAU_OUTBOX_KEY) ?? '[]')
      return Array.isArray(stored) ? stored.filter(isEntry).map(withReadableTries) : []
    } catch {
      return []
    }
  }

  const write = (entries: BauOutboxEntry[]) => storage.set(BAU_OUTBOX_KEY, JSON.stringify(entries))

  /** Older versions noted no owner: such an entry is sent by whoever is signed in. */
  const list = () => all().filter((entry) => !entry.userId || isSameOwner(entry, sessionOwner()))

  const pending = (caseId?: string) => list().filter((entry) => !caseId || entry.caseId === caseId)

  const remove = (id: string) => write(all().filter((entry) => entry.id !== id))

  /** Puts it at the end, in place of an earlier one with its id. */
  function put<Entry extends BauOutboxEntry>(entry: Entry): Entry {
    write([...all().filter(({ id }) => id !== entry.id), entry])
    return entry
  }

  const newEntry = (id: string, caseId: string) => ({
    ...sessionOwner(),
    id,
    caseId,
    createdAt: Date.now(),
    attempts: 0,
  })

  const waitingDiary = (caseId: string, date: string) =>
    pending(caseId).find((entry): entry is WaitingDiary => entry.kind === 'diary' && entry.date === date)

  /** Removes the entry, unless something newer was saved under its id meanwhile. */
  const drop = (entry: BauOutboxEntry) => write(all().filter((stored) => !isUnchanged(stored, entry)))

  function noteFailure(entry: BauOutboxEntry, error: unknown) {
    const failed = {
      ...entry,
      attempts: isFinalRefusal(error) ? MOST_ATTEMPTS : entry.attempts + 1,
      error: error instanceof Error ? error.message : 'Fehler beim Senden',
      isHomeless: isRecordGone(error),
    }
    write(all().map((stored) => (isUnchanged(stored, entry) ? failed : stored)))
  }

  async function sendOne(entry: BauOutboxEntry, send: SendBauEntry, isAsked: boolean) {
    if (isExhausted(entry) && !isAsked) return 'failed'
    try {
      await send(entry)
    } catch (error) {
      if (isUnreached(error) || isAbortError(error) || isSetupDemanded(error)) return 'offline'
      reportUnless(error, isApiError)
      noteFailure(entry, error)
      return 'failed'
    }
    drop(entry)
    return 'sent'
  }

  return {
    list,
    countForOtherFirms: () => all().filter(isLeftInOtherFirm).length,
    /** Of one case, else of all; also those that are no longer sent. */
    pending,
    waitingDiary,

    /** Keeps the newest text of a day. Ask `holds` whether the device took it. */
    putDiary(caseId: string, date: string, body: BauDiarySave, lastKnown?: BauDiaryEntry): WaitingDiary {
      const { id = newClientId(), known = lastKnown, tried = [] } = waitingDiary(caseId, date) ?? {}
      return put({
        ...newEntry(id, caseId),
        ...{ kind: 'diary', date, body: { ...body, clientId: id } },
        ...{ known, tried: [...tried, writtenOf(body)] },
      })
    },

    /** Keeps the defect's `clientId`, with which it may have reached the server before. Ask `holds` as well. */
    addDefect(caseId: string, body: NewBauDefect): WaitingDefect {
      const id = body.clientId || newClientId()
      return put({ ...newEntry(id, caseId), kind: 'defect', body: { ...body, clientId: id } })
    },

    /** False when the device was too full to keep it. */
    holds: (entry: BauOutboxEntry) => all().some((stored) => isUnchanged(stored, entry)),

    remove,

    /**
     * Sends an entry that was just put here. After a failure it waits for the next flush, so that nothing is lost if the
     * screen is gone by then.
     */
    sendNow<T>(entry: BauOutboxEntry, send: () => Promise<T>): Promise<T> {
      const isSameSession = watchSession()
      return inTurn(entry.id, async () => {
        if (!isSameSession()) throw sessionEnded() // it would go out in another name
        const stored = all().find(({ id }) => id === entry.id) // an older text when the device is full
        try {
          const answer = await send()
          if (stored) drop(stored)
          return answer
        } catch (error) {
          if (!isUnreached(error) && !isAbortError(error)) noteFailure(entry, error)
          throw error
        }
      })
    },

    /**
     * Sends what waits, one by one, oldest first. It never fails. When a person has asked for it, also what was given up:
     * the project may have been closed to them for a while, and a defect can't be opened and saved again.
     */
    async flush(send: SendBauEntry, isAsked = false): Promise<BauFlushResult> {
      const isSameSession = watchSession()
      const result = { sent: 0, failed: 0, offline: false }
      for (const { id } of list()) {
        const outcome = await inTurn(id, async () => {
          if (!isSameSession()) return 'offline' // the rest would go out in another name
          const entry = list().find((stored) => stored.id === id)
          return entry ? sendOne(entry, send, isAsked) : 'gone' // sent or saved by another window
        })
        if (outcome === 'offline') return { ...result, offline: true }
        if (outcome !== 'gone') result[outcome] += 1
      }
      return result
    },
  }
}

export type BauOutbox = ReturnType<typeof bauOutbox>
