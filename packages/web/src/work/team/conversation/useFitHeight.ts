import { onMounted, onScopeDispose, ref, type Ref } from 'vue'

/** A smaller difference is a browser's own bar, not the keyboard. */
const KEYBOARD_MIN_PX = 120
const LEAST_HEIGHT_PX = 160

/** The height that lets an element end with the visible part of the window, also above an open keyboard. */
export function useFitHeight(body: Readonly<Ref<HTMLElement | null>>) {
  const height = ref<string>()

  function measure() {
    if (!body.value) return
    const top = Math.max(0, Math.round(body.value.getBoundingClientRect().top + window.scrollY))
    const visible = window.visualViewport
    height.value =
      visible && window.innerHeight - visible.height > KEYBOARD_MIN_PX
        ? `${Math.max(LEAST_HEIGHT_PX, Math.round(visible.height + visible.offsetTop - top))}px`
        : `calc(100dvh - ${top}px - var(--nav-space, 0px))`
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

  return { height, measure }
}
