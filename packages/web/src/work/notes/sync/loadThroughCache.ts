import type { FullNote, Note, Notebook } from '@vandrel/shared/wire/notes'
import { isApiError, isRecordGone, isUnreached } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { notesApi } from '@/api/tables/notesApi'
import { forgetOffline } from '@/offline/searchIndex'
import { rethrowUnless } from '@/platform/failures'
import { isOpOfPage, noteOpKey, type NoteOp } from './noteOps'
import { noteCacheGet, noteCacheSet, noteQueueFor, waitingNoteOps } from './noteSync'
import { listWithAll, localPage, pageWithAll } from './waitingChanges'

const MOST_REQUESTS = 3

export interface Loaded<T> {
  /** Nothing without network and without a copy. */
  value: T | undefined
  offline: boolean
  /** True then, also where the value has changes of this device alone. */
  isUnknown?: boolean
}

/** The server's answer, of which the device keeps a copy; without network, that copy. */
export async function loadThroughCache<T>(
  userId: string,
  key: string,
  request: () => Promise<T>,
): Promise<Loaded<T>> {
  const { store } = noteQueueFor(userId)
  try {
    const value = await request()
    await store.cacheSet(key, value)
    return { value, offline: false }
  } catch (failure) {
    if (!isUnreached(failure)) throw failure
    const value = await store.cacheGet<T>(key)
    return { value, offline: true, isUnknown: !value }
  }
}

/** Takes a page from this device that the user may no longer see: without network it would still be found and opened. */
export async function forgetPage(userId: string, noteId: string) {
  forgetOffline('note', noteId)
  await noteCacheSet(userId, `note:${noteId}`, undefined)
}

/** The same for notebooks that the device knows and the user no longer has. */
export async function forgetOtherNotebooks(userId: string, remaining: readonly Notebook[]) {
  const left = new Set(remaining.map(({ id }) => id))
  for (const { id } of (await noteCacheGet<Notebook[]>(userId, 'notebooks')) ?? []) {
    if (left.has(id)) continue
    for (const page of (await noteCacheGet<Note[]>(userId, `pages:${id}`)) ?? [])
      await forgetPage(userId, page.id)
    await noteCacheSet(userId, `pages:${id}`, undefined)
  }
}

export const loadNotebookList = (userId: string, signal?: AbortSignal) =>
  loadThroughCache(userId, 'notebooks', async () => {
    const notebooks = await notesApi.notebooks(signal)
    await forgetOtherNotebooks(userId, notebooks)
    return notebooks
  })

/** For notes that nobody opens while there is a network. */
export async function forgetHiddenNotes() {
  const userId = sessionOwner()?.userId
  if (!userId || !(await noteCacheGet(userId, 'notebooks'))) return
  await loadNotebookList(userId).catch((failure: unknown) => rethrowUnless(failure, isApiError))
}

/** An answer may be older than a change that left the queue while it was under way: it is then asked for again. */
async function loadWithWaiting<T>(userId: string, load: () => Promise<Loaded<T>>) {
  let before = await waitingNoteOps(userId)
  for (let requests = 1; ; requests++) {
    const loaded = await load()
    const waiting = await waitingNoteOps(userId)
    const keys = new Set(waiting.map(noteOpKey))
    const gone = before.filter((op) => !keys.has(noteOpKey(op)))
    if (gone.length === 0 || requests === MOST_REQUESTS) return { ...loaded, waiting: [...gone, ...waiting] }
    before = waiting
  }
}

export const rememberPage = (userId: string, page: FullNote) => noteCacheSet(userId, `note:${page.id}`, page)

/** One that the server has made. Without network it would be missing from its notebook, and nobody would find it. */
export async function rememberNewPage(userId: string, page: FullNote) {
  await rememberPage(userId, page)
  const key = `pages:${page.notebookId}`
  const pages = await noteCacheGet<Note[]>(userId, key)
  if (pages) await noteCacheSet(userId, key, [page, ...pages.filter(({ id }) => id !== page.id)])
}

function creationOf(noteId: string, waiting: readonly NoteOp[]) {
  const creation = waiting.find((op) => op.kind === 'create' && isOpOfPage(op, noteId))
  return creation?.kind === 'create' ? localPage(creation.body, null) : undefined
}

export async function pageOnDevice(userId: string, noteId: string) {
  // In this order: a save that leaves the queue in between is in the cache by then.
  const waiting = await waitingNoteOps(userId)
  const page = (await noteCacheGet<FullNote>(userId, `note:${noteId}`)) ?? creationOf(noteId, waiting)
  return page && pageWithAll(page, waiting)
}

export async function pageListOnDevice(userId: string, notebookId: string) {
  const waiting = await waitingNoteOps(userId)
  const pages = await noteCacheGet<Note[]>(userId, `pages:${notebookId}`)
  return pages && listWithAll(pages, notebookId, waiting)
}

/** A page with all that was written on this device and has not reached the server. */
export async function loadPage(
  userId: string,
  noteId: string,
  signal: AbortSignal,
): Promise<Loaded<FullNote>> {
  const key = `note:${noteId}`
  let notFound: unknown
  const { value, offline, waiting } = await loadWithWaiting(userId, async () => {
    notFound = undefined
    try {
      return await loadThroughCache(userId, key, () => notesApi.get(noteId, signal))
    } catch (failure) {
      if (!isApiError(failure) || failure.status !== 404) throw failure
      notFound = failure
      return { value: await noteCacheGet<FullNote>(userId, key), offline: false }
    }
  })

  const unborn = creationOf(noteId, waiting)
  if (notFound && !unborn) {
    if (isRecordGone(notFound)) await forgetPage(userId, noteId)
    throw notFound
  }
  const page = value ?? unborn
  return { value: page && pageWithAll(page, waiting), offline }
}

export async function loadPageList(userId: string, notebookId: string, signal: AbortSignal) {
  const { value, waiting, ...loaded } = await loadWithWaiting(userId, () =>
    loadThroughCache(
      userId,
      `pages:${notebookId}`,
      async () => (await notesApi.list({ notebookId }, signal)).items,
    ),
  )
  return { ...loaded, value: listWithAll(value ?? [], notebookId, waiting) }
}
