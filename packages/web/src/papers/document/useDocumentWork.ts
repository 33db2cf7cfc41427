import { computed, onScopeDispose, shallowReactive, shallowRef, watch } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { toastError } from '@/stores/toasts'

/** `isShown` tells, after a wait, whether the document for which the work began is still on the screen. */
type Work = (isShown: () => boolean) => Promise<unknown>

/** Runs what the user asks for on one document: each key once at a time, a failure as a toast. */
export function useDocumentWork<Key extends string = string>(documentId: () => string) {
  const noKeys = () => shallowReactive(new Set<Key>())
  const running = shallowRef(noKeys())
  const leave = () => (running.value = noKeys())
  watch(documentId, leave, { flush: 'sync' })
  onScopeDispose(leave)

  /** Without a key the work shows no spinner and may run several times at once. */
  async function attempt(key: Key | null, work: Work) {
    const keys = running.value
    if (key && keys.has(key)) return
    if (key) keys.add(key)
    try {
      await work(() => running.value === keys)
    } catch (failure) {
      toastError(failure)
      reportUnless(failure, isKnownFailure)
    } finally {
      if (key) keys.delete(key)
    }
  }

  return {
    attempt,
    isRunning: (key: Key) => running.value.has(key),
    busy: computed(() => running.value.size > 0),
  }
}
