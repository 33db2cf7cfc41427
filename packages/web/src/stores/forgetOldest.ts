const MOST_HELD = 20

/** Keeps a store's records of opened documents from growing with every one that is looked at. Gives the ids that went. */
export function forgetOldest(held: Record<string, unknown>, shownId: string): string[] {
  const ids = Object.keys(held)
    .filter((id) => id !== shownId)
    .slice(0, 1 - MOST_HELD)
  for (const id of ids) delete held[id]
  return ids
}
