import { lookAheadRoot } from '../scrollerOf'

/** So far above and below the visible area a list is drawn. */
const LOOK_AHEAD = '1000px 0px'

interface Watcher {
  /** The element has come near. */
  draw: () => void
  /** It is far away, and was so tall. */
  leave: (height: number) => void
}

const watchers = new WeakMap<Element, Watcher>()
const observers = new WeakMap<Element, IntersectionObserver>()
/** Elements that wait to be drawn, of all lists on the page, with their distance from the visible area. */
const waiting = new Map<Element, number>()
let isFrameAsked = false

/** One in a frame, the nearest first: a jump of the scroll bar must not draw them all in one long task. */
function drawInNextFrame() {
  if (isFrameAsked || waiting.size === 0) return
  isFrameAsked = true
  requestAnimationFrame(() => {
    isFrameAsked = false
    const [nearest] = [...waiting].sort(([, one], [, other]) => one - other)
    if (!nearest) return
    waiting.delete(nearest[0])
    watchers.get(nearest[0])?.draw()
    drawInNextFrame()
  })
}

function follow(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting, boundingClientRect: box } of entries) {
    waiting.delete(target)
    if (isIntersecting) waiting.set(target, Math.max(0, box.top - window.innerHeight, -box.bottom))
    else watchers.get(target)?.leave(box.height)
  }
  drawInNextFrame()
}

/**
 * Tells when a piece of the main area comes near the screen or leaves it. Gives the function that ends this.
 * `inside` is where to begin looking for what scrolls: by default above the list's own frame, which may scroll sideways.
 */
export function watchNearScreen(
  element: Element,
  watcher: Watcher,
  inside: Element = element.closest('main') ?? document.body,
): () => void {
  const root = lookAheadRoot(inside)
  const observer =
    observers.get(root ?? document.body) ?? new IntersectionObserver(follow, { root, rootMargin: LOOK_AHEAD })
  observers.set(root ?? document.body, observer)
  watchers.set(element, watcher)
  observer.observe(element)
  return () => {
    observer.unobserve(element)
    watchers.delete(element)
    waiting.delete(element)
  }
}
