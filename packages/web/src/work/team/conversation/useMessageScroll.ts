import { nextTick, readonly, ref, watch, type Ref } from 'vue'
import { preferredScrollBehavior } from '@/stores/device/appearance'

const NEAR_END_PX = 120
const LOAD_AHEAD_PX = 400

type Area = Readonly<Ref<HTMLElement | null>>

/** Keeps what is being read in its place: the newest message at the end, or a message further up. */
export function useMessageScroll(scroller: Area, content: Area) {
  const atBottom = ref(true)
  /** Messages that have arrived below while the user reads further up. */
  const newBelow = ref(0)
  let formerTop = 0
  let isGliding = false

  function isNearEnd() {
    const area = scroller.value
    return !area || area.scrollHeight - area.scrollTop - area.clientHeight < NEAR_END_PX
  }

  function onScroll() {
    const top = scroller.value?.scrollTop ?? 0
    // On its way down a smooth scroll passes places that are far from the end.
    if (isNearEnd() || top < formerTop) isGliding = false
    formerTop = top
    atBottom.value = isGliding || isNearEnd()
    if (atBottom.value) newBelow.value = 0
  }

  function scrollToBottom(smooth = false) {
    const area = scroller.value
    const behavior = smooth ? preferredScrollBehavior() : 'instant'
    isGliding = behavior === 'smooth' && !!area && area.scrollHeight - area.scrollTop > area.clientHeight + 1
    area?.scrollTo({ top: area.scrollHeight, behavior })
    newBelow.value = 0
    atBottom.value = true
  }

  /** Runs work that may put messages above the others, and tells whether it has; those in view stay in place. */
  async function keepPositionWhile(work: () => Promise<boolean>): Promise<boolean> {
    const area = scroller.value
    const oldest = area?.querySelector('[data-mid]')
    if (!area || !oldest) return work()

    const placeOfOldest = () => oldest.getBoundingClientRect().top + area.scrollTop
    const before = placeOfOldest()
    // Some browsers correct the place by themselves, others don't: it must not happen twice.
    area.style.overflowAnchor = 'none'
    const hasAdded = await work()
    await nextTick()
    if (hasAdded && oldest.isConnected) area.scrollTop += placeOfOldest() - before
    requestAnimationFrame(() => requestAnimationFrame(() => (area.style.overflowAnchor = '')))
    return hasAdded
  }

  /**
   * Calls back whenever the element at the top of the list comes near, and again while it stays so and the callback
   * has added something. Gives the function that ends this.
   */
  function watchTop(element: Element, callback: () => Promise<boolean>): () => void {
    if (typeof IntersectionObserver === 'undefined') return () => {}
    const observer = new IntersectionObserver(
      async (entries) => {
        if (!entries.at(-1)?.isIntersecting || !(await callback()) || !element.isConnected) return
        observer.unobserve(element)
        observer.observe(element) // an element newly observed is reported at once
      },
      { root: scroller.value, rootMargin: `${LOAD_AHEAD_PX}px 0px 0px` },
    )
    observer.observe(element)
    return () => observer.disconnect()
  }

  // Cards that load late, a growing composer and the keyboard must not push the newest message out of view.
  watch([scroller, content], ([area, inside], _former, onCleanup) => {
    if (!area || !inside) return
    const observer = new ResizeObserver(() => atBottom.value && scrollToBottom(isGliding))
    observer.observe(area)
    observer.observe(inside)
    area.addEventListener('scroll', onScroll, { passive: true })
    onCleanup(() => {
      observer.disconnect()
      area.removeEventListener('scroll', onScroll)
    })
  })

  return {
    atBottom: readonly(atBottom),
    newBelow,
    scrollToBottom,
    onScroll,
    keepPositionWhile,
    watchTop,
  }
}
