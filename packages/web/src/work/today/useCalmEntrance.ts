import { onWatcherCleanup, ref, watchEffect } from 'vue'

const LONGEST_WAIT_MS = 250

/**
 * When a screen may show: it waits a moment for the blocks that load by themselves, which would else push its buttons
 * away from under the user's finger. Once true, it stays true.
 */
export function useCalmEntrance(isReady: () => boolean, areBlocksReady: () => boolean) {
  const mayShow = ref(false)
  const show = () => void (mayShow.value = true)

  watchEffect(() => {
    if (mayShow.value || !isReady()) return
    if (areBlocksReady()) return show()
    const timer = setTimeout(show, LONGEST_WAIT_MS)
    onWatcherCleanup(() => clearTimeout(timer))
  })
  return mayShow
}
