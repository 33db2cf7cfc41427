/** Each building site has its "Lieferscheine", and each year's bills lie in a folder "2026": the place above is named, too. */
export const toldApart = <Entry extends { id: string; name: string }>(
  entries: readonly Entry[],
  placeOf: (entry: Entry) => string | null | undefined,
) =>
  entries.map((entry) => {
    const hasNamesake = entries.some(({ id, name }) => name === entry.name && id !== entry.id)
    const place = hasNamesake && placeOf(entry)
    return place ? { ...entry, name: `${place} › ${entry.name}` } : entry
  })
