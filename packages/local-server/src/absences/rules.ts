import {
  ABSENCE_POLICY_DEFAULTS,
  DEFAULT_FEDERAL_STATE,
  federalStateName,
  holidayOn,
  todayIso,
  weekdayOf,
} from '@vandrel/shared'
import type { AbsencePolicy, AbsenceProfile, ProfileChanges } from '@vandrel/shared/wire/absences'
import { companyOf } from '../company/company'
import { everybody, firmTable, type Firm } from '../core/session'
import { currentMembership, type Account } from '../core/tenants'
import { colleaguesOf, formerColleaguesOf } from '../people/colleagues'

/** One record per firm, under the firm's id. */
export const policies = firmTable<AbsencePolicy & { id: string }>('absencePolicy', { visibleTo: everybody })

/** Under the person's id. */
export const profiles = firmTable<ProfileChanges & { id: string }>('absenceProfiles', {
  visibleTo: everybody,
})

export const FULL_TIME: ProfileChanges = {
  annualDays: null,
  weekdays: [1, 2, 3, 4, 5],
  state: null,
  startDate: null,
  endDate: null,
}

export function policyOf(firm: Firm): AbsencePolicy {
  const { id: _id, ...saved } = policies(firm).get(firm.tenant.id) ?? { id: '' }
  return { ...ABSENCE_POLICY_DEFAULTS, updatedAt: null, ...saved }
}

export function profileOf(firm: Firm, userId: string): ProfileChanges {
  const { id: _id, ...saved } = profiles(firm).get(userId) ?? { id: '' }
  return { ...FULL_TIME, ...saved }
}

/** Whose holidays count for a person, or for the firm. */
export const stateOf = (firm: Firm, profile = FULL_TIME) =>
  profile.state ?? companyOf(firm).state ?? DEFAULT_FEDERAL_STATE

/** Tells of a day whether the person would work on it. */
export function workdayTest(firm: Firm, userId: string) {
  const profile = profileOf(firm, userId)
  const state = stateOf(firm, profile)
  return (day: string) => profile.weekdays.includes(weekdayOf(day)) && !holidayOn(day, state)
}

/** Those who can be away: everybody but guests. With a day in the past, also those who have left since. */
export function staffOf(firm: Firm, since = todayIso()): (Account & { lastDay?: string })[] {
  return [...colleaguesOf(firm), ...formerColleaguesOf(firm)].flatMap(({ account, membership }) => {
    const { role, accessUntil: lastDay } = membership
    if (role === 'guest') return []
    if (currentMembership(firm.server, firm.tenant.id, account.id)) return account
    return lastDay && lastDay > since ? { ...account, name: `${account.name} (ausgeschieden)`, lastDay } : []
  })
}

export function describeProfile(firm: Firm, { id, name }: Account): AbsenceProfile {
  const profile = profileOf(firm, id)
  return {
    ...profile,
    userId: id,
    name,
    effectiveAnnualDays:
      profile.annualDays ?? (policyOf(firm).defaultAnnualDays * profile.weekdays.length) / 5,
    stateName: federalStateName(stateOf(firm, profile)) ?? '',
  }
}
