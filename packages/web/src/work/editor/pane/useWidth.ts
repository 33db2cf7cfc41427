import { ref, watch, type Ref } from 'vue'

/** The width of an element in pixels; `assumed` until it is measured. */
export function useWidth(element: Readonly<Ref<HTMLElement | null>>, assumed: number) {
  const width = ref(assumed)
  watch(
    element,
    (measured, _former, onCleanup) => {
      if (!measured) return
      const measure = () => (width.value = measured.clientWidth || width.value)
      const sizes = new ResizeObserver(measure)
      measure()
      sizes.observe(measured)
      onCleanup(() => sizes.disconnect())
    },
    { flush: 'post' },
  )
  return width
}
