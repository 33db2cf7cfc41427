import { getCurrentScope, onScopeDispose } from 'vue'
import { reportFault } from '@/platform/failures'
import { dropWorkerLists, outdateWorkerLists } from '@/platform/workerLists'
import { ApiError } from './errors'

/** Calls that screens make by themselves or only to ask something. They change nothing that a list shows. */
const CHANGES_NOTHING =
  /\/(access|berechnen|bescheide\/abgleich|heartbeat|lenkzeiten\/pruefen|mentions\/resolve|preview|read|refresh|register|seen|subscribe|summary|ticket)$/
export const changesNothing = (path: string) => CHANGES_NOTHING.test(path)

/** Gone, changed meanwhile, gone for good: the screen from which it was asked shows an old state. */
const OVERTAKEN = [404, 409, 410]
/** The many calls of one action are refused one after the other, and their readers load once. */
const SETTLED_MS = 150
/** What a screen sends by itself after it has loaded may be refused again, and must not make it load for ever. */
const SAME_REFUSAL_MS = 5000

let changedAt = -Infinity
const readers = new Set<{ look: () => unknown }>()
const refusedAt = new Map<string, number>()
let telling: ReturnType<typeof setTimeout> | undefined

/** Notes a write that the server has taken. */
export function noteChange(path: string) {
  if (changesNothing(path)) return
  changedAt = Date.now()
  dropWorkerLists()
}

/**
 * Notes a call that the server has refused. When somebody else was faster, those who show the old state load anew. A
 * slow answer counts by when it was asked for.
 */
export function noteRefusal(path: string, status: number, askedAt = Date.now()) {
  if (!OVERTAKEN.includes(status)) return
  if (askedAt < refusedAt.get(path)! + SAME_REFUSAL_MS) return noteChange(path)
  refusedAt.set(path, Date.now())
  noteOvertaken(path)
}

/** Notes that the screen from which this was sent may show an old state. */
export function noteOvertaken(path: string) {
  if (changesNothing(path)) return
  noteChange(path)
  noteNews()
}

/** Notes that others have changed something. The lists that are kept for a dead line stay. */
export function noteNews() {
  changedAt = Date.now()
  outdateWorkerLists()
  clearTimeout(telling)
  telling = setTimeout(tellReaders, SETTLED_MS)
}

/** For a write that isn't sent, since somebody else was faster: to be thrown in place of the server's refusal. */
export function overtakenBy(path: string, message: string) {
  noteRefusal(path, 409)
  return new ApiError(409, 'overtaken', message)
}

function tellReaders() {
  for (const look of new Set([...readers].map((reader) => reader.look))) {
    try {
      look()
    } catch (error) {
      reportFault(error) // the others must still load
    }
  }
}

/**
 * Whether something has changed at the server since then, as far as this device knows. One change may concern lists of
 * many rooms: a paid invoice, a filed mail and a step that the assistant has carried out all show in the archive. A time
 * that lies ahead is from before the device's clock was put back, and tells nothing.
 */
export function hasChangedSince(time: number) {
  const now = Date.now()
  changedAt = Math.min(changedAt, now) // else nothing would be fresh until the clock has caught up
  return changedAt > time || time > now
}

/** A loader that writes by itself would never come to an end. */
const MOST_TRIES = 3

/**
 * What the server answers, and since when that is so. If the user has written something meanwhile, the answer may be
 * older, and would undo it on the screen: it is asked for anew, for as long as `isMeant`.
 */
export async function askAnew<Answer>(ask: () => Promise<Answer>, isMeant: () => boolean) {
  for (let tries = 1; ; tries++) {
    const since = Date.now()
    const answer = await ask()
    if (tries === MOST_TRIES || !hasChangedSince(since) || !isMeant()) return { answer, since }
  }
}

/**
 * Looks again when a refused write has shown that somebody else was faster, for as long as the component that asks is
 * there; outside a component it does nothing. `look` may leave out what it has loaded since (`hasChangedSince`).
 */
export function onOvertaken(look: () => unknown) {
  if (!getCurrentScope()) return
  const reader = { look }
  readers.add(reader)
  onScopeDispose(() => readers.delete(reader))
}
