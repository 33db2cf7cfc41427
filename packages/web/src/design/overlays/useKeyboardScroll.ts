import { computed, ref, watch, type Ref } from 'vue'
import { FOCUSABLE_SELECTOR } from './tabStops'

/**
 * The `tabindex` of a scrolling area: 0 while it overflows and holds no control, since the keyboard could not
 * scroll it otherwise.
 */
export function useKeyboardScroll(area: Readonly<Ref<HTMLElement | null>>) {
  const isTabStop = ref(false)

  watch(
    area,
    (element, _, onCleanup) => {
      if (!element) return
      const measure = () => {
        isTabStop.value =
          !element.querySelector(FOCUSABLE_SELECTOR) && element.scrollHeight > element.clientHeight
      }
      const sizes = new ResizeObserver(measure)
      const contents = new MutationObserver(measure)
      sizes.observe(element)
      contents.observe(element, { childList: true, characterData: true, subtree: true })
      onCleanup(() => {
        sizes.disconnect()
        contents.disconnect()
      })
    },
    { flush: 'post' },
  )

  return computed(() => (isTabStop.value ? 0 : undefined))
}
