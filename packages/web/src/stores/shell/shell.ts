import { defineStore } from 'pinia'
import { ref } from 'vue'
import { hasChangedSince } from '@/api/changes'
import { api } from '@/api/tables/api'
import { isAbortError, isApiError } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { ignoring, isLoadFailure, reportFault } from '@/platform/failures'
import { readLocalText, writeLocalText } from '@/platform/localText'

const COLLAPSED_KEY = 'zandro.side.collapsed'
const COUNTS_FRESH_MS = 30_000
const BATCH_MS = 1_500

const atLeastZero = (count: number) => Math.max(0, count)

/** What the signed-in frame shows beside the screen: counts, and which of its sheets are open. */
export const useShellStore = defineStore('shell', () => {
  const openTasks = ref(0)
  /** Documents that wait for a review; null until the server reports it. */
  const needsReview = ref<number | null>(null)
  const newOpen = ref(false)
  const viewsOpen = ref(false)
  const sideCollapsed = ref(readLocalText(COLLAPSED_KEY) === '1')

  let refreshedAt = 0
  let refreshing: Promise<void> | undefined
  let hasCountEndpoint = true
  /** By a clock that nobody puts back: counts would wait until the device's has caught up. */
  let batchStartedAt = -Infinity
  let batchTimer: ReturnType<typeof setTimeout> | undefined
  let waiting: (() => void)[] = []

  const setOpenTasks = (count: number) => void (openTasks.value = atLeastZero(count))

  /** Loaded when first needed: the frame starts without it. */
  const todayStore = async () =>
    (await import('../tasks/today').catch(ignoring(isLoadFailure)))?.useTodayStore()

  /** Asks the small count endpoint; true when that settled the matter. */
  async function refreshFromCount(): Promise<boolean> {
    if (!hasCountEndpoint) return false
    const askedAt = Date.now()
    try {
      const count = await api.tasks.count()
      if (typeof count?.open !== 'number') return false
      setOpenTasks(count.open)
      needsReview.value = typeof count.needsReview === 'number' ? count.needsReview : null
      refreshedAt = askedAt // a change meanwhile may not be counted yet
      return true
    } catch (error) {
      if (!isApiError(error)) throw error
      if (error.status === 404 || error.status === 405) hasCountEndpoint = false
      return error.status === 401 || isAbortError(error)
    }
  }

  async function fetchCounts() {
    const isSameSession = watchSession()
    if (await refreshFromCount()) return
    const today = await todayStore()
    await today?.refresh({ silent: true })
    if (today && !today.error && isSameSession()) refreshedAt = Date.now()
  }

  /** Never fails: the counts then stay as they are, and the next look asks again. */
  async function refreshCounts() {
    if (refreshing) return
    const own = (refreshing = fetchCounts().catch(reportFault))
    await own
    if (refreshing === own) refreshing = undefined
  }

  const isStale = (since: number) => Date.now() - since >= COUNTS_FRESH_MS || hasChangedSince(since)

  /** The today page brings fresh counts, too; its store is asked only when ours are old. */
  async function refreshStale() {
    if (!isStale(refreshedAt)) return
    const today = await todayStore()
    if (isStale(today?.loadedAt ?? 0)) await refreshCounts()
  }

  async function runBatch() {
    batchTimer = undefined
    batchStartedAt = performance.now()
    const waiters = waiting
    waiting = []
    await refreshing // asked before the change, it may not count it
    await refreshCounts()
    for (const resolve of waiters) resolve()
  }

  /** Unforced, it asks only for stale counts. Forced calls that come in quick succession share one request. */
  function refresh(force: boolean | { tasks?: boolean } = false): Promise<void> {
    const isForced = force === true || (typeof force === 'object' && force.tasks === true)
    if (!isForced) return refreshStale()
    return new Promise((resolve) => {
      waiting.push(resolve)
      const wait = atLeastZero(batchStartedAt + BATCH_MS - performance.now())
      batchTimer ??= setTimeout(() => void runBatch(), wait)
    })
  }

  function setSideCollapsed(collapsed: boolean) {
    sideCollapsed.value = collapsed
    writeLocalText(COLLAPSED_KEY, collapsed ? '1' : null)
  }

  /** For the next user. The side navigation keeps its width: that belongs to the device. */
  function reset() {
    openTasks.value = 0
    needsReview.value = null
    newOpen.value = false
    viewsOpen.value = false
    hasCountEndpoint = true
    refreshedAt = 0
    refreshing = undefined
    clearTimeout(batchTimer)
    batchTimer = undefined
    for (const resolve of waiting) resolve()
    waiting = []
  }
  onSessionEnd(reset)

  return {
    openTasks,
    needsReview,
    newOpen,
    viewsOpen,
    sideCollapsed,
    refresh,
    setOpenTasks,
    openNew: () => void (newOpen.value = true),
    openViews: () => void (viewsOpen.value = true),
    setSideCollapsed,
    toggleSide: () => setSideCollapsed(!sideCollapsed.value),
    reset,
  }
})
