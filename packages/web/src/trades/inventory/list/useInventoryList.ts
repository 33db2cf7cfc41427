import { computed, ref, watch, type Ref } from 'vue'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { useAction } from '@/design/states/useAction'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { latest } from '@/platform/latest'
import { withPage } from '@/stores/pagedLists'
import { INVENTORY_VIEWS, PAGE_SIZE, type InventoryView } from './inventoryViews'

/** The items of a view, page by page. Another view starts anew, and drops a page that was still on its way. */
export function useInventoryList(view: Ref<InventoryView>, immediate: boolean) {
  const query = computed(() => INVENTORY_VIEWS.find(({ value }) => value === view.value)!.query)
  const canEdit = ref(false)
  /** Loaded anew, the list keeps its length, or the user would lose their place in it. */
  let length = 0
  watch(view, () => (length = 0), { flush: 'sync' })
  const limit = () => (length === Infinity ? { limit: undefined } : length > PAGE_SIZE && { limit: length })
  const {
    data: page,
    loading,
    error,
    reload,
    refresh,
  } = useAsyncLoad(
    async (signal) => {
      const answer = await inventoryApi.list({ ...query.value, ...limit() }, signal)
      if (!signal.aborted) canEdit.value = answer.canEdit === true
      return answer
    },
    { key: view, immediate },
  )

  const pages = latest()
  watch([view, loading], pages.cancel, { flush: 'sync' })
  const { busy: loadingMore, run: loadMore } = useAction(async () => {
    const shown = page.value
    if (!shown?.nextOffset) return
    const run = pages.start()
    const offset = shown.nextOffset
    const next = await inventoryApi.list({ ...query.value, limit: PAGE_SIZE, offset }, run.signal)
    if (!run.isCurrent()) return
    page.value = {
      ...shown,
      items: withPage(shown.items, next.items, ({ id }) => id),
      nextOffset: next.nextOffset,
      total: next.total ?? shown.total,
    }
    length = page.value.items.length
    // Since something came or went, the pages have shifted, and what lay between them is missing.
    if (page.value.total !== shown.total) await refresh()
  })

  const rows = computed(() => page.value?.items ?? [])
  const total = computed(() => page.value?.total ?? rows.value.length)
  const hasMore = computed(() => !loading.value && !error.value && !!page.value?.nextOffset)

  /** For a search, and for labels: what isn't loaded yet would be left out. Tells whether the list is whole. */
  async function loadRest() {
    if (!hasMore.value) return true
    length = Infinity
    await refresh()
    return !hasMore.value
  }

  return { rows, total, canEdit, loading, error, reload, hasMore, loadingMore, loadMore, loadRest }
}
