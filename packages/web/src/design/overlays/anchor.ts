import type { Rect } from './placeFloating'

/** What a panel is placed against: an element, a rectangle or a point of the viewport. */
export type AnchorTarget = Element | Rect | { x: number; y: number }

/** The anchor's place in the viewport; none for an element that has left the page. */
export function anchorRect(anchor: AnchorTarget): Rect | null {
  if (anchor instanceof Element) return anchor.isConnected ? restingRect(anchor) : null
  return 'x' in anchor ? { left: anchor.x, top: anchor.y, width: 0, height: 0 } : anchor
}

/** A button is still a little smaller from the press when its menu opens: what counts is its size at rest. */
function restingRect(element: Element): Rect {
  const { left, top, width, height } = element.getBoundingClientRect()
  const scale = Number.parseFloat(getComputedStyle(element).scale) || 1
  return {
    left: left - (width / scale - width) / 2,
    top: top - (height / scale - height) / 2,
    width: width / scale,
    height: height / scale,
  }
}
