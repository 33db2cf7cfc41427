/*
 * Runs the search over three actions to pin down its order and its folding of letters.
 */
import { expect, it } from 'vitest'
import { searchActions } from './searchActions'

const ACTIONS = [
  { title: 'Mahnen', description: 'Offene Rechnungen anmahnen', category: 'geld' },
  { title: 'Rechnungen prüfen', description: '', category: 'geld' },
  { title: 'Straße sperren', description: '', category: 'bau' },
]

// For "rech", "Rechnungen prüfen" leads by its title; "Mahnen" matches only in its description.
it.each([
  ['', ['Mahnen', 'Rechnungen prüfen', 'Straße sperren']],
  ['rech', ['Rechnungen prüfen', 'Mahnen']],
  ['PRUF', ['Rechnungen prüfen']],
  ['strasse bau', ['Straße sperren']],
  ['urlaub', []],
])('finds for %j', (query, titles) => {
  expect(searchActions(ACTIONS, query).map(({ title }) => title)).toEqual(titles)
})
