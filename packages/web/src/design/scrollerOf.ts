/** What scrolls an element up and down: itself, a sheet around it, or the page. */
export function scrollerOf(start: Element): Element {
  let element: Element | null = start
  while (element && !/auto|scroll/.test(getComputedStyle(element).overflowY)) element = element.parentElement
  return element ?? document.documentElement
}

/**
 * The root for an observer that looks ahead. Its margin reaches beyond the root only: with the window as root, the
 * main area of the desktop would cut off all that lies below its edge.
 */
export function lookAheadRoot(start: Element): Element | null {
  const scroller = scrollerOf(start)
  return scroller === document.documentElement || scroller === document.body ? null : scroller
}
