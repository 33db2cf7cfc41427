interface Stretch {
  start: number
  size: number
}

/** How far a row must be scrolled so that an item in it is seen with some room on either side. */
export function scrollToShow(item: Stretch, row: Stretch & { full: number }, spare: number): number {
  const furthest = Math.max(0, row.full - row.size)
  const toStart = Math.max(0, item.start - spare)
  const toEnd = Math.min(furthest, item.start + item.size + spare - row.size)
  if (row.start > toStart) return toStart
  return Math.max(row.start, Math.min(toEnd, toStart))
}
