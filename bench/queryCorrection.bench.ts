import { correctQuery } from '@vandrel/shared'
import type { Measurement } from './measurement'

/** A long search against the largest vocabulary a device keeps. */
export default async function (): Promise<Measurement[]> {
  const vocabulary = Array.from({ length: 2_000 }, (_, index) => germanWord(index))
  // Two letters changed places, as in a hurry: most words are missed by one or two letters.
  const query = Array.from({ length: 20 }, (_, index) => misspell(germanWord(index * 97))).join(' ')

  const times = Array.from({ length: 60 }, () => {
    const start = performance.now()
    correctQuery(query, vocabulary)
    return performance.now() - start
  })
  const warm = times.slice(10).sort((a, b) => a - b)
  return [
    {
      what: 'Correct 20 words against a vocabulary of 2,000 (median)',
      value: warm[warm.length >> 1] ?? NaN,
      unit: 'ms',
      limit: 5,
    },
    { what: 'The same, first run of the page', value: times[0] ?? NaN, unit: 'ms' },
  ]
}

const FRONTS = ['Bau', 'Elektro', 'Stadt', 'Garten', 'Heizungs', 'Metall', 'Brücken', 'Nord', 'Holz', 'Glas']
const MIDDLES = [
  'technik',
  'werke',
  'service',
  'planung',
  'handel',
  'logistik',
  'montage',
  'pflege',
  'bau',
  'schutz',
]
const ENDS = [
  'Köln',
  'müller',
  'schmidt',
  'berg',
  'hausen',
  'gruppe',
  'union',
  'partner',
  'kontor',
  'verbund',
]

/** A different compound for each number below 10,000. */
function germanWord(index: number): string {
  const digit = (place: number) => Math.floor(index / 10 ** place) % 10
  return `${FRONTS[digit(0)]}${MIDDLES[digit(1)]}${ENDS[digit(2)]?.toLowerCase()}${'aeiou'[digit(3)]}`
}

function misspell(word: string): string {
  return `${word.slice(0, 4)}${word[5]}${word[4]}${word.slice(6)}`
}
