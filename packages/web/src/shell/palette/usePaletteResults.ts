/*
 * Gathers all entries that the palette can offer and groups them anew whenever the query or a
 * source changes. Commands, views, actions and conversations are at hand and are matched at once,
 * while documents come from the server after a pause in typing. Each change of the query first
 * stops the search before it, and opening the palette starts over with an empty query.
 */
import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import { isForGuests } from '@/automation/actions/fileInputs'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useVisibleViews } from '@/navigation/useVisibleViews'
import { debounce } from '@/platform/debounce'
import { isRoutable } from '@/router/isRoutable'
import { useActionsStore } from '@/stores/automation/actions'
import { useAuthStore } from '@/stores/auth'
import { useChatStore } from '@/stores/chat'
import { useOfflineStore } from '@/stores/offline'
import {
  actionEntries,
  allowedCommands,
  conversationEntries,
  documentEntries,
  viewEntries,
} from './paletteEntries'
import { groupPaletteItems } from './rankEntries'

const SEARCH_PAUSE_MS = 180
const SHORTEST_SEARCH = 2
const MOST_DOCUMENTS = 5

/** What the palette offers for the typed text. What can't be loaded is just not offered. */
export function usePaletteResults(open: Ref<boolean>) {
  const router = useRouter()
  const actions = useActionsStore()
  const auth = useAuthStore()
  const chat = useChatStore()
  const offline = useOfflineStore()
  const views = useVisibleViews()
  const query = ref('')

  const hits = useAsyncLoad(
    async (signal) => {
      // The searched text goes into each hit's `words`, so a paper found by its contents still
      // scores at least 1 for that query and isn't filtered out.
      const text = query.value.trim()
      const { items } = await api.search.query(text, { limit: MOST_DOCUMENTS, signal })
      return documentEntries(
        items.map(({ document }) => document),
        text,
      )
    },
    { immediate: false },
  )
  // True during the typing pause, when nothing is loading yet; without it the palette would say
  // "Nichts gefunden" before it has searched.
  const isAwaited = ref(false)
  const searchSoon = debounce(() => {
    isAwaited.value = false
    void hits.reload()
  }, SEARCH_PAUSE_MS)

  function stopSearch() {
    searchSoon.cancel()
    hits.abort()
    isAwaited.value = false
  }
  onScopeDispose(stopSearch)
  // The hits belong to the user who searched and must not outlast their session.
  onSessionEnd(() => (hits.data.value = null))

  watch(query, (text) => {
    stopSearch()
    isAwaited.value = text.trim().length >= SHORTEST_SEARCH && offline.online
    // While a longer query waits for its answer, the earlier hits stay, and ranking hides those
    // that don't match it. Below two characters or offline no answer will come, so they go at
    // once.
    if (isAwaited.value) searchSoon()
    else hits.data.value = null
  })

  watch(
    open,
    (isOpen) => {
      // Closing the palette ends a search under way, too.
      stopSearch()
      if (!isOpen) return
      query.value = ''
      // If the query was already empty, its watcher doesn't run, so the hits are cleared here as
      // well.
      hits.data.value = null
      if (!actions.libraryLoading) void actions.loadLibrary()
    },
    { immediate: true },
  )

  // Until the library has entries, the suggested actions stand in for it.
  const known = () => (actions.library.length > 0 ? actions.library : actions.forYou)
  // The kinds may come in any sequence, as grouping sorts them out; within a kind the order
  // decides between equal scores.
  const entries = computed(() => [
    ...allowedCommands(auth.canWrite, (path) => isRoutable(router, path)),
    ...viewEntries(views.value),
    ...actionEntries(auth.canWrite ? known() : known().filter(isForGuests)),
    ...conversationEntries(chat.conversations),
    ...(hits.data.value ?? []),
  ])

  const emptyText = computed(() => {
    if (isAwaited.value || hits.loading.value) return 'Suche …'
    // A failed search must not pass for one that found nothing.
    return hits.error.value || !offline.online
      ? 'Dokumente kann ich gerade nicht durchsuchen.'
      : 'Nichts gefunden. Frag einfach Deinen Pendro.'
  })

  return { query, emptyText, groups: computed(() => groupPaletteItems(entries.value, query.value)) }
}
