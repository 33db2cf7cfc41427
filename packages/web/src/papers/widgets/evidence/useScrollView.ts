import { onMounted, onScopeDispose, ref, type Ref } from 'vue'

/** A page is the current one once its top has passed this share of the view's height. */
const READING_LINE = 0.35

/** How wide the `scroller` is, and which page of the `stack` in it is being read. */
export function useScrollView(
  scroller: Readonly<Ref<HTMLElement | null>>,
  stack: Readonly<Ref<HTMLElement | null>>,
) {
  const viewWidth = ref(0)
  const currentPage = ref(1)

  /** A hidden view has no width: its pages keep the one they had. */
  function measure() {
    viewWidth.value = scroller.value?.clientWidth || viewWidth.value
  }

  function findCurrentPage() {
    if (!scroller.value || !stack.value) return
    const line = scroller.value.scrollTop + scroller.value.clientHeight * READING_LINE
    const pages = [...stack.value.children] as HTMLElement[]
    const firstBelow = pages.findIndex(({ offsetTop }) => offsetTop > line)
    currentPage.value = Math.max(1, firstBelow < 0 ? pages.length : firstBelow)
  }

  // Laying the pages out from within the observer's own call would resize what it watches.
  let frame = 0
  function lookAgain() {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      measure()
      findCurrentPage()
    })
  }

  const sizes = new ResizeObserver(lookAgain)
  onMounted(() => {
    measure()
    if (scroller.value) sizes.observe(scroller.value)
  })
  onScopeDispose(() => {
    sizes.disconnect()
    cancelAnimationFrame(frame)
  })

  return { viewWidth, currentPage, measure, onScroll: lookAgain }
}
