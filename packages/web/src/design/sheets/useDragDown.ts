import { nextTick, ref } from 'vue'

const CLOSING_DISTANCE = 110 // px; up to here the sheet springs back

/** Lets a handle drag its sheet down; beyond the closing distance, letting go closes it. */
export function useDragDown(canDrag: () => boolean, close: () => void) {
  const offset = ref(0)
  const isDragging = ref(false)
  let start = 0

  function resetDrag() {
    offset.value = 0
    isDragging.value = false
  }

  function onPointerdown(event: PointerEvent) {
    if (!canDrag() || event.button !== 0) return
    start = event.clientY
    isDragging.value = true
    ;(event.currentTarget as Element).setPointerCapture(event.pointerId)
  }

  function onPointermove(event: PointerEvent) {
    if (isDragging.value) offset.value = Math.max(0, event.clientY - start)
  }

  async function onPointerend() {
    if (!isDragging.value) return
    isDragging.value = false
    if (offset.value > CLOSING_DISTANCE) {
      close()
      await nextTick() // the closing movement starts where the finger let go
    }
    offset.value = 0
  }

  return {
    offset,
    isDragging,
    resetDrag,
    dragHandlers: {
      pointerdown: onPointerdown,
      pointermove: onPointermove,
      pointerup: onPointerend,
      pointercancel: onPointerend,
    },
  }
}
