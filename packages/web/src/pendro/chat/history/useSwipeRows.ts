/*
 * Follows a finger from down through move to up and decides whether it scrolls or swipes. `touch`
 * holds the starting point, `drag` exists only once the movement counts as sideways, and
 * `swipedId` names the row left open. `offsetOf` derives a row's position from the last two, and
 * `swallowClick` keeps the tap after a swipe from opening the conversation.
 */
import { onScopeDispose, ref, shallowRef } from 'vue'
import { swipeRowOffset, swipeRowRevealed } from '@/stores/chat/conversations'

const START_PX = 10
const SCROLL_PX = 12
const CLICK_GUARD_MS = 350

interface SwipeOptions {
  canStart: (id: string) => boolean
  onSwipeStart: () => void
}

export type SwipeRows = ReturnType<typeof useSwipeRows>

/** Rows that a finger pushes to the left to uncover a tray. One tray is open at a time. */
export function useSwipeRows({ canStart, onSwipeStart }: SwipeOptions) {
  const swipedId = ref<string | null>(null)
  /** Set once the finger has clearly gone sideways. */
  const drag = shallowRef<{ id: string; dx: number } | null>(null)
  let touch: { id: string; x: number; y: number } | null = null

  let hasJustSwiped = false
  let guardTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(guardTimer))

  function onDown({ pointerType, clientX, clientY }: PointerEvent, id: string) {
    if (pointerType === 'touch' && canStart(id)) touch = { id, x: clientX, y: clientY }
  }

  function onMove({ clientX, clientY }: PointerEvent) {
    if (!touch) return
    const dx = clientX - touch.x
    if (!drag.value) {
      const dy = Math.abs(clientY - touch.y)
      // Mainly vertical movement drops the touch until the next `onDown`: at (-2, 20), 20 exceeds
      // both 12 and 2.
      if (dy > SCROLL_PX && dy > Math.abs(dx)) touch = null
      if (!touch || Math.abs(dx) < START_PX) return
      onSwipeStart()
      // Another open row closes now, while the touched one keeps its state, so that its drag
      // starts from where it stands.
      if (swipedId.value !== touch.id) swipedId.value = null
    }
    drag.value = { id: touch.id, dx }
  }

  function onUp() {
    touch = null
    // Without a drag this was a tap, which leaves the open row to `swallowClick`.
    if (!drag.value) return
    const { id, dx } = drag.value
    drag.value = null
    swipedId.value = swipeRowRevealed(dx, swipedId.value === id) ? id : null
    hasJustSwiped = true
    // Otherwise the timer of an earlier swipe would end this one's guard too soon.
    clearTimeout(guardTimer)
    guardTimer = setTimeout(() => (hasJustSwiped = false), CLICK_GUARD_MS)
  }

  const isDragging = (id: string) => drag.value?.id === id

  const offsetOf = (id: string) =>
    swipeRowOffset(drag.value?.id === id ? drag.value.dx : 0, swipedId.value === id)

  function swallowClick(event: Event, id: string): boolean {
    if (!hasJustSwiped && swipedId.value !== id) return false
    event.preventDefault()
    event.stopImmediatePropagation()
    swipedId.value = null
    return true
  }

  return { swipedId, onDown, onMove, onUp, offsetOf, isDragging, swallowClick }
}
