import { allowedTypos, boundedEditDistance, normalizeSearchText } from '@vandrel/shared'

/** What firms and people bear beside their names. */
const ADDITIONS = /^(gmbh|mbh|ag|kg|ohg|gbr|ug|se|ek|ev|e|k|v|co|haftungsbeschraenkt|und|herr|frau|dr|prof)$/

function wordsOf(name: string): string[] {
  const words = normalizeSearchText(name).split(' ')
  const telling = words.filter((word) => !ADDITIONS.test(word))
  return telling.length > 0 ? telling : words
}

function isNear(one: string, other: string) {
  const typos = allowedTypos(Math.max(one.length, other.length))
  return boundedEditDistance(one, other, typos) <= typos
}

/**
 * Compares names of people and firms. `similar` are different spellings, and names of which one only says more:
 * "Nagel" and "Sabine Nagel".
 */
export function compareNames(one: string, other: string): 'same' | 'similar' | null {
  const [shorter, longer] = [wordsOf(one), wordsOf(other)].sort((a, b) => a.length - b.length) as [
    string[],
    string[],
  ]
  if (shorter.toSorted().join(' ') === longer.toSorted().join(' ')) return 'same'
  return shorter.every((word) => longer.some((its) => isNear(word, its))) ? 'similar' : null
}
