/*
 * Checks who may give or change roles, which addresses pass, how an invitation's remaining time is
 * worded and when an audit ends.
 */
import { describe, expect, it } from 'vitest'
import {
  assignableRoleOptions,
  auditorUntil,
  canManageMember,
  inviteExpiryText,
  inviteLabel,
  validateEmail,
} from './memberRoles'

it('lets nobody rise above the one who gives the role', () => {
  expect(assignableRoleOptions('admin').map(({ value }) => value)).toEqual(['admin', 'member', 'guest'])
  expect(assignableRoleOptions('member')).toEqual([])
  expect(canManageMember('admin', 'owner', false)).toBe(false)
  expect(canManageMember('admin', 'admin', false)).toBe(true)
  expect(canManageMember('owner', 'owner', true)).toBe(false)
})

it.each([
  ['  ', true],
  [' anna@hof.example ', true],
  ['anna@hof', false],
  ['anna @hof.example', false],
])('tests the address "%s"', (email, isFine) => {
  expect(validateEmail(email) === undefined).toBe(isFine)
})

describe('an invitation', () => {
  // Handing in a fixed present keeps the results independent of the clock. Part days are rounded
  // up: the 36 hours to the last date below count as 2 days, half an hour as 1.
  const now = Date.parse('2026-05-04T12:00:00Z')

  it.each([
    ['2026-05-04T12:30:00Z', 'gilt noch 1 Tag'],
    ['2026-05-03T12:00:00Z', 'läuft heute ab'],
    ['2026-05-06T00:00:00Z', 'gilt noch 2 Tage'],
  ])('until %s „%s“', (expiresAt, text) => {
    expect(inviteExpiryText(expiresAt, now)).toBe(text)
  })

  it('bears its address, or the role when it is only a link', () => {
    expect(inviteLabel({ email: null, role: 'member' })).toBe('Link für Mitarbeiter')
  })
})

it('ends an audit 30 days later, over the turn of the year', () => {
  // Months count from 0 in the Date constructor, so 11 is December; 30 days after the 15th is 14
  // January.
  expect(auditorUntil(new Date(2026, 11, 15))).toBe('2027-01-14')
})
