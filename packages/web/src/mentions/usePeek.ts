import { onScopeDispose, ref, watch } from 'vue'

const HOVER_MS = 350
const LONG_PRESS_MS = 500
const STEADY_PX = 10

/** Opens a small preview on hover, on focus and under a resting finger; everything else closes it at once. */
export function usePeek() {
  const isOpen = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  let touchStart: { x: number; y: number } | null = null
  let isLongPress = false

  function openAfter(wait: number, then?: () => void) {
    clearTimeout(timer)
    timer = setTimeout(() => {
      isOpen.value = true
      then?.()
    }, wait)
  }

  function close() {
    clearTimeout(timer)
    isOpen.value = false
  }

  const handlers = {
    pointerenter(event: PointerEvent) {
      if (event.pointerType !== 'touch') openAfter(HOVER_MS)
    },
    pointerleave(event: PointerEvent) {
      if (event.pointerType !== 'touch') close()
    },
    focus: () => {
      if (!touchStart) openAfter(HOVER_MS)
    },
    blur: close,
    pointerdown(event: PointerEvent) {
      isLongPress = false
      if (event.pointerType !== 'touch') return
      touchStart = { x: event.clientX, y: event.clientY }
      openAfter(LONG_PRESS_MS, () => (isLongPress = true))
    },
    pointermove(event: PointerEvent) {
      if (!touchStart || isLongPress) return
      if (Math.hypot(event.clientX - touchStart.x, event.clientY - touchStart.y) > STEADY_PX) close()
    },
    pointerup(event: PointerEvent) {
      if (event.pointerType !== 'touch') return
      touchStart = null
      if (!isLongPress) close()
    },
    pointercancel() {
      touchStart = null
      close()
    },
    contextmenu: (event: Event) => event.preventDefault(),
    touchend(event: TouchEvent) {
      if (isLongPress && event.cancelable) event.preventDefault() // the press was for the preview
    },
  }

  /** The preview is the topmost layer: it takes Escape before any other. */
  function onKeydown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.isComposing) return
    event.stopPropagation()
    close()
  }
  let listening: AbortController | undefined
  function stopListening() {
    listening?.abort()
    listening = undefined
  }
  watch(isOpen, (opened) => {
    stopListening()
    if (!opened) return
    listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    window.addEventListener('keydown', onKeydown, options)
    window.addEventListener('pointerdown', close, options) // touch gives no focus, so no blur would close it
    window.addEventListener('scroll', close, { ...options, passive: true })
  })
  onScopeDispose(() => {
    clearTimeout(timer)
    stopListening()
  })

  /** For a click: whether it only ended a long press. */
  function endsLongPress() {
    const ended = isLongPress
    isLongPress = false
    return ended
  }

  return { isOpen, close, handlers, endsLongPress }
}
