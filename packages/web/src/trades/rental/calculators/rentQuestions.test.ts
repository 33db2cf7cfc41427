/*
 * Checks how typed rents and indices become a question for the server, and that unreadable input
 * becomes a message instead.
 */
import { expect, it } from 'vitest'
import { indexRentQuestion, percentText, rentIncreaseQuestion } from './rentQuestions'

const increase = {
  ...{ current: '1.000', threeYearsAgo: '', wish: '1.150', usual: '', cap: 20 as const },
  ...{ since: '2024-01-01', arrival: null },
}

it('takes an empty rent of three years ago for the current one', () => {
  expect(rentIncreaseQuestion(increase)).toEqual({
    ...{ aktuelle: 1000, vor3Jahren: 1000, wunsch: 1150, vergleichsmiete: null },
    ...{ kappungProzent: 20, seit: '2024-01-01' },
  })
  // Unlike the call above, a given arrival adds "zugang"; without one the key is missing
  // altogether.
  expect(rentIncreaseQuestion({ ...increase, threeYearsAgo: '900 €', arrival: '2026-03-12' })).toMatchObject({
    vor3Jahren: 900,
    zugang: '2026-03-12',
  })
})

it.each([
  [{ threeYearsAgo: 'neunhundert' }, 'vor 3 Jahren'],
  [{ usual: 'etwa 900' }, 'Vergleichsmiete'],
  [{ wish: '' }, 'Wunschmiete'],
  [{ since: null }, 'Datum'],
])('asks nothing with %o', (typed, problem) => {
  // The result must be the message itself, a string that names the field at fault.
  expect(rentIncreaseQuestion({ ...increase, ...typed })).toContain(problem)
})

// The same point parts thousands in a rent: "1.000" is 1000 there, "117.425" stays 117.425 here.
it('reads a point in an index as its decimal mark', () => {
  const form = { current: '0', indexBefore: '117.425', indexNow: '121,2', since: '2024-01-01', arrival: '' }
  expect(indexRentQuestion(form)).toEqual({
    ...{ aktuelle: 0, altIndex: 117.425, neuIndex: 121.2, seit: '2024-01-01' },
  })
  expect(indexRentQuestion({ ...form, indexNow: '0' })).toContain('beide Indexstände')
})

// Rounds 3.1254 to three decimals, and adds no zeros to 3.
it('writes up to three decimals of a percentage', () => {
  expect([12.5, 3.1254, 3].map(percentText)).toEqual(['12,5', '3,125', '3'])
})
