/*
 * Checks both patterns at their edges: length, first character and alphabet.
 */
import { expect, it } from 'vitest'
import { CREDENTIAL_REF_PATTERN, STORAGE_ID_PATTERN } from './storageLocations'

it.each([
  ['nas-keller', true],
  ['2b', true],
  ['a'.repeat(40), true],
  ['a'.repeat(41), false],
  ['a', false],
  ['-nas', false],
  ['NAS', false],
  ['nas/..', false],
  ['nas\n', false],
])('%j can be the id of a storage location: %s', (id, valid) => {
  // Two to 40 characters fit. The line break fails because $ without the m flag matches only at
  // the very end.
  expect(STORAGE_ID_PATTERN.test(id)).toBe(valid)
})

it.each([
  ['NAS_KELLER', true],
  [`N${'1'.repeat(40)}`, true],
  [`N${'1'.repeat(41)}`, false],
  ['N', false],
  ['2FA', false],
  ['NAS-KELLER', false],
])('%j can name an access: %s', (name, valid) => {
  // Two to 41 characters fit, the leading letter included.
  expect(CREDENTIAL_REF_PATTERN.test(name)).toBe(valid)
})
