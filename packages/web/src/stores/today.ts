/*
 * Holds the day's overview for the signed-in user and keeps it fresh. `load` shows the cached copy
 * first and then calls `refresh` unless the data is recent; `refresh` writes the server's answer
 * to the state, the shell's count and the cache. Each refresh makes the one before it outdated,
 * and the end of a session clears everything.
 */
import type { TodayOverview } from '@vandrel/shared/wire/today'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { api } from '@/api/tables/api'
import { errorMessage, isAbortError, isKnownFailure, unusableAnswer } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { dropCache, loadCache, saveCache } from '@/offline/listCache'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { useAuthStore } from './auth'
import { useShellStore } from './shell'

const CACHE = 'today'
const TODAY_FRESH_MS = 15_000

/** What needs the user today. The last state shows at once, the server's answer replaces it. */
export const useTodayStore = defineStore('today', () => {
  const auth = useAuthStore()
  const shell = useShellStore()

  // Shallow: replace the whole object to update the screen, as a change inside it goes unnoticed.
  const data = shallowRef<TodayOverview | null>(null)
  const loading = ref(false)
  const refreshing = ref(false)
  const error = ref<string | null>(null)
  const fromCache = ref(false)
  const stateAt = ref<number | null>(null)
  const loadedAt = ref(0)

  const tasks = computed(() => data.value?.needsYou ?? [])
  const isEmpty = computed(() => {
    // Before anything is loaded the day is not called empty; a list missing from the answer counts
    // as empty.
    const shown = data.value
    return shown !== null && [shown.needsYou, shown.deadlines, shown.recent].every((list) => !list?.length)
  })

  const requests = latest()

  async function refresh({ silent = false } = {}) {
    const request = requests.start()
    if (data.value) refreshing.value = true
    else loading.value = true

    try {
      const answer = await api.today.get(request.signal)
      // A newer refresh or a reset has taken over, so this answer must not touch the state.
      if (!request.isCurrent()) return
      if (!answer?.stats) throw unusableAnswer()
      data.value = answer
      error.value = null
      fromCache.value = false
      loadedAt.value = stateAt.value = Date.now()
      shell.setOpenTasks(answer.stats.needsYou)
      await saveCache(CACHE, auth.user?.id, answer)
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      // A silent refresh hides its failure only while there is a day to show; with no data the
      // error appears all the same.
      const isSilent = !request.isCurrent() || isAbortError(failure) || (silent && data.value)
      if (!isSilent) error.value = errorMessage(failure)
    } finally {
      // An outdated request leaves the flags alone, since they now belong to the newer one.
      if (request.isCurrent()) loading.value = refreshing.value = false
    }
  }

  async function load() {
    if (!data.value) {
      const cached = await loadCache<TodayOverview>(CACHE, auth.user?.id)
      // Asked again after the wait: a refresh may have brought newer data while the cache was
      // being read.
      if (cached && !data.value) {
        data.value = cached.data
        fromCache.value = true
        stateAt.value = cached.savedAt
      }
    }
    // A cached day is never fresh, whatever its age. A server answer 14 s old is kept, one of 15 s
    // is asked for again.
    const isFresh = data.value && !fromCache.value && Date.now() - loadedAt.value < TODAY_FRESH_MS
    if (!isFresh) await refresh({ silent: data.value !== null })
  }

  function reset() {
    // Cancels first, so that an answer still on its way can't fill the cleared store.
    requests.cancel()
    data.value = error.value = stateAt.value = null
    fromCache.value = loading.value = refreshing.value = false
    loadedAt.value = 0
    void dropCache(CACHE)
  }
  onSessionEnd(reset)

  return {
    data,
    tasks,
    isEmpty,
    loading,
    refreshing,
    error,
    fromCache,
    stateAt,
    loadedAt,
    load,
    refresh,
    reset,
  }
})
