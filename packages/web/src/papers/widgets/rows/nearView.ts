const MARGIN = '200px'

const waiting = new WeakMap<Element, () => unknown>()
/** One for all: every observer is asked at every frame of a scroll. */
let observer: IntersectionObserver | undefined

function forget(element: Element) {
  if (waiting.delete(element)) observer?.unobserve(element)
}

function onSeen(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting } of entries) {
    if (!isIntersecting) continue
    const arrive = waiting.get(target)
    forget(target)
    arrive?.()
  }
}

/** Calls back once, shortly before the element is scrolled into view; never where the platform can't tell. */
export function whenNearView(element: Element, signal: AbortSignal, arrive: () => unknown) {
  if (!('IntersectionObserver' in window)) return
  // Screens scroll inside the window, and `rootMargin` alone does not reach beyond their edge.
  const margins = { rootMargin: MARGIN, scrollMargin: MARGIN }
  observer ??= new IntersectionObserver(onSeen, margins)
  waiting.set(element, arrive)
  observer.observe(element)
  signal.addEventListener('abort', () => forget(element))
}
