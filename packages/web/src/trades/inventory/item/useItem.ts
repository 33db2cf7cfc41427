import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { useActions } from '@/design/states/useAction'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useToast } from '@/stores/toasts'

/** One item and its changes. Each change answers with the whole item. */
export function useItem(id: () => string) {
  const {
    data: item,
    loading,
    error,
    reload,
    abort,
  } = useAsyncLoad((signal) => inventoryApi.get(id(), signal), { key: id, keepStale: false })

  const { busy, run } = useActions(id)
  let begun = 0
  let shown = 0

  /** Tells whether the shown item was changed. An answer for one that was left meanwhile is dropped. */
  async function runItemAction(change: () => Promise<InventoryItem>, done: string): Promise<boolean> {
    const place = ++begun
    let isShown = false
    await run(`change ${place}`, async () => {
      const answer = await change()
      isShown = answer.id === id()
      if (isShown && place > shown) {
        abort() // what was asked for before would show the former state
        item.value = answer
        shown = place
      }
      useToast().success(done)
    })
    return isShown
  }

  return { item, loading, error, reload, busy, runItemAction }
}
