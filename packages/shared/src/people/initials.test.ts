/*
 * Covers surplus and non-breaking blanks, a single word, an emoji and an empty name.
 */
import { expect, it } from 'vitest'
import { initials } from './initials'

it.each([
  ['Nord Bau GmbH', 'NB'],
  ['  anna\u00a0 öztürk ', 'AÖ'],
  ['Werkstatt', 'W'],
  ['😀 Laden', '😀L'],
  ['', ''],
])('shortens "%s" to "%s"', (name, letters) => {
  expect(initials(name)).toBe(letters)
})
