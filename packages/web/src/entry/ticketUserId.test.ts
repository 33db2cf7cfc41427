/*
 * Builds tickets whose first part is unpadded base64 of JSON, and checks that unreadable ones give
 * null instead of throwing.
 */
import { expect, it } from 'vitest'
import { ticketUserId } from './ticketUserId'

const ticket = (content: unknown) => `${btoa(JSON.stringify(content)).replace(/=+$/, '')}.signature`

it.each([
  ['names its user', ticket({ u: 'u-17', exp: 1 }), 'u-17'],
  ['names nobody', ticket({ exp: 1 }), null],
  ['is no record', 'x.y.z', null],
  ['is empty', '', null],
])('reads a ticket that %s', (_case, text, userId) => {
  expect(ticketUserId(text)).toBe(userId)
})
