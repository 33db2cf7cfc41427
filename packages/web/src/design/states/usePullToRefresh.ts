import { computed, onMounted, onUnmounted, ref } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'

interface PullOptions {
  /** Pull in pixels from which letting go refreshes. */
  threshold?: number
  max?: number
}

/** Pulling the page down by a finger reloads it. The listeners never hold up scrolling. */
export function usePullToRefresh(
  refresh: () => Promise<unknown>,
  { threshold = 72, max = 120 }: PullOptions = {},
) {
  const pull = ref(0)
  const refreshing = ref(false)
  const dragging = ref(false)
  const ready = computed(() => pull.value >= threshold)
  let startY: number | null = null

  function onStart(event: TouchEvent) {
    if (refreshing.value) return
    letGo() // a second finger ends the pull of the first
    const [touch, second] = event.touches
    if (touch && !second && !pageIsScrolled() && !belongsElsewhere(event.target)) startY = touch.clientY
  }

  function onMove(event: TouchEvent) {
    const touch = event.touches[0]
    if (startY === null || !touch) return
    const distance = touch.clientY - startY
    if (distance <= 0 || pageIsScrolled()) return letGo()
    dragging.value = true
    pull.value = Math.min(max, distance * 0.5)
  }

  function letGo() {
    startY = null
    dragging.value = false
    pull.value = 0
  }

  async function onEnd() {
    if (startY === null) return
    if (!ready.value) return letGo()
    letGo()
    refreshing.value = true
    pull.value = threshold * 0.8
    try {
      await refresh()
    } catch (error) {
      reportUnless(error, isKnownFailure) // the screen tells what went wrong; the gesture is over either way.
    } finally {
      refreshing.value = false
      pull.value = 0
    }
  }

  const listeners = { touchstart: onStart, touchmove: onMove, touchend: onEnd, touchcancel: onEnd }
  onMounted(() => {
    for (const [type, listener] of Object.entries(listeners)) {
      window.addEventListener(type, listener as EventListener, { passive: true })
    }
  })
  onUnmounted(() => {
    for (const [type, listener] of Object.entries(listeners)) {
      window.removeEventListener(type, listener as EventListener)
    }
  })

  return { pull, refreshing, dragging, ready, threshold }
}

function pageIsScrolled(): boolean {
  const main = document.getElementById('main')
  return Math.max(window.scrollY, document.scrollingElement?.scrollTop ?? 0, main?.scrollTop ?? 0) > 0
}

/** A modal dialog, or a list of its own that can still scroll up, keeps the gesture for itself. */
function belongsElsewhere(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false
  if (target.closest('[aria-modal=true], dialog[open]')) return true
  for (let element: Element | null = target; element; element = element.parentElement) {
    if (element.scrollTop > 0) return true
  }
  return false
}
