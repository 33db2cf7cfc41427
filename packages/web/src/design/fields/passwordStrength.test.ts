/*
 * Checks the rating from 0 to 3, by mixture and by length.
 */
import { expect, it } from 'vitest'
import { passwordStrength } from './passwordStrength'

// The sixteen small letters are of one class only and reach 3 by 16 >= 10 + 6.
it.each([
  ['', undefined, 0],
  ['abc', undefined, 1],
  ['abcdefghijk', undefined, 2],
  ['Abcdefghi1', undefined, 3],
  ['abcdefghijklmnop', undefined, 3],
  ['Grüße_12345', undefined, 3],
  ['grüße_grüße', undefined, 2], // neither umlauts nor the underscore are special characters
  ['ab1!', 4, 3],
])('rates "%s" with the minimum %s as %i', (password, minimum, strength) => {
  expect(passwordStrength(password, minimum)).toBe(strength)
})
