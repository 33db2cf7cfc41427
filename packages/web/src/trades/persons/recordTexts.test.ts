/*
 * Pins the wording and colour of remaining days on both sides of each threshold, and the reading
 * of typed languages as codes.
 */
import { expect, it } from 'vitest'
import { dueText, dueTone, languageCode } from './recordTexts'

it.each([
  [-2, 'rose', 'seit 2 Tagen abgelaufen'],
  [-1, 'rose', 'seit 1 Tag abgelaufen'],
  [0, 'yellow', 'läuft heute ab'],
  [1, 'yellow', 'noch 1 Tag'],
  [30, 'yellow', 'noch 30 Tage'],
  [31, 'gray', 'noch 31 Tage'],
])('tells what is due in %i days', (daysLeft, tone, text) => {
  expect([dueTone({ daysLeft }), dueText({ daysLeft })]).toEqual([tone, text])
})

// A name without a two-letter code, such as "Dari", comes back in lower case.
it.each([
  ['uk', 'uk'],
  ['Uk ', 'uk'],
  ['Ukrainisch', 'uk'],
  ['Rumänisch', 'ro'], // the first code with this name is an old one
  ['Dari', 'dari'],
  ['', ''],
])('takes %j for the language %j', (typed, code) => expect(languageCode(typed)).toBe(code))
