import { allowedTypos, boundedEditDistance, normalizeSearchText } from './searchText'

export interface QueryCorrection {
  /** The word as it stood in the query. */
  from: string
  /** The word of the vocabulary that took its place. */
  to: string
}

export interface CorrectedQuery {
  query: string
  corrections: QueryCorrection[]
}

/** Replaces mistyped words of a search by the nearest words the firm uses. */
export function correctQuery(query: string, vocabulary: readonly string[]): CorrectedQuery {
  const words = wordsBySearchForm(vocabulary)
  const corrections: QueryCorrection[] = []

  const corrected = query.replace(/[\p{L}\p{Nd}][\p{L}\p{Nd}\p{M}]{3,}/gu, (from) => {
    const to = nearestWord(normalizeSearchText(from), words)
    if (to === undefined) return from
    corrections.push({ from, to })
    return to
  })
  return { query: corrected, corrections }
}

function wordsBySearchForm(vocabulary: readonly string[]): Map<string, string> {
  const words = new Map<string, string>()
  for (const entry of vocabulary) {
    for (const word of entry.split(/[\s,/()-]+/)) {
      const form = normalizeSearchText(word)
      if (form.length >= 4 && !words.has(form)) words.set(form, word.replace(/[.,;:]+$/, ''))
    }
  }
  return words
}

/** The first of the nearest words; undefined when the word is known already or none is near enough. */
function nearestWord(form: string, words: ReadonlyMap<string, string>): string | undefined {
  const tolerance = allowedTypos(form.length)
  if (tolerance === 0 || words.has(form)) return undefined

  let nearest: string | undefined
  let smallest = tolerance + 1
  for (const [candidate, word] of words) {
    const distance = boundedEditDistance(form, candidate, smallest - 1)
    if (distance >= smallest) continue
    nearest = word
    smallest = distance
    if (distance === 1) break
  }
  return nearest
}
