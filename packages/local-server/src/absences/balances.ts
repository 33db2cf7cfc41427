import { formatNumber, monthLength, periodDayIso, statutoryLeaveDays, todayIso } from '@vandrel/shared'
import type {
  AbsenceBalance,
  BalanceChanges,
  CarryoverStatus,
  ProfileChanges,
} from '@vandrel/shared/wire/absences'
import { firmTable, ownerAndAdmins, wholeFirm, type Firm } from '../core/session'
import type { Account } from '../core/tenants'
import { absences, countedDays, sumOf, touches, type StoredAbsence } from './absences'
import { describeProfile, policyOf } from './rules'

/** What was entered by hand for a person and a year; the rest of a balance is reckoned. */
interface LeaveAccount extends BalanceChanges {
  id: string
  /** Kept as proof. */
  notices: { sentAt: string; text: string }[]
}

const keyOf = (userId: string, year: number) => `${userId}:${year}`

const leaveAccounts = firmTable<LeaveAccount>('leaveAccounts', {
  visibleTo(session) {
    const isTheirs = ownerAndAdmins(session)
    return ({ id }) => isTheirs({ userId: id.split(':')[0]! })
  },
})

export function leaveAccountOf(firm: Firm, userId: string, year: number): LeaveAccount {
  const id = keyOf(userId, year)
  return (
    leaveAccounts(firm).get(id) ?? {
      id,
      carryoverDays: 0,
      carryoverExpires: null,
      adjustmentDays: 0,
      adjustmentNote: '',
      longIllnessReview: false,
      contractClause: null,
      notices: [],
    }
  )
}

export function changeLeaveAccount(firm: Firm, userId: string, year: number, changes: Partial<LeaveAccount>) {
  leaveAccounts(firm).put({ ...leaveAccountOf(firm, userId, year), ...changes })
}

/** The days of a person's leave in one state. */
export const leaveDays = (firm: Firm, userId: string, status: 'approved' | 'requested') =>
  absences(wholeFirm(firm))
    .where('userId', userId)
    .filter((absence) => absence.kind === 'vacation' && absence.status === status)
    .flatMap((absence) => countedDays(firm, absence))

/** Only one's own certified sickness gives leave back; a child's doesn't. */
const givesLeaveBack = ({ kind, status, certificateStatus }: StoredAbsence) =>
  kind === 'sick' && status === 'reported' && ['received', 'eau_retrieved'].includes(certificateStatus)

function monthsEmployed({ startDate, endDate }: ProfileChanges, y: number): number {
  return Array.from({ length: 12 }, (_, index) => index + 1).filter(
    (m) =>
      (!startDate || startDate <= periodDayIso({ y, m, d: 1 })) &&
      (!endDate || endDate >= periodDayIso({ y, m, d: monthLength(y, m) })),
  ).length
}

/** Leave from the year before lapses only if the person was told in time. */
function carryoverStatusOf(account: LeaveAccount, unused: number): CarryoverStatus {
  const { carryoverDays, carryoverExpires, longIllnessReview, notices } = account
  if (carryoverDays === 0) return 'none'
  if (unused <= 0) return 'used'
  if (!carryoverExpires || longIllnessReview || todayIso() <= carryoverExpires) return 'open'
  const wasTold = notices.some(({ sentAt }) => todayIso(new Date(sentAt)) <= carryoverExpires)
  return wasTold ? 'forfeit_documented' : 'forfeit_unclear'
}

function entitlementOf(firm: Firm, person: Account, year: number) {
  const profile = describeProfile(firm, person)
  const months = monthsEmployed(profile, year)
  const perWeek = profile.weekdays.length
  const forMonths = (days: number) => Math.round((days * months * 100) / 12) / 100
  const annualDays = forMonths(profile.effectiveAnnualDays)
  const legalMinimum = forMonths(statutoryLeaveDays(perWeek))
  const notes = [
    profile.annualDays === null && perWeek !== 5 && `Umgerechnet auf eine ${perWeek}-Tage-Woche.`,
    months < 12 &&
      `Anteilig: ${months} von 12 Monaten bei ${formatNumber(profile.effectiveAnnualDays)} Tagen im Jahr.`,
  ]
  return {
    annualDays,
    legalMinimum,
    belowLegalMinimum: annualDays < legalMinimum,
    needsReview: profile.annualDays === null && policyOf(firm).updatedAt === null,
    entitlementNote: notes.filter(Boolean).join(' '),
  }
}

export function balanceOf(firm: Firm, person: Account, year: number): AbsenceBalance {
  const account = leaveAccountOf(firm, person.id, year)
  const { id: _id, notices, ...entered } = account
  const entitlement = entitlementOf(firm, person, year)

  const inYear = ({ day }: { day: string }) => day.startsWith(`${year}-`)
  const approved = leaveDays(firm, person.id, 'approved').filter(inYear)
  const sicknesses = absences(wholeFirm(firm)).where('userId', person.id).filter(givesLeaveBack)
  const spent = approved.filter(({ day }) => !sicknesses.some((sickness) => touches(sickness, day, day)))
  const taken = sumOf(approved.filter(({ day }) => day <= todayIso()))

  const { carryoverDays, carryoverExpires, adjustmentDays } = entered
  const unused =
    carryoverDays - sumOf(spent.filter(({ day }) => !carryoverExpires || day <= carryoverExpires))
  const carryoverStatus = carryoverStatusOf(account, unused)
  const forfeited = carryoverStatus === 'forfeit_documented' ? unused : 0

  return {
    userId: person.id,
    name: person.name,
    year,
    ...entered,
    ...entitlement,
    carryoverStatus,
    taken,
    planned: sumOf(approved) - taken,
    requested: sumOf(leaveDays(firm, person.id, 'requested').filter(inYear)),
    sickCredited: sumOf(approved) - sumOf(spent),
    remaining: entitlement.annualDays + carryoverDays + adjustmentDays - forfeited - sumOf(spent),
    noticeSentAt: notices.at(-1)?.sentAt ?? null,
  }
}
