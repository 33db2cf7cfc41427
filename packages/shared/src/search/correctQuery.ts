import { normalizeSearchText } from './searchText'
import { allowedTypos, boundedEditDistance } from './typos'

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
  const known = knownWords(vocabulary)
  const words = [...known.values()]
  const corrections: QueryCorrection[] = []

  const corrected = query.replace(/[\p{L}\p{Nd}][\p{L}\p{Nd}\p{M}]{3,}/gu, (from) => {
    const form = normalizeSearchText(from)
    const to = known.has(form) ? undefined : nearestWord(form, words)?.written
    if (to === undefined) return from
    corrections.push({ from, to })
    return to
  })
  return { query: corrected, corrections }
}

interface KnownWord {
  form: string
  /** As the vocabulary writes it. */
  written: string
  letters: number
}

/** The words of the vocabulary by their search form. */
function knownWords(vocabulary: readonly string[]): Map<string, KnownWord> {
  const known = new Map<string, KnownWord>()
  for (const entry of vocabulary) {
    for (const word of entry.split(/[\s,/()-]+/)) {
      const form = normalizeSearchText(word)
      if (form.length < 4 || known.has(form)) continue
      known.set(form, { form, written: word.replace(/[.,;:]+$/, ''), letters: letterSet(form) })
    }
  }
  return known
}

/** The first of the nearest words, if one is near enough. */
function nearestWord(form: string, words: readonly KnownWord[]): KnownWord | undefined {
  const letters = letterSet(form)
  let nearest: KnownWord | undefined
  let bound = allowedTypos(form.length)

  for (const word of words) {
    if (bound === 0) break
    // An edit takes away one letter and adds another at most: this rules out nearly all words at once.
    if (countBits(letters ^ word.letters) > 2 * bound) continue
    const distance = boundedEditDistance(form, word.form, bound)
    if (distance > bound) continue
    nearest = word
    bound = distance - 1 // only a nearer word can still win
  }
  return nearest
}

/** Which letters occur in a search form, one bit each (some share a bit). */
function letterSet(form: string): number {
  let letters = 0
  for (let index = 0; index < form.length; index++) letters |= 1 << (form.charCodeAt(index) & 31)
  return letters
}

function countBits(bits: number): number {
  let count = 0
  for (let rest = bits; rest !== 0; rest &= rest - 1) count++
  return count
}
