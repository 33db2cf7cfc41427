import { expect, it } from 'vitest'
import { totpCode, totpMatches } from './totp'

// The published test vectors, cut to six digits; their secret is the ASCII text 12345678901234567890.
const SECRET = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ'

it.each([
  [59, '287082'],
  [1111111109, '081804'],
  [1234567890, '005924'],
  [20000000000, '353130'],
])('gives the published code of second %i', (seconds, code) => {
  expect(totpCode(SECRET, seconds * 1000)).toBe(code)
})

it('accepts the neighbouring steps and nothing beyond them', () => {
  const now = 1_800_000_015_000
  const accepted = [-2, -1, 0, 1, 2].map((step) =>
    totpMatches(SECRET, totpCode(SECRET, now + step * 30_000), now),
  )
  expect(accepted).toEqual([false, true, true, true, false])
})
