import { ref, watch } from 'vue'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { loadCache, saveCache } from '@/offline/listCache'

const CACHE_NAME = 'search-corpus'

/** How many documents a search goes through: what the server has told last, on this visit or an earlier one. */
export function useCorpusSize(told: () => number | undefined) {
  const size = ref<number | null>(null)

  watch(told, (count) => {
    if (count == null || count === size.value) return
    size.value = count
    void saveCache(CACHE_NAME, sessionOwner()?.userId, count)
  })
  void loadCache<unknown>(CACHE_NAME, sessionOwner()?.userId).then((cached) => {
    if (typeof cached?.data === 'number') size.value ??= cached.data
  })
  onSessionEnd(() => (size.value = null))

  return size
}
