import type { FullNote, Note, Notebook, NoteSaveResult, Todo } from '@vandrel/shared/wire/notes'
import { ref, shallowRef, watch } from 'vue'
import { isApiError, isUnreached } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { currentTenantId, isSameOwner, sessionOwner, type SessionOwner } from '@/api/session'
import { notesApi } from '@/api/tables/notesApi'
import { hasIndexedDb } from '@/offline/deviceDatabase'
import { ignoring } from '@/platform/failures'
import { serverReachable } from '@/stores/offline/sender'
import type { NoteOp, NoteSyncOp, WrittenOn } from './noteOps'
import {
  createNoteDbStore,
  createNoteMemoryStore,
  withMemoryFallback,
  type NoteSyncStore,
} from './noteStores'
import { NoteSyncQueue } from './noteSyncQueue'
import { sendJoined } from './sendJoined'
import { sendNoteOp } from './sendNoteOp'
import { entryWith, pageWith } from './waitingChanges'

export { newClientId as newUuid } from '@/offline/clientId'
export { onNoteSaved } from './sendNoteOp'

/** How many changes of the signed-in user wait. */
export const pendingNoteOps = ref(0)
/** False while some of them are only in memory, since the device refused them. */
export const areNoteOpsLasting = ref(true)
/** The messages of the last flush that gave up on a change. */
export const droppedNoteOps = shallowRef<string[]>([])

watch(
  sessionOwner,
  () => {
    pendingNoteOps.value = 0
    droppedNoteOps.value = []
  },
  { flush: 'sync' },
)

/** Those of former users stay: they may hold what the device refused. */
const queues = new Map<string, NoteSyncQueue>()

export function noteQueueFor(userId: string, tenantId = currentTenantId()): NoteSyncQueue {
  const name = JSON.stringify([userId, tenantId])
  const queue = queues.get(name) ?? makeQueue({ userId, tenantId })
  queues.set(name, queue)
  return queue
}

function makeQueue(owner: SessionOwner) {
  const store = hasIndexedDb()
    ? withMemoryFallback(createNoteDbStore(owner.userId, owner.tenantId))
    : createNoteMemoryStore()

  async function sendOne(op: NoteOp) {
    // A look at the page may have come first: under another sign-in, the server would refuse the text for good.
    if (!isSameOwner(owner, sessionOwner())) throw sessionEnded()
    const answer = await sendNoteOp(op)
    await bringCacheUpToDate(store, op, answer)
    return answer
  }

  async function send(op: NoteOp, { base, lastError }: NoteSyncOp) {
    if (op.kind !== 'save' || !base) return sendOne(op)
    return sendJoined(op, base, () => pageNow(op.noteId, lastError !== null), sendOne)
  }

  /**
   * Where the server refuses it, a save goes out all the same, and is told why. On a dead line it waits: should it arrive
   * after all, and its answer not, nobody would bring back what it has replaced.
   */
  async function pageNow(noteId: string, hasWaited: boolean) {
    if (!hasWaited && (await isPrivatePage(store, noteId))) return undefined
    return notesApi.get(noteId).catch((failure: unknown) => {
      if (isUnreached(failure)) throw failure
      return ignoring(isApiError)(failure)
    })
  }
  return new NoteSyncQueue(store, send, () => isSameOwner(owner, sessionOwner()))
}

/** Nobody else writes there. */
async function isPrivatePage(store: NoteSyncStore, noteId: string) {
  const page = await store.cacheGet<FullNote>(`note:${noteId}`)
  const notebooks = await store.cacheGet<Notebook[]>('notebooks')
  return notebooks?.find(({ id }) => id === page?.notebookId)?.visibility === 'private'
}

/** Else a page that was saved would show its older text when it is next opened without network. */
async function bringCacheUpToDate(store: NoteSyncStore, op: NoteOp, answer: unknown) {
  const noteId = op.kind === 'todo' ? (answer as Todo | undefined)?.noteId : op.noteId
  const page = noteId ? await store.cacheGet<FullNote>(`note:${noteId}`) : undefined
  if (!page) return
  let updated = pageWith(page, op)
  if (op.kind === 'save') {
    const { version, updatedAt, todos, openTodos } = (answer as NoteSaveResult).note
    updated = { ...updated, version, updatedAt, todos, openTodos }
  }
  await store.cacheSet(`note:${noteId}`, updated)

  const listKey = `pages:${page.notebookId}`
  const list = (await store.cacheGet<Note[]>(listKey)) ?? []
  const isNew = op.kind === 'create' && !list.some(({ id }) => id === op.noteId)
  await store.cacheSet(listKey, isNew ? [answer, ...list] : list.map((entry) => entryWith(entry, op)))
}

function currentQueue() {
  const owner = sessionOwner()
  return owner && noteQueueFor(owner.userId, owner.tenantId)
}

/** Gives what waits, and tells the screens how much it is. */
async function count(queue: NoteSyncQueue) {
  const waiting = await queue.pending()
  if (queue === currentQueue()) {
    pendingNoteOps.value = waiting.length
    areNoteOpsLasting.value = queue.store.isLasting()
  }
  return waiting
}

/** Sends what the signed-in user has waiting. */
export async function flushNoteQueue() {
  const queue = currentQueue()
  if (!queue) return
  await count(queue) // screens load anew when nothing waits any more, also of what a former visit has left
  const result = await queue.flush()
  if (result.dropped.length > 0 && queue === currentQueue()) droppedNoteOps.value = result.dropped
  await count(queue)
  return result
}

/** For a network that has just returned: a flush that began without it is bound to fail, and joining it sends nothing. */
export async function flushNoteQueueAnew() {
  await currentQueue()?.idle()
  return flushNoteQueue()
}

/**
 * For notes that nobody has open; tells whether the server failed at some, which a lost answer doesn't mean. Tries without
 * an answer count as well, so it asks first whether there is a server.
 */
export async function sendWaitingNotes(): Promise<boolean> {
  const queue = currentQueue()
  if (!queue || (await count(queue)).length === 0 || !(await serverReachable())) return false
  return (await flushNoteQueueAnew())?.isServerBusy ?? false
}

/** Puts a change on the device. Work that may end after its session names the firm in which it began. */
export async function keepNoteOp(
  userId: string,
  op: NoteOp,
  tenantId = currentTenantId(),
  writtenOn?: WrittenOn,
) {
  const queue = noteQueueFor(userId, tenantId)
  await queue.enqueue(op, writtenOn)
  await count(queue)
}

/** Keeps a change, and ends when the queue has tried to send it. */
export async function enqueueNoteOp(userId: string, op: NoteOp, tenantId = currentTenantId()) {
  await keepNoteOp(userId, op, tenantId)
  await flushNoteQueue()
}

export async function waitingNoteOps(userId: string): Promise<NoteOp[]> {
  return (await count(noteQueueFor(userId))).map(({ op }) => op)
}

export const noteCacheGet = <T>(userId: string, key: string) => noteQueueFor(userId).store.cacheGet<T>(key)

export const noteCacheSet = (userId: string, key: string, value: unknown) =>
  noteQueueFor(userId).store.cacheSet(key, value)
