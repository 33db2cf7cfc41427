import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { watch, type Ref } from 'vue'
import { isApiError } from '@/api/errors'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { useActions } from '@/design/states/useAction'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useToast } from '@/stores/toasts'

/** One item and its changes, which begin in `sheets`. Each change answers with the whole item. */
export function useItem(id: () => string, sheets: readonly Ref<boolean>[] = []) {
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

  /** The item as the open sheet found it: beneath it, the page takes in what colleagues do. */
  let found: InventoryItem | null = null
  watch(sheets, () => (found = item.value))

  /** For what a colleague may have overtaken. Whoever has been told so means the item as it is by the next press. */
  function runOnFound(change: (found: InventoryItem) => Promise<InventoryItem>, done: string) {
    const shown = found ?? item.value!
    return runItemAction(async () => {
      try {
        return await change(shown)
      } catch (failure) {
        if (isApiError(failure) && failure.status === 409) found = null // a dead line tells of nobody
        throw failure
      }
    }, done)
  }

  return { item, loading, error, reload, busy, runItemAction, runOnFound }
}
