import { computed, getCurrentInstance, watch } from 'vue'
import { hasChangedSince } from '@/api/changes'
import { explainFailure, isApiError, isUnreached } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { whenNearView } from '@/papers/widgets/rows/nearView'
import { rethrowUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'

/* Cards carry ids, not records. Those of one answer often need the same list, so they share their requests. */

export const CARD_DATA_TTL_MS = 15_000
/** The server gives no more tasks than this in one list. */
const TASK_LIST_LIMIT = 500

export interface CardDataEntry {
  /** When the load began. */
  at: number
  promise: Promise<unknown>
}

const entries = new Map<string, CardDataEntry>()
onSessionEnd(() => entries.clear())

export function cachedCardLoad<Data>(
  key: string,
  loader: () => Promise<Data>,
  ttl = CARD_DATA_TTL_MS,
): Promise<Data> {
  const known = entries.get(key)
  if (known && Date.now() - known.at < ttl && !hasChangedSince(known.at))
    return known.promise as Promise<Data>

  const entry = { at: Date.now(), promise: loader() }
  entries.set(key, entry)
  // The callers get the failure itself. A newer load under the same key is not this one's to remove.
  entry.promise.catch(() => entries.get(key) === entry && entries.delete(key))
  return entry.promise
}

function pickByIds<Item extends { id: string }>(items: readonly Item[], ids: readonly string[]): Item[] {
  const byId = new Map(items.map((item) => [item.id, item]))
  return ids.flatMap((id) => byId.get(id) ?? [])
}

/** Without an answer, a paper stays as it was: on a weak line, single ones would vanish from a list that showed them. */
export async function loadCardDocument(id: string) {
  const key = `doc:${id}`
  const known = entries.get(key)?.promise as ReturnType<typeof chatApi.document> | undefined
  return cachedCardLoad(key, () =>
    chatApi.document(id).catch((failure) => {
      if (known && isUnreached(failure)) return known
      throw failure
    }),
  )
}

const isGone = (failure: unknown) => isApiError(failure) && [403, 404, 410].includes(failure.status)

/** Leaves out what can't be loaded. An empty list means that all are deleted or hidden; out of reach, it fails. */
export async function loadCardDocuments(ids: readonly string[]) {
  const loads = await Promise.allSettled(ids.map(loadCardDocument))
  const documents = loads.flatMap((load) => (load.status === 'fulfilled' ? [load.value] : []))
  for (const load of loads) {
    if (load.status === 'rejected') rethrowUnless(load.reason, documents.length > 0 ? isApiError : isGone)
  }
  return documents
}

const loadTaskList = () => cachedCardLoad('tasks', () => chatApi.tasks())

export const loadCardTasks = async (ids: readonly string[]) => pickByIds(await loadTaskList(), ids)

/** Whether a task that `loadCardTasks` skips is really gone, and not merely beyond the end of the list. */
export const isCardTaskListWhole = async () => (await loadTaskList()).length < TASK_LIST_LIMIT

export const loadCardDeadlines = async (ids: readonly string[]) =>
  pickByIds(await cachedCardLoad('deadlines', () => chatApi.deadlines()), ids)

export const loadCardCase = (id: string) => cachedCardLoad(`case:${id}`, () => chatApi.caseDetail(id))

export const loadCardFolderTable = (folderId: string, limit = 6) =>
  cachedCardLoad(`folder:${folderId}:${limit}`, () => chatApi.folderTable(folderId, limit))

export const loadCardMails = async (ids: string[]) =>
  ids.length ? (await cachedCardLoad(`mails:${ids.join(',')}`, () => chatApi.mails(ids))).items : []

export const loadCardEvents = async (from: string, to: string) =>
  (await cachedCardLoad(`events:${from}:${to}`, () => chatApi.calendar(from, to))).items

/**
 * What a card shows of the server. With every change of `deps` it loads again; old data stays meanwhile. A day's
 * conversation holds a hundred papers: when one comes back to it, only the cards in sight look again at once.
 */
export function useCardData<Data>(loader: () => Promise<Data>, deps?: () => unknown) {
  const card = getCurrentInstance()?.proxy
  const looks = latest()
  const { data, loading, error, reload } = useAsyncLoad(loader, {
    lookWhen: (look) =>
      card?.$el instanceof Element ? whenNearView(card.$el, looks.start().signal, look) : look(),
  })
  if (deps) watch(deps, reload)
  const problem = computed(() => (error.value === null ? null : explainFailure(error.value)))
  return { data, loading, error: problem, reload }
}
