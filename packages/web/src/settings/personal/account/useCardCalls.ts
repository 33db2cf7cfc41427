import { computed, ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { toastError } from '@/stores/toasts'

/**
 * The calls of one card: `busy` while any runs. A failure becomes a toast. `look` shows how things stand, then and when
 * one comes back: the server may have acted though its answer got lost, or another device been faster.
 */
export function useCardCalls(look?: () => unknown) {
  if (look) onOvertaken(look)
  const running = ref(0)

  async function call(work: () => Promise<unknown>) {
    running.value += 1
    try {
      await work()
    } catch (failure) {
      toastError(failure)
      look?.()
    } finally {
      running.value -= 1
    }
  }

  return { busy: computed(() => running.value > 0), call }
}
