import {
  addDays,
  addMonths,
  daysBetween,
  formatEur,
  holidayOn,
  isWeekend,
  todayIso,
  toEuros,
} from '@vandrel/shared'
import type { RentAccountMonth } from '@vandrel/shared/wire/rental'
import { stateOf } from '../absences/rules'
import { payments } from '../billing/payments'
import type { Firm, Session } from '../core/session'
import { logged } from '../protection/auditChain'
import { allContracts, monthOf, type RentCents, type StoredContract } from './contracts'

/** A tenancy that was entered this soon after its start is known from its first month on. */
const LATE_ENTRY_MONTHS = 3
/** § 556b Abs. 1 BGB */
const WORKDAYS_TO_PAY = 3

export const monthAfter = (month: string, months = 1) => monthOf(addMonths(`${month}-01`, months))

const firstDay = (month: string) => `${month}-01`
const lastDay = (month: string) => addDays(firstDay(monthAfter(month)), -1)

/** What is owed for a month: a part of the rent where the tenancy covers only a part of the month. */
export function dueIn(contract: StoredContract, month: string): RentCents {
  const { beginn, ende, rents } = contract
  const from = beginn > firstDay(month) ? beginn : firstDay(month)
  const to = ende && ende < lastDay(month) ? ende : lastDay(month)
  const days = Math.max(0, daysBetween(from, to) + 1)
  const rent = rents.findLast((one) => one.from <= month) ?? rents[0]!
  const share = (cents: number) =>
    Math.round((cents * days) / (daysBetween(firstDay(month), lastDay(month)) + 1))
  // Rounded as one, for so much is asked of the tenant.
  const advanceCents = share(rent.advanceCents)
  return { advanceCents, baseCents: share(rent.baseCents + rent.advanceCents) - advanceCents }
}

export const owedIn = (contract: StoredContract, month: string) => {
  const { baseCents, advanceCents } = dueIn(contract, month)
  return baseCents + advanceCents
}

export const paidIn = (firm: Firm, { id }: StoredContract, month: string) =>
  payments(firm)
    .where('contractId', id)
    .reduce((sum, payment) => sum + (payment.month === month ? payment.cents : 0), 0)

/** This month, or the next one where the tenant has paid this month's rent as it was owed. */
export function openMonthOf(firm: Firm, contract: StoredContract): string {
  const month = monthOf(todayIso())
  return paidIn(firm, contract, month) === owedIn(contract, month) ? monthAfter(month) : month
}

/** Books what a tenant has paid for a month; below zero it takes something back. */
export const bookRent = (
  session: Session,
  { id, mieter }: StoredContract,
  month: string,
  cents: number,
  bookingId: string | null = null,
) =>
  logged(session, `Miete ${month} von ${mieter}: ${formatEur(toEuros(cents))} gebucht`, () =>
    payments(session).add({ documentId: null, bookingId, cents, contractId: id, month }),
  )

/** The third workday, for which a Saturday doesn't count. */
function dueDay(firm: Firm, { beginn }: StoredContract, month: string): string {
  const state = stateOf(firm)
  let day = addDays(beginn > firstDay(month) ? beginn : firstDay(month), -1)
  for (let workdays = 0; workdays < WORKDAYS_TO_PAY;) {
    day = addDays(day, 1)
    if (!isWeekend(day) && !holidayOn(day, state)) workdays += 1
  }
  return day
}

/** The month from which on a tenancy's rents are known. */
export function knownSince({ beginn, listedOn }: StoredContract): string {
  const [start, entry] = [monthOf(beginn), monthOf(listedOn)]
  return start >= monthAfter(entry, -LATE_ENTRY_MONTHS) ? start : entry
}

/** The months whose rent is known to be owed or paid, the oldest first. Nothing is owed for those that nobody kept. */
function monthsOf(firm: Firm, contract: StoredContract): string[] {
  const since = knownSince(contract)
  const booked = new Set(
    payments(firm)
      .where('contractId', contract.id)
      .map(({ month }) => month!),
  )
  const paid = [...booked].filter((month) => paidIn(firm, contract, month) !== 0).sort()
  const today = monthOf(todayIso())
  const end = contract.ende && monthOf(contract.ende) < today ? monthOf(contract.ende) : today
  const last = paid.length > 0 && paid.at(-1)! > end ? paid.at(-1)! : end
  const months = paid.filter((month) => month < since)
  for (let month = since; month <= last; month = monthAfter(month)) months.push(month)
  return months
}

export interface Account {
  months: RentAccountMonth[]
  /** All that is overdue, less what was paid too much elsewhere. */
  arrearsCents: number
}

export function accountOf(firm: Firm, contract: StoredContract): Account {
  const today = todayIso()
  const rows = monthsOf(firm, contract).map((month) => {
    const [sollCents, istCents] = [owedIn(contract, month), paidIn(firm, contract, month)]
    return {
      month,
      faellig: dueDay(firm, contract, month),
      sollCents,
      istCents,
      offenCents: sollCents - istCents,
    }
  })
  const isLate = ({ faellig, offenCents }: (typeof rows)[number]) => offenCents > 0 && faellig < today
  const arrearsCents = Math.max(
    0,
    rows.reduce((sum, row) => sum + (isLate(row) ? row.offenCents : Math.min(0, row.offenCents)), 0),
  )
  return {
    months: rows.map((row) => ({ ...row, ueberfaellig: arrearsCents > 0 && isLate(row) })),
    arrearsCents,
  }
}

/** Those on the list, and those that left it with open rent. */
export const contractsToPay = (firm: Firm) =>
  allContracts(firm).list(
    (contract) =>
      !contract.isOver || accountOf(firm, contract).months.some(({ offenCents }) => offenCents > 0),
  )

/**
 * The advances on the operating costs for the months of a period: what the tenant paid where the account knows all of
 * these months and somebody has booked a rent for them, else what the contract says. Whatever comes in for a month counts
 * for its advance first, since the landlord has less security for it than for the rent (§ 366 Abs. 2 BGB). Two rents that
 * were paid at once stand in one month: what is too much there pays what is missing elsewhere, the oldest first.
 */
export function advancesIn(firm: Firm, contract: StoredContract, from: string, to: string) {
  const start = contract.beginn > from ? contract.beginn : from
  const end = contract.ende && contract.ende < to ? contract.ende : to
  const known = monthsOf(firm, contract)
  const months: string[] = []
  for (let month = monthOf(start); month <= monthOf(end); month = monthAfter(month)) months.push(month)
  const areBooked =
    months.every((month) => known.includes(month)) &&
    months.some((month) => paidIn(firm, contract, month) !== 0)
  const agreed = (month: string) => dueIn(contract, month).advanceCents
  const agreedCents = months.reduce((sum, month) => sum + agreed(month), 0)
  if (!areBooked) return { cents: agreedCents, agreedCents, areBooked }

  const rows = known.map((month) => {
    const cents = paidIn(firm, contract, month)
    return { month, cents, missing: owedIn(contract, month) - cents }
  })
  let credit = rows.reduce((sum, { missing }) => sum + Math.max(0, -missing), 0)
  let cents = 0
  for (const { month, cents: own, missing } of rows) {
    const part = Math.min(Math.max(0, missing), credit)
    credit -= part
    if (months.includes(month)) cents += Math.min(agreed(month), Math.max(0, own + part))
  }
  return { cents, agreedCents, areBooked }
}
