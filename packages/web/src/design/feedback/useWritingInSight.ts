import { nextTick, watch, type Ref } from 'vue'
import { useToast } from '@/stores/toasts'
import { scrollerOf } from '../scrollerOf'

const CLEARANCE_PX = 8

/** The field that one writes in; in a long text the line with the caret. */
function writtenPlace(): DOMRect | undefined {
  const field = document.activeElement as HTMLElement | null
  if (field?.matches('input, textarea')) return field.getBoundingClientRect()
  const { focusNode, rangeCount } = getSelection()!
  if (!field?.isContentEditable || !focusNode || rangeCount === 0) return undefined
  const line = getSelection()!.getRangeAt(0).getClientRects()[0]
  // An empty line has no text to measure.
  return line ?? (focusNode instanceof Element ? focusNode : focusNode.parentElement!).getBoundingClientRect()
}

/**
 * What one writes scrolls out from under the toasts, while they come and as one writes on. A text that may end there
 * leaves `--toasts-h` free below its last line.
 */
export function useWritingInSight(stack: () => HTMLElement) {
  const { toasts } = useToast()

  function uncover() {
    const { top, bottom } = stack().getBoundingClientRect()
    const place = writtenPlace()
    // Over a phone's sheet they stand at the top.
    if (!place || place.bottom < top || place.top > bottom || bottom < innerHeight / 2) return
    scrollerOf(document.activeElement!.parentElement!).scrollBy(0, place.bottom + CLEARANCE_PX - top)
  }

  watch(
    () => toasts.length,
    async (count, _, onCleanup) => {
      if (count === 0) return document.body.style.removeProperty('--toasts-h')
      document.addEventListener('selectionchange', uncover)
      onCleanup(() => document.removeEventListener('selectionchange', uncover))
      await nextTick() // until a dock has lifted them
      document.body.style.setProperty('--toasts-h', `${innerHeight - stack().getBoundingClientRect().top}px`)
      uncover()
    },
    { flush: 'post' },
  )
}
