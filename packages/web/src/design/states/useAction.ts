import { ref } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { toastError } from '@/stores/toasts'

/** What a button does: one run at a time, `busy` while it lasts, and a toast when it fails. */
export function useAction<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>) {
  const busy = ref(false)

  async function run(...args: Args) {
    if (busy.value) return
    busy.value = true
    try {
      await work(...args)
    } catch (failure) {
      toastError(failure)
      reportUnless(failure, isKnownFailure)
    } finally {
      busy.value = false
    }
  }

  return { busy, run }
}
