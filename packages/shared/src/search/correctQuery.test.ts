/*
 * Runs `correctQuery` against a small vocabulary and checks both the corrected query and the list
 * of replaced words. Words are compared by search form, so "MUELLER" already counts as known and
 * stays as typed.
 */
import { expect, it } from 'vitest'
import { correctQuery } from './correctQuery'

const vocabulary = [
  'Stadtwerke Nord',
  'Elektro-Haus',
  'Müller, Söhne (Köln)',
  'Halle',
  'Hallo',
  'Bürobedarf:',
]

// "bürobedraf" takes both typos its length allows, because two swapped letters count as two
// substitutions.
it.each([
  ['stadwerke rechnung', 'Stadtwerke rechnung', [['stadwerke', 'Stadtwerke']]],
  ['elektro', 'elektro', []],
  ['MUELLER  söhme?', 'MUELLER  Söhne?', [['söhme', 'Söhne']]],
  ['hallx', 'Halle', [['hallx', 'Halle']]], // as near as Hallo, but first in the vocabulary
  ['hallo', 'hallo', []],
  ['nort', 'nort', []], // too short to guess at
  ['bürobedraf', 'Bürobedarf', [['bürobedraf', 'Bürobedarf']]],
  ['Mu\u0308ler', 'Müller', [['Mu\u0308ler', 'Müller']]],
  ['zzzzzzzzz', 'zzzzzzzzz', []],
])('searches for "%s" as "%s"', (query, corrected, corrections) => {
  expect(correctQuery(query, vocabulary)).toEqual({
    query: corrected,
    corrections: corrections.map(([from, to]) => ({ from, to })),
  })
})

it('leaves the query alone without a vocabulary', () => {
  // Neither entry has four letters, so there is no word to compare with.
  expect(correctQuery('stadwerke', ['', 'abc'])).toEqual({ query: 'stadwerke', corrections: [] })
})
