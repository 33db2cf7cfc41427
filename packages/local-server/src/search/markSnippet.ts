import { foldWords, matchTerm } from './matchDocument'

const WORDS_BEFORE = 6
const WORDS = 28

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** The place of the first match, with every match in <mark>; everything else is escaped. */
export function markSnippet(text: string, terms: readonly string[]): string | null {
  function isMatch(piece: string) {
    const folded = foldWords(piece)
    return terms.some((term) => matchTerm(folded, term) > 0)
  }
  const words = text.trim().split(/\s+/)
  const first = words.findIndex(isMatch)
  if (first < 0) return null

  const start = Math.max(0, first - WORDS_BEFORE)
  const shown = words
    .slice(start, start + WORDS)
    .join(' ')
    .replace(/[\p{L}\p{N}]+|[&<>"]/gu, (piece) =>
      /[&<>"]/.test(piece) ? ENTITIES[piece]! : isMatch(piece) ? `<mark>${piece}</mark>` : piece,
    )
  return `${start > 0 ? '… ' : ''}${shown}${start + WORDS < words.length ? ' …' : ''}`
}
