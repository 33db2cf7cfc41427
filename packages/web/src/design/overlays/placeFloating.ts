export type Side = 'top' | 'bottom' | 'left' | 'right'
export type Alignment = 'start' | 'end'
/** Above and below the anchor, the alignment says which edges line up. Left and right of it, the top edges do. */
export type Placement = `${Side}-${Alignment}`

export interface Size {
  width: number
  height: number
}

export interface Rect extends Size {
  top: number
  left: number
}

export interface PlacementResult {
  top: number
  left: number
  maxHeight: number
  maxWidth: number
  /** The placement that was used: the opposite side when the wanted one has no room. */
  placement: Placement
}

const LEAST_HEIGHT = 120 // px a panel keeps even where there is less room

const OPPOSITE = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const

/** Where a panel of `size` stands beside its anchor so that it stays inside the viewport. */
export function placeFloating(
  anchor: Rect,
  size: Size,
  viewport: Rect,
  placement: Placement,
  offset = 6,
  padding = 8,
): PlacementResult {
  const [wanted, alignment] = placement.split('-') as [Side, Alignment]
  const edge = {
    top: viewport.top + padding,
    left: viewport.left + padding,
    bottom: viewport.top + viewport.height - padding,
    right: viewport.left + viewport.width - padding,
  }
  const beside = {
    top: anchor.top - offset,
    left: anchor.left - offset,
    bottom: anchor.top + anchor.height + offset,
    right: anchor.left + anchor.width + offset,
  }
  const room = {
    top: beside.top - edge.top,
    left: beside.left - edge.left,
    bottom: edge.bottom - beside.bottom,
    right: edge.right - beside.right,
  }
  const isVertical = wanted === 'top' || wanted === 'bottom'
  const needed = isVertical ? size.height : size.width
  const other = OPPOSITE[wanted]
  const side = needed > room[wanted] && room[other] > room[wanted] ? other : wanted

  const maxHeight = Math.max(LEAST_HEIGHT, isVertical ? room[side] : viewport.height - 2 * padding)
  const height = Math.min(size.height, maxHeight)
  const top = { top: beside.top - height, bottom: beside.bottom, left: anchor.top, right: anchor.top }[side]
  const aligned = alignment === 'start' ? anchor.left : anchor.left + anchor.width - size.width
  const left = { top: aligned, bottom: aligned, left: beside.left - size.width, right: beside.right }[side]

  return {
    top: Math.round(clamp(top, edge.top, edge.bottom - height)),
    left: Math.round(clamp(left, edge.left, edge.right - size.width)),
    maxHeight: Math.round(maxHeight),
    maxWidth: Math.max(0, viewport.width - 2 * padding),
    placement: `${side}-${isVertical ? alignment : 'start'}`,
  }
}

/** The lower bound wins over the upper one, so the start of an oversized panel stays visible. */
const clamp = (value: number, smallest: number, largest: number) =>
  Math.max(smallest, Math.min(value, largest))

/** What the user sees of the page: less than the window while a keyboard or a zoom hides a part. */
export function visibleViewport(): Rect {
  const view = window.visualViewport
  return view
    ? { top: view.offsetTop, left: view.offsetLeft, width: view.width, height: view.height }
    : { top: 0, left: 0, width: window.innerWidth, height: window.innerHeight }
}
