/*
 * Covers how two typed bounds are read and which complaint wins when several apply: "-5" with
 * "mehr" reports the unreadable maximum before the negative minimum.
 */
import { expect, it } from 'vitest'
import { amountText } from '@/papers/widgets/folders/folderChoices'
import { readAmountRange } from './amountRange'

it.each([
  ['', '', null],
  ['0', '0', null],
  ['viel', 'mehr', 'Bitte gib den Mindestbetrag als Zahl ein.'],
  ['-5', 'mehr', 'Bitte gib den Höchstbetrag als Zahl ein.'],
  ['-5', '', 'Bitte gib einen Betrag ab 0 € ein.'],
  ['', '1.000.000.000.001', 'Der Betrag ist zu groß.'],
  ['600', '500', 'Der Mindestbetrag ist größer als der Höchstbetrag.'],
])('judges the range from "%s" to "%s"', (min, max, problem) => {
  expect(readAmountRange(min, max).problem).toBe(problem)
})

// "1000,5" is read as 1000.5 and written as "1000,5" again; a blank bound becomes null and then an
// empty text.
it('shows a bound again so that it reads the same', () => {
  const { min, max } = readAmountRange('1000,5', ' ')
  expect([min, max]).toEqual([1000.5, null])
  expect([amountText(min), amountText(max)]).toEqual(['1000,5', ''])
})
