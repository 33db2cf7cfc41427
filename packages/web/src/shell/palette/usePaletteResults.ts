import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { onSessionEnd } from '@/api/session'
import { actionsApi } from '@/api/tables/actionsApi'
import { api } from '@/api/tables/api'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useVisibleViews } from '@/navigation/useVisibleViews'
import { debounce } from '@/platform/debounce'
import { isRoutable } from '@/router/isRoutable'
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
  const auth = useAuthStore()
  const chat = useChatStore()
  const offline = useOfflineStore()
  const views = useVisibleViews()
  const query = ref('')

  const library = useAsyncLoad((signal) => actionsApi.library({ limit: 1000 }, signal), { immediate: false })
  const hits = useAsyncLoad(
    (signal) => api.search.query(query.value.trim(), { limit: MOST_DOCUMENTS, signal }),
    { immediate: false },
  )
  const searchSoon = debounce(hits.reload, SEARCH_PAUSE_MS)

  function stopSearch() {
    searchSoon.cancel()
    hits.abort()
  }
  onScopeDispose(stopSearch)
  onSessionEnd(() => (library.data.value = hits.data.value = null))

  watch(query, (text) => {
    stopSearch()
    if (text.trim().length >= SHORTEST_SEARCH && offline.online) searchSoon()
    else hits.data.value = null
  })

  watch(
    open,
    (isOpen) => {
      stopSearch()
      if (!isOpen) return
      query.value = ''
      hits.data.value = null
      if (!library.data.value?.items && !library.loading.value) void library.reload()
    },
    { immediate: true },
  )

  const entries = computed(() => [
    ...allowedCommands(auth.canWrite, (path) => isRoutable(router, path)),
    ...viewEntries(views.value),
    ...actionEntries(library.data.value?.items ?? []),
    ...conversationEntries(chat.conversations),
    ...documentEntries(hits.data.value?.items.map(({ document }) => document) ?? []),
  ])

  return { query, groups: computed(() => groupPaletteItems(entries.value, query.value)) }
}
