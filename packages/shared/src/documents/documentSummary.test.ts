/*
 * Pins the day under which a document is sorted.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectiveDate } from './documentSummary'

afterEach(() => vi.unstubAllEnvs())

it('sorts a paper without a date under the day on which it came here, not in UTC', () => {
  vi.stubEnv('TZ', 'Europe/Berlin')
  // Berlin is an hour ahead of UTC in winter: there it is already 00:30 on 1 January.
  const createdAt = '2026-12-31T23:30:00Z'
  expect(effectiveDate({ documentDate: null, createdAt })).toBe('2027-01-01')
  expect(effectiveDate({ documentDate: '2026-12-30', createdAt })).toBe('2026-12-30')
})
