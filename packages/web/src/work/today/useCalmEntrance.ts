import { ref, watch, watchEffect } from 'vue'

/** The longest wait, in slices: a busy phone would end a single timer before it has read the answers that are there. */
const SLICES = 5
const SLICE_MS = 50

/**
 * When a screen may show: it waits a moment for the blocks that load by themselves, which would else push its buttons
 * away from under the user's finger. Once true, it stays true.
 */
export function useCalmEntrance(isReady: () => boolean, areBlocksReady: () => boolean) {
  const mayShow = ref(false)
  const show = () => void (mayShow.value = true)
  const wait = (slices: number) => void (slices > 0 ? setTimeout(wait, SLICE_MS, slices - 1) : show())

  // Counted from the first moment: blocks that load one after the other must not each begin the wait anew.
  watch(isReady, (ready) => ready && wait(SLICES), { immediate: true })
  watchEffect(() => isReady() && areBlocksReady() && show())
  return mayShow
}
