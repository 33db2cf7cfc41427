import { nextTick, watch } from 'vue'
import { useToast } from '@/stores/toasts'
import { scrollerOf } from '../scrollerOf'

const CLEARANCE_PX = 8
const { toasts } = useToast()

/** The field; in a long text only the line with the caret. */
function writtenPlace(field: Element) {
  const selection = getSelection()!
  if (field.matches('input, textarea') || selection.rangeCount === 0) return field.getBoundingClientRect()
  const caret = selection.getRangeAt(0)
  const { startContainer: start } = caret
  // An empty line has no text to measure.
  const line = start instanceof Element ? start : start.parentElement!
  return caret.getClientRects()[0] ?? line.getBoundingClientRect()
}

/** What one writes scrolls out from under the toasts, as they come and while one writes on. */
function keepWritingInSight() {
  if (toasts.length === 0) return
  const [field, stack] = [document.activeElement, document.querySelector('.e-toasts')]
  if (!stack || !field?.matches('input, textarea, [contenteditable=true]')) return
  const { top, bottom } = stack.getBoundingClientRect()
  const place = writtenPlace(field)
  const isCovered = place.bottom > top && place.top < bottom
  // Over a phone's sheet the toasts stand at the top.
  if (isCovered && bottom > innerHeight / 2)
    scrollerOf(field.parentElement!).scrollBy(0, place.bottom + CLEARANCE_PX - top)
}

// After a dock has lifted them.
watch(toasts, () => void nextTick(keepWritingInSight), { immediate: true, flush: 'post' })
document.addEventListener('selectionchange', keepWritingInSight)
