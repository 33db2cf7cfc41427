import { onScopeDispose } from 'vue'

const HOLD_MS = 550
const SLACK_PX = 10

/**
 * Handlers for `v-on` that tell when a finger rests on a text. Unlike a long press on a row, this leaves the gesture
 * to the phone as well, and stays silent when that has selected a word by then.
 */
export function useRestingFinger(onRest: () => void) {
  let start: PointerEvent | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasRested = false

  function cancel() {
    clearTimeout(timer)
    start = undefined
  }
  onScopeDispose(cancel)

  function rest() {
    hasRested = !getSelection()?.toString()
    if (hasRested) onRest()
  }

  return {
    pointerdown(event: PointerEvent) {
      cancel()
      hasRested = false
      if (event.pointerType !== 'touch') return
      start = event
      timer = setTimeout(rest, HOLD_MS)
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > SLACK_PX) cancel()
    },
    pointerup: cancel,
    pointercancel: cancel,
    // Its click would fall on what has opened under the finger, and close it.
    touchend: (event: TouchEvent) => hasRested && event.preventDefault(),
  }
}
