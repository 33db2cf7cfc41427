/*
 * Checks the conversion between requests and euros in both directions, and the ranking of access
 * levels.
 */
import { expect, it } from 'vitest'
import { aiEurToRequests, aiRequestsToEur, complexAccessAllows } from './aiBudget'

it.each([
  [1000, 4],
  [1, 0.004],
  [3, 0.012],
  [0, 0],
])('%d requests are worth %d €', (requests, eur) => {
  expect(aiRequestsToEur(requests)).toBe(eur)
  expect(aiEurToRequests(eur)).toBe(requests)
})

it('buys no requests with less than nothing', () => {
  // At 0.004 € each, -3 € is -750 requests, which the lower bound lifts to 0.
  expect(aiEurToRequests(-3)).toBe(0)
})

it.each([
  ['admins', 'everyone', true],
  ['nobody', 'nobody', true],
  ['admins', 'nobody', false],
  ['everyone', 'admins', false],
] as const)('%s within %s: %s', (level, within, allowed) => {
  expect(complexAccessAllows(level, within)).toBe(allowed)
})
