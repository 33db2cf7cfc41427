import { ref } from 'vue'

/**
 * Whether the mouse or a finger is pressing. What a field says when it is left waits for the end of the press: it would
 * move the page, and the press would miss what it was meant for.
 */
export const isPressing = ref(false)

const options = { capture: true, passive: true }
const end = () => (isPressing.value = false)
document.addEventListener('mousedown', () => (isPressing.value = true), options) // a finger's comes just before its click
for (const type of ['click', 'dragend', 'contextmenu']) document.addEventListener(type, end, options)
document.addEventListener('mouseup', () => setTimeout(end), options) // it may have hit nothing
