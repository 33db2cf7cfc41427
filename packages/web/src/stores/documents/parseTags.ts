const TAG_LENGTH_MAX = 40
const TAGS_MAX = 20

/** The tags in a text that someone typed. Of two that differ only in case, the first counts. */
export function parseTags(text: string): string[] {
  const tags = new Map<string, string>()
  for (const piece of text.split(/[,;\r\n]/)) {
    const tag = piece.trim().replace(/^#+/, '').trim().slice(0, TAG_LENGTH_MAX)
    if (tag && !tags.has(tag.toLowerCase())) tags.set(tag.toLowerCase(), tag)
  }
  return [...tags.values()].slice(0, TAGS_MAX)
}
