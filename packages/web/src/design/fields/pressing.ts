import { ref } from 'vue'

/**
 * Whether the mouse or a finger is pressing. What a field says when it is left waits for the end of the press: it would
 * move the page, and the press would miss what it was meant for.
 */
export const isPressing = ref(false)

let isHeld = false
const settle = () => void setTimeout(() => (isPressing.value = isHeld)) // after its click

/** Not by the mouse's own end: a button that leaving the field has switched off keeps that to itself. */
function release() {
  isHeld = false
  settle()
}

/** A finger's comes once it has left, just before its click. */
function press() {
  isPressing.value = true
  settle()
}

const listeners: Record<string, () => void> = {
  pointerdown: () => (isHeld = true),
  mousedown: press,
  click: () => (isPressing.value = false),
  pointerup: release,
  pointercancel: release,
  dragend: release,
  contextmenu: release,
}
for (const [type, listener] of Object.entries(listeners))
  document.addEventListener(type, listener, { capture: true, passive: true })
