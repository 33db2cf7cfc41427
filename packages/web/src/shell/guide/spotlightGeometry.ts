/**
 * Works out, in window pixels and without touching the page, where the spotlight's parts go. A
 * target's box is widened into a hole, the rest of the window is split into four strips around it,
 * and the bubble is placed beside the target itself, which is why `placeBubble` adds the hole's
 * padding again.
 */
export interface Size {
  width: number
  height: number
}

export interface Box extends Size {
  left: number
  top: number
}

const HOLE_PADDING = 6
const GAP = 12
const MARGIN = 16
const BUBBLE_WIDTH = 340

export const holeAround = ({ left, top, width, height }: Box): Box => ({
  left: left - HOLE_PADDING,
  top: top - HOLE_PADDING,
  width: width + 2 * HOLE_PADDING,
  height: height + 2 * HOLE_PADDING,
})

/** Above, below, left and right of the hole: together, all of the window but the hole. */
export function blocksAround(hole: Box, view: Size): Box[] {
  // A target at the window's edge has a hole that starts at -6; without the clamp the strip beside
  // it would get a negative width.
  const [left, top] = [Math.max(0, hole.left), Math.max(0, hole.top)]
  const [right, bottom] = [hole.left + hole.width, hole.top + hole.height]
  const beside = { top, height: Math.max(0, bottom - top) }
  return [
    { left: 0, top: 0, width: view.width, height: top },
    { left: 0, top: bottom, width: view.width, height: Math.max(0, view.height - bottom) },
    { ...beside, left: 0, width: left },
    { ...beside, left: right, width: Math.max(0, view.width - right) },
  ]
}

/** Below the target where there is room, else above it; without a target, in the middle. */
export function placeBubble(target: Box | null, height: number, view: Size): Omit<Box, 'height'> {
  // A window 320 wide leaves 320 - 32 = 288 for the bubble.
  const width = Math.min(BUBBLE_WIDTH, view.width - 2 * MARGIN)
  if (!target)
    return { width, left: (view.width - width) / 2, top: Math.max(MARGIN, (view.height - height) / 2) }

  const centred = target.left + (target.width - width) / 2
  const below = target.top + target.height + HOLE_PADDING + GAP
  // Below is also chosen when there is no room above: a bubble 140 high needs a target top of at
  // least 168. The `min` then pushes it up over the target rather than out of the window.
  const goesBelow = view.height - below >= height + MARGIN || target.top < height + GAP + MARGIN
  const top = goesBelow
    ? Math.min(below, view.height - height - MARGIN)
    : target.top - HOLE_PADDING - GAP - height
  return {
    width,
    left: Math.max(MARGIN, Math.min(centred, view.width - MARGIN - width)),
    top: Math.max(MARGIN, top),
  }
}
