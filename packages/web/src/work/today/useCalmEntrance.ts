import { ref, watch, watchEffect } from 'vue'

const LONGEST_WAIT_MS = 250

/**
 * When a screen may show: it waits a moment for the blocks that load by themselves, which would else push its buttons
 * away from under the user's finger. Once true, it stays true.
 */
export function useCalmEntrance(isReady: () => boolean, areBlocksReady: () => boolean) {
  const mayShow = ref(false)
  const show = () => void (mayShow.value = true)

  // Counted from the first moment: blocks that load one after the other must not each begin the wait anew.
  watch(isReady, (ready) => ready && setTimeout(show, LONGEST_WAIT_MS), { immediate: true })
  watchEffect(() => isReady() && areBlocksReady() && show())
  return mayShow
}
