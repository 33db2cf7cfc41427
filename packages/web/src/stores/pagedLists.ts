import { ref, toRaw, type Ref } from 'vue'
import { hasChangedSince } from '@/api/changes'
import { errorMessage, isAbortError, isApiError } from '@/api/errors'
import { reportUnless } from '@/platform/failures'

/** A list that the server hands out page by page. */
export interface PagedList<Item> {
  key: string
  items: Item[]
  nextCursor: string | null
  total: number
  /** The server stopped counting at `total`. */
  capped: boolean
  loading: boolean
  loadingMore: boolean
  error: string | null
  /** Blocks further pages until it is cleared. */
  moreError: string | null
  /** 0: never, or no longer current. */
  loadedAt: number
  /** The time that the shown items stand for; null as long as nothing is known. */
  stateAt: number | null
}

export const newPagedList = <Item>(key: string): PagedList<Item> => ({
  key,
  items: [],
  nextCursor: null,
  total: 0,
  capped: false,
  loading: false,
  loadingMore: false,
  error: null,
  moreError: null,
  loadedAt: 0,
  stateAt: null,
})

/** The items, followed by those of the page that are not among them yet. */
export function withPage<Item>(
  items: readonly Item[],
  page: readonly Item[],
  idOf: (item: Item) => string,
): Item[] {
  const plain = toRaw(items)
  const held = new Set(plain.map(idOf))
  return [...plain, ...page.filter((item) => !held.has(idOf(item)))]
}

/** How many items to ask for. Loaded anew, a list keeps its length, or the user would lose their place in it. */
export const pageLimit = (
  { items }: PagedList<unknown>,
  cursor: string | null,
  { page, most }: { page: number; most: number },
) => (cursor ? page : Math.min(Math.max(items.length, page), most))

/** Searches the plain items: through their proxies, a bulk action over thousands of rows would block the screen. */
export const findItem = <Item>(items: readonly Item[], isMeant: (item: Item) => boolean): Item | undefined =>
  items[toRaw(items).findIndex(isMeant)]

/** The sentence for a failed load; none for one that was aborted. */
export function loadFailure(failure: unknown): string | null {
  if (isAbortError(failure)) return null
  reportUnless(failure, isApiError)
  return errorMessage(failure)
}

/**
 * Keeps the lists used last, each under its key, and loads their pages. A `fetch` gives the changes that its page
 * makes to the list; they are applied only while they are still wanted. Loading never fails: the list keeps the error.
 */
export function pagedLists<List extends PagedList<unknown>>({
  max,
  freshMs,
  idOf,
  load: loadAgain,
}: {
  max: number
  freshMs: number
  idOf: (item: List['items'][number]) => string
  load: (list: List) => unknown
}) {
  const lists = ref({}) as Ref<Record<string, List>>
  /** The keys, the one used last at the end. */
  const used = new Set<string>()
  const loads = new Map<string, AbortController>()
  /** Lists whose running load was asked for before something changed. */
  const overtaken = new Set<string>()

  function drop(key: string) {
    loads.get(key)?.abort()
    for (const keys of [loads, used, overtaken]) keys.delete(key)
    delete lists.value[key]
  }

  function use(key: string, create: () => List): List {
    lists.value[key] ??= create()
    used.delete(key)
    used.add(key)
    for (const oldest of [...used].slice(0, -max)) drop(oldest)
    return lists.value[key]
  }

  const isFresh = (list: List) =>
    !list.error && Date.now() - list.loadedAt < freshMs && !hasChangedSince(list.loadedAt)

  let areRowsKept = false
  /** The lists that the server has in another order by now, or with other rows. */
  const behind = new Set<string>()

  /**
   * While somebody fills in cells, a list that is loaded anew moves no row and takes none away: half a figure would be
   * saved, and the rest typed into another row.
   */
  function keepRows(areKept: boolean) {
    areRowsKept = areKept
    if (areKept || behind.size === 0) return
    const late = Object.values(lists.value).filter(({ key }) => behind.has(key))
    behind.clear()
    invalidate((list) => late.includes(list))
    late.forEach(loadAgain)
  }

  /** The rows where they stood, with what is new of them. */
  function inPlace({ key, items }: List, now: List['items']) {
    behind.add(key)
    const byId = new Map(now.map((item) => [idOf(item), item]))
    return toRaw(items).map((item) => byId.get(idOf(item)) ?? item)
  }

  /** Tells whether the page has arrived. */
  async function loadFirst(list: List, fetch: (signal: AbortSignal) => Promise<Partial<List>>) {
    loads.get(list.key)?.abort()
    const load = new AbortController()
    loads.set(list.key, load)
    overtaken.delete(list.key)
    list.loading = true
    list.error = list.moreError = null
    const askedAt = Date.now()
    try {
      const changes = await fetch(load.signal)
      if (load.signal.aborted) return false
      const stateAt = changes.stateAt ?? Date.now()
      const isOvertaken = overtaken.has(list.key) || hasChangedSince(askedAt)
      if (areRowsKept && list.items.length > 0 && changes.items) changes.items = inPlace(list, changes.items)
      Object.assign(list, changes, { stateAt, loadedAt: isOvertaken ? 0 : stateAt })
      return true
    } catch (failure) {
      if (!load.signal.aborted) list.error = loadFailure(failure)
      return false
    } finally {
      if (!load.signal.aborted) list.loading = false
    }
  }

  async function loadNext(list: List | null, fetch: (list: List, cursor: string) => Promise<Partial<List>>) {
    if (!list?.nextCursor || list.loading || list.loadingMore || list.moreError) return
    const load = loads.get(list.key)
    // Appended to a list that was loaded anew meanwhile, the page would leave a gap.
    const isWanted = () => loads.get(list.key) === load
    list.loadingMore = true
    try {
      const changes = await fetch(list, list.nextCursor)
      if (isWanted()) Object.assign(list, changes)
    } catch (failure) {
      if (isWanted()) list.moreError = loadFailure(failure)
    } finally {
      list.loadingMore = false
    }
  }

  /** The next look loads them anew; until then their items stay. */
  function invalidate(isMeant: (list: List) => boolean = () => true) {
    for (const list of Object.values(lists.value).filter(isMeant)) {
      list.loadedAt = 0
      overtaken.add(list.key)
    }
  }

  return {
    lists,
    use,
    isFresh,
    loadFirst,
    loadNext,
    invalidate,
    keepRows,
    drop,
    dropAll: () => [...used].forEach(drop),
  }
}
