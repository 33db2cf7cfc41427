import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { explainFailure, isAbortError } from '@/api/errors'
import { optimistic } from '@/api/optimistic'
import { notificationsApi, type NotificationFilter } from '@/api/tables/notificationsApi'
import { useAction } from '@/design/states/useAction'
import { latest } from '@/platform/latest'
import { onAppResume } from '@/platform/network'
import { toastError } from '@/stores/toasts'
import { useNotifications } from './useNotifications'

const PAGE_SIZE = 30

/** All of the user's notifications, page by page, with new ones arriving at the top. */
export function useNotificationFeed() {
  const service = useNotifications({ toasts: false })
  const filter = ref<NotificationFilter>('all')
  const items = ref<NotificationItem[]>([])
  const cursor = ref<string | null>(null)
  const loading = ref(false)
  const loadingMore = ref(false)
  const error = ref<string | null>(null)

  const visible = computed(() =>
    filter.value === 'unread' ? items.value.filter(({ read }) => !read) : items.value,
  )

  /** Copies: a row marked here must still be unread for the service, which counts it down. */
  function notYetLoaded(arrived: readonly NotificationItem[]) {
    const loaded = new Set(items.value.map(({ id }) => id))
    return arrived.filter(({ id }) => !loaded.has(id)).map((item) => ({ ...item }))
  }

  const loads = latest()

  /** Quietly, what is shown keeps its length, and stays when no answer comes. */
  async function load({ quiet = false } = {}) {
    const run = loads.start()
    const heardBefore = new Set(service.recent.value.map(({ id }) => id))
    const limit = quiet ? Math.max(PAGE_SIZE, items.value.length) : PAGE_SIZE
    loadingMore.value = false
    if (!quiet) {
      loading.value = true
      error.value = cursor.value = null
    }
    try {
      const page = await notificationsApi.list({ status: filter.value, limit }, run.signal)
      if (!run.isCurrent()) return
      items.value = page.items
      cursor.value = page.nextCursor
      const missed = notYetLoaded(service.recent.value.filter(({ id }) => !heardBefore.has(id)))
      items.value.unshift(...missed)
      if (missed.length === 0) service.unread.value = page.unread // else the stream's count is the newer one
    } catch (failure) {
      if (run.isCurrent() && !quiet && !isAbortError(failure)) error.value = explainFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }
  watch(filter, () => load(), { immediate: true })
  // The stream has not brought what happened meanwhile, nor what was read elsewhere.
  onScopeDispose(onAppResume(() => load({ quiet: !loading.value && !error.value })))
  onOvertaken(() => error.value && load()) // the stream tells all but what was opened on a dead line

  async function loadMore() {
    if (!cursor.value || loadingMore.value) return
    const run = loads.start()
    loadingMore.value = true
    try {
      const query = { status: filter.value, limit: PAGE_SIZE, cursor: cursor.value }
      const page = await notificationsApi.list(query, run.signal)
      if (!run.isCurrent()) return
      items.value.push(...notYetLoaded(page.items))
      cursor.value = page.nextCursor
    } catch (failure) {
      if (run.isCurrent()) toastError(failure)
    } finally {
      if (run.isCurrent()) loadingMore.value = false
    }
  }

  watch(
    () => service.recent.value[0]?.id,
    () => items.value.unshift(...notYetLoaded(service.recent.value)),
  )

  function open(item: NotificationItem) {
    service.open({ ...item })
    item.read = true
  }

  const markRead = (item: NotificationItem) =>
    optimistic(
      (set) => set(item, { read: true }),
      () => service.markRead(item.id),
    ).catch(toastError)

  // Also when they were read in another window, or by a press whose answer got lost.
  watch(service.unread, (count) => {
    if (count === 0) for (const item of items.value) item.read = true
    else if (items.value.filter(({ read }) => !read).length > count) void load({ quiet: true })
  })

  const { busy: markingAll, run: markAllRead } = useAction(async () => {
    await service.markAllRead()
    for (const item of items.value) item.read = true
  })

  return {
    filter,
    unread: service.unread,
    items,
    visible,
    cursor,
    loading,
    loadingMore,
    markingAll,
    error,
    load,
    loadMore,
    open,
    markRead,
    markAllRead,
  }
}
