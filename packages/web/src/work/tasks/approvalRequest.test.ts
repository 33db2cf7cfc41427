import { expect, it } from 'vitest'
import { parseApprovalAmount } from './approvalRequest'

it.each([
  ['1.234,50 €', 1234.5],
  ['1.000.000', 1_000_000],
  ['12.5', 12.5],
  ['800,-', 800],
  [' ', null],
  ['-5', 'invalid'],
  ['zwölf', 'invalid'],
])('reads "%s" as %s', (typed, amount) => {
  expect(parseApprovalAmount(typed)).toBe(amount)
})
