import { onWatcherCleanup, ref, watchEffect } from 'vue'

const LONGEST_WAIT_MS = 250

/**
 * When a list may show: it waits a moment for the block above it, which would else push its buttons away from under
 * the user's finger. Once true, it stays true.
 */
export function useCalmEntrance(isReady: () => boolean, isBlockAboveReady: () => boolean) {
  const mayShow = ref(false)
  const show = () => void (mayShow.value = true)

  watchEffect(() => {
    if (mayShow.value || !isReady()) return
    if (isBlockAboveReady()) return show()
    const timer = setTimeout(show, LONGEST_WAIT_MS)
    onWatcherCleanup(() => clearTimeout(timer))
  })
  return mayShow
}
