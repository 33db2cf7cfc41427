import { foldWords, matchTerm } from './matchDocument'

const BEFORE = 60
const LENGTH = 200

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** The place of the first match, with every match in <mark>; everything else is escaped. */
export function markSnippet(text: string, terms: readonly string[]): string | null {
  const isMatch = (word: string) => {
    const plain = foldWords(word)
    return terms.some((term) => matchTerm(plain, term) > 0)
  }
  const parts = text.replace(/\s+/g, ' ').split(/([^\p{L}\p{N}]+)/u)
  const first = parts.findIndex(isMatch)
  if (first < 0) return null

  let start = first
  for (let room = BEFORE; start > 0 && room > 0; start -= 1) room -= parts[start - 1]!.length
  let snippet = start > 0 ? '… ' : ''
  let length = 0
  for (const part of parts.slice(start)) {
    if (length > LENGTH) return `${snippet} …`
    const escaped = part.replace(/[&<>"]/g, (sign) => ENTITIES[sign]!)
    snippet += isMatch(part) ? `<mark>${escaped}</mark>` : escaped
    length += part.length
  }
  return snippet
}
