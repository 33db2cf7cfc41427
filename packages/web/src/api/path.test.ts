/*
 * Checks that an id fills exactly one segment of a path or is refused.
 */
import { expect, it } from 'vitest'
import { ApiError } from './errors'
import { path } from './path'

// The percent sign is encoded too, so "%2e" becomes "%252e" and can't turn into a dot.
it.each([
  ['a plain id', 'a1b2', '/api/documents/a1b2/file'],
  ['slashes and marks', '../x?y#z%2e', '/api/documents/..%2Fx%3Fy%23z%252e/file'],
  ['blanks and umlauts', 'ä b', '/api/documents/%C3%A4%20b/file'],
])('keeps %s in one segment', (_case, id, built) => {
  expect(path`/api/documents/${id}/file`).toBe(built)
})

it.each(['.', '..', ''])('refuses the id "%s", which would lead to another address', (id) => {
  expect(() => path`/api/documents/${id}`).toThrow(ApiError)
})
