import {
  daysBetween,
  formatNumber,
  lapsingLeave,
  localDayOf,
  monthLength,
  periodDayIso,
  statutoryLeaveDays,
  todayIso,
} from '@vandrel/shared'
import type {
  AbsenceBalance,
  BalanceChanges,
  CarryoverStatus,
  ProfileChanges,
} from '@vandrel/shared/wire/absences'
import { firmTable, ownerAndAdmins, wholeFirm, type Firm } from '../core/session'
import type { Account } from '../core/tenants'
import { absences, countedDays, isCertified, sumOf, touches, type StoredAbsence } from './absences'
import { describeProfile, policyOf } from './rules'

/** What was entered by hand for a person and a year; the rest of a balance is reckoned. */
interface LeaveAccount extends Omit<BalanceChanges, 'carryoverDays' | 'carryoverExpires'> {
  id: string
  /** Null: what was left of the year before. */
  carryoverDays: number | null
  /** Missing: the end of March. Null: never. */
  carryoverExpires?: string | null
  /** Kept as proof, each with the day by which it asked to take the leave. */
  notices: { sentAt: string; text: string; deadline?: string }[]
}

const keyOf = (userId: string, year: number) => `${userId}:${year}`

const leaveAccounts = firmTable<LeaveAccount>('leaveAccounts', {
  visibleTo(session) {
    const isTheirs = ownerAndAdmins(session)
    return ({ id }) => isTheirs({ userId: id.split(':')[0]! })
  },
})

function leaveAccountOf(firm: Firm, userId: string, year: number): LeaveAccount {
  const id = keyOf(userId, year)
  return (
    leaveAccounts(firm).get(id) ?? {
      id,
      carryoverDays: null,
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
const givesLeaveBack = (absence: StoredAbsence, day: string) =>
  absence.kind === 'sick' &&
  absence.status === 'reported' &&
  isCertified(absence) &&
  touches(absence, day, day) &&
  day <= (absence.certifiedUntil ?? day)

function monthsEmployed({ startDate, endDate }: ProfileChanges, y: number): number {
  return Array.from({ length: 12 }, (_, index) => index + 1).filter(
    (m) =>
      (!startDate || startDate <= periodDayIso({ y, m, d: 1 })) &&
      (!endDate || endDate >= periodDayIso({ y, m, d: monthLength(y, m) })),
  ).length
}

/** What was left of a year. Nothing is known of those before the firm or the person came, nor of those yet to begin. */
function leftOf(firm: Firm, person: Account, year: number) {
  const came = [firm.tenant, person].map(({ createdAt }) => localDayOf(createdAt)).sort()[1]!
  if (year < Number(came.slice(0, 4)) || year > Number(todayIso().slice(0, 4))) return 0

  const { remaining, annualDays } = balanceOf(firm, person, year, `${year}-12-31`)
  const start = [describeProfile(firm, person).startDate ?? '', `${year}-01-01`].sort()[1]!
  const { carryoverDays, adjustmentDays } = leaveAccountOf(firm, person.id, year)
  const isEntered =
    carryoverDays !== null ||
    adjustmentDays < 0 ||
    leaveDays(firm, person.id, 'approved').some(({ day }) => start <= day && day < came)
  // Whoever comes late in the year has taken leave that isn't known here. Until somebody enters it, their share is.
  const takenBefore =
    came > start && !isEntered
      ? (annualDays * daysBetween(start, came)) / daysBetween(start, `${year + 1}-01-01`)
      : 0
  return Math.max(0, remaining - Math.round(takenBefore))
}

function carryoverOf(firm: Firm, person: Account, year: number) {
  const account = leaveAccountOf(firm, person.id, year)
  const carryoverDays = account.carryoverDays ?? leftOf(firm, person, year - 1)
  const { carryoverExpires = carryoverDays > 0 ? `${year}-03-31` : null } = account
  return { carryoverDays, carryoverExpires }
}

/** Leave from the year before lapses only if the person was told in time, which may have been in that year. */
function wasTold(firm: Firm, userId: string, year: number, lapsesOn: string) {
  return [year - 1, year].some((one) => {
    const { notices, carryoverExpires } = leaveAccountOf(firm, userId, one)
    // The first ones were kept without the day that they name.
    const namedThen = carryoverExpires ?? `${one + 1}-03-31`
    return notices.some(
      ({ sentAt, deadline = namedThen }) => deadline === lapsesOn && todayIso(new Date(sentAt)) <= lapsesOn,
    )
  })
}

/** Keeps the notice. Leave that had not lapsed for want of one may now be taken until the day that it names. */
export function keepNotice(firm: Firm, person: Account, year: number, text: string) {
  const balance = balanceOf(firm, person, year)
  const { deadline } = lapsingLeave(balance, todayIso())
  changeLeaveAccount(firm, person.id, year, {
    notices: [
      ...leaveAccountOf(firm, person.id, year).notices,
      { sentAt: new Date().toISOString(), text, deadline },
    ],
    ...(balance.carryoverStatus === 'forfeit_unclear' && { carryoverExpires: deadline }),
  })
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

/** `on`: the day whose state is asked for. */
export function balanceOf(firm: Firm, person: Account, year: number, on = todayIso()): AbsenceBalance {
  const { id: _id, notices, ...entered } = leaveAccountOf(firm, person.id, year)
  const entitlement = entitlementOf(firm, person, year)

  const inYear = ({ day }: { day: string }) => day.startsWith(`${year}-`)
  const approved = leaveDays(firm, person.id, 'approved').filter(inYear)
  const theirs = absences(wholeFirm(firm)).where('userId', person.id)
  const spent = approved.filter(({ day }) => !theirs.some((absence) => givesLeaveBack(absence, day)))
  const taken = sumOf(approved.filter(({ day }) => day <= on))

  const { adjustmentDays, longIllnessReview } = entered
  const { carryoverDays, carryoverExpires } = carryoverOf(firm, person, year)
  const unused =
    carryoverDays - sumOf(spent.filter(({ day }) => !carryoverExpires || day <= carryoverExpires))
  function carryoverStatusNow(): CarryoverStatus {
    if (carryoverDays === 0) return 'none'
    if (unused <= 0) return 'used'
    if (!carryoverExpires || longIllnessReview || on <= carryoverExpires) return 'open'
    return wasTold(firm, person.id, year, carryoverExpires) ? 'forfeit_documented' : 'forfeit_unclear'
  }
  const carryoverStatus = carryoverStatusNow()
  const forfeited = carryoverStatus === 'forfeit_documented' ? unused : 0

  return {
    userId: person.id,
    name: person.name,
    year,
    ...entered,
    carryoverDays,
    carryoverExpires,
    ...entitlement,
    carryoverStatus,
    carryoverLeft: Math.max(0, unused),
    taken,
    planned: sumOf(approved) - taken,
    requested: sumOf(leaveDays(firm, person.id, 'requested').filter(inYear)),
    sickCredited: sumOf(approved) - sumOf(spent),
    remaining: entitlement.annualDays + carryoverDays + adjustmentDays - forfeited - sumOf(spent),
    noticeSentAt: notices.at(-1)?.sentAt ?? null,
  }
}
