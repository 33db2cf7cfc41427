import { ref } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { toastError } from '@/stores/toasts'

/** One action of a card at a time: `busy` names the item that it is about, or the action itself. */
export function useBusyItem() {
  const busy = ref<string | null>(null)

  async function run(item: string, work: () => Promise<unknown>) {
    if (busy.value !== null) return
    busy.value = item
    try {
      await work()
    } catch (failure) {
      toastError(failure)
      reportUnless(failure, isKnownFailure)
    } finally {
      busy.value = null
    }
  }

  return { busy, run }
}
