/*
 * Keeps the results of a search field in step with its text. A change of text goes through
 * `schedule`, which waits for a pause and then calls `search`; the answer reaches the refs through
 * `show`, so that result, device hits and errors change together. `runs` is shared by `search` and
 * `lookAgain`, and each asks `isCurrent` before it writes an answer. `loadMore` stands outside of
 * it and tells by the identity of `result` whether its answer still fits.
 */
import type { DocumentSearchHit, DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { errorMessage, isAbortError, isKnownFailure } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import { documentIndexItem } from '@/offline/documentIndexItem'
import { rememberOffline } from '@/offline/searchIndex'
import { searchOffline, type OfflineSearchHit } from '@/offline/searchOffline'
import { loadOfflineVocab } from '@/offline/vocabulary'
import { ignoring, reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { networkOnline } from '@/platform/network'
import { useOfflineStore } from '@/stores/offline'
import { useCorpusSize } from './useCorpusSize'

const PAGE_SIZE = 30
const TYPING_PAUSE_MS = 120
const REMEMBERED_HITS = 15

interface SearchCallbacks {
  beforeRun?: () => void
  onResults?: (response: DocumentSearchResponse) => void
  onCleared?: () => void
}

/**
 * A document may be hit on several pages, so its id alone is not unique. Hits without a page share
 * the place 0.
 */
export const hitKey = ({ document, page }: DocumentSearchHit) => `${document.id}:${page ?? 0}`

/**
 * Joins the next page to the held ones and takes cursor and other figures from the newer answer.
 * Hits that moved between two requests are not doubled: 30 held and 30 fetched, 2 of them known,
 * make 58.
 */
async function withNextPage(query: string, held: DocumentSearchResponse, signal?: AbortSignal) {
  const page = await api.search.query(query, { limit: PAGE_SIZE, cursor: held.nextCursor, signal })
  const known = new Set(held.items.map(hitKey))
  return { ...page, items: [...held.items, ...page.items.filter((hit) => !known.has(hitKey(hit)))] }
}

/**
 * One page after the other, since each cursor comes with the answer before it. The first is asked
 * for even if `pages` is 0.
 */
async function fetchPages(query: string, pages: number, signal: AbortSignal) {
  let answer = await api.search.query(query, { limit: PAGE_SIZE, signal })
  for (let page = 1; page < pages && answer.nextCursor; page++)
    answer = await withNextPage(query, answer, signal)
  return answer
}

const indexItemOf = ({ document, snippet }: DocumentSearchHit) =>
  documentIndexItem(document, [document.sender?.name, document.case?.name, snippet])

/** Searches while the user types: at the server, or without network in what this device has shown. */
export function useDocumentSearch(
  text: Ref<string>,
  { beforeRun, onResults, onCleared }: SearchCallbacks = {},
) {
  const offline = useOfflineStore()
  const runs = latest()

  const result = shallowRef<DocumentSearchResponse | null>(null)
  /** The text that `result` or `offlineHits` answer. */
  const resultQuery = ref('')
  const offlineHits = shallowRef<OfflineSearchHit[] | null>(null)
  const loading = ref(false)
  const error = ref<string | null>(null)
  const loadingMore = ref(false)
  const moreError = ref<string | null>(null)
  // True from the first keystroke until the search begins; `loading` takes over from there.
  const pending = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  const query = computed(() => text.value.trim())
  // Compares trimmed text, so a space typed at the end does not make the result outdated.
  const current = computed(() => resultQuery.value === query.value)
  const more = computed(() => !!result.value?.nextCursor && current.value)
  const corpus = useCorpusSize(() => result.value?.corpusSize)

  function show(
    asked: string,
    answer: DocumentSearchResponse | null,
    hits: OfflineSearchHit[] | null = null,
  ) {
    resultQuery.value = asked
    result.value = answer
    offlineHits.value = hits
    error.value = moreError.value = null
    loading.value = false
  }

  const searchDevice = (asked: string) =>
    show(asked, null, searchOffline(asked, loadOfflineVocab(), PAGE_SIZE))

  function stop() {
    clearTimeout(timer)
    pending.value = false
    runs.cancel()
  }

  async function search(pages: number) {
    stop()
    beforeRun?.()
    // Kept for the whole run, as the user may type on while the answer is under way.
    const asked = query.value
    if (!asked) {
      show('', null)
      return onCleared?.()
    }
    if (!offline.online) return searchDevice(asked)

    const { signal, isCurrent } = runs.start()
    loading.value = true
    error.value = moreError.value = null
    try {
      const answer = await fetchPages(asked, pages, signal)
      if (!isCurrent()) return
      show(asked, answer)
      onResults?.(answer)
      rememberOffline(answer.items.slice(0, REMEMBERED_HITS).map(indexItemOf))
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      if (!isCurrent() || isAbortError(failure)) return
      // One of the two saying that there is no network is enough to turn to the device.
      if (!offline.online || !networkOnline()) return searchDevice(asked)
      offlineHits.value = null
      error.value = errorMessage(failure)
    } finally {
      // An overtaken run must not end the loading that a newer one has begun.
      if (isCurrent()) loading.value = false
    }
  }

  const run = () => search(1)
  // Rounds up, so that pages shortened by doubles still count: 58 hits are 2 pages.
  const pagesOf = ({ items }: DocumentSearchResponse) => Math.ceil(items.length / PAGE_SIZE)

  /** Shows an earlier result of the same text at once, and fetches as many pages anew. */
  function resume(earlier: DocumentSearchResponse) {
    show(query.value, earlier)
    return search(pagesOf(earlier))
  }

  /** Takes out what a colleague has trashed. Without an answer, the hits stay. */
  async function lookAgain() {
    const held = result.value
    // Hits of another text, or ones about to be replaced or lengthened, are left alone.
    if (!held || !current.value || loading.value || loadingMore.value) return
    const { signal, isCurrent } = runs.start()
    const answer = await fetchPages(query.value, pagesOf(held), signal).catch(ignoring(isKnownFailure))
    if (answer && isCurrent()) result.value = answer
  }
  onOvertaken(lookAgain)

  function schedule(delayMs = TYPING_PAUSE_MS) {
    clearTimeout(timer)
    pending.value = true
    timer = setTimeout(run, delayMs)
  }

  async function loadMore() {
    const held = result.value
    if (!held || !more.value || loadingMore.value) return
    loadingMore.value = true
    moreError.value = null
    try {
      const longer = await withNextPage(resultQuery.value, held)
      // A search or `lookAgain` may have replaced the result meanwhile; the page then belongs to a
      // list that is gone.
      if (result.value === held) result.value = longer
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      if (result.value === held && !isAbortError(failure)) moreError.value = errorMessage(failure)
    } finally {
      loadingMore.value = false
    }
  }

  // An emptied field is cleared at once, without the typing pause.
  watch(text, () => {
    error.value = null
    if (query.value) schedule()
    else void run()
  })
  // Hits from the device are replaced by the server's once the network is back.
  watch(
    () => offline.online,
    (isOnline) => {
      if (isOnline && offlineHits.value) void run()
    },
  )
  onSessionEnd(() => {
    stop()
    show('', null)
  })
  onScopeDispose(stop)

  return {
    result,
    resultQuery,
    offlineHits,
    current,
    loading,
    error,
    loadingMore,
    moreError,
    corpus,
    more,
    pending,
    run,
    resume,
    schedule,
    loadMore,
  }
}
