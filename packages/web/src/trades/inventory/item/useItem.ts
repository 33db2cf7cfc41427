import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { ref, watch } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { reportUnless } from '@/platform/failures'
import { toastError, useToast } from '@/stores/toasts'

/** One item and its changes. Each change answers with the whole item. */
export function useItem(id: () => string) {
  const {
    data: item,
    loading,
    error,
    reload,
  } = useAsyncLoad((signal) => inventoryApi.get(id(), signal), { key: id, keepStale: false })

  const busy = ref(false)
  let begun = 0
  let shown = 0
  watch(id, () => {
    begun++ // changes of the former item keep none of this one's buttons busy
    busy.value = false
  })

  /** Tells whether the shown item was changed. An answer for one that was left meanwhile is dropped. */
  async function runItemAction(change: () => Promise<InventoryItem>, done: string): Promise<boolean> {
    const place = ++begun
    busy.value = true
    try {
      const answer = await change()
      const isShown = answer.id === id()
      if (isShown && place > shown) {
        item.value = answer
        shown = place
      }
      useToast().success(done)
      return isShown
    } catch (failure) {
      toastError(failure)
      reportUnless(failure, isKnownFailure)
      return false
    } finally {
      if (place === begun) busy.value = false
    }
  }

  return { item, loading, error, reload, busy, runItemAction }
}
