import { allowedTypos, boundedEditDistance, correctQuery, normalizeSearchText } from '@vandrel/shared'
import { rememberedEntries, type OfflineIndexEntry } from './searchIndex'

/** Makes the time a tie-breaker that never outweighs a point. */
const SEEN_AT_SHARE = 1e15

export interface OfflineSearchHit {
  entry: OfflineIndexEntry
  score: number
}

/** Finds entries that hold every word of the query, typing errors allowed; the best first. */
export function searchOffline(
  query: string,
  vocabulary: readonly string[] = [],
  limit = 30,
): OfflineSearchHit[] {
  // Also as it was written: "Konto" must find a "Kontoauszug" though the firm has a "Kontor" as well.
  const readings = [...new Set([query, correctQuery(query, vocabulary).query])].map(termsOf)

  const hits: OfflineSearchHit[] = []
  for (const entry of rememberedEntries()) {
    const points = Math.max(...readings.map((terms) => pointsOf(entry, terms)))
    if (points > 0) hits.push({ entry, score: points + entry.seenAt / SEEN_AT_SHARE })
  }
  return hits.sort((a, b) => b.score - a.score).slice(0, limit)
}

/** 0 as soon as one term is missing. A word in the title counts twice. */
function pointsOf(entry: OfflineIndexEntry, terms: string[]) {
  const { title, text } = searchWords(entry)
  let points = 0
  for (const term of terms) {
    const best = Math.max(2 * scoreTerm(term, title), scoreTerm(term, text))
    if (best === 0) return 0
    points += best
  }
  return points
}

/** 3 for the word itself, 2 for a word that begins with the term, 1 for one that was nearly typed. */
function scoreTerm(term: string, words: string[]) {
  if (words.includes(term)) return 3
  if (words.some((word) => word.startsWith(term))) return 2
  const typos = allowedTypos(term.length)
  const isNear = (word: string) =>
    boundedEditDistance(term, word.slice(0, term.length + typos), typos) <= typos
  return typos > 0 && words.some(isNear) ? 1 : 0
}

const wordsOf = (text: string) => normalizeSearchText(text).split(' ')
const termsOf = (query: string) => wordsOf(query).filter((term) => term.length >= 2)

/** Searches run with every key press: each entry is taken apart once. */
const takenApart = new WeakMap<OfflineIndexEntry, { title: string[]; text: string[] }>()

function searchWords(entry: OfflineIndexEntry) {
  let words = takenApart.get(entry)
  if (!words) {
    words = { title: wordsOf(entry.title), text: wordsOf(String(entry.text ?? '')) }
    takenApart.set(entry, words)
  }
  return words
}
