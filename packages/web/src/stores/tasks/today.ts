import type { Task } from '@vandrel/shared/wire/tasks'
import type { TodayOverview } from '@vandrel/shared/wire/today'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { hasChangedSince, onOvertaken } from '@/api/changes'
import { keptSince, lookWhenAnswered } from '@/api/client'
import { api } from '@/api/tables/api'
import {
  errorMessage,
  isAbortError,
  isApiError,
  isKnownFailure,
  isUnreached,
  unusableAnswer,
} from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { dropCache, loadCache, saveCache } from '@/offline/listCache'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { useAuthStore } from '../auth'
import { useOfflineStore } from '../offline'
import { useShellStore } from '../shell/shell'
import { canRunTaskAction, isOpenAction, taskActionToast } from './taskRules'
import { toastError, useToast } from '../toasts'

const CACHE = 'today'
export const TODAY_FRESH_MS = 15_000

/** True, with a word to the user, when the device is offline: tasks and deadlines are settled only at the server. */
export function refuseWhileOffline(): boolean {
  const isOffline = !useOfflineStore().online
  if (isOffline) useToast().error('Du bist offline – das geht erst, wenn wieder Netz da ist.')
  return isOffline
}

/** What needs the user today. The last state shows at once, the server's answer replaces it. */
export const useTodayStore = defineStore('today', () => {
  const auth = useAuthStore()
  const shell = useShellStore()

  const data = shallowRef<TodayOverview | null>(null)
  const loading = ref(false)
  const refreshing = ref(false)
  const error = ref<string | null>(null)
  const fromCache = ref(false)
  const stateAt = ref<number | null>(null)
  const loadedAt = ref(0)
  /** The running action of each task. */
  const busy = ref<Record<string, string>>({})

  const tasks = computed(() => data.value?.needsYou ?? [])
  const isEmpty = computed(() => {
    if (!data.value) return false
    const { needsYou, deadlines, recent, overview } = data.value
    return [needsYou, deadlines, recent, overview?.appointments].every((list) => !list?.length)
  })

  const requests = latest()
  let askedAt = 0
  const isFresh = (since: number) => Date.now() - since < TODAY_FRESH_MS && !hasChangedSince(since)

  async function refresh({ silent = false } = {}) {
    const request = requests.start()
    askedAt = Date.now()
    if (data.value) refreshing.value = true
    else loading.value = true

    try {
      const answer = await api.today.get(request.signal)
      if (!request.isCurrent()) return
      if (!answer?.stats) throw unusableAnswer()
      const keptAt = keptSince(answer)
      data.value = answer
      error.value = null
      fromCache.value = keptAt !== null
      loadedAt.value = keptAt ?? askedAt // a change meanwhile may be missing
      stateAt.value = keptAt ?? Date.now()
      shell.setOpenTasks(answer.stats.needsYou)
      shell.needsReview = answer.stats.needsReview ?? shell.needsReview
      if (keptAt === null) await saveCache(CACHE, auth.user?.id, answer)
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      const isSilent = !request.isCurrent() || isAbortError(failure) || (silent && data.value)
      if (!isSilent) error.value = errorMessage(failure)
    } finally {
      if (request.isCurrent()) loading.value = refreshing.value = false
    }
  }

  async function load() {
    onOvertaken(load)
    if ((loading.value || refreshing.value) && isFresh(askedAt)) return
    if (!data.value) {
      const cached = await loadCache<TodayOverview>(CACHE, auth.user?.id)
      if (cached && !data.value) {
        data.value = cached.data
        fromCache.value = true
        stateAt.value = cached.savedAt
      }
    }
    if (!isFresh(loadedAt.value) || !data.value || fromCache.value)
      await refresh({ silent: data.value !== null })
  }

  function showTasks(needsYou: Task[], countChange: number) {
    if (!data.value) return
    const count = Math.max(0, data.value.stats.needsYou + countChange)
    data.value = { ...data.value, needsYou, stats: { ...data.value.stats, needsYou: count } }
    shell.setOpenTasks(count)
  }

  /** Takes a task out of the list and gives the way to put it back; nothing when it isn't listed. */
  function takeOut(taskId: string) {
    const at = tasks.value.findIndex(({ id }) => id === taskId)
    const task = tasks.value[at]
    if (!task) return undefined

    requests.cancel() // an overview on its way would bring the task back
    refreshing.value = false
    showTasks(tasks.value.toSpliced(at, 1), -1)

    const isSameSession = watchSession()
    return (shown = task) => {
      const isBack = tasks.value.some(({ id }) => id === taskId) // with a later overview, which counts it, too
      if (isSameSession() && !isBack) showTasks(tasks.value.toSpliced(at, 0, shown), +1)
    }
  }

  /** The task as it now stands; `null` when nothing was done. Screens pass a task that the day's list doesn't hold. */
  async function runTaskAction(
    taskId: string,
    actionId: string,
    given?: Task,
    tell: (text: string) => unknown = useToast().success,
  ): Promise<Task | null> {
    const kind = (given ?? tasks.value.find(({ id }) => id === taskId))?.kind
    if (isOpenAction(actionId) || busy.value[taskId] || !canRunTaskAction(kind, actionId)) return null
    if (refuseWhileOffline()) return null

    busy.value[taskId] = actionId
    const putBack = takeOut(taskId)
    try {
      const task = await api.tasks.action(taskId, { actionId })
      if (task.status !== 'open') takeOut(taskId) // the overview after another task's action may have brought it back
      if (task.status === 'open' && putBack) putBack(task)
      else void tell(taskActionToast(actionId, task.kind ?? kind))
      void refresh({ silent: true })
      return task
    } catch (failure) {
      if (isApiError(failure) && [404, 409].includes(failure.status)) {
        useToast().info(failure.message) // decided elsewhere, or gone
        takeOut(taskId)
        void refresh({ silent: true })
      } else if (!isAbortError(failure)) {
        putBack?.()
        toastError(failure)
        if (isUnreached(failure)) lookWhenAnswered('/api/tasks') // it may be put off or done all the same
      }
      return null
    } finally {
      delete busy.value[taskId]
    }
  }

  function reset() {
    busy.value = {}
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
    busy,
    load,
    refresh,
    runTaskAction,
    reset,
  }
})
