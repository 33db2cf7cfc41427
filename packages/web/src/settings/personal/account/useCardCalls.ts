import { computed, ref } from 'vue'
import { toastError } from '@/stores/toasts'

/** The calls of one card: `busy` while any runs. A failure becomes a toast, and the card stays as it was. */
export function useCardCalls() {
  const running = ref(0)

  async function call(work: () => Promise<unknown>) {
    running.value += 1
    try {
      await work()
    } catch (failure) {
      toastError(failure)
    } finally {
      running.value -= 1
    }
  }

  return { busy: computed(() => running.value > 0), call }
}
