/*
 * Cuts a short passage around the first matching word out of a text, marks the matches in it and
 * escapes the signs that matter in HTML unless AS_TEXT is passed. It gives null when no word
 * matches.
 */
import { foldWords, matchTerm } from './matchDocument'

const WORDS_BEFORE = 6
const WORDS = 28

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

const AS_HTML = { mark: (word: string) => `<mark>${word}</mark>`, escape: (sign: string) => ENTITIES[sign]! }
export const AS_TEXT = { mark: (word: string) => `<<${word}>>`, escape: (sign: string) => sign }

/** The place of the first match, with every match marked. */
export function markSnippet(
  text: string,
  terms: readonly string[],
  { mark, escape } = AS_HTML,
): string | null {
  function isMatch(piece: string) {
    const folded = foldWords(piece)
    return terms.some((term) => matchTerm(folded, term) > 0)
  }
  const words = text.trim().split(/\s+/)
  const first = words.findIndex(isMatch)
  if (first < 0) return null

  // A match at word 10 shows words 4 to 31, counted from 0.
  const start = Math.max(0, first - WORDS_BEFORE)
  // Marking and escaping share one pass, so the tags put in here are not escaped themselves.
  const shown = words
    .slice(start, start + WORDS)
    .join(' ')
    .replace(/\d+(?:[.,]\d+)+|[\p{L}\p{N}]+|[&<>"]/gu, (piece) =>
      /[&<>"]/.test(piece) ? escape(piece) : isMatch(piece) ? mark(piece) : piece,
    )
  return `${start > 0 ? '… ' : ''}${shown}${start + WORDS < words.length ? ' …' : ''}`
}
