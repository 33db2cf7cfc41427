/** What may take the focus. Tab skips some of it: see `tabStops`. */
export const FOCUSABLE_SELECTOR = [
  'a[href]',
  'button:not([disabled])',
  'input:not([disabled])',
  'select:not([disabled])',
  'textarea:not([disabled])',
  '[tabindex]:not([tabindex="-1"])',
].join(', ')

/** Where Tab stops inside a container, in order. */
export function tabStops(container: Element): HTMLElement[] {
  const reachable = [...container.querySelectorAll<HTMLElement>(FOCUSABLE_SELECTOR)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(':disabled') && isShown(element),
  )
  return reachable.filter(
    (element) =>
      !isRadio(element) ||
      element.checked ||
      !reachable.some((other) => isRadio(other) && other.checked && isSameGroup(element, other)),
  )
}

/** Whether Tab, or Shift+Tab, would leave the container from the focused element. */
export function isAtTabEdge(container: Element, event: KeyboardEvent): boolean {
  const focused = document.activeElement
  const onTheWay = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING
  return !tabStops(container).some(
    (element) =>
      focused &&
      focused.compareDocumentPosition(element) & onTheWay &&
      !(isRadio(focused) && isRadio(element) && isSameGroup(focused, element)),
  )
}

/** Lets Tab go round inside the container instead of leaving it. */
export function trapTab(container: HTMLElement, event: KeyboardEvent) {
  if (!isAtTabEdge(container, event)) return
  event.preventDefault()
  const stops = tabStops(container)
  const next = event.shiftKey ? stops.at(-1) : stops[0]
  ;(next ?? container).focus()
}

/** `checkVisibility` also knows closed sections, which have a size but can't be reached. */
const isShown = (element: Element) => element.checkVisibility?.({ visibilityProperty: true }) ?? true

const isRadio = (element: Element): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.type === 'radio'

/** Tab stops once in a group of radios; the arrow keys do the rest. */
const isSameGroup = (one: HTMLInputElement, other: HTMLInputElement) =>
  one.name !== '' && one.name === other.name && one.form === other.form
