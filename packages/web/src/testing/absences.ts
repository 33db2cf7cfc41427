/*
 * Builds complete sample objects around absences for tests. Defaults come first and the caller's
 * details are spread over them, so a nested list or object is replaced as a whole, not merged. The
 * samples share their people and dates: the team's range holds the default absence, and it
 * overlaps with Leyla's on 2 April. Hers counts 4 days, because the weekend and both holidays fall
 * out of 2 to 9 April.
 */
import type { Absence, AbsenceBalance, AbsenceProfile, TeamAbsenceRange } from '@vandrel/shared/wire/absences'

/**
 * Tuesday to Thursday, both included, which makes the 3 days.
 */
export const absenceOf = (details: Partial<Absence> = {}): Absence => ({
  id: 'a1',
  userId: 'jonas',
  person: { name: 'Jonas Brand' },
  kind: 'vacation',
  status: 'approved',
  start: '2026-03-31',
  end: '2026-04-02',
  startHalf: false,
  endHalf: false,
  openEnded: false,
  days: 3,
  note: '',
  substitute: null,
  decidedBy: null,
  decidedAt: null,
  decisionNote: null,
  masked: false,
  canDecide: false,
  canCancel: false,
  canEdit: false,
  ...details,
})

/** Two weeks around Easter 2026, as the owner sees them. */
export const teamRangeOf = (details: Partial<TeamAbsenceRange> = {}): TeamAbsenceRange => ({
  from: '2026-03-30',
  to: '2026-04-12',
  people: [
    { userId: 'miriam', name: 'Miriam Kessler', isMe: true, nonWorkdays: [] },
    { userId: 'jonas', name: 'Jonas Brand', isMe: false, nonWorkdays: [] },
    { userId: 'leyla', name: 'Leyla Demir', isMe: false, nonWorkdays: ['2026-04-10'] },
  ],
  items: [
    absenceOf(),
    absenceOf({
      id: 'a2',
      userId: 'leyla',
      person: { name: 'Leyla Demir' },
      status: 'requested',
      start: '2026-04-02',
      end: '2026-04-09',
      days: 4,
    }),
  ],
  holidays: [
    { date: '2026-04-03', name: 'Karfreitag' },
    { date: '2026-04-06', name: 'Ostermontag' },
  ],
  overlaps: [
    { date: '2026-04-02', count: 2, warn: true, people: [{ name: 'Jonas Brand' }, { name: 'Leyla Demir' }] },
  ],
  canManage: true,
  visibility: 'vacation_visible',
  ...details,
})

/**
 * The numbers agree: 30 + 2 - 4 - 12.5 = 15.5 remaining. Nothing is computed here, so whoever
 * overrides one of them has to pass a fitting `remaining` too.
 */
export const balanceOf = (details: Partial<AbsenceBalance> = {}): AbsenceBalance => ({
  userId: 'jonas',
  name: 'Jonas Brand',
  year: 2026,
  annualDays: 30,
  carryoverDays: 2,
  carryoverExpires: '2026-03-31',
  carryoverStatus: 'open',
  adjustmentDays: 0,
  adjustmentNote: '',
  taken: 4,
  planned: 12.5,
  requested: 0,
  sickCredited: 0,
  remaining: 15.5,
  needsReview: false,
  entitlementNote: '',
  belowLegalMinimum: false,
  legalMinimum: 20,
  noticeSentAt: null,
  longIllnessReview: false,
  contractClause: null,
  ...details,
})

/**
 * The person has no annual days of their own, yet 30 are in effect, the same number as in
 * `balanceOf`.
 */
export const absenceProfileOf = (details: Partial<AbsenceProfile> = {}): AbsenceProfile => ({
  userId: 'jonas',
  name: 'Jonas Brand',
  annualDays: null,
  effectiveAnnualDays: 30,
  weekdays: [1, 2, 3, 4, 5],
  state: null,
  stateName: 'Bayern',
  startDate: null,
  endDate: null,
  ...details,
})
