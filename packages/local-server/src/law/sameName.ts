import { allowedTypos, boundedEditDistance, normalizeSearchText } from '@vandrel/shared'

/** What firms and people bear beside their names. */
const ADDITIONS = new Set(
  (
    'gmbh mbh ag kg kgaa ohg gbr ug se eg ek ev e k v co partg mbb ltd inc fa firma und ' +
    'gesellschaft mit beschraenkter beschraenkt haftung haftungsbeschraenkt ' +
    'herr hr frau fr familie fam eheleute ehepaar dr prof dipl ing med jur rer nat phil mag'
  ).split(' '),
)

/** What sounds alike, so that "Meyer" finds "Maier", and "Filip Kramer" finds "Philipp Cramer". */
const SOUNDS: readonly [RegExp, string][] = [
  [/ph/g, 'f'],
  [/th|dt/g, 't'],
  [/tz/g, 'z'],
  [/ck|c(?!h)/g, 'k'],
  [/[ae][iy]/g, 'ei'],
  [/y/g, 'i'],
  [/(.)\1+/g, '$1'],
]

function wordsOf(name: string): string[] {
  // A name in another script is one word; it is the same or another, but never empty.
  const words = (normalizeSearchText(name) || name.toLowerCase().trim()).split(' ')
  const telling = words.filter((word) => !ADDITIONS.has(word))
  return telling.length > 0 ? telling : words
}

const soundOf = (word: string) =>
  SOUNDS.reduce((sound, [spelling, letter]) => sound.replace(spelling, letter), word)

function isNear(one: string, other: string) {
  if (one.length === 1 || other.length === 1) return one[0] === other[0] // "S. Nagel"
  const typos = allowedTypos(Math.max(one.length, other.length))
  return boundedEditDistance(soundOf(one), soundOf(other), typos) <= typos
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
  const isSame =
    shorter.toSorted().join(' ') === longer.toSorted().join(' ') || shorter.join('') === longer.join('')
  if (isSame) return 'same'
  const isContained = shorter.every((word) => longer.some((its) => isNear(word, its)))
  return isContained || isNear(shorter.join(''), longer.join('')) ? 'similar' : null
}
