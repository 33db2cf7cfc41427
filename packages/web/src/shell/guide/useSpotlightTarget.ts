/*
 * Turns a changing mark id into the reactive box of its element, with the window's and the
 * bubble's size beside it. `locate` runs on mounting and at each change of the id: it waits for
 * the element, scrolls to it, measures and hands over the focus. From then on scrolling, resizing
 * and the size observer only ask for a new measurement through `measureSoon`.
 */
import { nextTick, onMounted, onUnmounted, ref, shallowRef, watch, type Ref } from 'vue'
import { prefersReducedMotion } from '@/platform/environment'
import { latest } from '@/platform/latest'
import { findGuideAnchor, waitForGuideAnchor } from './guideAnchors'
import type { Box } from './spotlightGeometry'

const ASSUMED_BUBBLE_HEIGHT = 140

const windowSize = () => ({ width: window.innerWidth, height: window.innerHeight })

/** Finds the marked element, brings it into view and follows it while the page scrolls or changes its size. */
export function useSpotlightTarget(
  anchor: () => string | null | undefined,
  bubble: Readonly<Ref<HTMLElement | null>>,
  takeFocus: () => void,
) {
  const element = shallowRef<Element | null>(null)
  const box = shallowRef<Box | null>(null)
  const view = shallowRef(windowSize())
  const bubbleHeight = ref(ASSUMED_BUBBLE_HEIGHT)
  const searches = latest()

  let frame = 0
  function measureSoon() {
    // However many events arrive, one measurement runs per frame: the pending request's id is
    // never 0, so `||=` asks for no second one.
    frame ||= requestAnimationFrame(() => {
      frame = 0
      measure()
    })
  }
  // Also the marked element: a list that is still loading grows under the hole.
  const sizes = new ResizeObserver(measureSoon)
  watch(element, (now, before) => {
    if (before) sizes.unobserve(before)
    if (now) sizes.observe(now)
  })

  function measure() {
    view.value = windowSize()
    const id = anchor()
    // A redraw may have replaced the element. Setting the new one also moves the size observer
    // over, through the watcher above.
    if (id && element.value && !element.value.isConnected) element.value = findGuideAnchor(id)
    box.value = element.value?.getBoundingClientRect() ?? null
    // A bubble that isn't drawn yet has no height; the last known one, at first 140, stays in use.
    bubbleHeight.value = bubble.value?.offsetHeight || bubbleHeight.value
  }

  function bringIntoView(target: Element) {
    const { top, bottom, left, right } = target.getBoundingClientRect()
    if (top < 0 || left < 0 || bottom > window.innerHeight || right > window.innerWidth)
      target.scrollIntoView({ block: 'center', behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  }

  async function locate() {
    const id = anchor()
    const { signal, isCurrent } = searches.start()
    // The two `undefined` keep the default limit and step.
    const found = id ? await waitForGuideAnchor(id, undefined, undefined, signal) : null
    // The id may have changed during the wait; then the newer search sets the element, and this
    // one must not overwrite it.
    if (!isCurrent()) return
    element.value = found
    if (found) bringIntoView(found)
    // The bubble has to be redrawn for the new element before its height is read and it takes the
    // focus.
    await nextTick()
    if (!isCurrent()) return
    measure()
    takeFocus()
  }
  watch(anchor, locate)

  const listening = new AbortController()
  onMounted(() => {
    const { signal } = listening
    window.addEventListener('resize', measureSoon, { signal })
    // Scroll events of inner containers don't bubble; only capturing catches them at the document.
    document.addEventListener('scroll', measureSoon, { signal, capture: true, passive: true })
    if (bubble.value) sizes.observe(bubble.value)
    takeFocus() // the keys work from the start, also when the search is in vain
    void locate()
  })
  onUnmounted(() => {
    listening.abort()
    sizes.disconnect()
    cancelAnimationFrame(frame)
  })

  return { element, box, view, bubbleHeight }
}
