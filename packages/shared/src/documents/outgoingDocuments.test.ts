/*
 * Checks that only an exact id is accepted: case matters, and a type code isn't one.
 */
import { expect, it } from 'vitest'
import { isOutgoingDocKind } from './outgoingDocuments'

it.each([
  ['stornorechnung', true],
  ['Rechnung', false],
  ['', false],
  [380, false],
])('%j is a kind of outgoing document: %s', (value, known) => {
  expect(isOutgoingDocKind(value)).toBe(known)
})
