/*
 * Pins the statutory leave for whole, fractional and out-of-range weeks, and keeps the approval
 * defaults in step with the table of absence kinds.
 */
import { expect, it } from 'vitest'
import { ABSENCE_KINDS, ABSENCE_POLICY_DEFAULTS, isSickKind, statutoryLeaveDays } from './absences'

it.each([
  [6, 24],
  [5, 20],
  [5.5, 24],
  [7, 24],
  [1, 4],
  [-2, 0],
])('grants for %d working days a week %d days of leave', (workdays, leave) => {
  expect(statutoryLeaveDays(workdays)).toBe(leave)
})

it('asks for approval where the kind says so, and never for sickness', () => {
  const needApproval = Object.entries(ABSENCE_KINDS).filter(([, kind]) => kind.needsApprovalDefault)
  // toEqual compares the order too, so the policy must list its kinds as ABSENCE_KINDS does.
  expect(needApproval.map(([id]) => id)).toEqual(ABSENCE_POLICY_DEFAULTS.approvalKinds)
  expect(needApproval.some(([id]) => isSickKind(id))).toBe(false)
  expect(Object.keys(ABSENCE_KINDS).filter(isSickKind)).toEqual(['sick', 'child_sick'])
})
