import { onMounted, onScopeDispose, ref } from 'vue'

/** A smaller difference is a browser's own bar, not the keyboard. */
const KEYBOARD_MIN_PX = 120
const LEAST_HEIGHT_PX = 160

/** The height of a screen that ends above the open keyboard. Without one it is the frame's own, in the styles. */
export function useFitHeight() {
  const height = ref<string>()

  function measure() {
    const visible = window.visualViewport
    const isKeyboardOpen = !!visible && window.innerHeight - visible.height > KEYBOARD_MIN_PX
    // Reckoned by the styles: banners come and go without a word to this place.
    height.value = isKeyboardOpen
      ? `max(${LEAST_HEIGHT_PX}px, ${Math.round(visible.height + visible.offsetTop)}px - 100dvh + var(--screen-height))`
      : undefined
  }

  let frame = 0
  function measureSoon() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(measure)
  }

  const listening = new AbortController()
  onMounted(() => {
    measure()
    for (const target of [window, window.visualViewport]) {
      target?.addEventListener('resize', measureSoon, { signal: listening.signal })
    }
  })
  onScopeDispose(() => {
    listening.abort()
    cancelAnimationFrame(frame)
  })

  return height
}
