import { ref } from 'vue'

/** So far above and below the visible area a list is drawn, whatever scrolls it. */
const LOOK_AHEAD = '600px 0px'

interface Watcher {
  /** The element has come near, and stands here. */
  draw?: (box: DOMRectReadOnly) => void
  /** It is far away, and was so tall. */
  leave?: (height: number) => void
}

const watchers = new WeakMap<Element, Watcher>()
let observer: IntersectionObserver | undefined
/** Elements that wait to be drawn, of all lists on the page. */
const waiting = new Map<Element, DOMRectReadOnly>()
let isFrameAsked = false

const distance = ({ top, bottom }: DOMRectReadOnly) => Math.max(0, top - window.innerHeight, -bottom)

/** One in a frame, the nearest first: a jump of the scroll bar must not draw them all in one long task. */
function drawInNextFrame() {
  if (isFrameAsked || waiting.size === 0) return
  isFrameAsked = true
  requestAnimationFrame(() => {
    isFrameAsked = false
    const [nearest] = [...waiting].sort(([, one], [, other]) => distance(one) - distance(other))
    if (!nearest) return
    const [element, box] = nearest
    waiting.delete(element)
    watchers.get(element)?.draw?.(box)
    drawInNextFrame()
  })
}

function follow(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting, boundingClientRect: box } of entries) {
    const watcher = watchers.get(target)
    waiting.delete(target)
    if (!isIntersecting) watcher?.leave?.(box.height)
    else if (watcher?.draw) waiting.set(target, box)
  }
  drawInNextFrame()
}

/** Tells when an element comes near the screen or leaves it. Gives the function that ends this. */
export function watchNearScreen(element: Element, watcher: Watcher): () => void {
  if (typeof IntersectionObserver === 'undefined') return () => {}
  // Screens scroll inside the window, and `rootMargin` alone does not reach beyond their edge.
  const margins = { rootMargin: LOOK_AHEAD, scrollMargin: LOOK_AHEAD }
  observer ??= new IntersectionObserver(follow, margins)
  watchers.set(element, watcher)
  observer.observe(element)
  return () => {
    observer?.unobserve(element)
    watchers.delete(element)
    waiting.delete(element)
  }
}

/** Paper is no screen: it takes the whole list. */
export const isPrinting = ref(false)
window.addEventListener('beforeprint', () => (isPrinting.value = true))
window.addEventListener('afterprint', () => (isPrinting.value = false))
