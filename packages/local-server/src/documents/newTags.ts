/** Those of the wanted tags that aren't there yet, in any spelling. */
export function newTags(present: readonly string[], wanted: readonly string[]): string[] {
  const known = new Set(present.map((tag) => tag.toLowerCase()))
  return wanted.filter((tag) => !known.has(tag.toLowerCase()) && known.add(tag.toLowerCase()))
}
