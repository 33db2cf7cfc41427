/** The neighbour that Alt and an arrow key move an entry to. */
export function altArrowTarget(
  { altKey, key }: Pick<KeyboardEvent, 'altKey' | 'key'>,
  ids: readonly string[],
  id: string,
): string | undefined {
  if (!altKey || !ids.includes(id) || (key !== 'ArrowUp' && key !== 'ArrowDown')) return undefined
  return ids[ids.indexOf(id) + (key === 'ArrowUp' ? -1 : 1)]
}

/** `moved` takes the place that `target` had. */
export function moveInOrder(ids: readonly string[], moved: string, target: string): string[] {
  if (!ids.includes(moved) || !ids.includes(target)) return [...ids]
  const order = ids.filter((id) => id !== moved)
  order.splice(ids.indexOf(target), 0, moved)
  return order
}

/** Those that `ids` doesn't name keep their number. */
export function applySortOrder<Item extends { id: string; sort?: number }>(
  items: readonly Item[],
  ids: readonly string[],
) {
  const places = new Map(ids.map((id, place) => [id, place]))
  return items
    .map((item, place) => ({ ...item, sort: places.get(item.id) ?? item.sort ?? place }))
    .sort((one, other) => one.sort - other.sort)
}

export const idsOf = (items: readonly { id: string }[]) => items.map(({ id }) => id)
